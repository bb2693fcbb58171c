#include "net/http/vorn_server_connection.h"

#include "engine/kernel/world.h"
#include "engine/link/http.h"
#include "foundation/util/log.h"
#include "net/http/error_data.h"
#include "net/http/request_log.h"

namespace net {
namespace {

using foundation::LogInfo;
using Fault = engine::HttpResponse::Fault;

std::string Tagged(const HTTPRequest& request) { return "[VornServerConnection]: " + MaskedUrl(request.url); }

void LogTextFailure(const HTTPRequest& request, const engine::HttpResponse& response) {
    if (response.Ok()) return;
    ErrorData data{.url = MaskedUrl(request.url), .error = ErrorText(response)};
    LogInfo(data.error);
    if (response.fault == Fault::NameUnresolved || response.fault == Fault::TimedOut) {
        data.message = response.fault == Fault::TimedOut ? "time out" : "host unreachable";
        engine::errorLog("[SERVER ERROR]:" + engine::ToJson(data).Text());
        return;
    }
    data.message = "custom log";
    data.response = MaskedBody(response.body, request.body);
    foundation::LogWarning("[SERVER ERROR]:{}", engine::ToJson(data).Text());
}

void LogDownload(const HTTPRequest& request, const engine::HttpResponse& response) {
    if (response.Ok())
        LogInfo("{} -> {}", Tagged(request), response.status);
    else
        engine::errorLog(Tagged(request) + " -> " + ErrorText(response));
    LogInfo("DisposeBUG Disposing a request");
}

}  // namespace

const engine::TypeOf<VornServerConnection> VornServerConnection::type{
    "VornServerConnection", {engine::Field("defaultTimeout", &VornServerConnection::defaultTimeout)}};

void VornServerConnection::Request(const HTTPRequest& request, OnResponse onSuccess, OnResponse onFailure,
                                   ProgressCallback downloadProgress) {
    LogInfo("requesting ~~ {}", MaskedUrl(request.url));
    LogInfo("request body ~~ {}", MaskedBody(request.body));
    LogInfo("request type ~~ {}", engine::EnumName(request.requestType));
    SendText(request, onSuccess, onFailure, downloadProgress);
}

void VornServerConnection::RequestWithoutLoading(const HTTPRequest& request, OnResponse onSuccess, OnResponse onFailure,
                                                 ProgressCallback downloadProgress) {
    LogInfo("requesting {}", MaskedUrl(request.url));
    SendText(request, onSuccess, onFailure, downloadProgress);
}

void VornServerConnection::SendText(const HTTPRequest& request, OnResponse onSuccess, OnResponse onFailure,
                                    ProgressCallback progress) {
    if (!VornHttpClient::IsSupported(request.requestType)) onFailure = {};
    DestroyAfter(Begin(request, LogTextFailure).Request(request, onSuccess, onFailure, progress)).Forget();
}

void VornServerConnection::RequestGetTexture(const HTTPRequest& request, ServerConnection::OnTexture onSuccess,
                                             OnResponse onFailure) {
    LogInfo(Tagged(request));
    DestroyAfter(Begin(request, LogDownload).RequestTexture(request, onSuccess, onFailure)).Forget();
}

void VornServerConnection::RequestGetSound(const HTTPRequest& request, ServerConnection::OnText onSuccess,
                                           ServerConnection::OnText onFailure) {
    LogInfo(Tagged(request));
    DestroyAfter(Begin(request, LogDownload).RequestSound(request, onSuccess, onFailure)).Forget();
}

VornHttpClient& VornServerConnection::Begin(const HTTPRequest& request,
                                            void (*log)(const HTTPRequest&, const engine::HttpResponse&)) {
    if (client_) throw std::logic_error("a VornServerConnection serves one request");
    engine::World::Get().Keep(GetNode());
    client_ = engine::Make<VornHttpClient>(defaultTimeout);
    client_->received.Add(this, [request, log](const engine::HttpResponse& response) { log(request, response); });
    return *client_;
}

engine::Task<> VornServerConnection::DestroyAfter(engine::Task<> request) {
    try {
        co_await request;
    } catch (const std::exception& e) {
        engine::errorLog(std::string("callback of a request: ") + e.what());
    }
    GetNode().Destroy();
}

}  // namespace net
