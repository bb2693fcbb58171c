/*
 * Shows the table that a card's holder is choosing, and then the outcome. Choosing sets a title, a
 * countdown and a notice; the outcome is either an icon with a notice, or a banner followed by a
 * view that stays. Notices are registered for DayLastMoveCardState, so cleaning that state removes
 * them.
 */
#include "match/roles/cards/card_announcements.h"

#include "match/core/model/gameplay_states.h"
#include "match/core/views/game_result_view.h"
#include "match/flow/role_mappings.h"

using engine::Task;

namespace match {

void CardAnnouncementPresenter::ShowChoosing(HeaderTitleTextKey title, DateTime start, DateTime end) {
    title_->SetTitle(title);
    timer_->StartTimer(start, end);
    // Stops the countdown with the phase even if no outcome arrives to do so.
    phase_->AtEnd({timer_.Get(), &HeaderTimerViewManager::ResetTimer});
    ShowNotice({.Title = GetText(card_), .Text = CardText(card_, "rule"), .Picture = GetAsset(card_).icon});
}

void CardAnnouncementPresenter::EndChoosing() {
    timer_->ResetTimer();
    title_->ResetTitle();
    cleaner_->CleanState<DayLastMoveCardState>();
}

void CardAnnouncementPresenter::ShowIcon(int player) {
    if (seats_->HasSeat(player)) seats_->GetOrCreateView<PlayerLastMoveCardIconView>(player).Show(GetAsset(card_).icon);
}

void CardAnnouncementPresenter::HideIcon(int player) {
    // Looks the view up without creating it, so removing an icon that was not shown does nothing.
    if (auto* icon = seats_->TryGetView<PlayerLastMoveCardIconView>(player)) icon->Hide();
}

void CardAnnouncementPresenter::ShowEffect(int player) {
    distributor_->HurryReveal();
    // Done before the seat check, so the countdown ends even when the player has no seat.
    timer_->ResetTimer();
    if (!seats_->HasSeat(player)) return;
    ShowIcon(player);
    ShowNotice({.Title = GetText(card_), .Text = CardText(card_, "effect"), .Players = {player}});
}

void CardAnnouncementPresenter::ShowNotice(TableNotice notice) {
    cleaner_->RegisterViewToGetClean<DayLastMoveCardState>(notices_->Show(notice));
}

Task<> VertigoAnnouncementPresenter::Present(GeneralResponseModel<VertigoSelectionResponse>) {
    EndChoosing();
    // The banner suspends this method, and a removal may arrive meanwhile. If the count was 0 and
    // is 1 afterwards, the effect is already over and the view stays hidden.
    const int before = removals_;
    co_await announcer_->PresentPhaseAnnouncerAsyncWithCustomTitle(PHASE_ANNOUNCER_DURATION,
                                                                   PhaseAnnouncerCustomTextKey::SomeoneGotVertigo);
    if (removals_ == before) ShowVertigoActivationView();
}

void VertigoAnnouncementPresenter::Remove() {
    ++removals_;
    if (vertigoActivationView_) vertigoActivationView_->Hide();
}

void VertigoAnnouncementPresenter::ShowVertigoActivationView() {
    vertigoActivationView_ = &screen_->GetOrCreate<VertigoActivationView>();
    vertigoActivationView_->Show();
}

// The result is taken by value because the coroutine outlives the call; the reference below points
// into its own copy.
Task<> BeautifulMindAnnouncementPresenter::Present(GeneralResponseModel<BeautifulMindResultResponse> result) {
    using enum PhaseAnnouncerAssetUniqueIdentifiers;
    const BeautifulMindResultResponse& guess = result.response;
    EndChoosing();
    if (guess.Role != RoleType::None) model_->RevealedRoles[guess.PlayerId] = guess.Role;  // the banner reads it there
    co_await announcer_->AnnouncePlayersRoleReveal(
        {guess.PlayerId}, guess.IsCorrect ? BeautifulMindSuccessGuess : BeautifulMindFailedToGuess);
    RevealIfCorrect(guess);
}

void BeautifulMindAnnouncementPresenter::RevealIfCorrect(const BeautifulMindResultResponse& guess) {
    // A wrong guess leaves no mark at the seat, whatever role it named.
    if (!guess.IsCorrect || guess.Role == RoleType::None || !seats_->HasSeat(guess.PlayerId)) return;
    auto& view = seats_->GetOrCreateView<RevealedRoleView>(guess.PlayerId);
    view.SetRoleText(RoleMappings::GetRoleName(guess.Role));
    view.SetRoleSideCosmetic(GetAsset(RoleMappings::GetSide(guess.Role)));
    view.medal->SetRole(guess.Role);
    view.playScaleUpAnimation().Forget();
}

}  // namespace match
