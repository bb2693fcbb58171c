// Making a group: its name, its avatar, and the friends whom it begins with.
#include "assets/avatars/avatar_image.h"
#include "engine/device/texts.h"
#include "engine/view/text_input.h"
#include "foundation/data/data_manager.h"
#include "foundation/data/drafts.h"
#include "foundation/settings/player_name_localization.h"
#include "foundation/util/log.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "social/api/social_server_manager.h"
#include "social/groups/group_views.h"
#include "social/groups/settings/group_creation_avatars.h"
#include "ui/lists/pooled_list.h"
#include "ui/navigation/navigation_events.h"
#include "ui/popups/popup_message.h"
#include "ui/toasts/failure_text.h"

using namespace engine;
using foundation::Data;

namespace social::groups {

struct GroupFriendDto {
    int Id = 0;
    std::string AvatarId, ProfileName;
};

// The drafts of a new group, which isn't lost on the way to the shop.
constexpr auto kNameDraft = "new group's name", kInfoDraft = "new group's description",
               kAvatarDraft = "new group's avatar", kFriendsDraft = "new group's friends";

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
        errorText->SetText(friends ? GroupStaticTexts::Get("create.no_friends") : ui::PresentTrouble().text);
        errorText->GetNode().SetActive(!friends || friends->empty());
        if (!friends) co_return foundation::LogWarning("[GroupCreationFriendsController] Failed to get friends");
        friendsCountText->SetKey("groups.create.friends", {ui::NumberText(int(friends->size()))});
        tiles_ = ui::MakePooledList<GroupSelectItem, GroupFriendDto>(
            *content, {.rowTemplate = "GroupFriendSingleRow", .bind = {this, &GroupCreationFriends::BindTile}});
        const auto kept = foundation::DraftOf<std::vector<int>>(kFriendsDraft);
        std::vector<GroupFriendDto> offered;
        for (const auto& entry : *friends) {
            offered.push_back({entry.profile.ID, entry.profile.AvatarId, entry.profile.ProfileName});
            if (std::ranges::count(kept, entry.profile.ID)) invitedFriends_.push_back(entry.profile.ID);
        }
        tiles_->Show(std::move(offered));
    }

    void BindTile(GroupSelectItem& tile, const GroupFriendDto& entry, int, Lifetime& use) {
        const int id = entry.Id;
        tile.GetNode().name = "Invite_" + std::to_string(id);
        tile.profileNameText->SetText(foundation::DisplayName(entry.ProfileName));
        assets::AvatarImage::SetAvatarIcon(*tile.avatarImage, entry.AvatarId);
        tile.Select(std::ranges::count(invitedFriends_, id) > 0);
        tile.button->clicked.Add(&use, [this, &tile, id] {
            const bool wasSelected = std::erase(invitedFriends_, id) > 0;
            if (!wasSelected) invitedFriends_.push_back(id);
            tile.Select(!wasSelected);
            foundation::KeepDraft(kFriendsDraft, ToJson(invitedFriends_));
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

/// Goes on to its end if the popup is closed meanwhile.
static Task<bool> CreateGroup(GroupCreationDto form) {
    auto& server = GroupServerManager::Get();
    const auto group = co_await server.CreateGroup(form);
    if (!group) {
        if (!group.isLate) ui::ToastFailure(group);
        co_return false;
    }
    foundation::LogInfo("Created group with response");
    for (auto draft : {kNameDraft, kInfoDraft, kAvatarDraft, kFriendsDraft})
        foundation::EndDraft(draft);
    server.UpdateWallet().Forget();
    EnterGroup(group.data->Id);
    co_return true;
}

/// Checks the form of a new group, and sends it.
class CreateGroupBtn final : public Component {
public:
    static const TypeOf<CreateGroupBtn> type;

    void OnStart() override {
        gemCost_ = std::atoi(Data<foundation::GroupCreationCost>().c_str());
        gemCostText->SetKey("groups.GroupCreationText", {ui::NumberText(gemCost_)});
        foundation::KeepTyped(*groupNameInputField, kNameDraft);
        foundation::KeepTyped(*groupInfoInputField, kInfoDraft);
        avatars->KeepChoice(kAvatarDraft);
        groupNameInputField->changed.Add(this, [this](std::string) { errorMessage->SetText(""); });
    }

private:
    void Closing() { GetNode().Find<SocialBasePopup>()->Closing(); }

    void Create() {
        errorMessage->SetText("");
        if (groupNameInputField->Text().empty())
            return ShowInputError(*errorMessage, GroupStaticTexts::Get("NameShouldNotBeEmpty"));
        if (avatars->Selected().empty()) return AskForAvatar();
        const auto& wallet = foundation::ServiceLocator::Find<inventory::InventoryWalletContainer>();
        if (!wallet.DoIHaveEnoughCurrency("gem", gemCost_)) return OfferGemShop();
        if (!isSent_) Send().Forget();
    }

    static void AskForAvatar() {
        ui::Popup_Message::Show({.Content = GroupStaticTexts::Get("AvatarShouldNotBeEmpty"),
                                 .ConfirmButtonTitle = GroupStaticTexts::Get("Confirm"),
                                 .ConfirmButtonAction = [] {}});
    }

    /// The form stays until the player goes there.
    void OfferGemShop() {
        ui::Popup_Message::Show({.Content = GroupStaticTexts::Get("GoToShopAndBuyGem"),
                                 .Kind = ui::DialogKind::Gems,
                                 .ConfirmButtonTitle = GroupStaticTexts::Get("OkeOke"),
                                 .ConfirmButtonAction = {this, [this] {
                                                             Closing();
                                                             foundation::Raise(ui::GoToShopEvent::ForCurrency("gem"));
                                                         }}});
    }

    Task<> Send() {
        const ui::Loading loading(Texts::Get("busy.creating"));
        isSent_ = co_await CreateGroup(
            {groupNameInputField->Text(), groupInfoInputField->Text(), avatars->Selected(), friends->Selected()});
        if (isSent_) Closing();
    }

    Ref<TextInput> groupNameInputField, groupInfoInputField;
    Ref<Label> errorMessage, gemCostText;
    Ref<GroupCreationAvatars> avatars;
    Ref<GroupCreationFriends> friends;
    int gemCost_ = 0;
    bool isSent_ = false;  // and paid for; the popup is closing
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
    const ui::Loading loading(Texts::Get("busy.price"));
    auto types = co_await GroupServerManager::Get().GetGroupTypes();
    if (!types) co_return ui::ToastFailure(types);
    const auto normal = std::ranges::find(*types, "normal", &GroupType::Type);
    if (normal == types->end()) co_return GroupStaticTexts::Toast("CantCreateGroup");
    foundation::SetData<foundation::GroupCreationCost>(std::to_string(normal->GroupCreationCost.Amount));
    foundation::SetData<foundation::ChangeNameCost>(std::to_string(normal->Change_Name_Cost.Amount));
    foundation::Popups().OpenPopup<Popup_GroupCreation>();
}

}  // namespace social::groups
