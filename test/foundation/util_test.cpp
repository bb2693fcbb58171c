/*
 * Checks the general helpers for time, text flags, chance, dates, JSON reading and store links.
 * Most tests run a table of inputs against expected values, with edge cases such as zero,
 * negative, missing and malformed input beside the plain ones. The fixture collects log lines, so
 * a test can also check what a helper reports when it falls back to a default. Time tests rest on
 * the fixture's fixed epoch and move the clock by running the loop.
 */
#include "foundation/util/json_getters.h"
#include "foundation/util/link_opening.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "test/support/game_test.h"
#include "test/support/recording_device.h"

using namespace foundation;
using engine::Json;

namespace {

struct Utilities : test::GameTest {
    Utilities() {
        // The reader is shared by the whole program and captures this fixture, so the destructor
        // has to clear it before the log is gone.
        logReader = [this](LogLevel, const std::string& line) { log.push_back(line); };
    }
    ~Utilities() override { logReader = nullptr; }
    std::vector<std::string> log;
};

TEST_F(Utilities, TheClockGoesByTheServer) {
    // The epoch is in milliseconds, while the helpers count in seconds.
    const std::int64_t device = epoch / 1000;
    EXPECT_EQ(Utility::GetDateTimeUtc(), Utility::GetDateTime(device));
    // Without a server time the difference reads -1. The loop below therefore also sets a real
    // difference of -1, which must not be mistaken for the unset state.
    EXPECT_EQ(Utility::GetServerTimeDifferenceInSeconds(), -1);
    for (int ahead : {30, -1}) {  // one second behind is a difference like any other
        Utility::SetServerTime(device - ahead);
        EXPECT_EQ(Utility::GetDateTimeUtc(), Utility::GetDateTime(device - ahead));
        // A server second is shifted by the difference: with the device 30 ahead, device - 30
        // comes back as the device's own second.
        EXPECT_EQ(Utility::GetDateTimeUtc(device - ahead), Utility::GetDateTime(device));
        EXPECT_EQ(Utility::GetServerTimeDifferenceInSeconds(), ahead);
    }
    EXPECT_EQ(Utility::GetCurrentUnixTime(), device);
    loop.Run(10);
    // The loop ended with the server at device + 1. Ten seconds later it stands at device + 11, so
    // 10 have passed since device + 1, and 60 - 11 = 49 remain until device + 60.
    EXPECT_FLOAT_EQ(Utility::GetSecondDiff(Utility::GetDateTime(device + 1)), 10);
    EXPECT_EQ(Utility::GetRemainedTime(device + 60), 49) << "the device is a second behind";
}

TEST_F(Utilities, RemainingTimes) {
    const int minute = 60, hour = 3600, day = 86400;
    // The Persian text names the largest unit and the one directly below it, leaving the latter
    // out when it is zero: a day and a minute is just one day. The clock form lets hours run past
    // 24, so 90061 seconds give 25:01:01. Negative times count as zero.
    for (auto& [left, persian, clock] :
         std::vector<std::tuple<int, std::string, std::string>>{{day + hour + minute + 1, "1 روز و 1 ساعت", "25:01:01"},
                                                                {day + minute, "1 روز", "24:01:00"},
                                                                {hour + minute, "1 ساعت و 1 دقیقه", "1:01:00"},
                                                                {hour + 5, "1 ساعت", "1:00:05"},
                                                                {61, "1 دقیقه و 1 ثانیه", "0:01:01"},
                                                                {59, "59 ثانیه", "0:00:59"},
                                                                {0, "0 ثانیه", "0:00:00"},
                                                                {-100, "0 ثانیه", "0:00:00"}}) {
        EXPECT_EQ(Utility::GetRemainedTimeInPersianFormat(left), persian);
        // With false the argument is a moment in Unix time rather than a length, so the current
        // time is added to get the same text.
        EXPECT_EQ(Utility::GetRemainedTimeInPersianFormat(Utility::GetCurrentUnixTime() + left, false), persian);
        EXPECT_EQ(Utility::GetTimeInStringFormat(left), clock);
    }
    // 3725 seconds are 1:02:05, and this form drops the hour.
    EXPECT_EQ(Utility::GetTimeInStringFormatMinuteAndSeconds(3725), "2:05");
    EXPECT_EQ(Utility::GetNumberOfDayOrdinalText(10), "روز دهم");
    // Ordinals start at one, so zero is out of range rather than an empty text.
    EXPECT_THROW(Utility::GetNumberOfDayOrdinalText(0), std::out_of_range);
}

TEST_F(Utilities, FlagsInAText) {
    // Flag 3 joins a text that held just flag 0, and zeros fill the gap between them.
    EXPECT_EQ(Utility::SaveAsBinary(3, "1", false), "1001");
    EXPECT_EQ(Utility::SaveAsBinary(0, "0", false), "0");
    EXPECT_EQ(Utility::SaveAsBinary(0, "0", true), "1");
    EXPECT_TRUE(Utility::HasInBinary(3, "1001"));
    // The text holds flags 0 to 3; asking beyond its end answers false and does not throw.
    EXPECT_FALSE(Utility::HasInBinary(4, "1001"));
}

TEST_F(Utilities, Chance) {
    const std::vector<int> numbers{1, 2, 3, 4, 5, 6, 7, 8};
    std::set<std::vector<int>> orders;
    for (int i = 0; i < 20; ++i) {
        auto shuffled = Utility::Shuffle(numbers);
        orders.insert(shuffled);
        EXPECT_TRUE(std::is_permutation(shuffled.begin(), shuffled.end(), numbers.begin(), numbers.end()));
        // The second argument is the exact x, while y and z stay within the first argument on
        // either side of zero.
        auto [x, y, z] = Utility::GetRandomVector3(2, 5);
        EXPECT_TRUE(x == 5 && std::abs(y) <= 2 && std::abs(z) <= 2);
        EXPECT_GE(Utility::GetRandomVector3(0, 3, -1, 0, 0)[0], 0);
    }
    // Eight numbers have 40320 orders, so twenty fair shuffles hardly ever repeat, and a bound of
    // ten leaves ample room for chance.
    EXPECT_GT(orders.size(), 10u);
    EXPECT_NE(Utility::GenerateRandomString(20), Utility::GenerateRandomString(20));
    EXPECT_THROW(Utility::SelectRandomFromList(std::vector<int>()), std::out_of_range);
}

TEST_F(Utilities, DatesAndTimes) {
    const DateTime time = Utility::GetDateTime(1'774'069'200);
    // Each text names the same moment: 08:30 at +03:30 is 05:00 UTC, and 23:00 at -06 is 05:00 on
    // the next day. A text without an offset is read as UTC.
    for (const char* text : {"2026-03-21T05:00:00Z", "2026-03-21T08:30:00+03:30", "2026-03-21T08:30+0330",
                             "2026-03-20 23:00:00.000000-06", "2026-03-21T05:00:00"})
        EXPECT_EQ(ParseDateTime(text), time) << text;
    EXPECT_EQ(ParseDateTime("2026-03-21"), time - std::chrono::hours(5));
    // A step of seven TimeSpan units must survive writing and reading, so the written form may not
    // round it away.
    EXPECT_EQ(ParseDateTime(FormatDateTime(time + TimeSpan(7))), time + TimeSpan(7));
    // Refused are days and hours that don't exist, text left over after the time, and an hour
    // without minutes.
    for (const char* text :
         {"", "tomorrow", "2026-02-30", "2026-03-21T25:00:00", "2026-03-21T05:00:00 o'clock", "2026-03-21T05"})
        EXPECT_EQ(ParseDateTime(text), std::nullopt) << text;
}

TEST_F(Utilities, SolarHijriDays) {
    // The dates sit on the edges of the calendar: month six has 31 days, year 1402 ends on day 29
    // and the leap year 1403 on day 30.
    for (auto& [day, solar] : std::vector<std::pair<const char*, SolarDate>>{{"2024-03-19", {1402, 12, 29}},
                                                                             {"2024-03-20", {1403, 1, 1}},
                                                                             {"2024-07-28", {1403, 5, 7}},
                                                                             {"2024-09-21", {1403, 6, 31}},
                                                                             {"2024-09-22", {1403, 7, 1}},
                                                                             {"2025-03-20", {1403, 12, 30}},
                                                                             {"2025-03-21", {1404, 1, 1}},
                                                                             {"1979-02-11", {1357, 11, 22}},
                                                                             {"2030-12-31", {1409, 10, 10}}}) {
        // Adding 23 hours shows that the time of day doesn't push the result into the next day;
        // the way back gives midnight.
        EXPECT_EQ(ToSolarDate(*ParseDateTime(day) + std::chrono::hours(23)), solar) << day;
        EXPECT_EQ(FromSolarDate(solar), ParseDateTime(day)) << day;
    }
}

TEST_F(Utilities, JsonGetters) {
    using namespace NodeJsonExtention;
    const Json node = Json::Parse(
        R"({"n": 7, "t": "12", "big": 5000000000, "f": "2.5", "on": "true", "none": null, "list": [1], "map": {"a": 1}, "day": "2026-03-21T05:00:00Z"})");
    EXPECT_EQ(GetInt(node, "t", 0), 12);
    EXPECT_EQ(GetInt(node, "missing", 3), 3);
    // A null counts as missing for a number and yields the default. GetString differs below: a
    // null gives an empty text, and its default serves only when there is no such member.
    EXPECT_EQ(GetInt(node, "none", 3), 3);
    EXPECT_EQ(GetLong(node, "big"), 5'000'000'000);
    EXPECT_EQ(GetDouble(node, "f"), 2.5);
    EXPECT_EQ(GetFloat(node, "n"), 7);
    EXPECT_TRUE(GetBoolean(node, "on") && GetBoolean(node, "n") && GetBoolean(node, "missing", true));
    EXPECT_EQ(GetString(node, "n"), "7");
    EXPECT_EQ(GetString(node, "none", "x"), "");
    EXPECT_EQ(GetString(Json(), "n", "x"), "x");
    EXPECT_EQ(GetJsonArray(node, "missing").Size(), 0u);
    // A missing node can be searched further without a check at every level, and the default still
    // arrives at the end.
    EXPECT_EQ(GetInt(GetJsonNode(GetJsonNode(node, "missing"), "deeper"), "n", 4), 4);
    EXPECT_EQ(Get(node, "missing"), Json("-1"));
    EXPECT_THROW(GetInt(node, "map"), engine::JsonError);
    // 5000000000 doesn't fit an int, so it throws instead of being cut down; GetLong above reads
    // the same member.
    EXPECT_THROW(GetInt(node, "big"), engine::JsonError);
    EXPECT_THROW(GetBoolean(node, "list"), engine::JsonError);
    EXPECT_THROW(GetJsonArray(node, "map"), engine::JsonError);
    EXPECT_EQ(GetDateTime(node, "day"), ParseDateTime("2026-03-21T05:00:00Z"));
    // The text 12 is no date, so the current server time is returned and the log names the key.
    EXPECT_EQ(GetDateTime(node, "t"), Utility::GetDateTimeUtc());
    EXPECT_EQ(log, std::vector<std::string>{"t it is not date format!"});
}

TEST_F(Utilities, StoreLinksAreRecognised) {
    using BazaarLinkOpener::TryGetBazaarUri;
    // An address that already has the store's scheme is only trimmed; its capital letter stays.
    EXPECT_EQ(TryGetBazaarUri("  Bazaar://details?id=com.a.b "), "Bazaar://details?id=com.a.b");
    // Scheme, host and path word match in any case, and www, a port, a query or further path parts
    // don't matter. Only the package name is carried over.
    for (const char* url : {"https://cafebazaar.ir/app/com.a_1.b", "HTTP://www.CafeBazaar.ir/APP/com.a_1.b/?l=en#top",
                            "https://cafebazaar.ir:443/app/com.a_1.b/reviews"})
        EXPECT_EQ(TryGetBazaarUri(url), "bazaar://details?id=com.a_1.b") << url;
    // Refused are paths without a full package name, other schemes, and hosts that merely contain
    // the store's name, whether as a prefix or before an @ sign.
    for (const char* url :
         {"", "  ", "https://cafebazaar.ir/apps/com.a.b", "https://cafebazaar.ir/app/game",
          "https://cafebazaar.ir/app/com.a-b", "https://cafebazaar.ir.evil.com/app/com.a.b",
          "https://cafebazaar.ir@evil.com/app/com.a.b", "ftp://cafebazaar.ir/app/com.a.b", "https://cafebazaar.ir"})
        EXPECT_EQ(TryGetBazaarUri(url), std::nullopt) << url;
}

TEST_F(Utilities, StoreLinksFallBackToTheSystem) {
    test::RecordingDevice device;
    const std::string link = "https://cafebazaar.ir/app/com.a.b";
    device.opensIntents = true;
    ApplicationOpenUrlHelper::OpenUrl(link);
    EXPECT_EQ(device.intents.at(0).data, "bazaar://details?id=com.a.b");
    EXPECT_EQ(device.intents.at(0).package, "com.farsitel.bazaar");
    EXPECT_TRUE(device.links.empty());
    device.opensIntents = false;
    ApplicationOpenUrlHelper::OpenUrl(link);
    ApplicationOpenUrlHelper::OpenUrl("https://example.com");
    // Two intents for three calls: the plain web address never goes to the store's app.
    EXPECT_EQ(device.intents.size(), 2u);
    EXPECT_EQ(log, std::vector<std::string>{
                       "[BazaarLinkOpener] Bazaar could not open bazaar://details?id=com.a.b: no app takes it"});
    EXPECT_EQ(device.links, (std::vector<std::string>{link, "https://example.com"}));
}

}  // namespace
