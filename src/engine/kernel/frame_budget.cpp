/*
 * Reads a steady clock, so setting the device's time can't distort a measured span.
 */
#include "engine/kernel/frame_budget.h"

#include <chrono>

namespace engine {

std::function<double()> workClock = [] {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch()).count();
};

}  // namespace engine
