#pragma once
#include "engine/kernel/type.h"
#include "foundation/services/event_manager.h"

namespace match {

/// Pings the game server at intervals once the game has started. One missing pong counts as a lost connection.
class GameServerPingPongHealthChecker final : public engine::Component, public foundation::EventListener {
public:
    static const engine::TypeOf<GameServerPingPongHealthChecker> type;
    int timeoutIntervalInSec = 5;  // if the configuration has no other

    void OnCreate() override;
    void OnEvent(const foundation::GameEvent& event, engine::Object* sender) override;
    static void SendPing();

private:
    engine::Task<> HealthCheckerJob();
    bool shouldStartHealthCheck = false, doesPongReceived = false;
};

}  // namespace match
