// A group's profile: its members and their roles, joining and leaving.
#include "assets/avatars/avatar_image.h"
#include "engine/device/texts.h"
#include "engine/kernel/world.h"
#include "engine/view/text_input.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/application/look_again.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/player_name_localization.h"
#include "foundation/util/log.h"
#include "net/http/send_once.h"
#include "net/socket/socket_io_manager.h"
#include "social/api/social_server_manager.h"
#include "social/groups/group_views.h"
#include "social/lists/social_menu.h"
#include "social/profile/show_profile_service.h"
#include "ui/lists/list_view.h"
#include "ui/lists/pooled_list.h"
#include "ui/popups/belongings.h"
#include "ui/popups/popup_message.h"
#include "ui/toasts/failure_text.h"

using namespace engine;
using foundation::Popups;
using foundation::SetData;

namespace social::groups {
namespace {

/// A group that had invited the player takes them in at once, and only the list of their groups tells. Goes on after
/// the popup has closed.
Task<bool> AskToJoin(int groupId) {
    constexpr double kPauseSeconds = 3;
    std::optional<ui::Loading> loading(std::in_place, Texts::Get("busy.sending"));
    auto& server = GroupServerManager::Get();
    if (!co_await server.JoinGroup(groupId, GroupAccessibilityType::request_only)) co_return false;
    auto ownGroups = co_await server.MyGroups();
    loading.reset();
    const auto isAnswered = [&] { return ownGroups || net::IsRefusal(ownGroups); };
    if (!isAnswered()) foundation::Raise(net::OutcomeIsSought(net::OutcomeIsSought::After::LongWait));
    while (!isAnswered()) {
        co_await RealSeconds(kPauseSeconds);
        ownGroups = co_await server.MyGroups();
    }
    if (ownGroups && std::ranges::count(*ownGroups, groupId, &GroupData::Id) > 0)
        EnterGroup(groupId);
    else
        GroupStaticTexts::Toast("YourRequestHasBeenSent");
    co_return true;
}

/// Goes on after the popup has closed, too.
Task<bool> JoinOpenGroup(int groupId) {
    const ui::Loading loading(Texts::Get("busy.joining"));
    if (!co_await GroupServerManager::Get().JoinGroup(groupId, GroupAccessibilityType::open)) co_return false;
    EnterGroup(groupId);
    co_return true;
}

Task<> PartFromGroup(int groupId, Parting parting) {
    const bool deletes = parting == Parting::Delete;
    const ui::Loading loading(Texts::Get(deletes ? "busy.removing" : "busy.leaving"));
    auto& server = GroupServerManager::Get();
    const auto response = co_await (deletes ? server.DeleteGroup(groupId) : server.LeaveGroup(groupId));
    if (!response) {
        if (deletes || !response.isLate) ui::ToastFailure(response);
        co_return;
    }
    if (deletes) GroupStaticTexts::Toast("SuccesfullyDeletedGroup");
    if (!response.isLate)  // the search that has led here closes as well
        for (SocialBasePopup* popup : World::Get().FindAll<SocialBasePopup>())
            popup->Closing();
    ForgetGroup(groupId);
}

}  // namespace

void AskToPart(int groupId, Parting parting, const std::string& question) {
    const bool deletes = parting == Parting::Delete;
    auto& popup = ui::Popup_Message::Show(
        {.Title = Texts::Get(deletes ? "groups.settings.delete" : "groups.action.leave"),
         .Content = GroupStaticTexts::Get(question),
         .Kind = deletes ? ui::DialogKind::Deletion : ui::DialogKind::Leaving,
         .Leaves = ui::DialogAnswer::Cancel,
         .ConfirmButtonTitle = GroupStaticTexts::Get("No"),
         .CancelButtonTitle = GroupStaticTexts::Get("Okay"),
         .ConfirmButtonAction = [] {},
         .CancelButtonAction = {&GroupServerManager::Get(), [=] { PartFromGroup(groupId, parting).Forget(); }}});
    ui::Belongings::Get().Add(OwnerKey(groupId), popup);
}

/// The member whom an item of the menu is about.
struct MenuItemBtnDto {
    int groupId = 0, playerId = 0;
};

/// Goes on to its end if the popup is closed meanwhile. True when the player has waited for it, and the popup may
/// close.
static Task<bool> SaveNickname(std::string nickname, MenuItemBtnDto about) {
    auto& server = GroupServerManager::Get();
    const auto response = co_await server.GiveNickName(nickname, about.playerId, about.groupId);
    foundation::LogInfo(response ? "Nick name given successfully" : "Nick name giving failed");
    if (!response) {
        ui::ToastFailure(response);
        co_return false;
    }
    GroupStaticTexts::Toast("NickNameGivenSuccessfully");
    server.RetrieveGroup(about.groupId).Forget();
    co_return !response.isLate;
}

class Popup_GroupMemberNickname final : public GroupPopup {
public:
    static const TypeOf<Popup_GroupMemberNickname> type;

    void Setup(int groupId, const Member& member) {
        about_ = {groupId, member.User.ID};
        inputField->Set(member.Nickname);
    }

private:
    void Confirm() { GroupProfileBtn_NicknameService().Forget(); }

    Task<> GroupProfileBtn_NicknameService() {
        const ui::Loading loading(Texts::Get("busy.saving"));
        if (co_await SaveNickname(inputField->Text(), about_)) Closing();
    }

    Ref<TextInput> inputField;
    MenuItemBtnDto about_;
};

const TypeOf<Popup_GroupMemberNickname> Popup_GroupMemberNickname::type{
    "Features.Groups.Popup_GroupMemberNickname",
    {Base<GroupPopup>(), Field("inputField", &Popup_GroupMemberNickname::inputField),
     Operation("Confirm", &Popup_GroupMemberNickname::Confirm)}};

struct GroupMemberDto {
    explicit GroupMemberDto(const Member& member)
        : PlayerId(member.User.ID),
          Status(member.Status),
          MemberGroupLevel(std::max(0, member.CurrentLevel.ID - 1)),
          MemberLevelXpBar(LevelProgress(member.XP, member.CurrentLevel, member.NextLevel)),
          MemberName(member.User.ProfileName),
          MemberAvatar(member.User.AvatarId),
          MemberNickname(member.Nickname),
          Role(member.Role) {}

    int PlayerId, Status, MemberGroupLevel;
    double MemberLevelXpBar;
    std::string MemberName, MemberAvatar, MemberNickname, Role;
};

/// A member's row in the profile.
class GroupMember final : public Component {
public:
    static const TypeOf<GroupMember> type;

    void Setup(const GroupMemberDto& member) {
        GetNode().name = "Member_" + std::to_string(member.PlayerId);
        memberName->SetText(foundation::DisplayName(member.MemberName));
        assets::AvatarImage::SetAvatarIcon(*avatarFace, member.MemberAvatar);
        std::vector<std::string> titles;
        if (member.Role == "owner") titles.push_back(GroupStaticTexts::Get("OwnerMessage"));
        if (member.Role == "admin") titles.push_back(GroupStaticTexts::Get("AdminMessage"));
        if (!member.MemberNickname.empty()) titles.push_back("«" + member.MemberNickname + "»");
        nickname->SetText(titles.empty() ? GroupStaticTexts::Get("profile.member") : Join(titles, " "));
        memberLevel->SetKey("groups.level", {ui::NumberText(member.MemberGroupLevel)});
        xpBar->amount = member.MemberLevelXpBar;
        onlineBadge->SetActive(member.Status != 0);
    }

    Ref<Button> row, activeMenuBtn;

private:
    Ref<Label> memberName, nickname, memberLevel;
    Ref<Image> avatarFace, xpBar;
    Ref<Node> onlineBadge;
};

const TypeOf<GroupMember> GroupMember::type{
    "Features.Groups.GroupMember",
    {Field("row", &GroupMember::row), Field("activeMenuBtn", &GroupMember::activeMenuBtn),
     Field("memberName", &GroupMember::memberName), Field("nickname", &GroupMember::nickname),
     Field("memberLevel", &GroupMember::memberLevel), Field("avatarFace", &GroupMember::avatarFace),
     Field("xpBar", &GroupMember::xpBar), Field("onlineBadge", &GroupMember::onlineBadge)}};

/// An item of a member's menu that changes the member's standing.
struct MemberMenuAction {
    ui::Identifiers::Identidier_MenuItem item;
    const char* icon;
    Task<bool> (GroupServerManager::*send)(int groupId, int playerId);
    const char* successLog;
    const char* failureLog;
};

constexpr MemberMenuAction MenuItemBtn_PromoteService{ui::Identifiers::Identidier_MenuItem::Promote, "ph_arrow_up",
                                                      &GroupServerManager::PromoteMemberRole,
                                                      "Promoted Member Succesfully", "Promoted Member Failed"};
constexpr MemberMenuAction MenuItemBtn_DemoteService{ui::Identifiers::Identidier_MenuItem::Demote, "ph_arrow_down",
                                                     &GroupServerManager::DemoteMemberRole, "Demote Member Succesfully",
                                                     "Demote Member Failed"};
constexpr MemberMenuAction MenuItemBtn_KickService{ui::Identifiers::Identidier_MenuItem::Kick, "ph_user_minus",
                                                   &GroupServerManager::KickMemberRole, "Kick Member Successfully",
                                                   "Kick Member Failed"};

using ShowProfile_GroupMemberViewService = ShowProfileService;

/// Fills the profile, and runs its buttons.
class SetupProfile_GroupService final : public Component {
public:
    static const TypeOf<SetupProfile_GroupService> type;

    void OnStart() override {
        groupId_ = OpenedGroupId();
        members_ = ui::MakePooledList<GroupMember, Member>(
            list->Content(), {.rowTemplate = "GroupMember", .bind = {this, &SetupProfile_GroupService::BindMember}});
        members_->SetFooter(*list->footer);
        list->retryClicked.Add(this, [this] { Load().Forget(); });
        if (const auto known = SocialCacheDto::Find(std::to_string(groupId_))) header->ShowAppearance(*known);
        GroupServerManager::Get().retrieved.Add(this, [this](const GroupResponse& group) {
            if (isMember_ && group.Id == groupId_) Show(group);
        });
        // Whoever has asked to join may be let in meanwhile.
        foundation::Listen<foundation::LookAgain>(this, [this] {
            if (isMember_ == false) LoadIfAnswered().Forget();
        });
        if (auto* socket = foundation::ServiceLocator::TryFind<net::SocketIOManager>())
            socket->OnGroupRequestAccepted.Add(this, [this](const net::GroupMembershipResponse& news) {
                if (news.group.id == groupId_) LoadIfAnswered().Forget();
            });
        Load().Forget();
    }

private:
    Task<> Load() {
        if (members_->Items().empty()) list->SetState(ui::ListState::Loading);
        if (co_await LoadIfAnswered()) co_return;
        members_->Show({});
        list->SetState(ui::ListState::Failed);
    }

    /// False, and nothing on the screen has changed, when no answer came.
    Task<bool> LoadIfAnswered() {
        auto& server = GroupServerManager::Get();
        auto groupRequest = server.RetrieveGroup(groupId_);
        auto optionsRequest = server.RetrieveLevelsConfiguration();
        auto ownGroupsRequest = server.MyGroups();
        auto group = co_await groupRequest;
        auto options = co_await optionsRequest;
        auto ownGroups = co_await ownGroupsRequest;
        if (!ownGroups) foundation::LogWarning("Failed To Get Groups");
        if (!group || !ownGroups) co_return false;
        if (options) {
            SetData<foundation::HasGroupSearchableOption>(group->CurrentXp >= options->IsSearchableOptionOnThreshold);
            SetData<foundation::HasGroupHideMemberOption>(group->CurrentXp >= options->MemberHideOptionOnThreshold);
            SetData<foundation::HasGroupNicknameOption>(group->CurrentXp >= options->NicknameOptionOnThreshold);
        }
        SetData<foundation::ChangeNameCost>(std::to_string(group->Type.Change_Name_Cost.Amount));
        isMember_ = std::ranges::count(*ownGroups, groupId_, &GroupData::Id) > 0;
        Show(*group);
        co_return true;
    }

    void Show(const GroupResponse& group) {
        group_ = group;
        header->Show(group);
        groupName->SetText(group.Name);
        groupId->SetKey("groups.id", {GroupIdText(group.Id)});
        description->SetText(group.Info);
        about->SetActive(!IsBlank(group.Info));
        const int count = group.Members.empty() ? group.MembersCount : int(group.Members.size());
        const int limit = group.Type.MembersLimit != 0 ? group.Type.MembersLimit : group.Capacity;
        membersCount->SetText(ui::NumberText(count) + "/" +
                              ui::NumberText(limit + group.CurrentLevel.AdditionalMemberReward));

        memberSection->SetActive(*isMember_);
        ownerSection->SetActive(*isMember_ && group.IsLedByPlayer());
        for (std::size_t type = 0; type < guestSections.size(); ++type)
            guestSections[type]->SetActive(!*isMember_ && type == std::size_t(group.Accessibility()));
        members_->Show(*isMember_ || !group.HideMembers ? group.Members : std::vector<Member>());
        list->SetState(members_->Items().empty() ? ui::ListState::Empty : ui::ListState::Rows);
    }

    void BindMember(GroupMember& row, const Member& member, int, Lifetime& use) {
        const auto items = SetupMenu_GroupMemberService(member);
        const Callback<void()> openProfile{
            this, [id = member.User.ID] { ShowProfile_GroupMemberViewService::Get().Show(id); }};
        row.Setup(GroupMemberDto(member));
        row.activeMenuBtn->GetNode().SetActive(!items.empty());
        row.activeMenuBtn->clicked.Add(&use, [this, items] { menu->OpenMenu(items); });
        row.row->clicked.Add(&use, [this, items, openProfile] { menu->Execute({items, openProfile}); });
    }

    /// The items that the player's role allows. There is none for the owner's row, not even for the owner.
    std::vector<SetupMenuItemDto> SetupMenu_GroupMemberService(const Member& member) {
        using ui::Identifiers::Identidier_MenuItem;
        std::vector<SetupMenuItemDto> items;
        if (!group_.IsLedByPlayer() || member.Role == "owner") return items;
        const auto add = [&](Identidier_MenuItem item, const char* icon, auto action) {
            items.push_back({item, GroupStaticTexts::Get("menu." + EnumName(item)), icon, {this, action}});
        };
        const auto addChange = [&](const MemberMenuAction& action) {
            const MenuItemBtnDto about{groupId_, member.User.ID};
            add(action.item, action.icon, [this, action, about] { ChangeMember(action, about).Forget(); });
        };
        if (foundation::Data<foundation::HasGroupNicknameOption>())
            add(Identidier_MenuItem::Nickname, "ph_tag", [this, member] { MenuItemBtn_NicknameService(member); });
        if (group_.OwnRole() == GroupRole::Owner) {
            addChange(MenuItemBtn_PromoteService);
            addChange(MenuItemBtn_DemoteService);
        }
        if (member.User.ID != OwnPlayerId()) addChange(MenuItemBtn_KickService);
        return items;
    }

    void MenuItemBtn_NicknameService(const Member& member) {
        if (auto* popup = Popups().OpenPopup<Popup_GroupMemberNickname>()) popup->Setup(groupId_, member);
    }

    Task<> ChangeMember(MemberMenuAction action, MenuItemBtnDto about) {
        const ui::Loading loading(Texts::Get("busy.saving"));
        const bool succeeded = co_await (GroupServerManager::Get().*action.send)(about.groupId, about.playerId);
        foundation::LogInfo(succeeded ? action.successLog : action.failureLog);
        if (succeeded) Load().Forget();
    }

    void Join() {
        switch (group_.Accessibility()) {
        case GroupAccessibilityType::close: return GroupStaticTexts::Toast("GroupIsClosed");
        case GroupAccessibilityType::open: return GroupBtn_GroupProfileJoinOpenService().Forget();
        case GroupAccessibilityType::request_only: return GroupBtn_GroupProfileJoinRequestOnlyService().Forget();
        }
    }

    Task<> GroupBtn_GroupProfileJoinOpenService() { return LoadAfter(JoinOpenGroup(groupId_)); }
    Task<> GroupBtn_GroupProfileJoinRequestOnlyService() { return LoadAfter(AskToJoin(groupId_)); }

    Task<> LoadAfter(Task<bool> joining) {
        joining.StopWith(foundation::AccountLifetime());
        if (co_await joining) co_await Load();
    }

    void GroupBtn_GroupProfileLeaveService() {
        if (group_.OwnRole() == GroupRole::Owner)
            AskToPart(groupId_, Parting::Delete, "IfYouLeaveGroupWillBeDeleted");
        else
            AskToPart(groupId_, Parting::Leave, "DoYouWantToLeave");
    }

    void GroupProfileBtn_ShopService() { OpenGroupShop(); }

    Ref<GroupHeader> header;
    Ref<Label> groupName, groupId, description, membersCount;
    Ref<Node> about, memberSection, ownerSection;
    std::vector<Ref<Node>> guestSections;  // by GroupAccessibilityType
    Ref<ui::ListView> list;
    Ref<ActiveDeactiveMenuComponent> menu;

    int groupId_ = 0;
    GroupResponse group_;
    std::optional<bool> isMember_;  // unknown until loaded
    Own<ui::PooledList<GroupMember, Member>> members_;
};

using GroupProfile = SetupProfile_GroupService;

const TypeOf<GroupProfile> GroupProfile::type{
    "Features.Groups.SetupProfile_GroupService",
    {Field("header", &GroupProfile::header), Field("groupName", &GroupProfile::groupName),
     Field("groupId", &GroupProfile::groupId), Field("description", &GroupProfile::description),
     Field("about", &GroupProfile::about), Field("membersCount", &GroupProfile::membersCount),
     Field("memberSection", &GroupProfile::memberSection), Field("ownerSection", &GroupProfile::ownerSection),
     Field("guestSections", &GroupProfile::guestSections), Field("list", &GroupProfile::list),
     Field("menu", &GroupProfile::menu), Operation("Join", &GroupProfile::Join),
     Operation("Leave", &GroupProfile::GroupBtn_GroupProfileLeaveService),
     Operation("OpenShop", &GroupProfile::GroupProfileBtn_ShopService)}};

class Popup_GroupProfile final : public GroupPopup {
public:
    static const TypeOf<Popup_GroupProfile> type;
};

const TypeOf<Popup_GroupProfile> Popup_GroupProfile::type{"Features.Groups.Popup_GroupProfile", {Base<GroupPopup>()}};

void ShowGroupProfile(int groupId) {
    SetData<foundation::LastOpenedGroup>(groupId);
    Popups().OpenPopup<Popup_GroupProfile>();
}

}  // namespace social::groups
