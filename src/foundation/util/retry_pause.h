#pragma once
#include "engine/kernel/task.h"

namespace foundation {

/// Waits before each question to a server that doesn't answer, longer each time.
class RetryPause {
public:
    explicit RetryPause(double longest) : longest_(longest) {}
    engine::Moment Next() { return engine::RealSeconds(std::exchange(seconds_, std::min(2 * seconds_, longest_))); }

private:
    double longest_, seconds_ = 1;
};

}  // namespace foundation
