#pragma once
#include "engine/view/drop_down.h"
#include "engine/view/toggle.h"
#include "social/clans/model/entities.h"

namespace social::clans {

/// An avatar to choose from.
class ClanAvatarChoosingPresentation final : public engine::Component {
public:
    static const engine::TypeOf<ClanAvatarChoosingPresentation> type;
    void Setup(const ClanAvatarAsset& avatar, engine::ToggleGroup& group);
    const ClanAvatarAsset& Avatar() const { return avatar_; }
    engine::Toggle& Choice() const { return *GetNode().Find<engine::Toggle>(); }

private:
    ClanAvatarAsset avatar_;
};

/// What founding and editing a clan share (template `Clan_Form`): the choice of an avatar and of who may join.
class ClanForm final : public engine::Component {
public:
    static const engine::TypeOf<ClanForm> type;
    static constexpr int NoEquippedAvatarID = -1;

    /// Called again, it follows what has changed elsewhere, and leaves what the player has chosen meanwhile. The first
    /// avatar is chosen when none has that id.
    void Setup(int avatarId, ClanMemberAdditionPolicy policy);
    /// None when the server has offered no avatars.
    std::optional<ClanAvatarAsset> ChosenAvatar() const;
    ClanMemberAdditionPolicy ChosenPolicy() const;

private:
    void SetupAvatars();
    void SetupPolicies();
    void FollowAvatar(int id);
    void FollowPolicy(ClanMemberAdditionPolicy policy);

    engine::Ref<engine::ToggleGroup> avatarsContainer;
    engine::Ref<engine::DropDown> policyDropdown;
    std::vector<engine::Ref<ClanAvatarChoosingPresentation>> choices_;
    std::optional<int> lastAvatar_;  // of the last Setup
    std::optional<ClanMemberAdditionPolicy> lastPolicy_;
};

}  // namespace social::clans
