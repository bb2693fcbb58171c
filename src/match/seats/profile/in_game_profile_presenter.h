#pragma once
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/model/game_model.h"
#include "match/roles/popups/toast.h"
#include "match/seats/profile/in_game_profile_view.h"

namespace match {

class InGameProfilePresenter final : public engine::Object {
public:
    /// Opens the card of the player at a seat at once. What only the main server knows follows.
    engine::Task<> Present(int logicalId);
    /// Shows the outcome in a toast.
    engine::Task<> SendFriendRequest(int serverId);

private:
    InGameProfileView& OpenCard(const PlayerVisualAttributes& who);

    Needs<GameModel> model_;
    Needs<MatchScreen> screen_;
    Needs<UIStateCleaner> cleaner_;
    Needs<ToastViewManager> toasts_;
    engine::Ref<InGameProfileView> card_;  // the last one
};

}  // namespace match
