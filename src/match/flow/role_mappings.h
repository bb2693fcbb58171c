#pragma once
#include "match/core/assets/match_assets.h"

namespace match {

/// What a role is called and for whom it plays. One that this client doesn't know counts as a citizen's.
struct RoleMappings {
    static WinnerSide GetSide(RoleType role) {
        return role == RoleType::None ? WinnerSide::Citizen : GetAsset(role).roleSide;
    }
    static std::string GetRoleName(RoleType role) {
        return role == RoleType::None ? engine::Texts::Get("match_dealing.unknown_role") : GetText(role);
    }
    /// What the role does and how its side wins, as rich text.
    static std::string GetDescriptionWithGoal(RoleType role) {
        const std::string description = GetAsset(role).RoleDescription();
        if (role == RoleType::GameMasterRoleType) return description;
        const char* goal = IsVavuz(role) ? "match_dealing.goal.vavuz" : "match_dealing.goal.city";
        return description + "\n<b><color=#FFE066>" + engine::Texts::Get(goal) + "</color></b>";
    }
    static bool IsVavuz(RoleType role) { return GetSide(role) == WinnerSide::Vavuz; }
};

}  // namespace match
