/*
 * Puts the players' roles at their seats for the game master, and keeps them in the model. Both
 * Present overloads store first and then call Reveal for the players in the message; they differ
 * in whether they wait for one seat's animation before the next.
 */
#include "match/live/master/reveal_roles_for_game_master_presenter.h"

#include "match/core/views/game_result_view.h"
#include "match/flow/role_mappings.h"
#include "match/seats/widgets/identity_views.h"

using engine::Task;

namespace match {

// The binding is taken by value because the loop goes on using it across the awaits.
Task<> RevealRolesForGameMasterPresenter::Present(GeneralResponseModel<GameMasterPlayerRoleBinding> binding) {
    StoreRoles(binding.response);
    for (auto [player, role] : binding.response.PlayerRoles)
        co_await Reveal(player, role);
}

// Nothing is awaited here, so the animations don't queue up. Reveal takes its arguments by value
// and doesn't depend on the binding after this returns.
void RevealRolesForGameMasterPresenter::Present(const RejoinResponseModel<GameMasterPlayerRoleBinding>& binding) {
    StoreRoles(binding.response);
    for (auto [player, role] : binding.response.PlayerRoles)
        Reveal(player, role).Forget();
}

/// The first roles of a match stay.
void RevealRolesForGameMasterPresenter::StoreRoles(const GameMasterPlayerRoleBinding& binding) {
    constexpr double kRoomForRoles = 115;  // below the names
    if (model_->PlayersRoles.empty()) model_->PlayersRoles = binding.PlayerRoles;
    screen_->LengthenTable(kRoomForRoles);
}

Task<> RevealRolesForGameMasterPresenter::Reveal(int player, RoleType role) {
    // A role may name a player without a seat here; it stays in the model but has nowhere to be
    // shown.
    if (!seats_->HasSeat(player)) co_return;
    if (auto* clan = seats_->TryGetView<PlayerTagView>(player)) clan->GetNode().SetActive(false);
    auto& view = seats_->GetOrCreateView<RevealedRoleView>(player);
    view.SetRoleText(RoleMappings::GetRoleName(role));
    view.SetRoleSideCosmetic(GetAsset(RoleMappings::GetSide(role)));
    view.medal->SetRole(role);
    co_await view.playScaleUpAnimation();
}

}  // namespace match
