/*
 * Decides whether a page's data is old enough to be requested again, from the time of its last
 * MarkRefreshed and the minutes configured for it. Callers mark the page themselves; ShouldRefresh
 * changes nothing.
 */
#include "net/cache/meta_requests_interval_service.h"

#include "engine/kernel/clock.h"
#include "engine/kernel/strings.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/util/log.h"

namespace net {

MetaRequestsIntervalService::MetaRequestsIntervalService() {
    foundation::WhenAccountEnds({this, [this] { lastRefreshUtc_.clear(); }});
}

void MetaRequestsIntervalService::SetIntervalsConfig(const std::string& intervalsConfigJson) {
    // Reset first, so blank, null or unreadable text leaves zeros and not the previous intervals.
    config_ = {};
    if (engine::IsBlank(intervalsConfigJson)) return;
    try {
        const auto json = engine::Json::Parse(intervalsConfigJson);
        if (!json.IsNull()) config_ = engine::FromJson<MetaRequestsIntervalConfig>(json);
    } catch (const engine::JsonError& e) {
        foundation::LogWarning("[MetaRequestsIntervalService] The intervals can't be read: {}", e.what());
    }
}

bool MetaRequestsIntervalService::ShouldRefresh(MetaRequestPage page) const {
    const auto last = lastRefreshUtc_.find(page);
    // A page not yet marked for this account is due whatever its interval.
    if (last == lastRefreshUtc_.end()) return true;
    const auto minutes = MinutesOf(page);
    // With an interval of 5, a page marked 299,999 ms ago is not due, and at 300,000 ms it is. An
    // interval of 0 is reached at once.
    return minutes && std::chrono::milliseconds(engine::UnixMillis() - last->second) >= std::chrono::minutes(*minutes);
}

void MetaRequestsIntervalService::MarkRefreshed(MetaRequestPage page) { lastRefreshUtc_[page] = engine::UnixMillis(); }

std::optional<int> MetaRequestsIntervalService::MinutesOf(MetaRequestPage page) const {
    switch (page) {
    case MetaRequestPage::Shop: return config_.Shop;
    case MetaRequestPage::Leaderboard: return config_.Leaderboard;
    case MetaRequestPage::Home: return config_.Home;
    }
    return std::nullopt;
}

}  // namespace net
