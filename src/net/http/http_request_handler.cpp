#include "net/http/http_request_handler.h"

#include "foundation/util/log.h"
#include "net/http/network_availability.h"
#include "net/http/request_log.h"
#include "net/http/vorn_rest_client.h"

namespace net {
namespace {

using engine::Json;
using Fault = engine::HttpResponse::Fault;

constexpr int kServiceUnavailable = 503;

struct Status {
    int code;
    const char* name;
};

Status StatusOf(Fault fault) {
    if (fault == Fault::TimedOut || fault == Fault::Cancelled) return {408, "RequestTimeout"};
    if (fault == Fault::NameUnresolved) return {404, "NotFound"};
    return {417, "ExpectationFailed"};
}

RawHttpResponse FromTransport(const engine::HttpResponse& response) {
    if (response.fault == Fault::None) return {response.status, response.body};
    const Status status = StatusOf(response.fault);
    const std::string text =
        "Exception Sending Http Request: " + engine::EnumName(response.fault) + " | " + response.message + " | ";
    foundation::LogWarning("HttpRequestHandler | {} | StatusCode: {}: {}", text, status.code, status.name);
    return {status.code, text};
}

}  // namespace

engine::HttpRequest HttpRequest::CreateRequestMessage(const std::string& baseURI) const {
    HTTPRequest request{.requestType = Method, .url = baseURI + Path, .headers = Headers};
    if (Body && Method != HTTPRequestType::GET) {
        request.body = Body->Text();
        request.headers.try_emplace("Content-Type", "application/json");
    }
    return ToTransportRequest(request, HttpRequestHandler::TIMEOUT_DEFAULT_DURATION_SECONDS);
}

void RawHttpResponse::LogParseFailure(const std::type_info& type, const std::exception& error) const {
    engine::errorLog(
        "Parsing Server Response to Supposed ResponseBody Failed. ResponseType: HttpResponse | Supposed ResponseType: " +
        engine::TypeName(type) + "\nRaw Received Body: " + MaskedBody(RawBody) + " | Exception: " + error.what());
}

engine::Task<RawHttpResponse> HttpRequestHandler::SendRaw(std::string baseURI, HttpRequest request) {
    const engine::HttpRequest message = request.CreateRequestMessage(baseURI);
    const std::string logged =
        Json{{"Method", message.method}, {"Address", MaskedUrl(message.url)}, {"Body", MaskedBody(message.body)}}
            .Text();
    foundation::LogInfo("HttpRequestHandler | Sending Request | Request: {}", logged);
    if (NetworkAvailability::IsOffline())
        co_return RawHttpResponse{kServiceUnavailable,
                                  "Skipping Sending the Request because of No Internet Connection on client/user side"};

    const RawHttpResponse response = FromTransport(co_await VornRestClient::Send(message));
    const Json received{{"StatusCode", response.StatusCode}, {"RawBody", MaskedBody(response.RawBody, message.body)}};
    foundation::LogInfo("HttpRequestHandler | Received Response | Response: {} |\nOriginal Request: {}",
                        received.Text(), logged);
    co_return response;
}

}  // namespace net
