#pragma once
#include "hosted/commands/core/online_game_play_strategy.h"

namespace hosted {

class AICommonPort;

/// One seat: its transport, its model and its strategy. Nothing runs before SetReadyToExecute.
class SingleAgentGameplayController final : public engine::Object {
public:
    SingleAgentGameplayController(MatchSetup setup, int agentId, AgentStatus status,
                                  engine::Own<BaseMessageTransferer> transferer);
    ~SingleAgentGameplayController() override;

    void SetPorts(SeatPorts ports);
    /// Lets a bot play the seat.
    void SetBot(std::uint64_t seed);
    void SetReadyToExecute() { gameModel_->commandInvoker->SetReadyToExecute(); }

    int GetId() const { return gameModel_->playerController.myId; }
    GameModel& GetGame() const { return *gameModel_; }
    OnlineGamePlayStrategy& GetStrategy() const { return *gameModel_->gamePlayStrategy; }
    BaseMessageTransferer& GetTransferer() const { return *transferer_; }

    // Kept for others
    bool IsHost() const { return GetStrategy().AmIHost(); }
    bool IsOnlineGame() const { return transferer_->GetMatchType() == MatchType::Online; }
    AgentStatus GetAgentType() const { return GetStrategy().agentType; }

private:
    void OnRetire() override;

    engine::Own<BaseMessageTransferer> transferer_;
    engine::Own<GameModel> gameModel_;
    engine::Own<AICommonPort> bot_;
};

/// The agents of one match on this device. Agent 0 is the local player's, and still needs its ports.
class MultipleAgentGameplayController final : public engine::Object {
public:
    using Agents = std::vector<engine::Own<SingleAgentGameplayController>>;

    /// Online: one agent.
    MultipleAgentGameplayController(MatchSetup setup, int playerId, AgentStatus status,
                                    engine::Own<BaseMessageTransferer> transferer);
    /// Offline: an agent for each seat, on the OfflineMessageBus. The local player is the host, and bots play the
    /// others.
    explicit MultipleAgentGameplayController(const MatchSetup& setup, int localSeat = 0);

    SingleAgentGameplayController& GetAgent(int index) const { return *agents_.at(std::size_t(index)); }
    const Agents& GetAllAgents() const { return agents_; }
    /// All but the first.
    std::vector<engine::Ref<SingleAgentGameplayController>> GetClientAgents() const;
    bool IsGameFinished() const { return GetAgent(0).GetGame().isFinished; }

private:
    void OnRetire() override { agents_.clear(); }
    Agents agents_;
};

/// A table of made-up players, for an offline match.
MatchSetup OfflineMatchSetup(int playerCount, bool withGod = false);

}  // namespace hosted
