#pragma once
#include "match/core/entry/ui_state_cleaner.h"
#include "match/roles/popups/gameplay_popup_view.h"
#include "match/seats/selectors/player_selectors.h"

namespace match {

/// Asks a player to choose somebody at the table before the time is over.
struct SeatQuestion {
    GameplayPopupIdentifier Popup{};
    std::vector<int> Players;                   // who can be chosen
    PlayerSelectorAssetIdentifier Indicator{};  // how the chosen one is marked
    SelectionHighlightMode Others{};
    DecisionWindow Window;
    /// The first button answers; the others close the dialog. Who is chosen when the time runs out counts too, but not
    /// `inTime`.
    engine::Callback<void(int player, bool inTime)> Answer;
};

/// All questions of this kind, one at a time:
///
///     auto& popup = questions_->Ask({.Popup = ..., .Players = offer.AvailablePlayers, .Answer = ...});
///     cleaner_->RegisterViewToGetClean<NightPartOneState>(popup);
class SeatQuestions final : public engine::Object {
public:
    GameplayPopupView& Ask(const SeatQuestion& question);
    /// As if the time had run out.
    void EndNow();
    /// Meanwhile taps on seats are answers.
    bool IsAsking() const { return popup_ && !popup_->IsClosing(); }

private:
    void UncoverSeats();
    void Choose(int player);
    Needs<UIStateCleaner> cleaner_;
    Needs<PlayerSingleSelectorViewManager> selector_;
    engine::Ref<GameplayPopupView> popup_;
    engine::Callback<void(int player, bool inTime)> answer_;  // of the last question
    int chosen_ = GameModel::kNobody;                         // outlasts the selection, which ends with the dialog
};

}  // namespace match
