#pragma once
#include "engine/link/http.h"
#include "net/http/http_request.h"

namespace net {

// What goes over the wire, for whoever reads the game's log. Passwords, tokens and one-time codes are left out: they
// are known by the names of the headers, parameters and JSON members that hold them.
void LogRequest(const HTTPRequest& request);
void LogAnswer(const HTTPRequest& request, const engine::HttpAnswer& answer);

/// "1234 ms (1.23 s)"
std::string Elapsed(double seconds);

}  // namespace net
