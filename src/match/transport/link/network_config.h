#pragma once
#include <chrono>

#include "engine/kernel/record.h"
#include "match/transport/link/game_transport.h"

namespace match {

/// How the server wants its game server to be reached, and how an interrupted match may go on. Missing values keep
/// their defaults.
struct GameServerNetworkConfig {
    struct TransportSection {
        std::string Mode = "force", ForceTransport = "udp";  // "auto" tries several; anything else forces one
        std::vector<std::string> AutoOrder = {"udp", "wss", "ws"};
        std::string Udp, WsUrl, WssUrl;  // without Udp the address from the common configuration holds
        int ConnectTimeoutMs = 10000, WsPingIntervalMs = 2000, WsCloseAfterNoMessageMs = 10000;
        FIELDS(kSnakeCase, Mode, ForceTransport, AutoOrder, Udp, WsUrl, WssUrl, ConnectTimeoutMs, WsPingIntervalMs,
               WsCloseAfterNoMessageMs)
    };
    struct ReconnectSection {
        bool Enabled = false;
        int GracePeriodSeconds = 7, ClientMarginSeconds = 5;
        std::vector<int> BackoffMs = {500, 1000, 2000, 4000};
        FIELDS(kSnakeCase, Enabled, GracePeriodSeconds, ClientMarginSeconds, BackoffMs)
    };
    TransportSection Transport;
    ReconnectSection Reconnect;
    FIELDS(kSnakeCase, Transport, Reconnect)

    static std::optional<GameServerNetworkConfig> Parse(const std::string& json);  // why not, the log tells
    std::string ToJson() const { return engine::ToJson(*this).Text(); }
    bool IsAutoMode() const;
    std::chrono::seconds ReconnectWindow() const;
    int BackoffForAttempt(int attempt) const;  // milliseconds; attempts count from 0
};

/// The last good configuration and the transport that last worked. Both outlive the game's end.
struct GameServerNetworkConfigStore {
    /// Keeps the old one when the new is not valid. `source` is for the log.
    static void Update(const std::string& json, const std::string& source);
    static GameServerNetworkConfig Current();
    static std::string LastSuccessfulTransport();
    static void RememberSuccessfulTransport(GameTransportKind kind);
};

struct GameServerTransportSelector {
    /// The endpoints to try, in order; none when there is no address.
    static std::vector<GameServerEndpoint> Select(const GameServerNetworkConfig& config,
                                                  const std::string& legacyUdpHost, int legacyUdpPort,
                                                  const std::string& lastSuccessfulTransport);
    static std::string NameOf(GameTransportKind kind);  // "udp", "ws", "wss"
};

}  // namespace match
