#include "hosted/commands/core/gameplay_agents.h"

#include "engine/device/texts.h"
#include "engine/kernel/chance.h"
#include "hosted/ports/ai_common_port.h"
#include "ui/util/number_text.h"

namespace hosted {

SingleAgentGameplayController::SingleAgentGameplayController(MatchSetup setup, int agentId, AgentStatus status,
                                                             engine::Own<BaseMessageTransferer> transferer)
    : transferer_(std::move(transferer)) {
    gameModel_ = GameManager::GenerateMockGameModel(std::move(setup), agentId);
    gameModel_->gamePlayStrategy = engine::Make<OnlineGamePlayStrategy>(*gameModel_, *transferer_, status);
}

SingleAgentGameplayController::~SingleAgentGameplayController() = default;

void SingleAgentGameplayController::OnRetire() {
    bot_.reset();
    gameModel_->Retire();
    transferer_->Retire();
}

void SingleAgentGameplayController::SetPorts(SeatPorts ports) {
    gameModel_->ports = ports;
    GetStrategy().SetTimerCallback();
}

void SingleAgentGameplayController::SetBot(std::uint64_t seed) {
    bot_ = engine::Make<AICommonPort>(*gameModel_, seed);
    SetPorts({bot_.get(), bot_.get(), bot_.get()});
}

MultipleAgentGameplayController::MultipleAgentGameplayController(MatchSetup setup, int playerId, AgentStatus status,
                                                                 engine::Own<BaseMessageTransferer> transferer) {
    agents_.push_back(
        engine::Make<SingleAgentGameplayController>(std::move(setup), playerId, status, std::move(transferer)));
}

MultipleAgentGameplayController::MultipleAgentGameplayController(const MatchSetup& setup, int localSeat) {
    OfflineMessageBus::Get().ResetListener();
    auto add = [&](int seat, AgentStatus status) -> auto& {
        auto transferer = engine::Make<OfflineMessageTransferer>(seat);
        transferer->hostId = localSeat;
        return *agents_.emplace_back(
            engine::Make<SingleAgentGameplayController>(setup, seat, status, std::move(transferer)));
    };
    add(localSeat, AgentStatus::Host);
    for (auto& player : setup.players) {
        if (player.userId == localSeat) continue;
        auto& agent = add(player.userId, AgentStatus::NonHost);
        agent.GetGame().isLocalPlayer = false;
        agent.SetBot(engine::Chance()());
        agent.SetReadyToExecute();
    }
}

std::vector<engine::Ref<SingleAgentGameplayController>> MultipleAgentGameplayController::GetClientAgents() const {
    std::vector<engine::Ref<SingleAgentGameplayController>> clients;
    for (std::size_t index = 1; index < agents_.size(); ++index)
        clients.push_back(agents_[index].get());
    return clients;
}

MatchSetup OfflineMatchSetup(int playerCount, bool withGod) {
    constexpr int kFewestPlayers = 4;
    MatchSetup setup;
    auto seat = [&](int id) {
        const std::string number = std::to_string(id + 1), uuid = "offline-" + number;
        setup.players.push_back(
            {.playerName = engine::Texts::Get("hosted_commands.offline_player", {ui::NumberText(id + 1)}),
             .userId = id,
             .uuid = uuid,
             .avatarId = number});
        setup.users.push_back({uuid, std::to_string(id), id});
    };
    for (int id = 0; id < std::clamp(playerCount, kFewestPlayers, match::rules::kSeats); ++id)
        seat(id);
    if (withGod) {
        seat(kGodSeat);
        setup.godUuid = setup.players.back().uuid;
    }
    return setup;
}

}  // namespace hosted
