#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"
#include "net/http/http_request.h"

namespace engine {
class Texture;
}  // namespace engine

namespace net {

/// In place of an HTTP status: there was no connection, so the server knows nothing of the request.
constexpr int kNeverSent = -1;

/// The main server's address, and the transport of every request to it. All callbacks run on the main thread.
class ServerConnection : public foundation::Service {
public:
    /// The body and the HTTP status. For a failure the text is "hostUnreachable" when the host can't be resolved,
    /// "timeout", or else the body, which is empty when the connection was refused or lost. The status is 0 without a
    /// response, or kNeverSent.
    using OnResponse = engine::Callback<void(const std::string& text, int status)>;
    using OnTexture = engine::Callback<void(std::shared_ptr<const engine::Texture>)>;
    using OnText = engine::Callback<void(const std::string&)>;

    virtual void Request(const HTTPRequest& request, OnResponse onSuccess, OnResponse onFailure,
                         ProgressCallback downloadProgress = {}) = 0;
    virtual void RequestGetTexture(const HTTPRequest& request, OnTexture onSuccess, OnResponse onFailure) = 0;
    /// Gives the path of the sound's file, for engine::Sound::Play.
    virtual void RequestGetSound(const HTTPRequest& request, OnText onSuccess, OnText onFailure) = 0;
    /// The scheme and host to which links are appended. Requests that were made before keep the old one.
    virtual void SetUrl(std::string url) = 0;
    virtual std::string GetBaseUrl() const = 0;
};

/// In seconds: what the server's configuration sets, or else the given one.
int RequestTimeoutOr(int defaultTimeout);

class VornServerConnectionManager final : public engine::Object, public ServerConnection {
public:
    static constexpr int ApiRequestTimeoutSeconds = 15;

    VornServerConnectionManager();  // takes its address from the configuration
    void Request(const HTTPRequest& request, OnResponse onSuccess, OnResponse onFailure,
                 ProgressCallback downloadProgress = {}) override;
    void RequestGetTexture(const HTTPRequest& request, OnTexture onSuccess, OnResponse onFailure) override;
    void RequestGetSound(const HTTPRequest& request, OnText onSuccess, OnText onFailure) override;
    void SetUrl(std::string url) override { url_ = std::move(url); }
    std::string GetBaseUrl() const override { return url_; }

private:
    using OnSuccess = std::function<void(const engine::HttpResponse&)>;
    void Send(const HTTPRequest& request, double timeout, OnSuccess onSuccess, OnResponse onFailure,
              ProgressCallback progress = {});
    engine::Task<> DeliverTexture(std::string url, engine::HttpResponse response, OnTexture onSuccess,
                                  OnResponse onFailure);
    engine::Task<> DeliverSound(engine::Task<std::string> saved, OnText onSuccess, OnText onFailure);

    std::string url_;
};

}  // namespace net
