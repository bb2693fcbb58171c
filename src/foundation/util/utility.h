#pragma once
#include <array>
#include <vector>

#include "foundation/util/date_time.h"

/// The game's one clock, texts of remaining times, random values, and flags kept in a text.
namespace foundation::Utility {

// The clock. The device's may be wrong; once the server has told its time, GetDateTimeUtc goes by that.
void SetServerTime(std::int64_t serverUtc);       // Unix seconds
bool IsServerTimeKnown();                         // without it, the device's clock has to do
DateTime GetDateTimeUtc();                        // the server's now
DateTime GetDateTimeUtc(std::int64_t serverUtc);  // a moment of the server as the device's clock will show it
std::int64_t GetServerUnixTime();                 // the same in Unix seconds
std::int64_t GetCurrentUnixTime();                // the device's now
std::int64_t GetLocalCurrentUnixTime();           // the same with the device's offset from UTC added
std::int64_t GetServerTimeDifferenceInSeconds();  // how far the device is ahead; -1 as long as that is unknown
TimeSpan GetTimeDiffrenceTimeSpan();
TimeSpan GetDateTimeNow(TimeSpan serverUtc);  // a time of day of the server on the player's wall clock
float GetSecondDiff(DateTime since);          // seconds from then to the server's now

DateTime GetDateTime(std::int64_t unixSeconds);
std::int64_t GetUtcTime(DateTime time);  // Unix seconds, the fraction dropped

// Seconds that remain by the server's clock; negative when the time is over.
std::int64_t GetRemainedTime(std::int64_t endUnix);
std::int64_t GetRemainedTime(DateTime end);
inline int GetRemainedDay(std::int64_t remained) { return int(remained / 86400); }
inline int GetRemainedHour(std::int64_t remained) { return int(remained % 86400 / 3600); }
inline int GetRemainedMinute(std::int64_t remained) { return int(remained % 3600 / 60); }
inline int GetRemainedSecond(std::int64_t remained) { return int(remained % 60); }

// Texts in Latin digits. A time that is over shows as none.
std::string GetTimeInStringFormat(std::int64_t remained);                  // "25:02:05"
std::string GetTimeInStringFormatMinuteAndSeconds(std::int64_t remained);  // "2:05", without the hours
std::string GetRemainedTimeInStringFormat(std::int64_t endUnix);
/// The largest unit and the next below: "1 روز و 3 ساعت". The amount is what remains, or else an end in Unix seconds.
std::string GetRemainedTimeInPersianFormat(std::int64_t amount, bool isRemainedTime = true);
std::string GetNumberOfDayOrdinalText(int number);  // "روز اول" to "روز دهم"; throws std::out_of_range beyond

// Random values.
std::size_t GetRandomIndex(std::size_t count);          // below count
double GetRandomNumber(double lowest, double highest);  // both may come
bool GetRandomBool(double positiveRate);
std::string GenerateRandomString(int count);  // Latin letters and digits
/// Each coordinate that is -1 becomes a number from -radius to radius.
std::array<double, 3> GetRandomVector3(double radius, double x = -1, double y = -1, double z = -1);
/// The same from -minRadius to maxRadius.
std::array<double, 3> GetRandomVector3(double minRadius, double maxRadius, double x, double y, double z);
/// Throws for an empty list.
template <class T> const T& SelectRandomFromList(const std::vector<T>& list) {
    return list.at(GetRandomIndex(list.size()));
}
template <class T> std::vector<T> Shuffle(std::vector<T> list) {
    for (std::size_t n = list.size(); n > 1; --n)
        std::swap(list[GetRandomIndex(n)], list[n - 1]);
    return list;
}

// Flags in a text of 0 and 1, one a place.
/// The text with that flag set; with `canDeactivate` a flag that is there turns over instead.
std::string SaveAsBinary(int index, std::string flags, bool canDeactivate);
bool HasInBinary(int index, std::string_view flags);

/// Rich text in a named colour, for the log.
inline std::string Colorize(const std::string& text, const std::string& color) {
    return "<color=" + color + ">" + text + "</color>";
}

/// The line through two points, at x.
inline double GetProportionRation(double x1, double y1, double x2, double y2, double x) {
    return y1 + (y2 - y1) * (x - x1) / (x2 - x1);
}

}  // namespace foundation::Utility
