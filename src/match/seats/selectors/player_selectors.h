#pragma once
#include "match/core/assets/match_assets.h"
#include "match/core/entry/match_objects.h"
#include "match/core/model/game_model.h"
#include "match/core/views/seat_views.h"

namespace match {

/// Lets the player choose somebody at the table by a tap on the seat. Both kinds hold one choice at a time, mark it,
/// and tell each change of it.
class PlayerSelectorViewManager : public engine::Object {
public:
    /// Raised with the chosen seat, or GameModel::kNobody when the choice is withdrawn. ResetSelection removes all
    /// listeners.
    engine::Event<int> OnPlayerSelectionChanged;
    int GetSelectedPlayer() const { return selected_; }

protected:
    void Mark(int player, PlayerSelectorAssetIdentifier indicator);
    void MakeTappable(int player, engine::Callback<void()> tap);
    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;

private:
    int selected_ = GameModel::kNobody;
};

enum class SelectionHighlightMode { DontHideOthers, HideOthers };

/// For an ability, a vote or a card:
///
///     selector_->SetSelectorIndicator(PlayerSelectorAssetIdentifier::Doctor);
///     selector_->HighlightPlayersInSelection(offer.AvailableTargets);
///     selector_->OnPlayerSelectionChanged.Add(this, [this](int player) { UpdateConfirmButton(player); });
///     ...
///     const int target = selector_->GetSelectedPlayer();
///     selector_->ResetSelection();
///
/// A second tap on a seat takes the choice back.
class PlayerSingleSelectorViewManager final : public PlayerSelectorViewManager {
public:
    void SetSelectorIndicator(PlayerSelectorAssetIdentifier selectorIdentifier) { indicator_ = selectorIdentifier; }
    /// Offers these seats, in place of those before. The choice made so far stays.
    void HighlightPlayersInSelection(const std::vector<int>& playersInSelection,
                                     SelectionHighlightMode highlightMode = {});
    /// Nobody can be chosen any more, and nobody is.
    void ResetSelection();

private:
    void Offer(int player, bool offered);
    void SetHidden(int player, bool hidden);
    void OnSeatTapped(int player);
    PlayerSelectorAssetIdentifier indicator_{};
    std::set<int> hidden_;
};

/// For the game master, who always has somebody chosen while there is something to do: all who live can be.
class GameMasterPlayerSelectorViewManager final : public PlayerSelectorViewManager {
public:
    void EnableSelection();
    /// Tells it only if somebody else was chosen before.
    void SelectPlayerById(int playerId);
    void ResetSelection();

private:
    bool Select(int player);
    /// Who lives is chosen first. With nobody chosen, all seats have their menu. The roles take the place of the clans,
    /// of which only the chosen player's shows.
    void ShowMarks();
    void OnSeatTapped(int player);
    bool enabled_ = false;
};

}  // namespace match
