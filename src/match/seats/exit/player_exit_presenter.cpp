/*
 * Takes an eliminated player from the death message to the way out. Both Present overloads go
 * through ExitButton, which marks the player as out and prepares the button; a tap on it opens a
 * confirming popup, and confirming it runs Leave. A live death shows the button after the banner,
 * a rejoin shows it at once. Until then an unused back press is answered with a toast.
 */
#include "match/seats/exit/player_exit_presenter.h"

#include "foundation/analytics/ftue_funnel.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/unused_back_press.h"
#include "match/core/entry/leaving.h"
#include "match/core/model/gameplay_states.h"
#include "ui/toasts/toasts.h"

namespace match {

constexpr int kBannerSeconds = 2;

const engine::TypeOf<PlayerExitButtonView> PlayerExitButtonView::type{
    "Vorn.PlayerExitButtonView", {engine::Base<VornView>(), engine::Field("button", &PlayerExitButtonView::button)}};

void PlayerExitButtonView::SetOnButtonClickedAction(engine::Callback<void()> action) {
    button->clicked.Clear();
    button->clicked.Add(std::move(action));
}

void PlayerExitButtonView::ShowAfter(engine::Task<> banner) {
    // Stops an earlier wait, so that only the latest banner brings the button up.
    if (waiting_) waiting_->Stop();
    waiting_ = WaitAndShow(std::move(banner));
}

// The banner task is taken by value, so it lives in the coroutine for as long as this waits on it.
engine::Task<> PlayerExitButtonView::WaitAndShow(engine::Task<> banner) {
    co_await banner;
    Show();
}

void PlayerExitButtonView::ResetView() {
    // Without this the end of the banner would show the button again after the reset.
    if (waiting_) waiting_->Stop();
    VornView::ResetView();
}

void PlayerKillRequester::SendRequest() {
    analytics::FtueFunnel::OnLeftAfterElimination(foundation::Data<foundation::RiziMatchId>());
    server_->SendRequest(model_->FromMe(ExitGameRequestModel()));
}

PlayerExitPresenter::PlayerExitPresenter() {
    foundation::Listen<foundation::UnusedBackPress>(this, &PlayerExitPresenter::TellToStay);
}

void PlayerExitPresenter::TellToStay() {
    // The toast is only for a player who takes part, is not out and has no popup open, and not
    // once the match has reached its End phase.
    const bool isPopupOpen = screen_->popups->FindBelow<PopupView>();
    if (!isPopupOpen && !isOut_ && model_->TakesPart() && model_->Phase != Phase::End)
        ui::Toast(engine::Texts::Get("match.stay"));
}

void PlayerExitPresenter::Present(const GeneralResponseModel<PlayerDeathResponse>&) {
    ExitButton().ShowAfter(announcer_->PresentPhaseAnnouncerAsyncWithCustomTitle(
        kBannerSeconds, PhaseAnnouncerCustomTextKey::YouHaveBeenEliminatedFromGame));
}

void PlayerExitPresenter::Present(const RejoinResponseModel<PlayerDeathResponse>&) {
    // After a rejoin there is no banner to wait for, but the states for voting and day speaking
    // are cleaned before the button appears.
    cleaner_->CleanState<MyVoteOptionState>();
    cleaner_->CleanState<DaySpeakingState>();
    ExitButton().Show();
}

PlayerExitButtonView& PlayerExitPresenter::ExitButton() {
    // Nothing in this class sets it back, so TellToStay is silent from here on.
    isOut_ = true;
    auto& button = screen_->GetOrCreate<PlayerExitButtonView>();
    cleaner_->RegisterViewToGetClean<PlayerExitState>(button);
    // Replaces the earlier action, so preparing the same button twice still opens one popup per
    // tap.
    button.SetOnButtonClickedAction({this, &PlayerExitPresenter::ConfirmExit});
    return button;
}

void PlayerExitPresenter::ConfirmExit() {
    auto& popup = screen_->GetOrCreate<PlayerExitPopupView>();
    cleaner_->RegisterViewToGetClean<PlayerExitState>(popup);
    cleaner_->RegisterViewToGetClean<OverSeatsState>(popup);  // a last card may ask for a seat
    popup.SetPopupButtonConfirmActions({this, &PlayerExitPresenter::Leave});
    popup.OpenPopup();
}

void PlayerExitPresenter::Leave() {
    // The request is built from the game model and the match id, so it goes out before the match
    // data is cleaned and the screen changes.
    requester_.SendRequest();
    MatchDataCleaner::CleanMatch();
    MetaNavigator::NavigateToMeta();
}

}  // namespace match
