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
};

}  // namespace match
