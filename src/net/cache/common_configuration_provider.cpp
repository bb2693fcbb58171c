#include "net/cache/common_configuration_provider.h"

namespace net {

using engine::Json;
using engine::Task;

Task<Reply<Json>> CommonConfigurationProvider::Get() {
    const double now = engine::Loop::Get().real.now;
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
    auto reply = co_await Request<Json>(BaseRequest::GET, "/api/common/configuration/").Send();
    if (reply) cachedResponse = reply;
    if (auto waiting = std::exchange(pending_, std::nullopt)) waiting->Set(reply);
}

}  // namespace net
