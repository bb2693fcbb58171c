/*
 * Runs the screen on which a player waits for a match. PrepareState starts the search in the
 * service and, beside it, a task that seats figures at the table by chance. Success fills the
 * table and changes the scene a second later; failure, a long wait, the back button or leaving the
 * app lead home through GiveUp. Callbacks and tasks of one search hang on visit_, so ending it
 * silences them together, and isSearching_ tells whether the search may still be cancelled.
 */
#include "lobby/join/match_join_flow_page.h"

#include "engine/app/app.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/utility.h"
#include "lobby/join/join_refusal.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

using namespace engine;
using namespace foundation;

namespace lobby {

using PopupTexts = ui::MessagePopupTitleAndContentContainer;

const TypeOf<MatchJoinFlowPage> MatchJoinFlowPage::type{
    "Features.MatchMaking.MatchJoinFlowPage",
    {Base<ui::SinglePageController>(), Field("table", &MatchJoinFlowPage::table)}};

void MatchJoinFlowPage::OnCreate() {
    table->waitedTooLong.Add(this, &MatchJoinFlowPage::CancelTheFlowBecauseMatchmakingTookTooLong);
    // Once a match is found isSearching_ is false, so looking away then no longer cancels. The
    // message comes after Cancel and stays until the player returns.
    App::paused.Add(this, [this](bool paused) {
        if (!paused || !isSearching_) return;
        Cancel();
        ShowSearchWasLeft();
    });
}

Task<> MatchJoinFlowPage::PrepareState() {
    // Set before the service is called, as the search can fail within that call and EndSearch then
    // clears it again.
    isSearching_ = true;
    table->Begin(Data<DesiredMatchTypeName>());
    SetData<StartMatchmakingTick>(int(Utility::GetCurrentUnixTime()));
    FillSeatsByChance().StopWith(visit_);
    Service().PrepareTheGameplayAndRequestToFindMatch(
        {&visit_, [this] { OnMatchFindSuccessfully(); }},
        {&visit_, [this](const std::string& source) { OnMatchFindFail(source); }}, {&visit_, [this] {
                                                                                        // Runs as soon as the match is found, before its
                                                                                        // players are checked. From here on a pause or a
                                                                                        // popup still open can't cancel it.
                                                                                        isSearching_ = false;
                                                                                        table->ShowFound(true);
                                                                                    }});
    co_return;
}

Task<> MatchJoinFlowPage::OnBeforeStateChange() {
    isFocused = isSearching_ = false;
    table->Stop();
    visit_.End();
    co_return;
}

Task<> MatchJoinFlowPage::FillSeatsByChance() {
    // One draw per second: at 0.2 a figure sits down about every five seconds on average, until
    // MatchmakingIndicatorCap is reached.
    constexpr double kSeatChancePerSecond = 0.2;
    while (Service().GetJoinFlowState() != MatchJoinFlowState::ReadyToEnterTheMatch) {
        if (table->Taken() < Data<MatchmakingIndicatorCap>() && Utility::GetRandomBool(kSeatChancePerSecond))
            table->SeatSomebody();
        co_await Seconds(1);
    }
}

void MatchJoinFlowPage::OnMatchFindSuccessfully() {
    table->Stop();
    table->ShowFound(true);
    PlaySound(SoundType::MatchFound);
    // Tied to visit_, so leaving the page within the next second also prevents the change of
    // scene.
    Enter().StopWith(visit_);
}

Task<> MatchJoinFlowPage::Enter() {
    // Runs beside the wait rather than before it, so the scene changes after one second even if
    // the table isn't full. With pauses of 0.25 to 0.45 seconds, about three or four figures still
    // sit down.
    FillSeats().StopWith(visit_);
    co_await Seconds(1);
    Service().ChangeToGameplayScene();
}

Task<> MatchJoinFlowPage::FillSeats() {
    while (!table->Full()) {
        table->SeatSomebody();
        co_await Seconds(Utility::GetRandomNumber(0.25, 0.45));
    }
}

void MatchJoinFlowPage::OnMatchFindFail(const std::string& source) {
    PlaySound(SoundType::HardError);
    // Ends visit_, which is why the popup's confirmation below is bound to the page itself.
    EndSearch();
    // The page's own button may be hidden by now.
    ShowMatchFindFailure(source, {this, &MatchJoinFlowPage::GiveUp});
}

void MatchJoinFlowPage::OnBackButtonPressed() {
    if (table->Found()) return;
    ui::Popup_Message::Show({.Title = PopupTexts::title_StopMatchmaking,
                             .Content = PopupTexts::message_StopMatchmaking,
                             .Kind = ui::DialogKind::Leaving,
                             .ConfirmButtonAction = {this,
                                                     [this] {
                                                         PlaySound(SoundType::CancelButton);
                                                         // Asked again because the search may have ended or
                                                         // found a match while the question was open.
                                                         if (isSearching_) Cancel();
                                                     }},
                             .CancelButtonAction = [] {}});
}

void MatchJoinFlowPage::CancelTheFlowBecauseMatchmakingTookTooLong() {
    ui::Popup_Message::Show({.Title = PopupTexts::title_MatchmakingTookTooLong,
                             .Content = PopupTexts::message_MatchmakingTookTooLong,
                             .ConfirmButtonAction = {this, [this] {
                                                         if (isSearching_) GiveUp();
                                                     }}});
}

/// Drops all callbacks of this search, even for a match that was just found.
void MatchJoinFlowPage::EndSearch() {
    isSearching_ = false;
    // Ended before the session is terminated, so nothing the port reports while closing reaches
    // the page.
    visit_.End();
    table->Stop();
    Service().TerminateMatchJoinFlow();
}

void MatchJoinFlowPage::GiveUp() {
    EndSearch();
    Raise(ui::ReturnToHomeEvent(), this);
    Raise(MatchMakingStateClosed(), this);
}

// The player's own way out: GiveUp plus the statistics. Failures and long waits call GiveUp alone
// and don't count as cancelled. The end tick is set before the time span is calculated from it.
void MatchJoinFlowPage::Cancel() {
    GiveUp();
    Raise(analytics::MatchmakingCanceled(), this);
    SetData<EndMatchmakingTick>(int(Utility::GetCurrentUnixTime()));
    Raise(analytics::MatchmakingCanceledWithSpentTime(MatchJoinFlowHandlerService::CalculateTimeSpanRange()), this);
}

}  // namespace lobby
