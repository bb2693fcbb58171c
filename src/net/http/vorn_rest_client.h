#pragma once
#include "engine/kernel/task.h"
#include "engine/link/http.h"
#include "net/http/http_request.h"

namespace net {

/// Plain HTTP calls whose answer is awaited. Never throws: look at the answer's fault and status.
class VornRestClient {
public:
    static constexpr double kTimeout = 20;  // seconds; 0 means none
    static engine::Task<engine::HttpAnswer> Request(const HTTPRequest& request, double timeout = kTimeout);
    static engine::Task<engine::HttpAnswer> Get(const std::string& url, double timeout = kTimeout);
};

/// The request as the HTTP client takes it.
engine::HttpRequest Described(const HTTPRequest& request, double timeout);

}  // namespace net
