#include "match/roles/prompts/seat_question.h"

namespace match {

GameplayPopupView& SeatQuestions::Ask(const SeatQuestion& question) {
    if (popup_) popup_->ClosePopup();
    chosen_ = GameModel::kNobody;
    auto& popup = GameplayPopupBuilder{
        .Popup = question.Popup,
        .ButtonsActions = {{this, [this, answer = question.Answer] { answer(chosen_, true); }}},
        .StartTime = question.StartTime,
        .EndTime = question.EndTime,
        .TimeoutAction = {this, [this, answer = question.Answer] { if (chosen_ != GameModel::kNobody) answer(chosen_, false); }},
        .LeavesTableOpen = true,
    }.Open();
    popup_ = &popup;
    popup.Closing.Add(selector_.Get(), [selector = selector_.Get()] { selector->ResetSelection(); });

    selector_->SetSelectorIndicator(question.Indicator);
    selector_->HighlightPlayersInSelection(question.Players, question.Others);
    popup.SetAnswerable(false);
    selector_->OnPlayerSelectionChanged.Add(this, [this](int player) {
        chosen_ = player;
        if (popup_) popup_->SetAnswerable(player != GameModel::kNobody);
    });
    return popup;
}

}  // namespace match
