#include "net/http/server_connection.h"

#include "engine/draw/sprite.h"
#include "foundation/application/look_again.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/configuration_manager.h"
#include "foundation/util/log.h"
#include "net/http/outage_watch.h"
#include "net/http/request_log.h"
#include "net/http/response_content.h"
#include "net/http/vorn_rest_client.h"

namespace net {
namespace {

/// Uploads and downloads may take any time, as long as they don't stall: see engine::HttpRequest::stallTimeout.
constexpr double kNoOverallTimeout = 0;

bool WasSent(engine::HttpResponse::Fault fault) {
    using enum engine::HttpResponse::Fault;
    return fault != NameUnresolved && fault != Refused && fault != Unreachable && fault != Tls;
}

/// Of the main server; other hosts, such as those of pictures, say nothing about the network.
void NoteOutcome(const HTTPRequest& request, const engine::HttpResponse& response) {
    auto* signal = foundation::ServiceLocator::TryFind<foundation::LookAgainSignal>();
    if (!signal) return;
    signal->NoteReachable(WasSent(response.fault));
    OutageWatch::Get().Note(request, response);
}

std::string HeaderOrNull(const engine::HttpResponse& response, const char* name) {
    const std::string value = response.Header(name);
    return value.empty() ? "<null>" : value;
}

}  // namespace

int RequestTimeoutOr(int defaultTimeout) {
    const bool isReadable = foundation::ServiceLocator::TryFind<foundation::DataManager>();
    const int configured = isReadable ? foundation::Data<foundation::ServerTimeoutValue>() : -1;
    return configured > 0 ? configured : defaultTimeout;
}

VornServerConnectionManager::VornServerConnectionManager() {
    foundation::ServiceLocator::Find<foundation::ConfigurationManager>().Configure(*this);
}

void VornServerConnectionManager::Send(const HTTPRequest& request, double timeout, OnSuccess onSuccess,
                                       OnResponse onFailure, ProgressCallback progress) {
    auto handleResponse = [=, this](const engine::HttpResponse& response) {
        LogResponse(request, response);
        if (request.url.starts_with(url_)) NoteOutcome(request, response);
        if (response.Ok())
            onSuccess(response);
        else
            onFailure(FailureText(response), WasSent(response.fault) ? response.status : kNeverSent);
    };
    LogRequest(request);
    engine::HttpPort::Get().Send(ToTransportRequest(request, timeout), {this, handleResponse},
                                 ToTransportProgress(progress));
}

void VornServerConnectionManager::Request(const HTTPRequest& request, OnResponse onSuccess, OnResponse onFailure,
                                          ProgressCallback downloadProgress) {
    const bool isUpload = !request.files.empty() || !request.multiFiles.empty();
    auto deliver = [onSuccess](auto& response) { onSuccess(response.body, response.status); };
    const double timeout = isUpload ? kNoOverallTimeout : RequestTimeoutOr(ApiRequestTimeoutSeconds);
    Send(request, timeout, deliver, onFailure, downloadProgress);
}

void VornServerConnectionManager::RequestGetTexture(const HTTPRequest& request, OnTexture onSuccess,
                                                    OnResponse onFailure) {
    auto deliver = [=, this](auto& response) { DeliverTexture(request.url, response, onSuccess, onFailure).Forget(); };
    Send(request, kNoOverallTimeout, deliver, onFailure);
}

engine::Task<> VornServerConnectionManager::DeliverTexture(std::string url, engine::HttpResponse response,
                                                           OnTexture onSuccess, OnResponse onFailure) {
    const auto texture = co_await DecodeTexture(std::move(response.body));
    const std::string type = HeaderOrNull(response, "Content-Type"), length = HeaderOrNull(response, "Content-Length");
    const std::string size = texture ? fmt::format("{}x{}", texture->Width(), texture->Height()) : "<null>";
    foundation::LogInfo(
        "[VornServerConnectionManager] Texture response - Url:{}, Content-Type:{}, Content-Length:{}, Texture:{}",
        MaskedUrl(url), type, length, size);
    if (texture)
        onSuccess(texture);
    else
        onFailure("invalidTextureResponse(content-type=" + type + ", content-length=" + length + ")", response.status);
}

void VornServerConnectionManager::RequestGetSound(const HTTPRequest& request, OnText onSuccess, OnText onFailure) {
    auto deliver = [=, this](auto& response) {
        DeliverSound(SaveSound(request.url, response.body), onSuccess, onFailure).Forget();
    };
    Send(request, kNoOverallTimeout, deliver, {this, [onFailure](const std::string& text, int) { onFailure(text); }});
}

engine::Task<> VornServerConnectionManager::DeliverSound(engine::Task<std::string> saved, OnText onSuccess,
                                                         OnText onFailure) {
    const std::string file = co_await saved;
    if (file.empty())
        onFailure("");
    else
        onSuccess(file);
}

}  // namespace net
