#include "match/flow/phases/connections.h"

#include "match/seats/widgets/seat_marks.h"

namespace match {

void AnnouncePlayerConnectionPresenter::Present(const GeneralResponseModel<LeftGameResponseModel>& left) {
    if (model_->IsAlive(left.response.InactivePlayerId)) SetConnected(left.response.InactivePlayerId, false);
}

void AnnouncePlayerConnectionPresenter::Present(const RejoinNotificationResponse& back) {
    for (auto& [player, who] : model_->Players) {
        const bool online = std::ranges::find(back.OnlinePlayers, player) != back.OnlinePlayers.end();
        if (online || model_->IsAlive(player)) SetConnected(player, online);
    }
}

void AnnouncePlayerConnectionPresenter::SetConnected(int player, bool connected) {
    if (!seats_->TryGetView<PlayerInfoParentView>(player)) return;
    auto& mark = seats_->GetOrCreateView<PlayerConnectionView>(player);
    if (connected)
        mark.SetConnected();
    else
        mark.SetDisconnected();
}

}  // namespace match
