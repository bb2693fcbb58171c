#include "account/signin/countdown_timer.h"

using namespace engine;

namespace account {

void CountdownTimer::StartCountdown(double duration, Callback<void(int)> onTick, Callback<void()> onComplete) {
    StopCountdown();
    duration_ = duration;
    running_ = true;
    ResetCountdown();
    Run(std::move(onTick), std::move(onComplete), turn_).Forget();
}

void CountdownTimer::StopCountdown() {
    ++turn_;
    running_ = false;
}

void CountdownTimer::ResetCountdown() {
    if (running_) endsAt_ = Loop::Get().game.now + duration_;
}

Task<> CountdownTimer::Run(Callback<void(int)> onTick, Callback<void()> onComplete, int turn) {
    for (int told = -1;;) {
        const int seconds = int(std::ceil(GetRemainingTime() - 1e-6));
        if (seconds != told) onTick(told = seconds);
        if (turn != turn_) co_return;
        if (seconds <= 0) break;
        co_await NextFrame();
        if (turn != turn_) co_return;
    }
    StopCountdown();
    onComplete();
}

}  // namespace account
