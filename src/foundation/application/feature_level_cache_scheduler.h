#pragma once
#include <optional>

#include "foundation/services/service_locator.h"
#include "foundation/util/date_time.h"

namespace foundation {

/// Keeps responses on the device for a time, or until the account ends, so that a feature need not ask again:
///
///     if (auto copy = cache.ShouldUseCachedDataAndIfYesIncludeDataInResponse("shop_cache")) return Read(*copy);
///     ... ask, then cache.ScheduleCacheWithATimespan(std::chrono::minutes(30), "shop_cache", response);
class FeatureLevelCacheScheduler final : public engine::Object, public Service {
public:
    FeatureLevelCacheScheduler();

    void ScheduleCacheUntilADeadline(DateTime deadline, const std::string& cacheKey, const std::string& data);
    void ScheduleCacheWithATimespan(TimeSpan timespan, const std::string& cacheKey, const std::string& data);
    /// What was kept, while its time is not over.
    std::optional<std::string> ShouldUseCachedDataAndIfYesIncludeDataInResponse(const std::string& cacheKey) const;
};

}  // namespace foundation
