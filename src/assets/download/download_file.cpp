#include "assets/download/download_file.h"

#include "engine/kernel/decode_budget.h"
#include "engine/link/http.h"

namespace assets {
namespace {

std::exception_ptr ErrorOf(const engine::HttpResponse& response) {
    using Fault = engine::HttpResponse::Fault;
    const std::string message =
        response.message.empty() ? "status " + std::to_string(response.status) : response.message;
    if (response.fault == Fault::TooLarge) return std::make_exception_ptr(engine::OverBudget(message));
    for (Fault reached : {Fault::None, Fault::Cancelled, Fault::Other})
        if (response.fault == reached) return std::make_exception_ptr(std::runtime_error(message));
    return std::make_exception_ptr(DownloadUnreachableException(message));
}

}  // namespace

engine::Task<Bytes> DownloadFile(engine::Object& owner, const std::string& url, double timeoutSeconds,
                                 std::size_t maxBytes) {
    engine::Completion<Bytes> done;
    auto onResponse = [done](const engine::HttpResponse& response) {
        if (response.Ok())
            done.Set(std::make_shared<const std::string>(response.body));
        else
            done.Fail(ErrorOf(response));
    };
    engine::HttpPort::ForFiles().Send({.url = url, .timeout = timeoutSeconds, .mostBytes = maxBytes},
                                      {&owner, onResponse});
    return done.Result();
}

}  // namespace assets
