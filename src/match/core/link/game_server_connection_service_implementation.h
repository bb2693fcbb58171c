#pragma once
#include "match/transport/link/game_server_connection_service.h"

namespace match {

/// Makes all services leave the match: the player has gone, or the game server is silent.
struct DisconnectedFromGameCommand : foundation::GameEvent {};

/// Owns the client of the game server, a new one after each time it was disconnected.
class GameServerConnectionServiceImplementation final : public engine::Object,
                                                        public GameServerConnectionService,
                                                        public foundation::EventListener {
public:
    GameServerConnectionServiceImplementation() {
        foundation::ServiceLocator::Find<foundation::EventManager>().Register(this);
    }

    LiteNetLibClient& GetClient() override;
    engine::Task<bool> ConnectAsync() override;
    engine::Task<> DisconnectAsync() override;
    engine::Task<bool> EnsureConfiguredTransportAsync() override;
    engine::Task<bool> ReconnectForRunningMatchAsync(GameTransportKind transport) override;
    void Send(const Message& message) override;
    void OnEvent(const foundation::GameEvent& event, engine::Object* sender) override;

private:
    engine::Own<LiteNetLibClient> client_;
};

}  // namespace match
