/*
 * Turns date texts into UTC moments and back, and moments into days of the Solar Hijri calendar
 * and back. Parsing moves a small reader along the text, which remembers a fault so that several
 * steps can be checked at once. Both calendar directions count days from NewYear and DaysBefore,
 * so a change to either moves both alike.
 */
#include "foundation/util/date_time.h"

namespace foundation {
namespace {

using namespace std::chrono;

std::string Padded(int number, int digits) {
    std::string text = std::to_string(number);
    return std::string(std::size_t(std::max(0, digits - int(text.size()))), '0') + text;
}

/// Takes what it expects from the front of a text.
struct Reader {
    std::string_view rest;
    bool ok = true;

    bool Take(char c) {
        if (rest.empty() || rest[0] != c) return false;
        rest.remove_prefix(1);
        return true;
    }
    bool AtDigit() const { return !rest.empty() && rest[0] >= '0' && rest[0] <= '9'; }
    // A missing digit clears `ok` and gives 0, so a caller may read several parts and must check
    // `ok` before using them.
    int Number(int digits) {
        int number = 0;
        for (int i = 0; i < digits; ++i) {
            if (!AtDigit()) {
                ok = false;
                return 0;
            }
            number = number * 10 + (rest[0] - '0');
            rest.remove_prefix(1);
        }
        return number;
    }
    void Expect(char c) { ok = Take(c) && ok; }
};

// Of every 33 years 8 are leap years, which holds for the years 1178 to 1633.
int LeapDaysBefore(int year) { return (8 * year + 21) / 33; }
// Counts from a known new year. From 1403 to 1404 LeapDaysBefore goes from 340 to 341, so 1404
// begins 365 + 1 = 366 days later.
sys_days NewYear(int year) {
    constexpr int known = 1403;
    constexpr sys_days knownNewYear = 2024y / March / 20;
    return knownNewYear + days(365 * (year - known) + LeapDaysBefore(year) - LeapDaysBefore(known));
}
int DaysBefore(int month) { return month <= 7 ? 31 * (month - 1) : 186 + 30 * (month - 7); }

}  // namespace

std::optional<DateTime> ParseDateTime(std::string_view text) {
    Reader in{text};
    int year = in.Number(4);
    in.Expect('-');
    int month = in.Number(2);
    in.Expect('-');
    int day = in.Number(2);
    year_month_day date{std::chrono::year{year}, std::chrono::month{unsigned(month)}, std::chrono::day{unsigned(day)}};
    if (!in.ok || !date.ok()) return std::nullopt;
    DateTime time = sys_days(date);
    if (in.Take('T') || in.Take(' ')) {
        int hour = in.Number(2);
        in.Expect(':');
        int minute = in.Number(2), second = in.Take(':') ? in.Number(2) : 0;
        if (!in.ok || hour > 23 || minute > 59 || second > 60) return std::nullopt;
        time += hours(hour) + minutes(minute) + seconds(second);
        // The digits count 100, 10 and 1 ms, so ".5" gives 500. From the fourth on the unit is 0:
        // they are read but add nothing.
        if (in.Take('.'))
            for (int unit = 100; in.AtDigit(); unit /= 10)
                time += milliseconds(unit * in.Number(1));
        if (!in.Take('Z') && !in.rest.empty()) {
            int sign = in.Take('-') ? -1 : 1;
            if (sign > 0) in.Expect('+');
            int away = in.Number(2) * 60;
            // The colon and the minutes may be left out: "+0330" and "+03" are read too.
            in.Take(':');
            if (!in.rest.empty()) away += in.Number(2);
            // The offset tells how far that clock is ahead of UTC, so it is taken off: 08:30 with
            // +03:30 loses 210 minutes and gives 05:00.
            time -= minutes(sign * away);
        }
    }
    return in.ok && in.rest.empty() ? std::optional(time) : std::nullopt;
}

std::string FormatDateTime(DateTime time) {
    // Rounds down, not towards zero, so a time before 1970 also gets its own day and a clock that
    // isn't negative.
    auto day = floor<days>(time);
    year_month_day date(day);
    hh_mm_ss clock(time - day);
    return Padded(int(date.year()), 4) + "-" + Padded(int(unsigned(date.month())), 2) + "-" +
           Padded(int(unsigned(date.day())), 2) + "T" + Padded(int(clock.hours().count()), 2) + ":" +
           Padded(int(clock.minutes().count()), 2) + ":" + Padded(int(clock.seconds().count()), 2) + "." +
           Padded(int(clock.subseconds().count()), 3) + "Z";
}

SolarDate ToSolarDate(DateTime time) {
    auto day = floor<days>(time);
    int year = int(year_month_day(day).year()) - 621;
    // The solar year so far is the one that begins within this Gregorian year; days before its new
    // year belong to the year before.
    if (day < NewYear(year)) --year;
    int ofYear = int((day - NewYear(year)).count());
    // 286 days after the new year: (286 - 186) / 30 + 7 is month 10, which has 276 days before it,
    // so the day is 11.
    int month = ofYear < 186 ? ofYear / 31 + 1 : (ofYear - 186) / 30 + 7;
    return {year, month, ofYear - DaysBefore(month) + 1};
}

DateTime FromSolarDate(SolarDate date) { return NewYear(date.year) + days(DaysBefore(date.month) + date.day - 1); }

}  // namespace foundation

void engine::JsonForm<foundation::DateTime>::Read(const Json& from, foundation::DateTime& to) {
    auto time = foundation::ParseDateTime(from.String());
    if (!time) throw JsonError("expected a time in place of " + from.Text());
    to = *time;
}
engine::Json engine::JsonForm<foundation::DateTime>::Write(const foundation::DateTime& time) {
    return foundation::FormatDateTime(time);
}
