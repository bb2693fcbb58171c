/*
 * Offers reconnecting to the game server as a service of its own, behind an interface that hides
 * the connection service. The implementation keeps no state and works on whichever connection
 * service is registered.
 */
#pragma once
#include "match/transport/link/game_server_connection_service.h"

namespace match {

struct ReconnectionFailedException : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// Connects to the game server, with retries.
class GameServerSocketReconnectionService : public foundation::Service {
public:
    /// Tries up to three times, then throws ReconnectionFailedException.
    virtual engine::Task<> Reconnect() = 0;
    virtual bool IsSocketConnected() = 0;
};

class GameServerReconnectionServiceImplementation final : public engine::Object,
                                                          public GameServerSocketReconnectionService {
public:
    engine::Task<> Reconnect() override;
    bool IsSocketConnected() override { return Link().GetClient().IsConnected(); }

private:
    // Looked up on each call, so no pointer to the service is kept between calls or across a wait.
    static GameServerConnectionService& Link() {
        return foundation::ServiceLocator::Find<GameServerConnectionService>();
    }
};

}  // namespace match
