#pragma once
#include "engine/kernel/task.h"
#include "engine/link/http.h"
#include "net/http/http_request.h"

namespace net {

/// Plain HTTP requests whose response is awaited. Never throws: look at the response's fault and status.
class VornRestClient {
public:
    static constexpr double kTimeout = 20;  // seconds; 0 means none
    static engine::Task<engine::HttpResponse> Request(const HTTPRequest& request, double timeout = kTimeout);
    static engine::Task<engine::HttpResponse> Get(const std::string& url, double timeout = kTimeout);
    static engine::Task<engine::HttpResponse> Send(engine::HttpRequest request, ProgressCallback progress = {});
};

/// The request as the HTTP client takes it.
engine::HttpRequest ToTransportRequest(const HTTPRequest& request, double timeout);
/// A progress callback as the HTTP client takes it.
engine::Callback<void(double)> ToTransportProgress(const ProgressCallback& progress);

}  // namespace net
