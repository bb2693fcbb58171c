#pragma once
#include "match/transport/link/game_server.h"

namespace match {

/// A GameServer with control over the connection.
class GameServerConnectionService : public GameServer {
public:
    virtual LiteNetLibClient& GetClient() = 0;
    /// Connects as the configuration says now; a connection over another transport is closed first.
    virtual engine::Task<bool> EnsureConfiguredTransportAsync() = 0;
    virtual engine::Task<bool> ReconnectForRunningMatchAsync(GameTransportKind transport) = 0;
    /// Over UDP to just this address, whatever the configuration says.
    virtual void Connect(const std::string& ip, int port) {
        GetClient().ConnectAsync({{.Kind = GameTransportKind::Udp, .Host = ip, .Port = port}}, {}).Forget();
    }
    /// Throws for a text that is no id.
    void SetMatchId(const std::string& matchId) { MatchSession::Get().matchId = Guid::Parse(matchId).value(); }
};

}  // namespace match
