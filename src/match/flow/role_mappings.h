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
    static bool IsVavuz(RoleType role) { return GetSide(role) == WinnerSide::Vavuz; }
};

}  // namespace match
