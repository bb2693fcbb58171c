#pragma once
#include "social/clans/model/entities.h"

// What a role may do. Screens may ask; no request waits for the verdict, since the server decides.
namespace social::clans {

enum class ClanActionFeasibilityCheckerResult {
    PlayerHasPermissionResult,
    PlayerDoesNotHavePermissionResult,
    ClanActionPermittedResult,
};

struct ClanRolesPermissionRepository {
    static const std::map<ClanRole, std::vector<ClanActionKind>>& GetClanRolesPermissions();
};

struct MemberClanActionPermissionChecker {
    /// A player without a membership counts as one without a clan.
    static ClanActionFeasibilityCheckerResult CheckPlayerPermissionToDoClanAction(ClanActionKind clanAction);
};

struct ClanActionFeasibilityChecker {
    static ClanActionFeasibilityCheckerResult CanDoAction(ClanActionKind clanAction);
};

}  // namespace social::clans
