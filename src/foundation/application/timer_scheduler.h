// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"
#include "foundation/util/date_time.h"

namespace foundation {

/// Countdowns by name that go on after a restart. There is one for each name; another takes its place.
class TimerScheduler final : public engine::Object, public Service {
public:
    using Done = engine::Callback<void()>;
    using Tick = engine::Callback<void(TimeSpan remaining)>;

    /// Goes on with what an earlier run began; false when it began nothing.
    bool StartTimerIfItsCached(const std::string& timerKey, Done onTimerDone, Tick onTimerTick = {});
    /// One whose time is over already runs nothing.
    void StartATimerWithADeadline(DateTime deadline, const std::string& timerKey, Done onTimerDone,
                                  Tick onTimerTick = {});
    void StartATimerWithATimespan(TimeSpan timespan, const std::string& timerKey, Done onTimerDone,
                                  Tick onTimerTick = {});
    void StopTimerOfKey(const std::string& timerKey);  // what is stored stays
    void CacheTimerDeadlineOfType(const std::string& timerKey, DateTime deadline);

private:
    std::map<std::string, engine::Task<>> running_;
};

}  // namespace foundation
