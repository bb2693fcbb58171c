/*
 * Serves the configuration document from memory, or lets all callers wait on one completion that
 * Fetch fulfils with the reply, be it a success or a failure.
 */
#include "net/cache/common_configuration_provider.h"

namespace net {

using engine::Json;
using engine::Task;

Task<Reply<Json>> CommonConfigurationProvider::Get() {
    const double now = engine::Loop::Get().real.now;
    // A request older than StaleFetchSeconds no longer counts: the next caller sends another,
    // while those already waiting keep the same completion and take whichever reply comes first.
    const bool fetching = pending_ && now - fetchStartedAt <= StaleFetchSeconds;
    if (!pending_) pending_.emplace();
    auto answer = pending_->Result();
    if (cachedResponse)
        std::exchange(pending_, std::nullopt)->Set(*cachedResponse);
    else if (!fetching) {
        fetchStartedAt = now;
        Fetch().Forget();
    }
    return answer;
}

/// The first response to arrive completes all callers.
Task<> CommonConfigurationProvider::Fetch() {
    Request<Json> request(BaseRequest::GET, "/api/common/configuration/");
    for (auto& [code, handler] : specificErrorHandlers_)
        request.AddSpecificError(code, handler);
    auto reply = co_await request.Send();
    if (reply) cachedResponse = reply;
    if (auto waiting = std::exchange(pending_, std::nullopt)) waiting->Set(reply);
}

}  // namespace net
