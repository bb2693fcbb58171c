/*
 * Words the moment of a message for display. ConvertDateForChatMessage splits a time into its
 * clock part and its day, and DayText chooses the closest wording that fits, from today down to a
 * plain solar date.
 */
#include "ui/texts/date_time_tool.h"

#include "engine/device/texts.h"
#include "foundation/util/utility.h"

using namespace engine;

namespace ui {
namespace {

using foundation::DateTime;
using foundation::SolarDate;
using foundation::ToSolarDate;
using std::chrono::days;

// The order follows c_encoding(), where Sunday is 0 and Saturday is 6.
constexpr const char* kWeekdayKeys[] = {"dates.sunday",   "dates.monday", "dates.tuesday", "dates.wednesday",
                                        "dates.thursday", "dates.friday", "dates.saturday"};

DateTime LocalNow() { return foundation::ToLocal(foundation::Utility::GetDateTimeUtc()); }

std::string DayText(DateTime time) {
    if (DateTimeTool::IsYesterday(time)) return Texts::Get("dates.today");
    if (DateTimeTool::IsDayBeforeYesterday(time)) return Texts::Get("dates.yesterday");
    // Today and yesterday also pass this test, so they have to be handled first.
    if (DateTimeTool::IsAfterLastWeek(time))
        return Texts::Get(kWeekdayKeys[std::chrono::weekday(std::chrono::floor<days>(time)).c_encoding()]);
    const SolarDate date = ToSolarDate(time);
    return fmt::format("{}/{}/{}", date.year, date.month, date.day);
}

}  // namespace

DateTimeTool::DayAndTime DateTimeTool::ConvertDateForChatMessage(DateTime dateTime) {
    // Subtracting the start of the day leaves the time since midnight.
    const std::chrono::hh_mm_ss clock(dateTime - std::chrono::floor<days>(dateTime));
    const std::string hour = AdjustHourMin(int(clock.hours().count()));
    const std::string minute = AdjustHourMin(int(clock.minutes().count()));
    return {.day = DayText(dateTime), .time = hour + " : " + minute};
}

std::string DateTimeTool::AdjustHourMin(int time) { return (time <= 9 ? "0" : "") + std::to_string(time); }

bool DateTimeTool::IsYesterday(DateTime date) { return ToSolarDate(date) == ToSolarDate(LocalNow()); }

bool DateTimeTool::IsDayBeforeYesterday(DateTime date) {
    const SolarDate today = ToSolarDate(LocalNow());
    // On the first of a month this compares with day 0, which no date has, so DayText goes on to
    // the weekday.
    return ToSolarDate(date) == SolarDate{today.year, today.month, today.day - 1};
}

// The span is seven times 24 hours back from this moment and doesn't begin at midnight.
bool DateTimeTool::IsAfterLastWeek(DateTime date) { return date >= LocalNow() - days(7); }

}  // namespace ui
