#pragma once
#include <functional>

namespace engine {

/// The clock that times work within a frame, in milliseconds. Tests replace it, so that work takes the same number of
/// frames on every machine.
extern std::function<double()> workClock;

/// Spreads work over frames: `if (budget.IsSpent()) { co_await NextFrame(); budget.Restart(); }`
class FrameBudget {
public:
    explicit FrameBudget(double milliseconds) : milliseconds_(milliseconds) {}
    bool IsSpent() const { return workClock() - start_ >= milliseconds_; }
    void Restart() { start_ = workClock(); }

private:
    double milliseconds_;
    double start_ = workClock();
};

}  // namespace engine
