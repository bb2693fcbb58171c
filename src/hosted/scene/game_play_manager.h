#pragma once
#include "engine/kernel/node.h"
#include "engine/kernel/type.h"
#include "foundation/services/state_service.h"
#include "hosted/commands/core/gameplay_agents.h"

namespace hosted {

/// The relayed match that this device has joined. While no such service is registered, the scene plays an offline
/// match.
class MatchSessionPort : public foundation::Service {
public:
    struct Seating {
        MatchSetup setup;
        int myId = 0;
        AgentStatus status = AgentStatus::NonHost;
        engine::Own<BaseMessageTransferer> transferer;  // with its `hostId` set
    };
    virtual Seating TakeSeat() = 0;
    /// The seat listens and its screen stands: deliver what has arrived meanwhile, or ask for the history and the
    /// snapshot. Call `start` when all clients are there. It begins the match if this seat is the host of a new one.
    virtual void OnSeated(OnlineGamePlayStrategy& strategy, Done start) = 0;
    /// On the host, when the match is over.
    virtual void ReportResult(const MatchStatsData& stats) = 0;
    /// The player wants to go back to the home page.
    virtual void Leave() = 0;
};

/// Builds the match screen.
class MatchScreenFactory : public foundation::Service {
public:
    virtual SeatPorts CreateScreen(engine::Node& sceneRoot, GameModel& gameModel) = 0;
};

/// How the scene plays without a relay.
struct OfflineMatchOptions final : foundation::StateService<OfflineMatchOptions> {
    int lobbyCount = match::rules::kSeats;
    bool asGod = false;
};

/// The root of the hosted match's scene: it seats the agents, has the screen built, and starts the match.
class GamePlayManager final : public engine::Component, public foundation::Service {
public:
    static const engine::TypeOf<GamePlayManager> type;

    /// The local seat's strategy, through which the screen reaches the model; null outside a hosted match.
    static OnlineGamePlayStrategy* Strategy();
    MultipleAgentGameplayController* GetAgents() const { return agents_.get(); }

private:
    void OnStart() override;
    void OnDestroy() override;
    void InitializeGameScene(SingleAgentGameplayController& agent);
    void Leave();

    engine::Own<MultipleAgentGameplayController> agents_;
};

}  // namespace hosted
