#pragma once
#include <chrono>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/kernel/record.h"

namespace foundation {

/// A moment, in UTC. Moments are compared, subtracted and moved as std::chrono has it: `end - now >
/// std::chrono::hours(1)`.
using DateTime = std::chrono::sys_time<std::chrono::milliseconds>;
using TimeSpan = std::chrono::milliseconds;
inline double ToSeconds(TimeSpan span) { return double(span.count()) / 1000; }

/// Reads "2026-03-21T08:30:00.5+03:30" and its shorter forms; without an offset the time is UTC. Nothing for other
/// texts.
std::optional<DateTime> ParseDateTime(std::string_view text);
/// "2026-03-21T05:00:00.500Z"
std::string FormatDateTime(DateTime time);

}  // namespace foundation

/// Records hold times as texts of that form.
template <> struct engine::JsonForm<foundation::DateTime> {
    static void Read(const Json& from, foundation::DateTime& to);
    static Json Write(const foundation::DateTime& time);
};

namespace foundation {

/// The same moment as the device's wall clock shows it, to take dates and hours from.
DateTime ToLocal(DateTime time);

/// A day of the Solar Hijri calendar. Months and days count from 1.
struct SolarDate {
    int year = 0, month = 0, day = 0;
    auto operator<=>(const SolarDate&) const = default;
};
/// The day of a time that is taken as it stands: pass ToLocal(time) for the player's day.
SolarDate ToSolarDate(DateTime time);
/// The beginning of that day.
DateTime FromSolarDate(SolarDate date);

}  // namespace foundation
