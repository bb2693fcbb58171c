/*
 * Keeps how far the device's clock is ahead of the server's and derives the game's times from it;
 * it also words remaining times, draws random values and edits flags in a text. SetServerTime has
 * to come before times can go by the server: until then, and once the game it was called in is
 * over, the offset counts as zero. Remaining times build on GetServerUnixTime, and the random
 * functions on GetRandomIndex or GetRandomNumber.
 */
#include "foundation/util/utility.h"

#include <stdexcept>

#include "engine/device/device.h"
#include "engine/kernel/chance.h"
#include "engine/kernel/clock.h"
#include "engine/kernel/loop.h"
#include "foundation/util/clock_text.h"

namespace foundation::Utility {
namespace {

struct {
    engine::LifeMark game;
    TimeSpan deviceAhead;
} server;  // known as long as that game runs

DateTime DeviceNow() { return DateTime(TimeSpan(engine::UnixMillis())); }
TimeSpan DeviceAhead() { return server.game.Alive() ? server.deviceAhead : TimeSpan(0); }

}  // namespace

void SetServerTime(std::int64_t serverUtc) {
    // With the device at 1000 s and the server at 940 s the device is 60 s ahead. GetDateTimeUtc()
    // then takes 60 s off, while GetDateTimeUtc(serverUtc) adds them to a moment of the server.
    server = {engine::Loop::Get().Life(), DeviceNow() - GetDateTime(serverUtc)};
}
bool IsServerTimeKnown() { return server.game.Alive(); }
DateTime GetDateTimeUtc() { return DeviceNow() - DeviceAhead(); }
DateTime GetDateTimeUtc(std::int64_t serverUtc) { return GetDateTime(serverUtc) + DeviceAhead(); }
std::int64_t GetCurrentUnixTime() { return engine::UnixSeconds(); }
std::int64_t GetServerUnixTime() { return GetUtcTime(GetDateTimeUtc()); }
// Meant for reading the wall clock's date and hour: with the offset added it no longer names the
// same moment.
std::int64_t GetLocalCurrentUnixTime() { return GetUtcTime(ToLocal(GetDateTime(GetCurrentUnixTime()))); }

std::int64_t GetServerTimeDifferenceInSeconds() {
    // A device that is one second behind gives -1 as well; IsServerTimeKnown tells the two cases
    // apart.
    return server.game.Alive() ? server.deviceAhead / std::chrono::seconds(1) : -1;
}
TimeSpan GetTimeDiffrenceTimeSpan() { return DeviceAhead(); }
TimeSpan GetDateTimeNow(TimeSpan serverUtc) {
    // The sum isn't wrapped at midnight: 23:00 and an offset of 210 minutes give 26:30.
    return serverUtc + DeviceAhead() + std::chrono::minutes(engine::Device::Get().UtcOffsetMinutes());
}
float GetSecondDiff(DateTime since) { return float(ToSeconds(GetDateTimeUtc() - since)); }

DateTime GetDateTime(std::int64_t unixSeconds) { return DateTime(std::chrono::seconds(unixSeconds)); }
std::int64_t GetUtcTime(DateTime time) { return time.time_since_epoch() / std::chrono::seconds(1); }

std::int64_t GetRemainedTime(std::int64_t endUnix) { return endUnix - GetServerUnixTime(); }
std::int64_t GetRemainedTime(DateTime end) { return GetRemainedTime(GetUtcTime(end)); }

std::string GetTimeInStringFormat(std::int64_t remained) {
    remained = std::max<std::int64_t>(remained, 0);
    // Divides by 3600 instead of calling GetRemainedHour, which leaves out whole days: 90125
    // seconds are 25 hours here, not 1.
    return fmt::format("{}:{}:{}", remained / 3600, TwoDigits(GetRemainedMinute(remained)),
                       TwoDigits(GetRemainedSecond(remained)));
}
std::string GetTimeInStringFormatMinuteAndSeconds(std::int64_t remained) {
    remained = std::max<std::int64_t>(remained, 0);
    return fmt::format("{}:{}", GetRemainedMinute(remained), TwoDigits(GetRemainedSecond(remained)));
}
std::string GetRemainedTimeInStringFormat(std::int64_t endUnix) {
    return GetTimeInStringFormat(GetRemainedTime(endUnix));
}

std::string GetRemainedTimeInPersianFormat(std::int64_t amount, bool isRemainedTime) {
    const std::int64_t left = std::max<std::int64_t>(isRemainedTime ? amount : GetRemainedTime(amount), 0);
    struct Unit {
        int count;
        const char* name;
    };
    const Unit units[] = {{GetRemainedDay(left), " روز"},
                          {GetRemainedHour(left), " ساعت"},
                          {GetRemainedMinute(left), " دقیقه"},
                          {GetRemainedSecond(left), " ثانیه"}};
    // Stops at the seconds even when they are 0, so that a time that is over still gives a text.
    int largest = 0;
    while (largest < 3 && units[largest].count == 0)
        ++largest;
    std::string text = std::to_string(units[largest].count) + units[largest].name;
    // Only the unit directly below is added, and only if it isn't 0: 86700 seconds are a day, no
    // hours and 5 minutes, and show as one day alone.
    if (largest < 3 && units[largest + 1].count > 0)
        text += fmt::format(" و {}{}", units[largest + 1].count, units[largest + 1].name);
    return text;
}

std::string GetNumberOfDayOrdinalText(int number) {
    static const char* const ordinals[] = {"اول", "دوم", "سوم", "چهارم", "پنجم", "ششم", "هفتم", "هشتم", "نهم", "دهم"};
    if (number < 1 || number > 10) throw std::out_of_range("number: Number out of supported range (1-10)");
    return std::string("روز ") + ordinals[number - 1];
}

std::size_t GetRandomIndex(std::size_t count) {
    // Without this, `count - 1` would wrap round to the largest number.
    if (count == 0) throw std::out_of_range("there is nothing to choose from");
    return std::uniform_int_distribution<std::size_t>(0, count - 1)(engine::Chance());
}
double GetRandomNumber(double lowest, double highest) {
    // The distribution leaves out its upper end, so the end is moved to the next double above to
    // let `highest` itself come.
    return std::uniform_real_distribution(lowest, std::nextafter(highest, HUGE_VAL))(engine::Chance());
}
// A rate of 0.25 comes true about one time in four.
bool GetRandomBool(double positiveRate) { return positiveRate >= GetRandomNumber(0, 1); }

std::string GenerateRandomString(int count) {
    static constexpr std::string_view letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
    std::string text;
    while (count-- > 0)
        text += letters[GetRandomIndex(letters.size())];
    return text;
}

std::array<double, 3> GetRandomVector3(double radius, double x, double y, double z) {
    return GetRandomVector3(radius, radius, x, y, z);
}

// -1 marks a coordinate to be drawn, so it can't be asked for as a fixed value. Each is drawn on
// its own, which spreads the points over a box and not a ball.
std::array<double, 3> GetRandomVector3(double minRadius, double maxRadius, double x, double y, double z) {
    std::array result{x, y, z};
    for (double& value : result)
        if (value == -1) value = GetRandomNumber(-minRadius, maxRadius);
    return result;
}

std::string SaveAsBinary(int index, std::string flags, bool canDeactivate) {
    const auto place = std::size_t(index);
    if (flags.size() <= place) {
        // Fills the places in between with zeros: index 3 in "1" gives "100" and then "1001".
        flags.resize(place, '0');
        return flags + '1';
    }
    if (canDeactivate) flags[place] = flags[place] == '0' ? '1' : '0';
    return flags;
}

// A place outside the text counts as a flag that isn't set. The sign is checked before the cast,
// which would turn a negative index into a huge one.
bool HasInBinary(int index, std::string_view flags) {
    return index >= 0 && std::size_t(index) < flags.size() && flags[std::size_t(index)] == '1';
}

}  // namespace foundation::Utility
