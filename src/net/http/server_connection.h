#pragma once
#include "engine/kernel/callback.h"
#include "foundation/services/service_locator.h"
#include "net/http/http_request.h"

namespace engine {
class Texture;
struct HttpAnswer;
struct HttpRequest;
}  // namespace engine

namespace net {

/// The way to the main server: its address, and the transport of every call to it. All answers come on the main thread.
class ServerConnection : public foundation::Service {
public:
    /// The text and the HTTP status. A failure's text is "hostUnreachable" when the server's name leads nowhere,
    /// "timeout" when it kept silent, else what it answered: nothing if it refused or broke off.
    using Answered = engine::Callback<void(const std::string& text, int status)>;
    using Picture = engine::Callback<void(std::shared_ptr<const engine::Texture>)>;
    using Text = engine::Callback<void(const std::string&)>;

    virtual void Request(const HTTPRequest& request, Answered onSuccess, Answered onFailure) = 0;
    virtual void RequestGetTexture(const HTTPRequest& request, Picture onSuccess, Answered onFailure) = 0;
    /// Gives the path of the sound's file, for engine::Sound::Play.
    virtual void RequestGetSound(const HTTPRequest& request, Text onSuccess, Text onFailure) = 0;
    /// The scheme and host to which links are appended. Requests that were made before keep the old one.
    virtual void SetUrl(std::string url) = 0;
    virtual std::string GetBaseUrl() const = 0;
};

class VornServerConnectionManager final : public engine::Object, public ServerConnection {
public:
    static constexpr int ApiRequestTimeoutSeconds = 15;

    VornServerConnectionManager();  // takes its address from the configuration
    void Request(const HTTPRequest& request, Answered onSuccess, Answered onFailure) override;
    void RequestGetTexture(const HTTPRequest& request, Picture onSuccess, Answered onFailure) override;
    void RequestGetSound(const HTTPRequest& request, Text onSuccess, Text onFailure) override;
    void SetUrl(std::string url) override { url_ = std::move(url); }
    std::string GetBaseUrl() const override { return url_; }

private:
    using Whole = std::function<void(const engine::HttpAnswer&)>;
    void Send(const HTTPRequest& request, double timeout, Whole onSuccess, Answered onFailure);
    std::string url_;
};

}  // namespace net
