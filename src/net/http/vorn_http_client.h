// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/kernel/task.h"
#include "net/http/server_connection.h"

namespace net {

/// Sends built requests past the server connection, with the timeout of the server's configuration. Each task ends
/// after one of its callbacks has run.
class VornHttpClient final : public engine::Object {
public:
    using OnResponse = ServerConnection::OnResponse;

    /// `defaultTimeout`, in seconds, holds while the server's configuration names none.
    explicit VornHttpClient(int defaultTimeout);
    void UpdateTimeoutValue();
    static bool IsSupported(HTTPRequestType type);

    engine::Task<> Request(HTTPRequest request, OnResponse onSuccess, OnResponse onFailure,
                           ProgressCallback downloadProgress = {});
    engine::Task<> RequestTexture(HTTPRequest request, ServerConnection::OnTexture onSuccess, OnResponse onFailure);
    /// `onSuccess` gets the path of the sound's file.
    engine::Task<> RequestSound(HTTPRequest request, ServerConnection::OnText onSuccess,
                                ServerConnection::OnText onFailure);

    /// Each response, and each transport failure, before the callbacks run.
    engine::Event<const engine::HttpResponse&> received;

private:
    engine::Task<engine::HttpResponse> Send(HTTPRequest request, ProgressCallback progress = {});

    int defaultTimeout_, timeout_ = 0;
};

/// The transport's message, or "HTTP 404".
std::string ErrorText(const engine::HttpResponse& response);

}  // namespace net
