#include "lobby/matchmaking/match_starter.h"

#include "account/signin/popup_age_consent.h"
#include "engine/app/app.h"
#include "engine/device/texts.h"
#include "foundation/analytics/ftue_funnel.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/settings/static_data_container.h"
#include "foundation/util/log.h"
#include "lobby/join/god_mode_match_join_flow_handler_service.h"
#include "lobby/join/match_join_flow_handler_service.h"
#include "lobby/join/match_type_data_provider_service.h"
#include "lobby/matchmaking/game_server_config_container_service.h"
#include "lobby/matchmaking/running_match.h"
#include "match/transport/link/events.h"
#include "seasons/liveops/live_ops_controller.h"
#include "ui/home/home_board.h"
#include "ui/navigation/pages_holder_and_navigator.h"
#include "ui/popups/game_play_theme_selection_popup.h"
#include "ui/popups/popup_message.h"
#include "ui/toasts/toasts.h"
#include "ui/util/number_text.h"

using namespace foundation;
using engine::Task;

namespace lobby {
namespace {

const GameConfigDto& Modes() { return ServiceLocator::Find<GameServerConfigContainerService>().GetGameServerConfig(); }

bool IsHosted(const std::string& gameServerMode) {
    return gameServerMode != "server_authoritative" && gameServerMode != "both";
}

/// Once a player has to choose between the matches' looks, that comes before the next match.
Task<> AskForTheme() {
    auto* themes = ServiceLocator::TryFind<ui::GamePlayThemeSelectionService>();
    if (!themes || !themes->ShouldAskToSelectTheme()) co_return;
    co_await [] {
        engine::Completion<> done;
        auto& popup = *Popups().OpenPopup<ui::GamePlayThemeSelection_Popup>();
        popup.Setup({&popup, [done] { done.Set(); }}, ui::GameplayThemeSelectorSection::StartGame);
        return done.Result();
    }();
}

/// Tells a player with too few cups how many it takes. The server checks it too.
bool MayBeGameMaster(const std::string& matchType) {
    auto* type = ServiceLocator::Find<MatchTypeDataProviderService>().GetByName(matchType);
    if (!type || Data<CupCount>() >= type->GodMinimunCup) return true;
    ui::Popup_Message::Show(
        {.Title = engine::Texts::Get("matchmaking.few_cups.title"),
         .Content = engine::Texts::Get("matchmaking.few_cups.text",
                                       {ui::NumberText(type->GodMinimunCup), ui::NumberText(Data<CupCount>())})});
    return false;
}

}  // namespace

MatchStarter::MatchStarter() {
    ServiceLocator::Find<EventManager>().Register(this);
    ServiceLocator::Find<ui::HomeBoard>().Serve(ui::HomeButton::Start,
                                                {this, [this] { StartFlow(&MatchStarter::Start); }});
    engine::App::paused.Add(this, [this](bool paused) {
        const bool home = IsAtHome() && ui::PageStripState::Get().currentPageIndex == int(ui::GamePages::HOME);
        // A connection may have died unnoticed in the background.
        if (!paused && home) Raise(match::OnApplicationPause(), this);
    });
}

void MatchStarter::StartFlow(Task<> (MatchStarter::*flow)()) {
    if (!flow_ || flow_->Done()) flow_ = (this->*flow)();
}

void MatchStarter::OnEvent(const GameEvent& event, engine::Object*) {
    if (event.As<seasons::LiveOpsMatchRequested>()) StartFlow(&MatchStarter::StartEventMatch);
    if (!event.As<MainMenuLoaded_GameStartupEvent>()) return;
    engine::Callback<void()> choose;  // there is a choice only with game masters
    if (Data<IsActiveGod>()) choose = {this, [this] { StartFlow(&MatchStarter::ChooseMode); }};
    ServiceLocator::Find<ui::HomeBoard>().Serve(ui::HomeButton::GameMode, choose);
}

Task<> MatchStarter::Start() {
    analytics::FtueFunnel::OnPlayTapped();
    if (!co_await ServiceLocator::Find<RunningMatch>().OfferBeforeSearch()) co_return;
    co_await FindMatch(Part::Player);
}

Task<> MatchStarter::StartEventMatch() {
    if (!co_await ServiceLocator::Find<RunningMatch>().OfferBeforeSearch()) co_return;
    co_await account::Popup_AgeConsent::AskIfUnknown();
    Raise(StartServerAuthoritativeMatchmakingEvent("server_authoritative_liveops", "player"), this);
}

Task<> MatchStarter::ChooseMode() {
    if (!co_await ServiceLocator::Find<RunningMatch>().OfferBeforeSearch()) co_return;
    const bool withCosts = Modes().NormalMode.GameServerMode != "both";
    const std::string plain = IsHosted(Modes().NormalMode.GameServerMode) ? "simple" : "server_authoritative";
    const std::string led = IsHosted(Modes().GodMode.GameServerMode) ? "simple_god" : "server_authoritative_god";
    const std::string chosen =
        co_await Popup_GameMode::Ask({{"classic", "masks", plain}, {"master", "crystal_ball", led}}, withCosts);
    if (chosen.empty()) co_return;
    analytics::FirstGames::InFirstSession(analytics::TapOnGameModeButtonFunnel(), this);
    Part part = Part::Player;
    if (chosen == "master") {
        if (Modes().GodMode.GameServerMode == "both") co_return;
        if (!Data<IsAvailableGod>()) {
            ui::Toast(ui::ToastKey::PleaseTryAgainLater);
            co_return;
        }
        const std::string as =
            co_await Popup_GameMode::Ask({{"as_player", "masks", led}, {"as_master", "crown", led, true}}, withCosts);
        if (as.empty()) co_return;
        if (as == "as_master" && !MayBeGameMaster(led)) co_return;
        analytics::FirstGames::InFirstSession(analytics::TapOnMatchTypeButtonFunnel(), this);
        part = as == "as_master" ? Part::GameMaster : Part::PlayerWithGameMaster;
        if (part == Part::GameMaster)
            Raise(analytics::ModeratorMatchMakingStartedAsGod(), this);
        else
            Raise(analytics::ModeratorMatchMakingStartedAsPlayer(), this);
    }
    co_await FindMatch(part);
}

Task<> MatchStarter::FindMatch(Part part) {
    co_await account::Popup_AgeConsent::AskIfUnknown();
    co_await AskForTheme();

    const bool master = part == Part::GameMaster;
    SetData<AmIGod>(master);
    if (!master) analytics::FirstGames::OnMatchStarted(this);
    if (part == Part::Player) {
        Raise(analytics::OnMatchStartButtonPressed(), this);
        Raise(analytics::SimpleMatchMakingStarted(), this);
        Raise(analytics::SimpleMatchMakingAttempt("TryToMatchMake"), this);
    } else {
        Raise(analytics::GodMatchMakingAttempt(master ? "AsGod" : "AsPlayer", "TryToMatchMake"), this);
    }

    const std::string& mode = (part == Part::Player ? Modes().NormalMode : Modes().GodMode).GameServerMode;
    if (mode == "both") {
        LogWarning("[State_Main] NormalMode.GameServerMode is 'both'; no matchmaking started.");
    } else if (mode == "server_authoritative") {
        const std::string type = part == Part::Player ? "server_authoritative" : "server_authoritative_god";
        SetData<DesiredMatchTypeName>(type);
        Raise(StartServerAuthoritativeMatchmakingEvent(type, master ? "god" : "player"), this);
    } else {
        co_await FindHostedMatch(part);
    }
}

Task<> MatchStarter::FindHostedMatch(Part part) {
    const bool master = part == Part::GameMaster;
    StaticDataContainer::SetNakamaMatchmakingSeed(0);
    SetData<DesiredMatchTypeName>(part == Part::Player ? "simple" : "simple_god");
    auto& handler = master ? ServiceLocator::Find<GodModeMatchJoinFlowHandlerService>()
                           : ServiceLocator::Find<MatchJoinFlowHandlerService>();
    if (!co_await handler.CheckIfCanUserCanJoinAMatch()) co_return;
    analytics::FirstMatchmakingStarted::PropagateIfFirst(this);
    Raise(analytics::MatchmakingStarted(), this);
    Raise(MatchMakingStateLoaded(), this);
    Raise(ui::ChangePageEvent(master ? ui::GamePages::GODMODEMATCHMAKING : ui::GamePages::MATCHMAKINGINDEX), this);
}

}  // namespace lobby
