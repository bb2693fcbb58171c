/*
 * Stores responses on the device, each with a deadline and the time of saving, and gives one back
 * only while both fit the clock. An index under a key of its own lists the cache keys, since the
 * removal at the account's end has no other way to find them. Scheduling writes the index first,
 * then the record.
 */
#include "foundation/application/feature_level_cache_scheduler.h"

#include "engine/device/store.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/application/stored_deadline.h"
#include "foundation/util/log.h"

namespace foundation {

using engine::Json;

namespace {

constexpr const char* kCacheKeys = "FeatureLevelCacheKeys";  // names all cached responses

// A missing or unreadable index, or one that is no map, counts as empty.
Json CacheKeys() {
    const auto keys = Json::TryParse(engine::Preferences::Text(kCacheKeys));
    return keys && keys->IsMap() ? *keys : Json::Object();
}

/// The device's clock was ahead when this was saved, so its deadline says nothing.
bool IsFromTheFuture(const StoredDeadline& stored) {
    const auto savedAt = ParseDateTime(stored.record.Get("savedAt", ""));
    return savedAt && *savedAt > StoredDeadline::Now();
}

void RemoveCachedResponses() {
    const Json keys = CacheKeys();
    for (auto& [key, _] : keys.Members())
        engine::Preferences::Remove(key);
    engine::Preferences::Remove(kCacheKeys);
}

}  // namespace

FeatureLevelCacheScheduler::FeatureLevelCacheScheduler() { WhenAccountEnds({this, RemoveCachedResponses}); }

void FeatureLevelCacheScheduler::ScheduleCacheUntilADeadline(DateTime deadline, const std::string& cacheKey,
                                                             const std::string& data) {
    Json keys = CacheKeys();
    // The index is used as a set: caching the same key again changes nothing in it.
    keys.Set(cacheKey, true);
    engine::Preferences::Set(kCacheKeys, keys.Text());
    const std::string savedAt = FormatDateTime(StoredDeadline::Now());
    StoredDeadline{deadline, {{"data", data}, {"cacheKey", cacheKey}, {"savedAt", savedAt}}}.Save(cacheKey);
}

void FeatureLevelCacheScheduler::ScheduleCacheWithATimespan(TimeSpan timespan, const std::string& cacheKey,
                                                            const std::string& data) {
    ScheduleCacheUntilADeadline(StoredDeadline::Now() + timespan, cacheKey, data);
}

std::optional<std::string> FeatureLevelCacheScheduler::ShouldUseCachedDataAndIfYesIncludeDataInResponse(
    const std::string& cacheKey) const {
    auto stored = StoredDeadline::Load(cacheKey);
    if (!stored) LogInfo("[FeatureLevelCacheScheduler]: This data hasn't been cached before.");
    // Saved at 12:00 for 30 minutes and read at 12:10, the data come back; at 12:30 sharp they do
    // not, nor at 11:00 after the clock was set back, as 12:00 then lies ahead.
    if (!stored || stored->deadline <= StoredDeadline::Now() || IsFromTheFuture(*stored)) return {};
    return stored->record.Get("data", "");
}

}  // namespace foundation
