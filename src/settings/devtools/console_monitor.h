#pragma once
#include "foundation/analytics/analytics_services.h"
#include "settings/devtools/console_feed.h"
#include "settings/devtools/log_stream.h"

namespace devtools {

/// Fills the console's pages "Log" and "Analytics", and the status line that shows the latest log line on every page.
class ConsoleMonitor final : public engine::Component {
public:
    static const engine::TypeOf<ConsoleMonitor> type;
    void OnCreate() override;

private:
    void AddLogLine(const LogMessage& message);
    void AddAnalyticsCall(const analytics::AnalyticsCall& call);

    engine::Ref<ConsoleFeed> logFeed;
    engine::Ref<ConsoleFeed> analyticsFeed;
    engine::Ref<engine::Label> status;
};

}  // namespace devtools
