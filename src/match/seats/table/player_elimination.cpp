#include "match/seats/table/player_elimination.h"

#include "match/core/assets/cosmetics.h"
#include "match/seats/widgets/identity_views.h"
#include "match/seats/widgets/state_views.h"

namespace match {

void PlayerEliminationViewManager::Grey(int player, bool at_once) {
    model_->EliminatedPlayers.insert(player);
    auto grey = [&](GreyingView* view) {
        if (view) at_once ? view->SetGrayScaleWithFastForward() : view->SetGrayScale();
    };
    grey(seats_->TryGetView<AvatarIconView>(player));
    grey(seats_->TryGetView<PlayerNameView>(player));
    grey(seats_->TryGetView<PlayerNumberView>(player));
    if (seats_->TryGetView<AvatarIconView>(player)) ShowGrave(player, at_once).Forget();
}

engine::Task<> PlayerEliminationViewManager::ShowGrave(int player, bool at_once) {
    const auto grave = co_await Cosmetics::Grave(model_->Players[player].ItemUrl(CosmeticItemsType::GraveItem));
    auto& view = seats_->GetOrCreateView<PlayerEliminatedView>(player);
    view.SetEliminated(grave);
    view.ShowView(at_once);
}

}  // namespace match
