/*
 * Checks the day and time texts that chat messages show for a local timestamp, against a clock set
 * in UTC. Each case sets the clock, converts one timestamp and compares both texts.
 */
#include "ui/texts/date_time_tool.h"

#include "test/support/game_test.h"
#include "test/support/recording_device.h"

namespace {

struct DateTimeToolTest : test::GameTest {
    test::RecordingDevice device;  // in Tehran, 3:30 ahead of UTC
};

TEST_F(DateTimeToolTest, NamesRecentDaysAndDatesOlderOnes) {
    // Days are counted on the device's calendar: 21:00 UTC is 00:30 on the next day there, so noon
    // of August 5 is already yesterday. At 10:00 UTC it is 13:30 locally, so a message of July 29
    // at 13:30 still gets a weekday, and one a minute older gets a Jalali date.
    const struct {
        const char* nowInUtc;
        const char* local;
        const char* day;
        const char* time;
    } cases[] = {
        {"2024-08-05T10:00:00", "2024-08-05T09:05:00", "امروز", "09 : 05"},
        {"2024-08-05T10:00:00", "2024-08-04T23:59:00", "دیروز", "23 : 59"},
        {"2024-08-05T21:00:00", "2024-08-05T12:00:00", "دیروز", "12 : 00"},  // past midnight on the device
        {"2024-08-05T10:00:00", "2024-08-02T00:10:00", "جمعه", "00 : 10"},
        {"2024-08-05T10:00:00", "2024-07-29T13:30:00", "دو شنبه", "13 : 30"},  // exactly a week ago
        {"2024-08-05T10:00:00", "2024-07-29T13:29:00", "1403/5/8", "13 : 29"},
        {"2024-08-05T10:00:00", "2024-08-10T10:00:00", "شنبه", "10 : 00"},     // in the future
        {"2024-07-22T10:00:00", "2024-07-21T10:00:00", "یک شنبه", "10 : 00"},  // the last day of the month before
    };
    for (const auto& each : cases) {
        epoch = foundation::ParseDateTime(each.nowInUtc)->time_since_epoch().count();
        const auto texts = ui::DateTimeTool::ConvertDateForChatMessage(*foundation::ParseDateTime(each.local));
        EXPECT_EQ(texts.day, each.day) << each.local;
        EXPECT_EQ(texts.time, each.time);
    }
}

}  // namespace
