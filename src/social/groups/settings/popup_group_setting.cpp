// A group's settings.
#include "engine/device/texts.h"
#include "engine/view/text_input.h"
#include "foundation/data/data_manager.h"
#include "foundation/data/drafts.h"
#include "social/groups/group_views.h"
#include "social/groups/settings/group_creation_avatars.h"
#include "social/groups/settings/option_selection.h"
#include "social/groups/settings/popup_edit_group_name.h"
#include "ui/toasts/failure_text.h"

using namespace engine;
using foundation::Data;
using foundation::Popups;

namespace social::groups {

/// Answers with the avatar's id, or with an empty one.
class Popup_ChangeGroupAvatar final : public GroupPopup, public ui::Answers<std::string> {
public:
    static const TypeOf<Popup_ChangeGroupAvatar> type;

    const Popup_ChangeGroupAvatar& Setup(const std::string& current) {
        avatars->BeginWith(current);
        return *this;
    }

private:
    void GroupBtn_ConfirmChangeAvatarService() {
        Give(avatars->Selected());
        Closing();
    }

    Ref<GroupCreationAvatars> avatars;
};

const TypeOf<Popup_ChangeGroupAvatar> Popup_ChangeGroupAvatar::type{
    "Features.Groups.Popup_ChangeGroupAvatar",
    {Base<GroupPopup>(), Field("avatars", &Popup_ChangeGroupAvatar::avatars),
     Operation("Confirm", &Popup_ChangeGroupAvatar::GroupBtn_ConfirmChangeAvatarService)}};

/// The switch of an option that the group's level may not have unlocked yet.
class CheckmarkHandlerBtn final : public Component {
public:
    static const TypeOf<CheckmarkHandlerBtn> type;

    void Setup(bool isOn) { checkMark->SetSilently(isOn); }
    void Unlock(bool isUnlocked) { block->SetActive(!isUnlocked); }
    bool IsOn() const { return checkMark->On(); }

private:
    void Refuse() { GroupStaticTexts::Toast("ThisFeatureIsNotAvailable"); }

    Ref<Toggle> checkMark;
    Ref<Node> block;  // covers the switch and takes its taps
};

const TypeOf<CheckmarkHandlerBtn> CheckmarkHandlerBtn::type{
    "Features.Groups.CheckmarkHandlerBtn",
    {Field("checkMark", &CheckmarkHandlerBtn::checkMark), Field("block", &CheckmarkHandlerBtn::block),
     Operation("Refuse", &CheckmarkHandlerBtn::Refuse)}};

static std::string DescriptionDraft(int groupId) { return "description of group " + std::to_string(groupId); }

/// Goes on to its end if the popup is closed meanwhile. True when the player has waited for it, and the popup may
/// close.
static Task<bool> SaveSettings(UpdateGroupRequestDto changes) {
    auto& server = GroupServerManager::Get();
    const auto response = co_await server.UpdateGroup(changes);
    if (!response) {
        ui::ToastFailure(response);
        co_return false;
    }
    foundation::EndDraft(DescriptionDraft(changes.GroupId));
    GroupStaticTexts::Toast("SuccesfullyChangedSetting");
    server.RetrieveGroup(changes.GroupId).Forget();
    server.UpdateWallet().Forget();
    RebuildGroupsList();
    co_return !response.isLate;
}

using GroupSettingDto = GroupResponse;

class Popup_GroupSetting final : public GroupPopup {
public:
    static const TypeOf<Popup_GroupSetting> type;

    void Setup(const GroupSettingDto& group) {
        changes_ = {.GroupId = group.Id};
        renameCost_ = group.Type.Change_Name_Cost.Amount;
        savedAvatar_ = group.Image;
        groupName->SetText(group.Name);
        groupAvatar->sprite = GroupPicture(assets::AssetKind::GroupAvatar, group.Image);
        ShowDescription(group.Info);
        groupTypeDropDown->Setup(group.Accessibility());
        cupCountDropDown->Setup(group.MinimumCup);
        isSearchable->Setup(group.IsSearchable);
        isSearchable->Unlock(Data<foundation::HasGroupSearchableOption>());
        hideMembers->Setup(group.HideMembers);
        hideMembers->Unlock(Data<foundation::HasGroupHideMemberOption>());
        deleteButton->SetActive(group.OwnRole() == GroupRole::Owner);
    }

private:
    /// The group's own, unless the player has begun another and not saved it.
    void ShowDescription(const std::string& saved) {
        const std::string draft = DescriptionDraft(changes_.GroupId);
        foundation::KeepTyped(*info, draft);
        info->changed.Add(this, [draft, saved](const std::string& text) {
            if (text == saved) foundation::EndDraft(draft);
        });
        if (!info->Text().empty()) return;
        info->Set(saved);
        foundation::EndDraft(draft);
    }

    void EditName() { GroupBtn_EditNameSettingService().Forget(); }
    void ChangeAvatar() { GroupBtn_OpenAvatarChangeService().Forget(); }
    void Save() { GroupBtn_UpdateGroupService().Forget(); }
    void GroupBtn_DeleteGroupService() { AskToPart(changes_.GroupId, Parting::Delete, "DoYouWantToDeleteGroup"); }

    Task<> GroupBtn_EditNameSettingService() {
        const std::string name =
            (co_await Popups().OpenPopup<Popup_EditGroupName>()->Setup(renameCost_).Answer()).EditedName;
        if (name.empty()) co_return;
        changes_.Name = name;
        groupName->SetText(name);
    }

    Task<> GroupBtn_OpenAvatarChangeService() {
        const std::string current = changes_.Image.value_or(savedAvatar_);
        const std::string avatar = co_await Popups().OpenPopup<Popup_ChangeGroupAvatar>()->Setup(current).Answer();
        if (avatar.empty()) co_return;
        changes_.Image = avatar;
        groupAvatar->sprite = GroupPicture(assets::AssetKind::GroupAvatar, avatar);
    }

    Task<> GroupBtn_UpdateGroupService() {
        const ui::Loading loading(Texts::Get("busy.saving"));
        changes_.Info = info->Text();
        changes_.IsSearchable = isSearchable->IsOn();
        changes_.HideMembers = hideMembers->IsOn();
        changes_.MinimumCup = cupCountDropDown->Value();
        changes_.JoinMemberState = GroupAccessibilityType(groupTypeDropDown->Value());
        if (co_await SaveSettings(changes_)) Closing();
    }

    Ref<Label> groupName;
    Ref<Image> groupAvatar;
    Ref<TextInput> info;
    Ref<GroupSettingTypeOption> groupTypeDropDown;
    Ref<GroupSettingCupOption> cupCountDropDown;
    Ref<CheckmarkHandlerBtn> isSearchable, hideMembers;
    Ref<Node> deleteButton;

    UpdateGroupRequestDto changes_;
    int renameCost_ = 0;
    std::string savedAvatar_;
};

using Setting = Popup_GroupSetting;

const TypeOf<Setting> Setting::type{
    "Features.Groups.Popup_GroupSetting",
    {Base<GroupPopup>(), Field("groupName", &Setting::groupName), Field("groupAvatar", &Setting::groupAvatar),
     Field("info", &Setting::info), Field("groupTypeDropDown", &Setting::groupTypeDropDown),
     Field("cupCountDropDown", &Setting::cupCountDropDown), Field("isSearchable", &Setting::isSearchable),
     Field("hideMembers", &Setting::hideMembers), Field("deleteButton", &Setting::deleteButton),
     Operation("EditName", &Setting::EditName), Operation("ChangeAvatar", &Setting::ChangeAvatar),
     Operation("Save", &Setting::Save), Operation("Delete", &Setting::GroupBtn_DeleteGroupService)}};

Task<> GroupBtn_OpenSettingPanelService() {
    const ui::Loading loading(Texts::Get("busy.group"));
    auto group = co_await GroupServerManager::Get().RetrieveGroup(OpenedGroupId());
    if (!group) co_return ui::ToastFailure(group);
    Popups().OpenPopup<Popup_GroupSetting>()->Setup(*group);
}

}  // namespace social::groups
