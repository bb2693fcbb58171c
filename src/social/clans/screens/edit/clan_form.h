#pragma once
#include "engine/view/drop_down.h"
#include "engine/view/toggle.h"
#include "social/clans/model/entities.h"

namespace social::clans {

/// What founding and editing a clan share (template `Clan_Form`): the choice of an avatar and of who may join.
class ClanForm final : public engine::Component {
public:
    static const engine::TypeOf<ClanForm> type;
    static constexpr int NoEquippedAvatarID = -1;

    /// Call it once. The first avatar is chosen when none has that id.
    void Setup(int avatarId, ClanMemberAdditionPolicy policy);
    /// None when the server has offered no avatars.
    std::optional<ClanAvatarAsset> ChosenAvatar() const;
    ClanMemberAdditionPolicy ChosenPolicy() const;

private:
    struct AvatarChoice {
        engine::Ref<engine::Toggle> toggle;
        ClanAvatarAsset avatar;
    };
    void SetupAvatars(int chosenId);
    void SetupPolicies(ClanMemberAdditionPolicy chosen);

    engine::Ref<engine::ToggleGroup> avatarsContainer;
    engine::Ref<engine::DropDown> policyDropdown;
    std::vector<AvatarChoice> choices_;
};

}  // namespace social::clans
