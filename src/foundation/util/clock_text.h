#pragma once
#include <algorithm>
#include <chrono>
#include <string>

/// Times as a digital clock shows them, in Latin digits. A time that is over shows as zeros.
namespace foundation {

/// "07"
inline std::string TwoDigits(std::int64_t number) { return (number < 10 ? "0" : "") + std::to_string(number); }

/// "03:07:09", without the whole days.
inline std::string ClockText(std::chrono::milliseconds time) {
    const std::chrono::hh_mm_ss clock(std::max(time, time.zero()) % std::chrono::days(1));
    return TwoDigits(clock.hours().count()) + ":" + TwoDigits(clock.minutes().count()) + ":" +
           TwoDigits(clock.seconds().count());
}

/// "02:03:07:09"
inline std::string ClockTextWithDays(std::chrono::milliseconds time) {
    return TwoDigits(std::max(time, time.zero()) / std::chrono::days(1)) + ":" + ClockText(time);
}

}  // namespace foundation
