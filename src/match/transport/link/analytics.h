/*
 * Turns the results of connecting and reconnecting into design events and raises them. The public
 * reports build the id from fixed parts and pass through Send, so the naming of the events stays
 * in one place.
 */
#pragma once
#include "foundation/analytics/micro_events.h"
#include "match/transport/link/network_config.h"

namespace match {

/// How connections go, for the statistics: "GameServer:Connect:udp:ok" with the number of endpoints,
/// "GameServer:Reconnect:gave_up" with the seconds.
struct GameServerConnectionAnalytics : analytics::DesignEvent, analytics::IDesignAnalyticsValue {
    // The flag tells a missing value from a real 0: without a value the base gets false and 0.
    explicit GameServerConnectionAnalytics(std::string id, std::optional<float> value = {})
        : DesignEvent(std::move(id)), IDesignAnalyticsValue{value.has_value(), value.value_or(0)} {}

    static void ReportConnected(GameTransportKind kind, std::size_t candidates) {
        Connect(kind, ":ok", float(candidates));
    }
    static void ReportFailed(GameTransportKind kind) { Connect(kind, ":fail", {}); }
    // The colon is already in the prefix, so the result is a bare word such as "gave_up".
    static void ReportReconnect(const std::string& result, float seconds) {
        Send("GameServer:Reconnect:" + result, seconds);
    }

private:
    // Here the result brings its own colon: "udp" and ":fail" give "GameServer:Connect:udp:fail",
    // which goes out without a value.
    static void Connect(GameTransportKind kind, const char* result, std::optional<float> value) {
        Send("GameServer:Connect:" + GameServerTransportSelector::NameOf(kind) + result, value);
    }
    static void Send(std::string id, std::optional<float> value) {
        foundation::Raise(GameServerConnectionAnalytics(std::move(id), value));
    }
};

}  // namespace match
