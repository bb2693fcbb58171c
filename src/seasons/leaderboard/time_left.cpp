/*
 * Splits a time span into days, hours and minutes and turns them into countdown texts.
 */
#include "seasons/leaderboard/time_left.h"

#include "foundation/util/utility.h"
#include "ui/util/number_text.h"

using namespace foundation;

namespace seasons {

TimeLeft::TimeLeft(TimeSpan span) {
    // A negative span becomes 0 before it is split, so an end in the past gives no negative parts.
    const std::int64_t seconds = std::max<std::int64_t>(0, std::int64_t(ToSeconds(span)));
    days = Utility::GetRemainedDay(seconds);
    hours = Utility::GetRemainedHour(seconds);
    minutes = Utility::GetRemainedMinute(seconds);
}

TimeLeft TimeLeft::Until(DateTime end) { return TimeLeft(end - Utility::GetDateTimeUtc()); }

std::vector<std::string> TimeLeft::Texts() const {
    // The number 7 gets a zero in front, 12 does not.
    const auto twoDigits = [](int number) { return (number < 10 ? "۰" : "") + ui::NumberText(number); };
    return {twoDigits(days), twoDigits(hours), twoDigits(minutes)};
}

}  // namespace seasons
