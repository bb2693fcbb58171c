/*
 * Counts down in real time, looking once a frame and reporting only when the whole second changes.
 * Every start or stop raises currentRun_, and a Run that finds another number there ends without
 * calling onComplete.
 */
#include "account/signin/countdown_timer.h"

#include "ui/util/number_text.h"

using namespace engine;

namespace account {

void CountdownTimer::StartCountdown(double duration, Callback<void(int)> onTick, Callback<void()> onComplete) {
    StopCountdown();
    duration_ = duration;
    running_ = true;
    // Sets the end time only while running_ is true, so both lines above must come first.
    ResetCountdown();
    Run(std::move(onTick), std::move(onComplete), currentRun_).Forget();
}

void CountdownTimer::CountDownToResend(double duration, Label& counter, Node& resendButton) {
    counter.GetNode().SetActive(true);
    resendButton.SetActive(false);
    auto onTick = [&counter](int seconds) { counter.SetKey("account_entry.resend_in", {ui::NumberText(seconds)}); };
    auto onComplete = [&counter, &resendButton] {
        counter.GetNode().SetActive(false);
        resendButton.SetActive(true);
    };
    StartCountdown(duration, {&counter, onTick}, {&counter, onComplete});
}

void CountdownTimer::StopCountdown() {
    ++currentRun_;
    running_ = false;
}

void CountdownTimer::ResetCountdown() {
    if (running_) endsAt_ = Loop::Get().real.now + duration_;
}

Task<> CountdownTimer::Run(Callback<void(int)> onTick, Callback<void()> onComplete, int run) {
    constexpr double kRoundingError = 1e-6;
    int reported = -1;
    while (run == currentRun_) {
        // Without the allowance, a remainder of 5.0000001 would be rounded up to 6.
        const int seconds = int(std::ceil(GetRemainingTime() - kRoundingError));
        if (std::exchange(reported, seconds) != seconds) onTick(seconds);
        if (seconds <= 0) break;
        co_await NextFrame();
    }
    // The last onTick may itself have stopped or restarted the countdown.
    if (run != currentRun_) co_return;
    // Comes before onComplete, so that a countdown started there isn't stopped again.
    StopCountdown();
    onComplete();
}

}  // namespace account
