#pragma once
#include "foundation/util/date_time.h"

namespace ui {

/// The day and the time beside a chat message or an entry of a history. Times are read as they stand, so pass
/// `foundation::ToLocal(time)`. Days are those of the Solar Hijri calendar; "now" is by the server's clock.
struct DateTimeTool {
    struct DayAndTime {
        std::string day;   // today, yesterday, a weekday, or "1403/5/7"
        std::string time;  // "09 : 05"; its label needs "direction": "leftToRight", or the numbers change places
    };
    static DayAndTime ConvertDateForChatMessage(foundation::DateTime dateTime);

    /// With a leading zero below 10.
    static std::string AdjustHourMin(int time);
    /// Despite its name: whether the date is today.
    static bool IsYesterday(foundation::DateTime date);
    /// Despite its name: whether the date is yesterday, and in this month.
    static bool IsDayBeforeYesterday(foundation::DateTime date);
    static bool IsAfterLastWeek(foundation::DateTime date);
};

}  // namespace ui
