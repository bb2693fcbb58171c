// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/kernel/type.h"
#include "net/http/vorn_http_client.h"

namespace net {

/// A scene object that sends one request, logs how it went, and then destroys its node. It survives scene changes.
class VornServerConnection final : public engine::Component {
public:
    using OnResponse = ServerConnection::OnResponse;
    static const engine::TypeOf<VornServerConnection> type;
    int defaultTimeout = 15;  // seconds; holds while the server's configuration names none

    /// For an unsupported request type nothing is sent and no callback runs.
    void Request(const HTTPRequest& request, OnResponse onSuccess, OnResponse onFailure,
                 ProgressCallback downloadProgress = {});
    void RequestWithoutLoading(const HTTPRequest& request, OnResponse onSuccess, OnResponse onFailure,
                               ProgressCallback downloadProgress = {});
    void RequestGetTexture(const HTTPRequest& request, ServerConnection::OnTexture onSuccess, OnResponse onFailure);
    void RequestGetSound(const HTTPRequest& request, ServerConnection::OnText onSuccess,
                         ServerConnection::OnText onFailure);

private:
    void SendText(const HTTPRequest& request, OnResponse onSuccess, OnResponse onFailure, ProgressCallback progress);
    /// Makes the client for this object's one request. `log` sees the response.
    VornHttpClient& Begin(const HTTPRequest& request, void (*log)(const HTTPRequest&, const engine::HttpResponse&));
    engine::Task<> DestroyAfter(engine::Task<> request);

    engine::Own<VornHttpClient> client_;
};

}  // namespace net
