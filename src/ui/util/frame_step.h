#pragma once
#include "engine/kernel/loop.h"

namespace ui {

/// The time step for UI animations, asked once a frame: real time, but at most a thirtieth of a second, so that a
/// long frame slows them down instead of making them jump.
class FrameStep {
public:
    static constexpr double kLongest = 1 / 30.0;
    double Next() {
        const double now = engine::Loop::Get().real.now;
        return std::min(now - std::exchange(last_, now), kLongest);
    }

private:
    double last_ = engine::Loop::Get().real.now;
};

}  // namespace ui
