#pragma once
#include "engine/kernel/record.h"
#include "foundation/services/service_locator.h"

namespace net {

enum class MetaRequestPage { Shop, Leaderboard, Home };

/// The least minutes between two reloads of each page.
struct MetaRequestsIntervalConfig {
    int Shop = 0, Leaderboard = 0, Home = 0;
    FIELDS(kSnakeCase, kLenient, Shop, Leaderboard, Home)
};

/// Lets the server throttle the pages that reload their data when they are shown:
///
///     if (hasData && !intervals.ShouldRefresh(MetaRequestPage::Shop)) return Show();
///     intervals.MarkRefreshed(MetaRequestPage::Shop);
///     ... request the data ...
class MetaRequestsIntervalService final : public engine::Object, public foundation::Service {
public:
    MetaRequestsIntervalService();

    /// A text that can't be read sets all intervals to 0.
    void SetIntervalsConfig(const std::string& intervalsConfigJson);
    bool ShouldRefresh(MetaRequestPage page) const;
    void MarkRefreshed(MetaRequestPage page);

private:
    std::optional<int> MinutesOf(MetaRequestPage page) const;

    MetaRequestsIntervalConfig config_;
    std::map<MetaRequestPage, std::int64_t> lastRefreshUtc_;  // Unix milliseconds; ends with the account
};

}  // namespace net
