#include "match/seats/table/player_elimination.h"

#include "match/core/assets/cosmetics.h"
#include "match/seats/widgets/identity_views.h"
#include "match/seats/widgets/state_views.h"

namespace match {

void PlayerEliminationViewManager::MarkEliminated(int player, bool at_once) {
    model_->EliminatedPlayers.insert(player);
    TurnGrey(player, at_once);
    ShowGrave(player, at_once).Forget();
}

void PlayerEliminationViewManager::TurnGrey(int player, bool at_once) {
    GreyingView* const views[] = {seats_->TryGetView<AvatarIconView>(player),
                                  seats_->TryGetView<PlayerNameView>(player),
                                  seats_->TryGetView<PlayerNumberView>(player)};
    for (auto* view : views) {
        if (!view) continue;
        if (at_once)
            view->SetGrayScaleWithFastForward();
        else
            view->SetGrayScale();
    }
}

engine::Task<> PlayerEliminationViewManager::ShowGrave(int player, bool at_once) {
    if (!seats_->HasSeat(player)) co_return;
    const auto grave = co_await PlayerEliminationAssetResolver::Resolve(*model_, player);
    auto& view = seats_->GetOrCreateView<PlayerEliminatedView>(player);
    view.SetEliminated(grave, model_->Players.at(player).AvatarId);
    view.ShowView(at_once);
}

}  // namespace match
