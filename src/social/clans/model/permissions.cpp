/*
 * Decides from a fixed table whether the player's role allows a clan action. CanDoAction asks the
 * permission checker, which takes the role from UserMembershipContainer and searches that role's
 * row for the action.
 */
#include "social/clans/model/permissions.h"

#include "social/clans/model/containers.h"

namespace social::clans {

using Verdict = ClanActionFeasibilityCheckerResult;

const std::map<ClanRole, std::vector<ClanActionKind>>& ClanRolesPermissionRepository::GetClanRolesPermissions() {
    using enum ClanActionKind;
    // Built on the first call and shared from then on, so the returned reference stays valid. An
    // action that a role's row doesn't list is denied to that role.
    static const std::map<ClanRole, std::vector<ClanActionKind>> kPermissions{
        {ClanRole::Leader,
         {DeleteClanAction, EditClanNameAction, EditCosmeticClanAction, ChangeMemberAdditionPolicyClanAction,
          KickMemberClanAction, AcceptJoinClanRequestAction, DeclineJoinClanRequestAction, SubmitClanTagAction,
          ExtendClanTagAction, RelinquishClanTagAction, PromoteMemberClanAction, LeaveClanAction}},
        {ClanRole::NormalMember, {LeaveClanAction}},
        {ClanRole::NoneRole, {CreateClanAction, JoinClanAction}},
    };
    return kPermissions;
}

Verdict MemberClanActionPermissionChecker::CheckPlayerPermissionToDoClanAction(ClanActionKind clanAction) {
    const ClanRole role = Container<UserMembershipContainer>().Role();
    // at() throws for a role without a row, so a new ClanRole needs one, even if it is empty.
    const auto& permitted = ClanRolesPermissionRepository::GetClanRolesPermissions().at(role);
    if (std::ranges::count(permitted, clanAction)) return Verdict::PlayerHasPermissionResult;
    return Verdict::PlayerDoesNotHavePermissionResult;
}

Verdict ClanActionFeasibilityChecker::CanDoAction(ClanActionKind clanAction) {
    const Verdict verdict = MemberClanActionPermissionChecker::CheckPlayerPermissionToDoClanAction(clanAction);
    // A denial passes through unchanged, while a grant is renamed to ClanActionPermittedResult.
    return verdict == Verdict::PlayerDoesNotHavePermissionResult ? verdict : Verdict::ClanActionPermittedResult;
}

}  // namespace social::clans
