#include "match/roles/prompts/seat_question.h"

#include "foundation/screens/popup_and_state_manager.h"

namespace match {

GameplayPopupView& SeatQuestions::Ask(const SeatQuestion& question) {
    if (popup_) popup_->ClosePopup();
    UncoverSeats();
    auto answer = [this, tell = question.Answer](bool inTime) {
        if (chosen_ != GameModel::kNobody) tell(chosen_, inTime);
    };
    answer_ = question.Answer;
    popup_ =
        &GameplayPopupBuilder{
            .Popup = question.Popup,
            .ButtonsActions = {{this, [answer] { answer(true); }}},
            .StartTime = question.Window.StartTime,
            .EndTime = question.Window.EndTime,
            .TimeoutAction = {this, [answer] { answer(false); }},
            .LeavesTableOpen = true,
        }
             .Open();
    popup_->Closing.Add(this, [this] { selector_->ResetSelection(); });

    Choose(GameModel::kNobody);
    selector_->SetSelectorIndicator(question.Indicator);
    selector_->HighlightPlayersInSelection(question.Players, question.Others);
    selector_->OnPlayerSelectionChanged.Add(this, [this](int player) { Choose(player); });
    return *popup_;
}

void SeatQuestions::EndNow() {
    if (!IsAsking()) return;
    popup_->ClosePopup();
    if (chosen_ != GameModel::kNobody) answer_(chosen_, false);
}

/// Or the first tap would only close what the player has opened there.
void SeatQuestions::UncoverSeats() {
    cleaner_->CleanState<OverSeatsState, InGameReportState>();
    if (foundation::Popups().CurrentPopup()) foundation::Popups().CloseAllClosablePopup();
}

void SeatQuestions::Choose(int player) {
    chosen_ = player;
    if (popup_) popup_->SetChoice(player);
}

}  // namespace match
