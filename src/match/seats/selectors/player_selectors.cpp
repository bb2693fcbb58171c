#include "match/seats/selectors/player_selectors.h"

#include "match/seats/widgets/identity_views.h"
#include "match/seats/widgets/seat_marks.h"

using engine::Callback;

namespace match {

void SeatSelector::Mark(int player, PlayerSelectorAssetIdentifier indicator) {
    for (auto& [id, who] : model_->Players) {
        auto& mark = seats_->GetOrCreateView<PlayerSelectionView>(id);
        if (id == player) mark.SetSelectorIndicatorAsset(indicator);
        mark.SetSelectionState(id == player);
    }
    selected_ = player;
}

void SeatSelector::MakeTappable(int player, Callback<void()> tap) { seats_->GetView<AvatarIconView>(player).SetOnClickAction(std::move(tap)); }

void PlayerSelectorViewManager::HighlightPlayersInSelection(const std::vector<int>& playersInSelection, SelectionHighlightMode highlightMode) {
    const std::set<int> offered(playersInSelection.begin(), playersInSelection.end());
    for (auto& [id, who] : model_->Players) {
        auto& highlight = seats_->GetOrCreateView<PlayerHighlightView>(id);
        const bool can = offered.contains(id), hide = !can && highlightMode == SelectionHighlightMode::HideOthers;
        if (can) {
            highlight.SetPlayerHighlightAsset(PlayerHighLightAssetIdentifier::White);
            highlight.ShowHightlight();
            MakeTappable(id, {this, [this, id = id] {
                const int chosen = id == GetSelectedPlayer() ? GameModel::kNobody : id;
                Mark(chosen, indicator_);
                OnPlayerSelectionChanged.Raise(chosen);
            }});
        } else {
            highlight.HideHightlight();
            MakeTappable(id, {});
        }
        if (hide && hidden_.insert(id).second) seats_->GetView<PlayerInfoParentView>(id).PlayScaleDownAnimation().Forget();
        if (!hide && hidden_.erase(id)) seats_->GetView<PlayerInfoParentView>(id).PlayScaleUpAnimation().Forget();
    }
}

void PlayerSelectorViewManager::ResetSelection() {
    HighlightPlayersInSelection({});
    Mark(GameModel::kNobody, indicator_);
    OnPlayerSelectionChanged.Clear();
}

void GameMasterPlayerSelectorViewManager::EnableSelection() {
    enabled_ = true;
    for (auto& [id, who] : model_->Players) {
        if (!model_->IsAlive(id)) continue;
        MakeTappable(id, {this, [this, id = id] {
            Select(id);
            OnPlayerSelectionChanged.Raise(id);
        }});
    }
    if (GetSelectedPlayer() != GameModel::kNobody) OnPlayerSelectionChanged.Raise(GetSelectedPlayer());
}

bool GameMasterPlayerSelectorViewManager::Select(int player) {
    if (player == model_->GameMasterId || player == GetSelectedPlayer()) return false;
    Mark(player, PlayerSelectorAssetIdentifier::GameMaster);
    return true;
}

void GameMasterPlayerSelectorViewManager::SelectPlayerById(int playerId) {
    if (Select(playerId)) OnPlayerSelectionChanged.Raise(playerId);
}

void GameMasterPlayerSelectorViewManager::ResetSelection() {
    if (!std::exchange(enabled_, false) && GetSelectedPlayer() == GameModel::kNobody) return;  // the seats may be offered for something else
    for (auto& [id, who] : model_->Players) MakeTappable(id, {});
    Mark(GameModel::kNobody, PlayerSelectorAssetIdentifier::GameMaster);
    OnPlayerSelectionChanged.Clear();
}

}  // namespace match
