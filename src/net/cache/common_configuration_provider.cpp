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

/// Whichever answer comes first is for all who wait.
Task<> CommonConfigurationProvider::Fetch() {
    auto reply = co_await GeneralPurposeMainServerRequest<Json>(BaseRequest::GET, "/api/common/configuration/").Send();
    if (reply) cachedResponse = reply;
    if (auto waiting = std::exchange(pending_, std::nullopt)) waiting->Set(reply);
}

}  // namespace net
