#pragma once
#include "match/core/entry/match_objects.h"
#include "match/core/views/match_screen.h"
#include "match/core/views/seat_views.h"
#include "match/transport/contract/game_master.h"

namespace match {

/// Shows the game master every player's role, at the seats, for the rest of the match.
class RevealRolesForGameMasterPresenter final : public engine::Object {
public:
    /// One seat after another.
    engine::Task<> Present(GeneralResponseModel<GameMasterPlayerRoleBinding> binding);
    void Present(const RejoinResponseModel<GameMasterPlayerRoleBinding>& binding);

private:
    void StoreRoles(const GameMasterPlayerRoleBinding& binding);
    engine::Task<> Reveal(int player, RoleType role);
    Needs<GameModel> model_;
    Needs<MatchScreen> screen_;
    Needs<PlayerInfoVornViewFactory> seats_;
};

}  // namespace match
