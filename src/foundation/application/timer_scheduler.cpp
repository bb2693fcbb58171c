#include "foundation/application/timer_scheduler.h"

#include "foundation/application/stored_deadline.h"

namespace foundation {

namespace {

engine::Task<> CountDown(DateTime deadline, TimerScheduler::Done done, TimerScheduler::Tick tick) {
    for (auto seconds = std::chrono::floor<std::chrono::seconds>(deadline - StoredDeadline::Now()).count();
         seconds >= 0; --seconds) {
        tick(deadline - StoredDeadline::Now());
        co_await engine::Seconds(1);
    }
    done();
}

}  // namespace

bool TimerScheduler::StartTimerIfItsCached(const std::string& timerKey, Done onTimerDone, Tick onTimerTick) {
    auto stored = StoredDeadline::Load(timerKey);
    if (stored) StartATimerWithADeadline(stored->deadline, timerKey, std::move(onTimerDone), std::move(onTimerTick));
    return stored.has_value();
}

void TimerScheduler::StartATimerWithADeadline(DateTime deadline, const std::string& timerKey, Done onTimerDone,
                                              Tick onTimerTick) {
    StopTimerOfKey(timerKey);
    if (deadline <= StoredDeadline::Now()) return;
    CacheTimerDeadlineOfType(timerKey, deadline);
    auto countdown = CountDown(deadline, std::move(onTimerDone), std::move(onTimerTick));
    countdown.StopWith(*this);
    running_.insert_or_assign(timerKey, countdown);
}

void TimerScheduler::StartATimerWithATimespan(TimeSpan timespan, const std::string& timerKey, Done onTimerDone,
                                              Tick onTimerTick) {
    StartATimerWithADeadline(StoredDeadline::Now() + timespan, timerKey, std::move(onTimerDone),
                             std::move(onTimerTick));
}

void TimerScheduler::StopTimerOfKey(const std::string& timerKey) {
    if (auto running = running_.extract(timerKey)) running.mapped().Stop();
}

void TimerScheduler::CacheTimerDeadlineOfType(const std::string& timerKey, DateTime deadline) {
    StoredDeadline{deadline, {{"key", timerKey}}}.Save(timerKey);
}

}  // namespace foundation
