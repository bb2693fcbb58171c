/*
 * Marks a player as out in the model, then turns the seat's views grey and raises a grave. Both
 * visual steps can also run alone, and both take a flag that skips the animation.
 */
#include "match/seats/table/player_elimination.h"

#include "match/core/assets/cosmetics.h"
#include "match/seats/widgets/identity_views.h"
#include "match/seats/widgets/state_views.h"

namespace match {

void PlayerEliminationViewManager::MarkEliminated(int player, bool atOnce) {
    model_->EliminatedPlayers.insert(player);
    TurnGrey(player, atOnce);
    ShowGrave(player, atOnce).Forget();
}

void PlayerEliminationViewManager::TurnGrey(int player, bool atOnce) {
    // Entries are null for views the seat lacks; a game master's seat, for one, has no number.
    GreyingView* const views[] = {seats_->TryGetView<AvatarIconView>(player),
                                  seats_->TryGetView<PlayerNameView>(player),
                                  seats_->TryGetView<PlayerNumberView>(player)};
    for (auto* view : views) {
        if (!view) continue;
        if (atOnce)
            view->SetGrayScaleWithFastForward();
        else
            view->SetGrayScale();
    }
}

engine::Task<> PlayerEliminationViewManager::ShowGrave(int player, bool atOnce) {
    if (!seats_->HasSeat(player)) co_return;
    // The view is created only after the grave has been resolved, so no unfilled grave stands on
    // the seat in the meantime.
    const auto grave = co_await PlayerEliminationAssetResolver::Resolve(*model_, player);
    auto& view = seats_->GetOrCreateView<PlayerEliminatedView>(player);
    view.SetEliminated(grave, model_->Players.at(player).AvatarId);
    view.ShowView(atOnce);
}

}  // namespace match
