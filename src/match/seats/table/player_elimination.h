#pragma once
#include "match/core/entry/match_objects.h"
#include "match/core/model/game_model.h"
#include "match/core/views/seat_views.h"

namespace match {

/// Puts players out of the game: GameModel counts them out, their seats turn grey and a grave stands there.
///
///     Needs<PlayerEliminationViewManager> eliminations_;
///     eliminations_->Eliminate(player);                 // as it happens
///     eliminations_->EliminateWithFastForward(player);  // it has happened before
class PlayerEliminationViewManager final : public engine::Object {
public:
    void Eliminate(int player) { MarkEliminated(player, false); }
    void EliminateWithFastForward(int player) { MarkEliminated(player, true); }
    /// The seat alone, before a banner tells of it.
    void TurnGrey(int player) { TurnGrey(player, false); }
    /// The grave alone, while a banner still tells of it.
    void RaiseGrave(int player) { ShowGrave(player, false).Forget(); }

private:
    void MarkEliminated(int player, bool atOnce);
    void TurnGrey(int player, bool atOnce);
    engine::Task<> ShowGrave(int player, bool atOnce);
    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;
};

}  // namespace match
