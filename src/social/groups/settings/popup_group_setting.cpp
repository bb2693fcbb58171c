// Making a group and changing it. Both use the same choice of avatars.
#include <set>

#include "assets/avatars/avatar_image.h"
#include "engine/motion/tween.h"
#include "engine/view/drop_down.h"
#include "engine/view/text_input.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/player_name_localization.h"
#include "foundation/util/log.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "social/api/social_server_manager.h"
#include "social/groups/group_views.h"
#include "ui/lists/pooled_list.h"
#include "ui/navigation/navigation_events.h"
#include "ui/popups/popup_message.h"

using namespace engine;
using foundation::Data;
using foundation::Popups;

namespace social::groups {
namespace {

bool PlayerCanPay(std::string_view currency, int amount) {
    return foundation::ServiceLocator::Find<inventory::InventoryWalletContainer>().DoIHaveEnoughCurrency(currency,
                                                                                                         amount);
}

}  // namespace

/// A tile that can be selected: an avatar, or a friend.
class GroupSelectItem final : public Component {
public:
    static const TypeOf<GroupSelectItem> type;

    void Select(bool selected) {
        constexpr double kSelectedScale = 1.05, kSeconds = 0.2;
        const double scale = selected ? kSelectedScale : 1;
        selectionFrame->SetActive(selected);
        Tween::Scale(*avatarImage->GetNode().Parent(), {scale, scale}, kSeconds);
    }

    Ref<Button> button;
    Ref<Image> avatarImage;
    Ref<Label> profileNameText;  // a friend's only

private:
    Ref<Node> selectionFrame;
};

const TypeOf<GroupSelectItem> GroupSelectItem::type{
    "Features.Groups.GroupSelectItem",
    {Field("button", &GroupSelectItem::button), Field("avatarImage", &GroupSelectItem::avatarImage),
     Optional("profileNameText", &GroupSelectItem::profileNameText),
     Field("selectionFrame", &GroupSelectItem::selectionFrame)}};

/// The avatars that cost nothing. One of them is always selected.
class GroupCreationAvatars final : public Component {
public:
    static const TypeOf<GroupCreationAvatars> type;

    const std::string& Selected() const { return selected_; }

    void OnStart() override {
        std::vector<std::string> ids;
        for (int number = 1; number <= avatarCount; ++number)
            ids.push_back(std::to_string(number));
        if (!ids.empty()) selected_ = ids.front();
        tiles_ = ui::MakePooledList<GroupSelectItem, std::string>(
            GetNode(), {.rowTemplate = "GroupAvatarSingleRow", .bind = {this, &GroupCreationAvatars::BindTile}});
        tiles_->Show(std::move(ids));
    }

private:
    void BindTile(GroupSelectItem& tile, const std::string& id, int, Lifetime& use) {
        tile.GetNode().name = "Avatar_" + id;
        tile.avatarImage->sprite = GroupPicture(assets::AssetKind::GroupAvatar, id);
        tile.Select(id == selected_);
        tile.button->clicked.Add(&use, [this, id] {
            selected_ = id;
            tiles_->Redraw();
        });
    }

    int avatarCount = 4;
    std::string selected_;
    Own<ui::PooledList<GroupSelectItem, std::string>> tiles_;
};

const TypeOf<GroupCreationAvatars> GroupCreationAvatars::type{
    "Features.Groups.GroupCreationAvatars", {Field("avatarCount", &GroupCreationAvatars::avatarCount)}};

struct GroupFriendDto {
    int Id = 0;
    std::string AvatarId, ProfileName;
};

/// The friends whom a new group may begin with.
class GroupCreationFriends final : public Component {
public:
    static const TypeOf<GroupCreationFriends> type;

    const std::vector<int>& Selected() const { return invitedFriends_; }
    void OnStart() override { Load().Forget(); }

private:
    Task<> Load() {
        const std::optional<SocialUsers> friends = co_await SocialServerManager::Get().GetFriendsFromServer();
        spinner->SetActive(false);
        errorText->SetKey(friends ? "groups.create.no_friends" : "groups.ErrorMessage");
        errorText->GetNode().SetActive(!friends || friends->empty());
        if (!friends) co_return foundation::LogWarning("[GroupCreationFriendsController] Failed to get friends");
        friendsCountText->SetKey("groups.create.friends", {ShownNumber(int(friends->size()))});
        tiles_ = ui::MakePooledList<GroupSelectItem, GroupFriendDto>(
            *content, {.rowTemplate = "GroupFriendSingleRow", .bind = {this, &GroupCreationFriends::BindTile}});
        std::vector<GroupFriendDto> offered;
        for (const auto& entry : *friends)
            offered.push_back({entry.profile.ID, entry.profile.AvatarId, entry.profile.ProfileName});
        tiles_->Show(std::move(offered));
    }

    void BindTile(GroupSelectItem& tile, const GroupFriendDto& entry, int, Lifetime& use) {
        const int id = entry.Id;
        tile.GetNode().name = "Invite_" + std::to_string(id);
        tile.profileNameText->SetText(foundation::DisplayName(entry.ProfileName));
        assets::AvatarImage::SetAvatarIcon(*tile.avatarImage, entry.AvatarId);
        tile.button->clicked.Add(&use, [this, &tile, id] {
            const bool wasSelected = std::erase(invitedFriends_, id) > 0;
            if (!wasSelected) invitedFriends_.push_back(id);
            tile.Select(!wasSelected);
        });
    }

    Ref<Node> content, spinner;
    Ref<Label> friendsCountText, errorText;
    std::vector<int> invitedFriends_;
    Own<ui::PooledList<GroupSelectItem, GroupFriendDto>> tiles_;
};

const TypeOf<GroupCreationFriends> GroupCreationFriends::type{
    "Features.Groups.GroupCreationFriends",
    {Field("content", &GroupCreationFriends::content), Field("spinner", &GroupCreationFriends::spinner),
     Field("friendsCountText", &GroupCreationFriends::friendsCountText),
     Field("errorText", &GroupCreationFriends::errorText)}};

/// A yes or no for appearing in the search. The server doesn't take it with a new group, so the popup hides it.
class GroupCreationAccessibilityBtn final : public Component {
public:
    static const TypeOf<GroupCreationAccessibilityBtn> type;

    bool IsSearchable = false;

    void OnEnable() override { Show(false); }

private:
    void Execute() { Show(!IsSearchable); }

    void Show(bool isSearchable) {
        IsSearchable = isSearchable;
        accessibilityText->SetKey(isSearchable ? "groups.Okay" : "groups.No");
    }

    Ref<Label> accessibilityText;
};

const TypeOf<GroupCreationAccessibilityBtn> GroupCreationAccessibilityBtn::type{
    "Features.Groups.GroupCreationAccessibilityBtn",
    {Field("accessibilityText", &GroupCreationAccessibilityBtn::accessibilityText),
     Operation("Execute", &GroupCreationAccessibilityBtn::Execute)}};

/// Checks the form of a new group, and sends it.
class CreateGroupBtn final : public Component {
public:
    static const TypeOf<CreateGroupBtn> type;

    void OnStart() override {
        gemCost_ = std::atoi(Data<foundation::GroupCreationCost>().c_str());
        gemCostText->SetKey("groups.GroupCreationText", {ShownNumber(gemCost_)});
        groupNameInputField->changed.Add(this, [this](std::string) { errorMessage->SetText(""); });
    }

private:
    void Closing() { GetNode().Find<SocialBasePopup>()->Closing(); }

    void Create() {
        errorMessage->SetText("");
        if (groupNameInputField->Text().empty())
            return ShowInputError(*errorMessage, GroupStaticTexts::Get("NameShouldNotBeEmpty"));
        if (avatars->Selected().empty()) return AskForAvatar();
        if (!PlayerCanPay("gem", gemCost_)) return OfferGemShop();
        if (!isSent_) Send().Forget();
    }

    static void AskForAvatar() {
        ui::Popup_Message::Show({.Content = GroupStaticTexts::Get("AvatarShouldNotBeEmpty"),
                                 .ConfirmButtonTitle = GroupStaticTexts::Get("Confirm"),
                                 .ConfirmButtonAction = [] {}});
    }

    void OfferGemShop() {
        Closing();
        ui::Popup_Message::Show({.Content = GroupStaticTexts::Get("GoToShopAndBuyGem"),
                                 .ConfirmButtonTitle = GroupStaticTexts::Get("OkeOke"),
                                 .ConfirmButtonAction = [] {
                                     foundation::Raise(
                                         ui::GoToShopEvent(std::make_shared<ui::VirtualCurrencySectionType>()));
                                 }});
    }

    Task<> Send() {
        const ui::Loading loading;
        isSent_ = true;
        auto group = co_await GroupServerManager::Get().CreateGroup(
            {groupNameInputField->Text(), groupInfoInputField->Text(), avatars->Selected(), friends->Selected()});
        isSent_ = bool(group);
        if (!group) co_return ui::Toast(MessageError(group.text));
        foundation::LogInfo("Created group with response");
        GroupServerManager::Get().UpdateWallet().Forget();
        EnterGroup(group->Id);
        Closing();
    }

    Ref<TextInput> groupNameInputField, groupInfoInputField;
    Ref<Label> errorMessage, gemCostText;
    Ref<GroupCreationAvatars> avatars;
    Ref<GroupCreationFriends> friends;
    int gemCost_ = 0;
    bool isSent_ = false;
};

using Creation = CreateGroupBtn;

const TypeOf<Creation> Creation::type{
    "Features.Groups.CreateGroupBtn",
    {Field("groupNameInputField", &Creation::groupNameInputField),
     Field("groupInfoInputField", &Creation::groupInfoInputField), Field("errorMessage", &Creation::errorMessage),
     Field("gemCostText", &Creation::gemCostText), Field("avatars", &Creation::avatars),
     Field("friends", &Creation::friends), Operation("Create", &Creation::Create)}};

class Popup_GroupCreation final : public SocialBasePopup {
public:
    static const TypeOf<Popup_GroupCreation> type;
};

const TypeOf<Popup_GroupCreation> Popup_GroupCreation::type{"Features.Groups.Popup_GroupCreation",
                                                            {Base<SocialBasePopup>()}};

Task<> GroupBtn_CreateGroupInGroupTabService() {
    const ui::Loading loading;
    auto types = co_await GroupServerManager::Get().GetGroupTypes();
    if (!types) co_return GroupStaticTexts::Toast("ErrorMessage");
    const auto normal = std::ranges::find(*types, "normal", &GroupType::Type);
    if (normal == types->end()) co_return GroupStaticTexts::Toast("CantCreateGroup");
    foundation::SetData<foundation::GroupCreationCost>(std::to_string(normal->GroupCreationCost.Amount));
    foundation::SetData<foundation::ChangeNameCost>(std::to_string(normal->Change_Name_Cost.Amount));
    Popups().OpenPopup<Popup_GroupCreation>();
}

struct EditGroupNameDto {
    std::string EditedName;  // empty when the popup was just closed
};

/// Answers with the new name, which the settings send.
class Popup_EditGroupName final : public SocialBasePopup, public ui::Answers<EditGroupNameDto> {
public:
    static const TypeOf<Popup_EditGroupName> type;

    Popup_EditGroupName& Setup(int coinCost) {
        coinCost_ = coinCost;
        costText->SetKey("groups.settings.rename_for", {ShownNumber(coinCost)});
        return *this;
    }

private:
    void GroupBtn_EditNameService() {
        if (IsBlank(inputField->Text())) return GroupStaticTexts::Toast("NameShouldNotBeEmpty");
        if (!PlayerCanPay("coin", coinCost_)) return GroupStaticTexts::Toast("NotEnoughCoins");
        GroupStaticTexts::Toast("NameWillChangeAfterConfirmSetting");
        Give({inputField->Text()});
        Closing();
    }

    Ref<TextInput> inputField;
    Ref<Label> costText;
    int coinCost_ = 0;
};

const TypeOf<Popup_EditGroupName> Popup_EditGroupName::type{
    "Features.Groups.Popup_EditGroupName",
    {Base<SocialBasePopup>(), Field("inputField", &Popup_EditGroupName::inputField),
     Field("costText", &Popup_EditGroupName::costText),
     Operation("Confirm", &Popup_EditGroupName::GroupBtn_EditNameService)}};

/// Answers with the avatar's id, or with an empty one.
class Popup_ChangeGroupAvatar final : public SocialBasePopup, public ui::Answers<std::string> {
public:
    static const TypeOf<Popup_ChangeGroupAvatar> type;

private:
    void GroupBtn_ConfirmChangeAvatarService() {
        Give(avatars->Selected());
        Closing();
    }

    Ref<GroupCreationAvatars> avatars;
};

const TypeOf<Popup_ChangeGroupAvatar> Popup_ChangeGroupAvatar::type{
    "Features.Groups.Popup_ChangeGroupAvatar",
    {Base<SocialBasePopup>(), Field("avatars", &Popup_ChangeGroupAvatar::avatars),
     Operation("Confirm", &Popup_ChangeGroupAvatar::GroupBtn_ConfirmChangeAvatarService)}};

/// The switch of an option that the group's level may not have unlocked yet.
class CheckmarkHandlerBtn final : public Component {
public:
    static const TypeOf<CheckmarkHandlerBtn> type;

    void Setup(bool isOn) { checkMark->Set(isOn, false); }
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

enum class SelectionIdentifier { Increase, Decrease };

/// A setting that is one of a few numbers, chosen in the drop-down on the same node or by two buttons in it.
class OptionSelection : public Component {
public:
    static const TypeOf<OptionSelection> type;  // its operations: Increase, Decrease

    int Value() const { return values_.at(std::size_t(List().Value())); }

protected:
    void Offer(std::vector<int> values, int current) {
        values_ = std::move(values);
        List().options.clear();
        for (const int value : values_)
            List().options.push_back({TextOf(value)});
        List().Set(int(std::ranges::find(values_, current) - values_.begin()), false);
    }

private:
    virtual std::string TextOf(int value) const = 0;

    void HandleSelectedOption(SelectionIdentifier step) {
        const int place = List().Value() + (step == SelectionIdentifier::Increase ? 1 : -1);
        if (place >= 0 && place < std::ssize(values_)) List().Set(place);
    }
    void Increase() { HandleSelectedOption(SelectionIdentifier::Increase); }
    void Decrease() { HandleSelectedOption(SelectionIdentifier::Decrease); }

    DropDown& List() const { return *GetNode().Find<DropDown>(); }

    std::vector<int> values_;
};

const TypeOf<OptionSelection> OptionSelection::type{
    "Features.Groups.OptionSelection",
    {Operation("Increase", &OptionSelection::Increase), Operation("Decrease", &OptionSelection::Decrease)}};

class GroupSettingTypeOption final : public OptionSelection {
public:
    static const TypeOf<GroupSettingTypeOption> type;

    void Setup(GroupAccessibilityType current) {
        using enum GroupAccessibilityType;
        Offer({int(close), int(open), int(request_only)}, int(current));
    }

private:
    std::string TextOf(int value) const override {
        return GroupStaticTexts::Get("type." + EnumName(GroupAccessibilityType(value)));
    }
};

const TypeOf<GroupSettingTypeOption> GroupSettingTypeOption::type{"Features.Groups.GroupSettingTypeOption",
                                                                  {Base<OptionSelection>()}};

class GroupSettingCupOption final : public OptionSelection {
public:
    static const TypeOf<GroupSettingCupOption> type;

    /// The group's own number is offered too, so that saving leaves it as it is.
    void Setup(int current) {
        std::set<int> cups{current};
        for (int step = 0; step <= maxCupRange; step += cupRange)
            cups.insert(step);
        Offer({cups.begin(), cups.end()}, current);
    }

private:
    std::string TextOf(int value) const override { return ShownNumber(value); }

    int cupRange = 250, maxCupRange = 1500;
};

const TypeOf<GroupSettingCupOption> GroupSettingCupOption::type{
    "Features.Groups.GroupSettingCupOption",
    {Base<OptionSelection>(), Field("cupRange", &GroupSettingCupOption::cupRange),
     Field("maxCupRange", &GroupSettingCupOption::maxCupRange)}};

using GroupSettingDto = GroupResponse;

class Popup_GroupSetting final : public SocialBasePopup {
public:
    static const TypeOf<Popup_GroupSetting> type;

    void Setup(const GroupSettingDto& group) {
        changes_ = {.GroupId = group.Id};
        renameCost_ = group.Type.Change_Name_Cost.Amount;
        groupName->SetText(group.Name);
        groupAvatar->sprite = GroupPicture(assets::AssetKind::GroupAvatar, group.Image);
        info->Set(group.Info);
        groupTypeDropDown->Setup(group.Accessibility());
        cupCountDropDown->Setup(group.MinimumCup);
        isSearchable->Setup(group.IsSearchable);
        isSearchable->Unlock(Data<foundation::HasGroupSearchableOption>());
        hideMembers->Setup(group.HideMembers);
        hideMembers->Unlock(Data<foundation::HasGroupHideMemberOption>());
        deleteButton->SetActive(group.OwnRole() == GroupRole::Owner);
    }

private:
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
        const std::string avatar = co_await Popups().OpenPopup<Popup_ChangeGroupAvatar>()->Answer();
        if (avatar.empty()) co_return;
        changes_.Image = avatar;
        groupAvatar->sprite = GroupPicture(assets::AssetKind::GroupAvatar, avatar);
    }

    Task<> GroupBtn_UpdateGroupService() {
        const ui::Loading loading;
        changes_.Info = info->Text();
        changes_.IsSearchable = isSearchable->IsOn();
        changes_.HideMembers = hideMembers->IsOn();
        changes_.MinimumCup = cupCountDropDown->Value();
        changes_.JoinMemberState = GroupAccessibilityType(groupTypeDropDown->Value());
        auto& server = GroupServerManager::Get();
        if (!co_await server.UpdateGroup(changes_)) co_return ui::Toast(ui::ToastKey::GroupUpdateFailed);
        GroupStaticTexts::Toast("SuccesfullyChangedSetting");
        server.RetrieveGroup(changes_.GroupId).Forget();
        server.UpdateWallet().Forget();
        RebuildGroupsList();
        Closing();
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
};

using Setting = Popup_GroupSetting;

const TypeOf<Setting> Setting::type{
    "Features.Groups.Popup_GroupSetting",
    {Base<SocialBasePopup>(), Field("groupName", &Setting::groupName), Field("groupAvatar", &Setting::groupAvatar),
     Field("info", &Setting::info), Field("groupTypeDropDown", &Setting::groupTypeDropDown),
     Field("cupCountDropDown", &Setting::cupCountDropDown), Field("isSearchable", &Setting::isSearchable),
     Field("hideMembers", &Setting::hideMembers), Field("deleteButton", &Setting::deleteButton),
     Operation("EditName", &Setting::EditName), Operation("ChangeAvatar", &Setting::ChangeAvatar),
     Operation("Save", &Setting::Save), Operation("Delete", &Setting::GroupBtn_DeleteGroupService)}};

Task<> GroupBtn_OpenSettingPanelService() {
    const ui::Loading loading;
    auto group = co_await GroupServerManager::Get().RetrieveGroup(OpenedGroupId());
    if (!group) co_return GroupStaticTexts::Toast("ErrorMessage");
    Popups().OpenPopup<Popup_GroupSetting>()->Setup(*group);
}

}  // namespace social::groups
