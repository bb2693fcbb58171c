// Making a group and changing it. Both use the same choice of avatars.
#include "assets/avatars/avatar_image.h"
#include "engine/motion/tween.h"
#include "engine/view/drop_down.h"
#include "engine/view/text_input.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/player_name_localization.h"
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
    std::string selected_ = "1";
    Own<ui::PooledList<GroupSelectItem, std::string>> tiles_;
};

const TypeOf<GroupCreationAvatars> GroupCreationAvatars::type{
    "Features.Groups.GroupCreationAvatars", {Field("avatarCount", &GroupCreationAvatars::avatarCount)}};

/// The friends whom a new group may begin with.
class GroupCreationFriends final : public Component {
public:
    static const TypeOf<GroupCreationFriends> type;

    const std::vector<int>& Selected() const { return invitedFriends_; }
    void OnStart() override { Load().Forget(); }

private:
    Task<> Load() {
        auto request = SocialServerManager::Get().GetFriendsFromServer();
        const std::optional<SocialUsers> friends = co_await request;
        spinner->SetActive(false);
        errorText->SetKey(friends ? "groups.create.no_friends" : "groups.ErrorMessage");
        errorText->GetNode().SetActive(!friends || friends->empty());
        if (!friends) co_return;
        friendsCountText->SetKey("groups.create.friends", {ShownNumber(int(friends->size()))});
        tiles_ = ui::MakePooledList<GroupSelectItem, SocialUsersDataStructure>(
            *content, {.rowTemplate = "GroupFriendSingleRow", .bind = {this, &GroupCreationFriends::BindTile}});
        tiles_->Show(*friends);
    }

    void BindTile(GroupSelectItem& tile, const SocialUsersDataStructure& entry, int, Lifetime& use) {
        const int id = entry.profile.ID;
        tile.GetNode().name = "Invite_" + std::to_string(id);
        tile.profileNameText->SetText(foundation::DisplayName(entry.profile.ProfileName));
        assets::AvatarImage::SetAvatarIcon(*tile.avatarImage, entry.profile.AvatarId);
        tile.button->clicked.Add(&use, [this, &tile, id] {
            const bool wasSelected = std::erase(invitedFriends_, id) > 0;
            if (!wasSelected) invitedFriends_.push_back(id);
            tile.Select(!wasSelected);
        });
    }

    Ref<Node> content, spinner;
    Ref<Label> friendsCountText, errorText;
    std::vector<int> invitedFriends_;
    Own<ui::PooledList<GroupSelectItem, SocialUsersDataStructure>> tiles_;
};

const TypeOf<GroupCreationFriends> GroupCreationFriends::type{
    "Features.Groups.GroupCreationFriends",
    {Field("content", &GroupCreationFriends::content), Field("spinner", &GroupCreationFriends::spinner),
     Field("friendsCountText", &GroupCreationFriends::friendsCountText),
     Field("errorText", &GroupCreationFriends::errorText)}};

class Popup_GroupCreation final : public SocialBasePopup {
public:
    static const TypeOf<Popup_GroupCreation> type;

    void Setup(int gemCost) {
        gemCost_ = gemCost;
        gemCostText->SetKey("groups.GroupCreationText", {ShownNumber(gemCost)});
    }

private:
    void Create() {
        errorMessage->SetText("");
        if (groupNameInputField->Text().empty())
            return ShowInputError(*errorMessage, GroupStaticTexts::Get("NameShouldNotBeEmpty"));
        if (!PlayerCanPay("gem", gemCost_)) return OfferGemShop();
        if (!isSent_) Send().Forget();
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
        auto request = GroupServerManager::Get().CreateGroup(
            {groupNameInputField->Text(), groupInfoInputField->Text(), avatars->Selected(), friends->Selected()});
        auto group = co_await request;
        isSent_ = bool(group);
        if (!group) co_return ui::Toast(MessageError(group.text));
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

using Creation = Popup_GroupCreation;

const TypeOf<Creation> Creation::type{
    "Features.Groups.Popup_GroupCreation",
    {Base<SocialBasePopup>(), Field("groupNameInputField", &Creation::groupNameInputField),
     Field("groupInfoInputField", &Creation::groupInfoInputField), Field("errorMessage", &Creation::errorMessage),
     Field("gemCostText", &Creation::gemCostText), Field("avatars", &Creation::avatars),
     Field("friends", &Creation::friends), Operation("Create", &Creation::Create)}};

Task<> OpenGroupCreation() {
    const ui::Loading loading;
    auto request = GroupServerManager::Get().GetGroupTypes();
    auto types = co_await request;
    if (!types) co_return GroupStaticTexts::Toast("ErrorMessage");
    const auto normal = std::ranges::find(*types, "normal", &GroupType::Type);
    if (normal == types->end()) co_return GroupStaticTexts::Toast("CantCreateGroup");
    foundation::SetData<foundation::GroupCreationCost>(std::to_string(normal->GroupCreationCost.Amount));
    foundation::SetData<foundation::ChangeNameCost>(std::to_string(normal->Change_Name_Cost.Amount));
    Popups().OpenPopup<Popup_GroupCreation>()->Setup(normal->GroupCreationCost.Amount);
}

/// Answers with the new name, or with an empty one. The settings send it.
class Popup_EditGroupName final : public SocialBasePopup, public ui::Answers<std::string> {
public:
    static const TypeOf<Popup_EditGroupName> type;

    Popup_EditGroupName& Setup(int coinCost) {
        coinCost_ = coinCost;
        costText->SetKey("groups.settings.rename_for", {ShownNumber(coinCost)});
        return *this;
    }

private:
    void Confirm() {
        if (IsBlank(inputField->Text())) return GroupStaticTexts::Toast("NameShouldNotBeEmpty");
        if (!PlayerCanPay("coin", coinCost_)) return GroupStaticTexts::Toast("NotEnoughCoins");
        GroupStaticTexts::Toast("NameWillChangeAfterConfirmSetting");
        Give(inputField->Text());
        Closing();
    }

    Ref<TextInput> inputField;
    Ref<Label> costText;
    int coinCost_ = 0;
};

const TypeOf<Popup_EditGroupName> Popup_EditGroupName::type{
    "Features.Groups.Popup_EditGroupName",
    {Base<SocialBasePopup>(), Field("inputField", &Popup_EditGroupName::inputField),
     Field("costText", &Popup_EditGroupName::costText), Operation("Confirm", &Popup_EditGroupName::Confirm)}};

/// Answers with the avatar's id, or with an empty one.
class Popup_ChangeGroupAvatar final : public SocialBasePopup, public ui::Answers<std::string> {
public:
    static const TypeOf<Popup_ChangeGroupAvatar> type;

private:
    void Confirm() {
        Give(avatars->Selected());
        Closing();
    }

    Ref<GroupCreationAvatars> avatars;
};

const TypeOf<Popup_ChangeGroupAvatar> Popup_ChangeGroupAvatar::type{
    "Features.Groups.Popup_ChangeGroupAvatar",
    {Base<SocialBasePopup>(), Field("avatars", &Popup_ChangeGroupAvatar::avatars),
     Operation("Confirm", &Popup_ChangeGroupAvatar::Confirm)}};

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

class Popup_GroupSetting final : public SocialBasePopup {
public:
    static const TypeOf<Popup_GroupSetting> type;

    void Setup(const GroupResponse& group) {
        changes_ = {.GroupId = group.Id};
        renameCost_ = group.Type.Change_Name_Cost.Amount;
        groupName->SetText(group.Name);
        groupAvatar->sprite = GroupPicture(assets::AssetKind::GroupAvatar, group.Image);
        info->Set(group.Info);
        groupTypeDropDown->Set(int(group.Accessibility()), false);
        OfferCups(group.MinimumCup);
        isSearchable->Setup(group.IsSearchable);
        isSearchable->Unlock(Data<foundation::HasGroupSearchableOption>());
        hideMembers->Setup(group.HideMembers);
        hideMembers->Unlock(Data<foundation::HasGroupHideMemberOption>());
        deleteButton->SetActive(group.OwnRole() == GroupRole::Owner);
    }

private:
    /// The group's own number is offered too, so that saving leaves it as it is.
    void OfferCups(int current) {
        for (int cups = 0; cups <= maxCupRange; cups += cupRange)
            cups_.push_back(cups);
        const auto place = std::ranges::lower_bound(cups_, current);
        const int index = int(place - cups_.begin());
        if (place == cups_.end() || *place != current) cups_.insert(place, current);
        for (const int cups : cups_)
            cupCountDropDown->options.push_back({ShownNumber(cups)});
        cupCountDropDown->Set(index, false);
    }

    void EditName() { AskForName().Forget(); }
    void ChangeAvatar() { AskForAvatar().Forget(); }
    void Save() { SendChanges().Forget(); }
    void Delete() { AskToPart(changes_.GroupId, Parting::Delete, "DoYouWantToDeleteGroup"); }

    Task<> AskForName() {
        auto answer = Popups().OpenPopup<Popup_EditGroupName>()->Setup(renameCost_).Answer();
        const std::string name = co_await answer;
        if (name.empty()) co_return;
        changes_.Name = name;
        groupName->SetText(name);
    }

    Task<> AskForAvatar() {
        auto answer = Popups().OpenPopup<Popup_ChangeGroupAvatar>()->Answer();
        const std::string avatar = co_await answer;
        if (avatar.empty()) co_return;
        changes_.Image = avatar;
        groupAvatar->sprite = GroupPicture(assets::AssetKind::GroupAvatar, avatar);
    }

    Task<> SendChanges() {
        const ui::Loading loading;
        changes_.Info = info->Text();
        changes_.IsSearchable = isSearchable->IsOn();
        changes_.HideMembers = hideMembers->IsOn();
        changes_.MinimumCup = cups_.at(std::size_t(cupCountDropDown->Value()));
        changes_.JoinMemberState = GroupAccessibilityType(groupTypeDropDown->Value());
        auto& server = GroupServerManager::Get();
        auto request = server.UpdateGroup(changes_);
        if (!co_await request) co_return ui::Toast(ui::ToastKey::GroupUpdateFailed);
        GroupStaticTexts::Toast("SuccesfullyChangedSetting");
        server.RetrieveGroup(changes_.GroupId).Forget();
        server.UpdateWallet().Forget();
        RebuildGroupsList();
        Closing();
    }

    Ref<Label> groupName;
    Ref<Image> groupAvatar;
    Ref<TextInput> info;
    Ref<DropDown> groupTypeDropDown, cupCountDropDown;
    Ref<CheckmarkHandlerBtn> isSearchable, hideMembers;
    Ref<Node> deleteButton;
    int cupRange = 250, maxCupRange = 1500;

    UpdateGroupRequestDto changes_;
    std::vector<int> cups_;
    int renameCost_ = 0;
};

using Setting = Popup_GroupSetting;

const TypeOf<Setting> Setting::type{
    "Features.Groups.Popup_GroupSetting",
    {Base<SocialBasePopup>(), Field("groupName", &Setting::groupName), Field("groupAvatar", &Setting::groupAvatar),
     Field("info", &Setting::info), Field("groupTypeDropDown", &Setting::groupTypeDropDown),
     Field("cupCountDropDown", &Setting::cupCountDropDown), Field("isSearchable", &Setting::isSearchable),
     Field("hideMembers", &Setting::hideMembers), Field("deleteButton", &Setting::deleteButton),
     Field("cupRange", &Setting::cupRange), Field("maxCupRange", &Setting::maxCupRange),
     Operation("EditName", &Setting::EditName), Operation("ChangeAvatar", &Setting::ChangeAvatar),
     Operation("Save", &Setting::Save), Operation("Delete", &Setting::Delete)}};

Task<> OpenGroupSettings() {
    const ui::Loading loading;
    auto request = GroupServerManager::Get().RetrieveGroup(OpenedGroupId());
    auto group = co_await request;
    if (!group) co_return GroupStaticTexts::Toast("ErrorMessage");
    Popups().OpenPopup<Popup_GroupSetting>()->Setup(*group);
}

}  // namespace social::groups
