#include "match/transport/contract/chat.h"

using namespace std::chrono;

void engine::JsonForm<foundation::TimeSpan>::Read(const Json& from, foundation::TimeSpan& to) {
    int days = 0, hour = 0, minute = 0, read = 0;
    double second = 0;
    const std::string& text = from.String();
    const char* rest = text.c_str() + (text.starts_with('-') ? 1 : 0);
    if (text.find('.') < text.find(':') && std::sscanf(rest, "%9d.%n", &days, &read) == 1) rest += read;
    if (std::sscanf(rest, "%2d:%2d:%lf%n", &hour, &minute, &second, &read) != 3 || rest[read] ||
        !(second >= 0 && second < 60))
        throw JsonError("expected a span of time in place of " + from.Text());
    to = hours(24 * std::int64_t(days) + hour) + minutes(minute) + milliseconds(std::int64_t(second * 1000 + 0.5));
    if (text.starts_with('-')) to = -to;
}

engine::Json engine::JsonForm<foundation::TimeSpan>::Write(foundation::TimeSpan span) {
    std::int64_t all = std::abs(span.count());
    char text[64];
    int end = std::snprintf(text, sizeof text, "%s%.0lld", span.count() < 0 ? "-" : "", (long long)(all / 86'400'000));
    if (all >= 86'400'000) text[end++] = '.';
    end += std::snprintf(text + end, sizeof text - end, "%02d:%02d:%02d", int(all / 3'600'000 % 24),
                         int(all / 60'000 % 60), int(all / 1000 % 60));
    if (all % 1000) std::snprintf(text + end, sizeof text - end, ".%03d0000", int(all % 1000));
    return text;
}
