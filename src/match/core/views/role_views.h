#pragma once
#include "engine/view/portrait.h"
#include "match/core/views/vorn_view.h"
#include "match/transport/contract/types.h"

namespace match {

/// A role's face in a ring of its side's colour. Unseen until it has one.
class RoleMedalView final : public VornView {
public:
    static const engine::TypeOf<RoleMedalView> type;
    void SetRole(RoleType role);
    /// Has all roles' faces decoded on another thread: a game master sees ten of them at once.
    static void PreparePictures();

private:
    engine::Ref<engine::Portrait> portrait;
};

/// A plate that says for whom a role plays.
class SideView final : public VornView {
public:
    static const engine::TypeOf<SideView> type;
    void SetSide(WinnerSide side);

private:
    engine::Ref<engine::Image> plate, emblem;
    engine::Ref<engine::Label> text;
};

}  // namespace match
