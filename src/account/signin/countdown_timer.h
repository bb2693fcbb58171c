#pragma once
#include "engine/kernel/node.h"
#include "engine/kernel/task.h"

namespace account {

/// Counts whole seconds down, from the first to 0, and then says that the time is up. It stops when its node is
/// switched off.
class CountdownTimer final : public engine::Component {
public:
    void StartCountdown(double duration, engine::Callback<void(int)> onTick, engine::Callback<void()> onComplete);
    void StopCountdown();   // without a word
    void ResetCountdown();  // gives it the whole time again, while it runs
    double GetRemainingTime() const { return std::max(0.0, endsAt_ - engine::Loop::Get().game.now); }
    bool IsRunning() const { return running_; }
    void OnDisable() override { StopCountdown(); }

private:
    engine::Task<> Run(engine::Callback<void(int)> onTick, engine::Callback<void()> onComplete, int turn);
    double duration_ = 0, endsAt_ = 0;
    int turn_ = 0;
    bool running_ = false;
};

}  // namespace account
