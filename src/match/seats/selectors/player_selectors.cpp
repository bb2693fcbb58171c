/*
 * Lets a seat be chosen by tapping it, in one way for players and another for the game master.
 * Mark stores the choice and shows it but raises nothing; the callers raise the event afterwards,
 * so listeners already see the new choice in GetSelectedPlayer. Both resets clear the listeners,
 * so whoever uses a selector next has to add its own.
 */
#include "match/seats/selectors/player_selectors.h"

#include "match/seats/widgets/action_views.h"
#include "match/seats/widgets/identity_views.h"
#include "match/seats/widgets/seat_marks.h"

using engine::Callback;

namespace match {

// Visits every player, so the mark leaves the former seat in the same pass. With kNobody no seat
// matches and all marks go.
void PlayerSelectorViewManager::Mark(int player, PlayerSelectorAssetIdentifier indicator) {
    for (auto& [id, who] : model_->Players) {
        auto& mark = seats_->GetOrCreateView<PlayerSelectionView>(id);
        if (id == player) mark.SetSelectorIndicatorAsset(indicator);
        mark.SetSelectionState(id == player);
    }
    selected_ = player;
}

void PlayerSelectorViewManager::MakeTappable(int player, Callback<void()> tap) {
    seats_->GetView<AvatarIconView>(player).SetOnClickAction(std::move(tap));
}

// Seats missing from the list are withdrawn as well. With seats 1 to 4, offering 2 and hiding the
// others shrinks 1, 3 and 4; offering 3 without hiding then brings them back and moves the
// highlight to 3.
void PlayerSingleSelectorViewManager::HighlightPlayersInSelection(const std::vector<int>& playersInSelection,
                                                                  SelectionHighlightMode highlightMode) {
    for (auto& [id, who] : model_->Players) {
        const bool offered = std::ranges::count(playersInSelection, id) > 0;
        Offer(id, offered);
        SetHidden(id, !offered && highlightMode == SelectionHighlightMode::HideOthers);
    }
}

void PlayerSingleSelectorViewManager::Offer(int player, bool offered) {
    auto& highlight = seats_->GetOrCreateView<PlayerHighlightView>(player);
    if (offered) {
        highlight.SetPlayerHighlightAsset(PlayerHighLightAssetIdentifier::White);
        highlight.ShowHightlight();
        MakeTappable(player, {this, [this, player] { OnSeatTapped(player); }});
    } else {
        highlight.HideHightlight();
        MakeTappable(player, {});
    }
}

/// Only a seat that changes moves.
void PlayerSingleSelectorViewManager::SetHidden(int player, bool hidden) {
    auto& seat = seats_->GetView<PlayerInfoParentView>(player);
    // The insert succeeds only for a seat not yet hidden, and the erase only for one that is, so
    // repeated offers don't replay an animation.
    if (hidden && hidden_.insert(player).second) seat.PlayScaleDownAnimation().Forget();
    if (!hidden && hidden_.erase(player)) seat.PlayScaleUpAnimation().Forget();
}

void PlayerSingleSelectorViewManager::OnSeatTapped(int player) {
    const int chosen = player == GetSelectedPlayer() ? GameModel::kNobody : player;
    Mark(chosen, indicator_);
    OnPlayerSelectionChanged.Raise(chosen);
}

// The empty offer uses the default mode, which also brings hidden seats back. Listeners aren't
// told that the choice is gone.
void PlayerSingleSelectorViewManager::ResetSelection() {
    HighlightPlayersInSelection({});
    Mark(GameModel::kNobody, indicator_);
    OnPlayerSelectionChanged.Clear();
}

void GameMasterPlayerSelectorViewManager::EnableSelection() {
    enabled_ = true;
    for (auto& [id, who] : model_->Players) {
        if (model_->IsAlive(id))
            MakeTappable(id, {this, [this, player = id] { OnSeatTapped(player); }});
        else
            MakeTappable(id, {});
    }
    // A choice made earlier, for example through SelectPlayerById, is told again for listeners
    // added since.
    if (GetSelectedPlayer() != GameModel::kNobody) OnPlayerSelectionChanged.Raise(GetSelectedPlayer());
}

/// Raises the event even when nothing changes.
void GameMasterPlayerSelectorViewManager::OnSeatTapped(int player) {
    // The result is ignored: a second tap on the chosen seat keeps it chosen, unlike in the single
    // selector.
    Select(player);
    OnPlayerSelectionChanged.Raise(player);
}

// True only when the choice has changed. Whether the player lives isn't tested here;
// EnableSelection gives taps only to the living.
bool GameMasterPlayerSelectorViewManager::Select(int player) {
    if (!seats_->HasSeat(player) || player == model_->GameMasterId || player == GetSelectedPlayer()) return false;
    Mark(player, PlayerSelectorAssetIdentifier::GameMaster);
    ShowMarks();
    return true;
}

// With 4 chosen and 2 dead, the menus of 2 and 4 show but only the clan of 4. Views that don't
// exist are skipped, not created.
void GameMasterPlayerSelectorViewManager::ShowMarks() {
    const int chosen = GetSelectedPlayer();
    for (auto& [id, who] : model_->Players) {
        if (auto* menu = seats_->TryGetView<PlayerContextMenuView>(id))
            menu->GetNode().SetActive(chosen == GameModel::kNobody || chosen == id || !model_->IsAlive(id));
        if (auto* clan = seats_->TryGetView<PlayerTagView>(id)) clan->GetNode().SetActive(chosen == id);
    }
}

void GameMasterPlayerSelectorViewManager::SelectPlayerById(int playerId) {
    if (Select(playerId)) OnPlayerSelectionChanged.Raise(playerId);
}

void GameMasterPlayerSelectorViewManager::ResetSelection() {
    OnPlayerSelectionChanged.Clear();
    // Every client is reset. Where this was never used, the seats may be offered for something else.
    if (!std::exchange(enabled_, false) && GetSelectedPlayer() == GameModel::kNobody) return;
    for (auto& [id, who] : model_->Players) {
        seats_->GetView<PlayerInfoParentView>(id).PlayScaleUpAnimation().Forget();
        MakeTappable(id, {});
        if (auto* highlight = seats_->TryGetView<PlayerHighlightView>(id)) highlight->HideHightlight();
    }
    // Mark has to come first, since ShowMarks reads the stored choice to bring all menus back.
    Mark(GameModel::kNobody, PlayerSelectorAssetIdentifier::GameMaster);
    ShowMarks();
}

}  // namespace match
