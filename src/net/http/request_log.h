#pragma once
#include "engine/link/http.h"
#include "net/http/http_request.h"

namespace net {

// The log of requests and responses. Passwords, tokens and one-time codes are masked: they are recognised by the names
// of the headers, parameters and JSON members that hold them.
void LogRequest(const HTTPRequest& request);
void LogResponse(const HTTPRequest& request, const engine::HttpResponse& response);

std::string MaskedUrl(const std::string& url);
/// "<hidden>" for a body with a credential, and for the response to a request that had one.
std::string MaskedBody(const std::string& body, const std::string& requestBody = "");

/// "1234 ms (1.23 s)"
std::string Elapsed(double seconds);

}  // namespace net
