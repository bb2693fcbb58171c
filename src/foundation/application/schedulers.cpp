#include "engine/device/store.h"
#include "engine/kernel/clock.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/application/feature_level_cache_scheduler.h"
#include "foundation/application/timer_scheduler.h"
#include "foundation/util/log.h"

namespace foundation {
namespace {

using engine::Json;

DateTime Now() { return DateTime(TimeSpan(engine::UnixMillis())); }

/// What both keep on the device: a record with its key and its deadline.
void Store(const std::string& kind, const std::string& key, DateTime deadline, Json record) {
    record.Set(kind, key);
    record.Set("deadline", FormatDateTime(deadline));
    engine::Preferences::Set(key, record.Text());
}
struct Kept {
    Json record;
    DateTime deadline;
};
std::optional<Kept> Stored(const std::string& key) {
    Json record = Json::TryParse(engine::Preferences::Text(key)).value_or(Json());
    auto deadline = ParseDateTime(record.Get("deadline", ""));
    if (!deadline) return {};
    return Kept{std::move(record), *deadline};
}

constexpr const char* kCacheKeys = "FeatureLevelCacheKeys";  // names all cached responses

Json CacheKeys() {
    const auto keys = Json::TryParse(engine::Preferences::Text(kCacheKeys));
    return keys && keys->IsMap() ? *keys : Json::Object();
}

void RemoveCachedResponses() {
    const Json keys = CacheKeys();
    for (auto& [key, _] : keys.Members())
        engine::Preferences::Remove(key);
    engine::Preferences::Remove(kCacheKeys);
}

engine::Task<> CountDown(DateTime deadline, TimerScheduler::Done done, TimerScheduler::Tick tick) {
    for (auto seconds = std::chrono::floor<std::chrono::seconds>(deadline - Now()).count(); seconds >= 0; --seconds) {
        tick(deadline - Now());
        co_await engine::Seconds(1);
    }
    done();
}

}  // namespace

FeatureLevelCacheScheduler::FeatureLevelCacheScheduler() { WhenAccountEnds({this, RemoveCachedResponses}); }

void FeatureLevelCacheScheduler::ScheduleCacheUntilADeadline(DateTime deadline, const std::string& cacheKey,
                                                             const std::string& data) {
    Json keys = CacheKeys();
    keys.Set(cacheKey, true);
    engine::Preferences::Set(kCacheKeys, keys.Text());
    Store("cacheKey", cacheKey, deadline, {{"data", data}});
}
void FeatureLevelCacheScheduler::ScheduleCacheWithATimespan(TimeSpan timespan, const std::string& cacheKey,
                                                            const std::string& data) {
    ScheduleCacheUntilADeadline(Now() + timespan, cacheKey, data);
}
std::optional<std::string> FeatureLevelCacheScheduler::ShouldUseCachedDataAndIfYesIncludeDataInResponse(
    const std::string& cacheKey) const {
    auto kept = Stored(cacheKey);
    if (!kept) LogInfo("[FeatureLevelCacheScheduler]: This data hasn't been cached before.");
    if (!kept || kept->deadline <= Now()) return {};
    return kept->record.Get("data", "");
}

bool TimerScheduler::StartTimerIfItsCached(const std::string& timerKey, Done onTimerDone, Tick onTimerTick) {
    auto kept = Stored(timerKey);
    if (kept) StartATimerWithADeadline(kept->deadline, timerKey, std::move(onTimerDone), std::move(onTimerTick));
    return kept.has_value();
}
void TimerScheduler::StartATimerWithADeadline(DateTime deadline, const std::string& timerKey, Done onTimerDone,
                                              Tick onTimerTick) {
    StopTimerOfKey(timerKey);
    if (deadline <= Now()) return;
    CacheTimerDeadlineOfType(timerKey, deadline);
    auto countdown = CountDown(deadline, std::move(onTimerDone), std::move(onTimerTick));
    countdown.StopWith(*this);
    running_.insert_or_assign(timerKey, countdown);
}
void TimerScheduler::StartATimerWithATimespan(TimeSpan timespan, const std::string& timerKey, Done onTimerDone,
                                              Tick onTimerTick) {
    StartATimerWithADeadline(Now() + timespan, timerKey, std::move(onTimerDone), std::move(onTimerTick));
}
void TimerScheduler::StopTimerOfKey(const std::string& timerKey) {
    if (auto running = running_.extract(timerKey)) running.mapped().Stop();
}
void TimerScheduler::CacheTimerDeadlineOfType(const std::string& timerKey, DateTime deadline) {
    Store("key", timerKey, deadline, Json::Object());
}

}  // namespace foundation
