/*
 * Checks how a span of time is written as a clock, with and without days.
 */
#include "foundation/util/clock_text.h"

#include <gtest/gtest.h>

namespace foundation {
namespace {

using namespace std::chrono_literals;

TEST(ClockTexts, PadEachFieldAndShowAnEndedTimeAsZeros) {
    // Parts of a second are dropped, not rounded up. 51 h are 2 days and 3 h: the plain clock
    // shows 03 and loses the days. The days field grows to three digits at 100.
    const struct {
        std::chrono::milliseconds time;
        const char *clock, *withDays;
    } rows[] = {{-25h, "00:00:00", "00:00:00:00"},
                {999ms, "00:00:00", "00:00:00:00"},
                {24h - 1ms, "23:59:59", "00:23:59:59"},
                {51h + 7min + 9s, "03:07:09", "02:03:07:09"},
                {2400h, "00:00:00", "100:00:00:00"}};
    for (auto& row : rows) {
        EXPECT_EQ(ClockText(row.time), row.clock);
        EXPECT_EQ(ClockTextWithDays(row.time), row.withDays);
    }
}

}  // namespace
}  // namespace foundation
