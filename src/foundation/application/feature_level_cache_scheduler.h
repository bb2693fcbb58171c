#pragma once
#include <optional>

#include "foundation/services/service_locator.h"
#include "foundation/util/date_time.h"

namespace foundation {

/// Keeps answers of the server on the device for a time, so that a feature need not ask again:
///
///     if (auto copy = cache.ShouldUseCachedDataAndIfYesIncludeDataInResponse("shop_packages_cache")) return
///     Read(*copy);
///     ... ask, then cache.ScheduleCacheWithATimespan(std::chrono::minutes(30), "shop_packages_cache", answer);
class FeatureLevelCacheScheduler final : public engine::Object, public Service {
public:
    void ScheduleCacheUntilADeadline(DateTime deadline, const std::string& cacheKey, const std::string& data);
    void ScheduleCacheWithATimespan(TimeSpan timespan, const std::string& cacheKey, const std::string& data);
    /// What was kept, while its time is not over.
    std::optional<std::string> ShouldUseCachedDataAndIfYesIncludeDataInResponse(const std::string& cacheKey) const;
};

}  // namespace foundation
