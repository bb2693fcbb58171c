/*
 * Draws a group's pictures and level, and keeps the small appearance records that can be shown
 * without a server answer. A full response is first reduced to a SocialCacheDto, and the header
 * takes its pictures from such a record, so a kept record and a fresh response are drawn the same
 * way. Changes to the kept records copy the whole list, edit the copy and put it back. The
 * donation popup and the button component only route input, to a panel of the popup or to another
 * screen.
 */
#include "social/groups/group_views.h"

#include "assets/loaders/asset_manager_service.h"
#include "engine/motion/tween.h"
#include "engine/view/slider.h"
#include "foundation/data/data_manager.h"
#include "ui/facades/facade_component.h"
#include "ui/facades/identifiers.h"
#include "ui/popups/popup_message.h"

using namespace engine;
using assets::AssetKind;

namespace social::groups {
namespace {

/// While the levels are unknown, no group counts as being at the top.
int HighestLevel(const GroupResponse& group) {
    const int limit = foundation::Data<foundation::LevelsLimit>();
    return limit < 0 ? group.CurrentLevel.ID : limit;
}

}  // namespace

int OpenedGroupId() { return foundation::Data<foundation::LastOpenedGroup>(); }

Sprite GroupPicture(AssetKind kind, const std::string& id) {
    return assets::GetLoader("local").GetAssetOfType(kind, id).Sprite;
}

// The frame's id is the level's ID, capped by the limit: with a limit of 5, ID 7 gives frame "5".
// While the limit is negative the cap is the ID itself, so 7 stays "7".
SocialCacheDto SocialCacheDto::Of(const GroupResponse& group) {
    return {"G" + std::to_string(group.Id), group.Image, group.BannerImage,
            std::to_string(std::min(group.CurrentLevel.ID, HighestLevel(group)))};
}

// Takes the bare id and adds the "G" itself. A record without an Id reads as "" and can't match.
std::optional<SocialCacheDto> SocialCacheDto::Find(const std::string& groupId) {
    for (const Json& record : foundation::Data<foundation::SocialCache>())
        if (record.Get("Id", "") == "G" + groupId) return FromJson<SocialCacheDto>(record);
    return std::nullopt;
}

void SocialCacheDto::KeepOnly(const std::vector<GroupData>& groups) {
    std::vector<Json> records = foundation::Data<foundation::SocialCache>();
    // With an empty list of groups none_of is true for every record, so all of them go.
    const auto isStale = [&](const Json& record) {
        return std::ranges::none_of(
            groups, [&](auto& group) { return record.Get("Id", "") == "G" + std::to_string(group.Id); });
    };
    // An unchanged list isn't written back.
    if (std::erase_if(records, isStale) > 0) foundation::ReplaceData<foundation::SocialCache>(records);
}

void SocialCacheDto::Store() const {
    std::vector<Json> records = foundation::Data<foundation::SocialCache>();
    // Dropping the old record first keeps one per group, which Find relies on when it returns the
    // first match.
    std::erase_if(records, [&](const Json& record) { return record.Get("Id", "") == Id; });
    records.push_back(ToJson(*this));
    foundation::ReplaceData<foundation::SocialCache>(records);
}

const TypeOf<GroupHeader> GroupHeader::type{
    "Features.Groups.GroupHeader",
    {Field("groupAvatar", &GroupHeader::groupAvatar), Field("groupAvatarFrame", &GroupHeader::groupAvatarFrame),
     Field("groupBanner", &GroupHeader::groupBanner), Field("besideBanner", &GroupHeader::besideBanner),
     Field("xpBar", &GroupHeader::xpBar), Field("groupLevel", &GroupHeader::groupLevel),
     Optional("presentImage", &GroupHeader::presentImage)}};

void GroupHeader::ShowAppearance(const SocialCacheDto& appearance) {
    groupAvatar->sprite = GroupPicture(AssetKind::GroupAvatar, appearance.Avatar);
    groupAvatarFrame->sprite = GroupPicture(AssetKind::GroupAvatarFrame, appearance.AvatarFrame);
    groupBanner->sprite = GroupPicture(AssetKind::GroupBanner, appearance.Banner);
    for (auto& image : besideBanner)
        image->sprite = groupBanner->sprite;
}

void GroupHeader::Show(const GroupResponse& group) {
    constexpr double kFillSeconds = 0.8;
    const bool isAtTop = group.Level() >= HighestLevel(group);
    ShowAppearance(SocialCacheDto::Of(group));
    groupLevel->SetKey("groups.level", {ui::NumberText(std::min(group.Level(), HighestLevel(group)))});
    if (presentImage) presentImage->grey = isAtTop ? 1 : 0;
    xpBar->GetNode().Find<ProgressBar>()->style = isAtTop ? "bar.fill" : "bar.green";
    // At the top the bar is simply full, and the XP isn't looked at.
    const double fill = isAtTop ? 1 : LevelProgress(group.CurrentXp, group.CurrentLevel, group.NextLevel);
    // A fill left from an earlier Show has to end first, or two tweens would drive the same bar.
    Tween::Kill(*xpBar);
    Tween::FillTo(*xpBar, fill, kFillSeconds).SetEase(Ease::Linear);
}

const TypeOf<GroupPopup> GroupPopup::type{"Features.Groups.GroupPopup", {Base<SocialBasePopup>()}};

const TypeOf<Popup_Donation> Popup_Donation::type{
    "Features.Groups.Popup_Donation",
    {Base<GroupPopup>(), Field("tabs", &Popup_Donation::tabs), Field("viewPanels", &Popup_Donation::viewPanels),
     Field("firstTab", &Popup_Donation::firstTab), Operation("ShowFirstTab", &Popup_Donation::ShowFirstTab)}};

void Popup_Donation::OnCreate() {
    SocialBasePopup::OnCreate();
    // Each handler captures its index by value, because it runs long after the loop. Switching a
    // tab off needs no handling, as the tab that goes on sets all the panels.
    for (std::size_t index = 0; index < tabs.size(); ++index)
        tabs[index]->changed.Add(this, [this, index](bool isOn) {
            if (isOn) OnSelectorBar(index);
        });
    // The layout's firstTab has to be an index into tabs: at() throws for anything else, and a
    // negative number becomes a huge index in the cast.
    OnSelectorBar(std::size_t(firstTab));
}

void Popup_Donation::OnSelectorBar(std::size_t index) {
    tabs.at(index)->SetSilently(true);  // it may be the tab that was tapped
    // Tabs and panels are matched by position, so both lists must be in the same order.
    for (std::size_t panel = 0; panel < viewPanels.size(); ++panel)
        viewPanels[panel]->SetActive(panel == index);
}

Task<bool> ConfirmGroupPurchase() {
    return ui::Popup_Message::Ask({.Title = GroupStaticTexts::Get("Buy"),
                                   .Content = GroupStaticTexts::Get("SureTobuy"),
                                   .ConfirmButtonTitle = GroupStaticTexts::Get("Okay"),
                                   .CancelButtonTitle = GroupStaticTexts::Get("No"),
                                   .MustDisableBackgroundButton = true});
}

/// A button that leads to another screen of the groups. Buttons that act on their own screen are its operations.
class GroupBtnComponent final : public ui::SwitchedFacadeComponent<ui::Identifiers::GroupBtn> {
public:
    static const TypeOf<GroupBtnComponent> type;

private:
    void Operation() override {
        using enum ui::Identifiers::GroupBtn;
        // Search gets the button's node because its form is looked up among the nodes above it.
        // OpenChatBox is accepted but does nothing, while an identifier without a case ends in
        // FailForIdentifier.
        switch (identifier) {
        case CreateGroupInGroupTab: return GroupBtn_CreateGroupInGroupTabService().Forget();
        case OpenSettingPanel: return GroupBtn_OpenSettingPanelService().Forget();
        case Search: return GroupBtn_SearchService(GetNode());
        case SearchInGroupTab: return OpenGroupSearch();
        // The using enum brings in an enumerator of this name, which hides the function, so the
        // call needs the namespace. The same goes for OpenRoadmap.
        case OpenAddMember: return groups::OpenAddMember();
        case OpenChoseStickers: return OpenStickers();
        case OpenGiftsTab: return OpenDonations();
        case OpenRoadmap: return groups::OpenRoadmap();
        case OpenGroupMatches: return GroupLobbyHooks::Get().openMatches(OpenedGroupId());
        case OpenChatBox: return;
        default: FailForIdentifier();
        }
    }
};

const TypeOf<GroupBtnComponent> GroupBtnComponent::type{
    "Features.Groups.GroupBtnComponent",
    {Base<ui::ComponentAbstract>(), Field("identifier", &GroupBtnComponent::identifier)}};

}  // namespace social::groups
