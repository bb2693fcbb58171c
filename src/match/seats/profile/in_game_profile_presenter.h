#pragma once
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/model/game_model.h"
#include "match/flow/phases/current_phase.h"
#include "match/roles/popups/toast.h"

namespace match {

class InGameProfilePresenter final : public engine::Object {
public:
    /// Fetches the profile of the player at a seat, and opens its card.
    engine::Task<> Present(int logicalId);
    /// Shows the outcome in a toast.
    engine::Task<> SendFriendRequest(int serverId);

private:
    Needs<GameModel> model_;
    Needs<CurrentPhase> phase_;
    Needs<MatchScreen> screen_;
    Needs<UIStateCleaner> cleaner_;
    Needs<ToastViewManager> toasts_;
    int newestRequest_ = 0;  // only its response opens a card
};

}  // namespace match
