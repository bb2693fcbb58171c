#include "net/http/vorn_http_client.h"

#include "net/http/response_content.h"
#include "net/http/vorn_rest_client.h"

namespace net {

std::string ErrorText(const engine::HttpResponse& response) {
    if (response.fault == engine::HttpResponse::Fault::None) return "HTTP " + std::to_string(response.status);
    return response.message.empty() ? engine::EnumName(response.fault) : response.message;
}

VornHttpClient::VornHttpClient(int defaultTimeout) : defaultTimeout_(defaultTimeout) { UpdateTimeoutValue(); }

void VornHttpClient::UpdateTimeoutValue() { timeout_ = RequestTimeoutOr(defaultTimeout_); }

bool VornHttpClient::IsSupported(HTTPRequestType type) {
    return type != HTTPRequestType::GET_IMAGE && type != HTTPRequestType::NONE;
}

engine::Task<engine::HttpResponse> VornHttpClient::Send(HTTPRequest request, ProgressCallback progress) {
    engine::HttpResponse response = co_await VornRestClient::Send(ToTransportRequest(request, timeout_), progress);
    received.Raise(response);
    co_return response;
}

engine::Task<> VornHttpClient::Request(HTTPRequest request, OnResponse onSuccess, OnResponse onFailure,
                                       ProgressCallback downloadProgress) {
    if (!IsSupported(request.requestType)) co_return onFailure("unsupportedRequestType", -1);
    if (request.requestType == HTTPRequestType::GET || request.requestType == HTTPRequestType::DELETE)
        request = {.requestType = request.requestType,
                   .url = request.url,
                   .headers = request.headers,
                   .parameters = request.parameters,
                   .once = request.once};
    const auto response = co_await Send(request, downloadProgress);
    if (response.Ok())
        onSuccess(response.body, response.status);
    else
        onFailure(FailureText(response), response.status);
}

engine::Task<> VornHttpClient::RequestTexture(HTTPRequest request, ServerConnection::OnTexture onSuccess,
                                              OnResponse onFailure) {
    const auto response = co_await Send({.url = request.url, .headers = request.headers});
    if (!response.Ok()) co_return onFailure(ErrorText(response), response.status);
    if (const auto texture = co_await DecodeTexture(response.body))
        onSuccess(texture);
    else
        onFailure("The response is no picture", response.status);
}

engine::Task<> VornHttpClient::RequestSound(HTTPRequest request, ServerConnection::OnText onSuccess,
                                            ServerConnection::OnText onFailure) {
    const auto response = co_await Send({.url = request.url, .headers = request.headers});
    if (!response.Ok()) co_return onFailure(ErrorText(response));
    if (const std::string file = co_await SaveSound(request.url, response.body); !file.empty())
        onSuccess(file);
    else
        onFailure("The sound can't be saved");
}

}  // namespace net
