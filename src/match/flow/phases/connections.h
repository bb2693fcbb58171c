#pragma once
#include "match/core/entry/match_objects.h"
#include "match/core/model/game_model.h"
#include "match/core/views/seat_views.h"
#include "match/transport/contract/flow.h"

namespace match {

/// Marks the seats of those who have lost the match, until they are back.
class AnnouncePlayerConnectionPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<LeftGameResponseModel>& left);
    void Present(const RejoinResponseModel<LeftGameResponseModel>&) {}  // each rejoin lists the online players
    void Present(const RejoinNotificationResponse& back);

private:
    void SetConnected(int player, bool connected);
    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;
};

}  // namespace match
