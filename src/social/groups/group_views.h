#pragma once
#include "assets/kinds/base_asset.h"
#include "engine/view/toggle.h"
#include "social/groups/api/group_server_manager.h"
#include "social/groups/group_screens.h"
#include "social/groups/group_static_texts.h"
#include "social/popups/social_base_popup.h"
#include "ui/loading/loading_overlay.h"

/// What several screens of the groups show.
namespace social::groups {

/// A group's avatar, frame, banner or gift; no picture when the build has none of that id.
engine::Sprite GroupPicture(assets::AssetKind kind, const std::string& id);

/// The last known appearance of a group, which its chat shows before the server has answered.
struct SocialCacheDto {
    std::string Id;  // "G" and the group's id
    std::string Avatar = "1", Banner = "1", AvatarFrame = "1";
    FIELDS(Id, Avatar, Banner, AvatarFrame)

    static SocialCacheDto Of(const GroupResponse& group);
    static std::optional<SocialCacheDto> Find(const std::string& groupId);
    static void KeepOnly(const std::vector<GroupData>& groups);
    void Store() const;
};

/// A group's banner, framed avatar and level bar.
class GroupHeader final : public engine::Component {
public:
    static const engine::TypeOf<GroupHeader> type;

    void ShowAppearance(const SocialCacheDto& appearance);
    void Show(const GroupResponse& group);

private:
    engine::Ref<engine::Image> groupAvatar, groupAvatarFrame, groupBanner, xpBar;
    engine::Ref<engine::Image> presentImage;               // optional; grey at the top level
    std::vector<engine::Ref<engine::Image>> besideBanner;  // how the banner goes on, mirrored, on a wide window
    engine::Ref<engine::Label> groupLevel;
};

/// A popup about the opened group. It closes when the player is no longer in that group.
class GroupPopup : public SocialBasePopup {
public:
    static const engine::TypeOf<GroupPopup> type;

    int GroupId() const { return groupId_; }
    void OnStart() override { groupId_ = OpenedGroupId(); }  // an override calls it first

private:
    int groupId_ = 0;
};

/// The popup of the gifts. It only switches its panels, so the group's shop builds on it.
class Popup_Donation : public GroupPopup {
public:
    static const engine::TypeOf<Popup_Donation> type;

    void OnSelectorBar(std::size_t index);
    void OnCreate() override;

private:
    void ShowFirstTab() { OnSelectorBar(std::size_t(firstTab)); }

    std::vector<engine::Ref<engine::Toggle>> tabs;
    std::vector<engine::Ref<engine::Node>> viewPanels;
    int firstTab = 0;
};

/// "Are you sure of your purchase?" Only its two buttons close it.
engine::Task<bool> ConfirmGroupPurchase();

}  // namespace social::groups
