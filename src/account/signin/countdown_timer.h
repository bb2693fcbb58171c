#pragma once
#include "engine/kernel/task.h"
#include "engine/view/graphics.h"

namespace account {

/// How long a player waits before another one-time code can be requested.
constexpr int kSecondsBetweenCodes = 120;

/// Reports each whole second from the first down to 0, and then the end. It stops when its node is switched off.
class CountdownTimer final : public engine::Component {
public:
    void StartCountdown(double duration, engine::Callback<void(int)> onTick, engine::Callback<void()> onComplete);
    /// Shows the seconds until another code in `counter`, and then `resendButton` in its place.
    void CountDownToResend(double duration, engine::Label& counter, engine::Node& resendButton);
    /// `onComplete` is not called.
    void StopCountdown();
    /// Gives a running countdown its whole time again.
    void ResetCountdown();
    double GetRemainingTime() const { return std::max(0.0, endsAt_ - engine::Loop::Get().real.now); }
    bool IsRunning() const { return running_; }

    void OnDisable() override { StopCountdown(); }

private:
    engine::Task<> Run(engine::Callback<void(int)> onTick, engine::Callback<void()> onComplete, int run);

    double duration_ = 0;
    double endsAt_ = 0;
    int currentRun_ = 0;  // an earlier run ends when it sees another number here
    bool running_ = false;
};

}  // namespace account
