/*
 * Turns a span of time into text and back, to the millisecond, with the sign, the days and the
 * fraction optional.
 */
#include "match/transport/contract/chat.h"

using namespace std::chrono;

void engine::JsonForm<foundation::TimeSpan>::Read(const Json& from, foundation::TimeSpan& to) {
    int days = 0, hour = 0, minute = 0, read = 0;
    double second = 0;
    const std::string& text = from.String();
    const char* rest = text.c_str() + (text.starts_with('-') ? 1 : 0);
    // Days are there only if a dot comes before the first colon. In "1.02:03:04.5" it does, and
    // rest moves on to "02:03:04.5"; in "02:03:04.5" the dot belongs to the seconds.
    if (text.find('.') < text.find(':') && std::sscanf(rest, "%9d.%n", &days, &read) == 1) rest += read;
    // The last %n must land on the end of the text, so trailing characters are refused. The
    // negated range check also refuses NaN, which fails both comparisons.
    if (std::sscanf(rest, "%2d:%2d:%lf%n", &hour, &minute, &second, &read) != 3 || rest[read] ||
        !(second >= 0 && second < 60))
        throw JsonError("expected a span of time in place of " + from.Text());
    // Adding 0.5 rounds to the nearest millisecond where the cast alone would cut off.
    to = hours(24 * std::int64_t(days) + hour) + minutes(minute) + milliseconds(std::int64_t(second * 1000 + 0.5));
    if (text.starts_with('-')) to = -to;
}

engine::Json engine::JsonForm<foundation::TimeSpan>::Write(foundation::TimeSpan span) {
    // The sign is taken off first: floor rounds down, so minus one hour would otherwise split into
    // minus one day and 23 hours.
    const auto size = abs(span);
    const auto whole = floor<days>(size);
    const hh_mm_ss clock(size - whole);
    std::string text = span.count() < 0 ? "-" : "";
    if (whole.count() > 0) text += fmt::format("{}.", whole.count());
    text += fmt::format("{:02}:{:02}:{:02}", clock.hours().count(), clock.minutes().count(), clock.seconds().count());
    // Three digits of milliseconds and four zeros make seven decimals: 500 ms gives ".5000000".
    if (clock.subseconds().count() > 0) text += fmt::format(".{:03}0000", clock.subseconds().count());
    return text;
}
