/*
 * Turns log messages and analytics calls into feed entries with a tag, a colour, a short text,
 * details and a time. OnCreate subscribes to both sources, and from then on each message or call
 * passes through its own method into its own feed. Log lines also set the status label. Without
 * analytics services only the log part runs.
 */
#include "settings/devtools/console_monitor.h"

#include "engine/kernel/clock.h"
#include "engine/kernel/utf8.h"
#include "foundation/util/clock_text.h"
#include "foundation/util/date_time.h"

using namespace engine;

namespace devtools {

const TypeOf<ConsoleMonitor> ConsoleMonitor::type{
    "Features.DevTools.ConsoleMonitor",
    {Field("logFeed", &ConsoleMonitor::logFeed), Field("analyticsFeed", &ConsoleMonitor::analyticsFeed),
     Field("status", &ConsoleMonitor::status)}};

namespace {

// In the order of LogType and of AnalyticsService.
constexpr unsigned kLogColors[] = {0xFF9DB2, 0xFFE066, 0xC9BEF5};
// Both tables are indexed by the enum's number, so a new service or log type needs its colour here
// too, or the lookup reads past the end.
constexpr unsigned kServiceColors[] = {0x7FE0FF, 0xFF9DB2, 0xFFB45C, 0x6BF0B6, 0xFFE066, 0xC9A8FF};

constexpr int kSummaryLength = 200;
constexpr int kDetailsLength = 30'000;

/// "14:05:09" on the device's clock.
std::string TimeOfDay(std::int64_t unixMillis) {
    const auto local = foundation::ToLocal(foundation::DateTime(foundation::TimeSpan(unixMillis)));
    return foundation::ClockText(local.time_since_epoch());
}

/// The start of a text, on one line.
std::string Summary(const std::string& text) {
    // Cut by the UTF-8 helper rather than by bytes, so that no character is split.
    std::string summary(utf8::Cut(text, kSummaryLength));
    std::ranges::replace(summary, '\n', ' ');
    return summary;
}

/// A string without its quotes, a number without the noise in its last digits.
std::string Plain(const Json& value) {
    if (!value.IsNumber()) return value.Or(value.Text());
    char text[32];
    // Seven significant digits turn 0.30000001192 into "0.3", but also 12345678 into
    // "1.234568e+07". The longest such text fits the buffer easily.
    std::snprintf(text, sizeof text, "%.7g", value.Number());
    return text;
}

}  // namespace

void ConsoleMonitor::OnCreate() {
    LogStream::Get().received.Add(this, &ConsoleMonitor::AddLogLine);
    auto* services = foundation::ServiceLocator::TryFind<analytics::AnalyticsServices>();
    if (!services) return;
    // Calls made before this component existed are added first, in their given order, and the
    // subscription follows, so later calls land in front of them.
    for (const auto& call : services->Calls())
        AddAnalyticsCall(call);
    services->called.Add(this, &ConsoleMonitor::AddAnalyticsCall);
}

void ConsoleMonitor::AddLogLine(const LogMessage& message) {
    FeedEntry entry{.tag = EnumName(message.type),
                    .color = Color::Hex(kLogColors[int(message.type)]),
                    .text = Summary(message.text),
                    .details = std::string(utf8::Cut(message.text, kDetailsLength)),
                    .time = TimeOfDay(UnixMillis())};
    // The status is set from the entry before the entry is moved into the feed.
    status->SetText(entry.text);
    status->color = entry.color;
    logFeed->Add(std::move(entry));
}

void ConsoleMonitor::AddAnalyticsCall(const analytics::AnalyticsCall& call) {
    std::string values;
    // The row lists just the values, so 3 and "Daily" read "3  ·  Daily"; the names appear in the
    // details.
    for (const auto& [name, value] : call.arguments.Members())
        values += (values.empty() ? "" : "  ·  ") + Plain(value);
    analyticsFeed->Add({.tag = EnumName(call.service) + "  " + call.operation,
                        .color = Color::Hex(kServiceColors[int(call.service)]),
                        .text = Summary(values),
                        .details = call.arguments.Text(2),
                        .time = TimeOfDay(call.unixMillis)});
}

}  // namespace devtools
