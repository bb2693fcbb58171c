#pragma once
#include "engine/kernel/type.h"
#include "foundation/services/event_manager.h"

namespace match {

/// Lies in the match's scene and asks the game server now and then whether it is still there, from the start of the
/// game on. One question without an answer counts as a lost link.
class GameServerPingPongHealthChecker final : public engine::Component, public foundation::EventListener {
public:
    static const engine::TypeOf<GameServerPingPongHealthChecker> type;
    int timeoutIntervalInSec = 5;  // if the configuration has no other

    void OnCreate() override;
    void OnEvent(const foundation::GameEvent& event, engine::Object* sender) override;

private:
    engine::Task<> HealthCheckerJob();
    static void SendPing();
    bool shouldStartHealthCheck = false, doesPongReceived = false;
};

}  // namespace match
