#pragma once
#include "engine/kernel/frame_budget.h"

namespace test {

/// Every step of sliced work takes one millisecond from now on, whatever the machine's speed.
inline void UseSteppedWorkClock() {
    engine::workClock = [now = 0.0]() mutable { return ++now; };
}

}  // namespace test
