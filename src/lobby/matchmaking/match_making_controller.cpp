/*
 * Turns game events into steps of the matchmaking: a start event leads through the checks into the
 * match-maker's Join, and a lost connection ends a running search with a message. The controller
 * keeps the order of these steps, while the match-maker does the searching and knows whether a
 * search runs. Its tasks are started from events and not awaited there.
 */
#include "lobby/matchmaking/match_making_controller.h"

#include "engine/device/device.h"
#include "engine/kernel/world.h"
#include "foundation/analytics/ftue_funnel.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/sounds.h"
#include "lobby/join/match_join_flow_handler_service.h"
#include "lobby/matchmaking/back_home.h"
#include "lobby/matchmaking/game_server_config_container_service.h"
#include "match/transport/link/game_server_connection_service.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

using namespace foundation;
using engine::Device;
using engine::Task;

namespace lobby {

using PopupTexts = ui::MessagePopupTitleAndContentContainer;

MatchMakingController::MatchMakingController() { ServiceLocator::Find<EventManager>().Register(this); }

Task<> MatchMakingController::StartMatchMaking(std::string matchType, std::string playerType) {
    // Without the microphone no search begins. The popup's button only asks for the permission and
    // ignores the answer, so the player has to start again afterwards.
    if (!Device::Get().HasPermission(Device::Permission::Microphone)) {
        ui::Popup_Message::Show(
            {.Title = PopupTexts::title_microphonepermission,
             .Content = PopupTexts::message_microphonepermission,
             .ConfirmButtonAction = [] { Device::Get().AskPermission(Device::Permission::Microphone, [](bool) {}); }});
        co_return;
    }
    PlaySound(SoundType::PlayButton);
    // Stands before the analytics, so that a player who is turned away isn't counted as having
    // started.
    if (!co_await ServiceLocator::Find<MatchJoinFlowHandlerService>().CheckIfCanUserCanJoinAMatch()) co_return;
    analytics::FirstMatchmakingStarted::PropagateIfFirst(this);
    Raise(analytics::MatchmakingStarted(), this);
    co_await matchMaker->Join(matchType, playerType);
}

void MatchMakingController::LeaveMatchmaking() {
    analytics::FtueFunnel::OnMatchmakingCancelled();
    // Not awaited: the caller goes on before the match-maker has finished leaving.
    matchMaker->Leave().Forget();
}

void MatchMakingController::OnEvent(const GameEvent& event, engine::Object*) {
    // The task takes its strings by value, so it doesn't depend on the event living on.
    if (auto* start = event.As<StartServerAuthoritativeMatchmakingEvent>())
        StartMatchMaking(start->MatchType, start->PlayerType).Forget();
    if (event.As<match::GameServerSocketConnected>()) {
        auto& client = ServiceLocator::Find<match::GameServerConnectionService>().GetClient();
        // Set at each connection, so that a match made for a test reaches EnterForcedMatch.
        client.OnRawDataReceived = {this, &MatchMakingController::EnterForcedMatch};
    }
    if (event.As<MetaSceneWasLoaded>()) {  // the server may still hold a search from the last run
        LogInfo("leave from previous matchmaking");
        // Sent without asking IsInMatchmaking, since this run's match-maker can't know of a search
        // that an earlier run began.
        matchMaker->Leave().Forget();
    }
    if (event.As<match::GameServerSocketDisconnected>()) OnGameServerLost();
}

void MatchMakingController::OnGameServerLost() {
    // Read before Leave, which may clear it.
    const bool searching = matchMaker->IsInMatchmaking();
    LogInfo("match making _ in matchmaking : {}", searching ? "True" : "False");
    // A connection lost outside a search is no reason for a message here.
    if (!searching) return;
    matchMaker->Leave().Forget();
    ShowConnectionLost();
}

/// A match that was made for a test, without any search.
void MatchMakingController::EnterForcedMatch(const match::FakeMatchMade& match) {
    LogInfo("ForcedMatchMake received from server {}", match.matchId);
    // An id that can't be parsed leaves the session's matchId as it was.
    if (auto id = match::Guid::Parse(match.matchId)) match::MatchSession::Get().matchId = *id;
    // There may be no waiting page, as no search has led here; then there is no button to hide.
    if (auto* page = engine::World::Get().Find<MatchMakingPagePresenter>(true))
        page->PresentLeaveMatchmakingButton(false);
}

}  // namespace lobby
