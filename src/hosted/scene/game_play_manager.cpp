#include "hosted/scene/game_play_manager.h"

#include "foundation/application/scene_controller.h"
#include "matchside/reports/report_manager.h"

namespace hosted {

using foundation::ServiceLocator;

const engine::TypeOf<GamePlayManager> GamePlayManager::type{"Features.Hosted.GamePlayManager", {}};

OnlineGamePlayStrategy* GamePlayManager::Strategy() {
    auto* manager = ServiceLocator::TryFind<GamePlayManager>();
    return manager && manager->agents_ ? &manager->agents_->GetAgent(0).GetStrategy() : nullptr;
}

void GamePlayManager::OnStart() {
    ServiceLocator::Register(this);
    auto* session = ServiceLocator::TryFind<MatchSessionPort>();
    if (session) {
        auto seating = session->TakeSeat();
        agents_ = engine::Make<MultipleAgentGameplayController>(std::move(seating.setup), seating.myId, seating.status,
                                                                std::move(seating.transferer));
        agents_->GetAgent(0).GetGame().joinedInProgress = true;  // until all are seated
    } else {
        const auto& options = OfflineMatchOptions::Get();
        agents_ = engine::Make<MultipleAgentGameplayController>(OfflineMatchSetup(options.lobbyCount, options.asGod),
                                                                options.asGod ? kGodSeat : 0);
    }
    auto& agent = agents_->GetAgent(0);
    InitializeGameScene(agent);
    agent.SetReadyToExecute();
    if (session)
        session->OnSeated(agent.GetStrategy(), {&agent.GetGame(), &GameModel::StartGame});
    else
        agent.GetGame().StartGame();
}

void GamePlayManager::OnDestroy() { agents_.reset(); }

void GamePlayManager::InitializeGameScene(SingleAgentGameplayController& agent) {
    GameModel& model = agent.GetGame();
    if (auto* factory = ServiceLocator::TryFind<MatchScreenFactory>())
        agent.SetPorts(factory->CreateScreen(GetNode(), model));
    else
        agent.SetBot(std::uint64_t(agent.GetId()));
    model.exitRequested.Add(this, &GamePlayManager::Leave);
    model.finishedAsHost.Add([](const MatchStatsData& stats) {
        if (auto* session = ServiceLocator::TryFind<MatchSessionPort>()) session->ReportResult(stats);
    });
    if (auto* reports = ServiceLocator::TryFind<matchside::ReportManager>())
        reports->CancelVoteCast.Add(&agent.GetStrategy(), &OnlineGamePlayStrategy::SendCancelMatchReport);
}

void GamePlayManager::Leave() {
    if (auto* session = ServiceLocator::TryFind<MatchSessionPort>())
        session->Leave();
    else
        ServiceLocator::Find<foundation::SceneController>().RequestToChangeSceneToMeta(false);
}

}  // namespace hosted
