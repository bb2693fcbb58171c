/*
 * Drives the page a player sees while a match is being searched. Present begins the table, swaps
 * the music and opens the page; from then on the table's found state decides what is still
 * allowed, since a found match blocks leaving and keeps a pause of the app from being raised as an
 * event. The seats come either from lists handed in or from a coroutine that adds invented
 * players, which is bound to a lifetime so that it can be ended from outside.
 */
#include "lobby/matchmaking/server_authoritative_matchmaking_page_controller.h"

#include "engine/app/app.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/utility.h"
#include "lobby/matchmaking/match_making_controller.h"
#include "match/transport/flowlog/flow_logger.h"
#include "match/transport/link/events.h"
#include "ui/texts/message_popup_texts.h"

using namespace engine;
using namespace foundation;
using ui::GamePages;

namespace lobby {

const TypeOf<ServerAuthoritativeMatchmakingPageController> ServerAuthoritativeMatchmakingPageController::type{
    "Features.MatchMaking.ServerAuthoritativeMatchmakingPageController",
    {Base<ui::SinglePageController>(), Field("table", &ServerAuthoritativeMatchmakingPageController::table),
     Operation("OpenPopupToNavigateMeta", &ServerAuthoritativeMatchmakingPageController::OpenPopupToNavigateMeta)}};

namespace {

/// Null when the game has no sound.
SoundPort* SilencedMusic() {
    auto* port = ServiceLocator::TryFind<SoundPort>();
    if (port) port->StopMusic();
    return port;
}

}  // namespace

void ServerAuthoritativeMatchmakingPageController::OnCreate() {
    App::paused.Add(this, [this](bool paused) {
        if (isFocused && !table->Found()) Raise(match::ApplicationPausedOnMatchmaking(paused), this);
    });
}

void ServerAuthoritativeMatchmakingPageController::Present(const std::string& matchType) {
    table->Begin(matchType);
    if (auto* sound = SilencedMusic()) sound->PlayMusic(SoundType::MatchmakingBGM, 1, true);
    Raise(ui::ChangePageEvent(GamePages::SERVER_AUTHORITATIVE_MATCHMAKING), this);
}

void ServerAuthoritativeMatchmakingPageController::PresentLeaveMatchmakingButton(bool show) {
    // Goes on only when the call changes something. With show false and no match found yet, the
    // sound plays, an open question is closed and ShowFound(true) follows; once the table reports
    // Found, a second such call returns here and the sound isn't repeated. With show true it just
    // takes the found state back.
    if (show != table->Found()) return;
    if (!show) {
        PlaySound(SoundType::MatchFound);
        if (question_) question_->Close();
    }
    table->ShowFound(!show);
}

Task<> ServerAuthoritativeMatchmakingPageController::OnBeforeStateChange() {
    table->Stop();
    StopFillingPoolPlayers();
    if (auto* sound = SilencedMusic()) sound->ShufflePlayMusic(SceneName::Meta, 1);
    co_return;
}

void ServerAuthoritativeMatchmakingPageController::OpenPopupToNavigateMeta() {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    question_ = &ui::Popup_Message::Show(
        {.Title = PopupTexts::title_StopMatchmaking,
         .Content = PopupTexts::message_StopMatchmaking,
         .Kind = ui::DialogKind::Leaving,
         .ConfirmButtonAction = {this,
                                 [this] {
                                     if (table->Found()) return;  // found while the popup was open
                                     Raise(ui::ChangePageEvent(GamePages::HOME), this);
                                     ServiceLocator::Find<MatchMakingController>().LeaveMatchmaking();
                                     match::FlowLogger::AddLogToState(match::FlowLogger::StepsName::leaveMatchmaking,
                                                                      "[Success] Leave matchmaking]");
                                 }},
         .CancelButtonAction = [] {}});
}

void ServerAuthoritativeMatchmakingPageController::ContinueFillingPoolPlayers(std::vector<std::string> players) {
    // Ends an earlier fill first, or two loops would seat their own lists in turn.
    StopFillingPoolPlayers();
    Fill(std::move(players)).StopWith(filling_);
}

Task<> ServerAuthoritativeMatchmakingPageController::Fill(std::vector<std::string> players) {
    if (players.size() > MaxPlayersToShowFake) players.resize(MaxPlayersToShowFake);
    UpdateInPoolPlayers(players);
    while (players.size() < MaxPlayersToShowFake) {
        // Adds one to three at a time without passing nine, given that GetRandomIndex(n) stays
        // below n: with seven seated, min(3, 2) allows one or two more. The names count from the
        // list's size, so after four real players the first is FakePlayer_4.
        const std::size_t some =
            1 + Utility::GetRandomIndex(std::min<std::size_t>(3, MaxPlayersToShowFake - players.size()));
        for (std::size_t i = 0; i < some; ++i)
            players.push_back("FakePlayer_" + std::to_string(players.size()));
        UpdateInPoolPlayers(players);
        co_await Seconds(Utility::GetRandomNumber(1.5, 30));
    }
}

}  // namespace lobby
