#include "engine/kernel/clock.h"

#include <ctime>

namespace engine {
namespace {

std::int64_t MillisOf(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return std::int64_t(time.tv_sec) * 1000 + time.tv_nsec / 1'000'000;
}

}  // namespace

// The device's clock is read once, and runs on by one that nobody can set and that counts sleep too. The distance to
// the server's clock, measured at the start, so stays true when the player sets the device's clock meanwhile.
std::function<std::int64_t()> unixClock = [bootTime = MillisOf(CLOCK_REALTIME) - MillisOf(CLOCK_BOOTTIME)] {
    return bootTime + MillisOf(CLOCK_BOOTTIME);
};

}  // namespace engine
