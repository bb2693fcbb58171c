#include "lobby/friendly/group_lobbies.h"

#include "assets/avatars/avatar_image.h"
#include "engine/device/texts.h"
#include "engine/kernel/once_a_second.h"
#include "engine/kernel/template.h"
#include "foundation/application/keep_current.h"
#include "foundation/data/data_manager.h"
#include "lobby/friendly/friendly_match_join_flow_handler_service.h"
#include "lobby/friendly/popup_initialize_friendly_match.h"
#include "lobby/friendly/popup_lobby.h"
#include "matchside/tv/reduv_od_ports.h"
#include "net/socket/socket_io_manager.h"
#include "social/groups/group_screens.h"
#include "ui/lists/pooled_list.h"
#include "ui/popups/belongings.h"
#include "ui/popups/popup_message.h"
#include "ui/toasts/toasts.h"

using namespace engine;
using foundation::Data;
using foundation::ServiceLocator;
using ui::Identifiers::GroupMatchRowItemStatus;

namespace lobby {

struct GroupMatchItemDto {
    GroupMatchRowItemStatus identifier = GroupMatchRowItemStatus::Null;
    LobbyResponseData lobby;
};

namespace {

/// Asks first where everybody pays a share.
Task<> GroupBtn_JoinLobbyInGroupMatchService(AddFriendToGroupLobbyDto lobby) {
    if (lobby.isShared) {
        if (!co_await ui::Popup_Message::Ask({.Title = Texts::Get("friendly.payment.shared"),
                                              .Content = Texts::Get("groups.FriendlyMatchIsDangiDongi"),
                                              .ConfirmButtonTitle = Texts::Get("friendly.okay"),
                                              .CancelButtonTitle = Texts::Get("friendly.close"),
                                              .MustDisableBackgroundButton = true}))
            co_return;
    }
    if (!co_await LobbyService().TryJoinALobby(SetupLobby::Group, lobby.lobbyID)) co_return;
    StoreLobbyOwner(std::to_string(lobby.owner.id), lobby.owner.profile_name, lobby.owner.avatar.current);
    Popup_Lobby::Open(SetupLobby::Group);
}

Task<> GroupBtn_SpectateMatchInGroupMatchService(std::string gameId) {
    auto joining =
        ServiceLocator::Find<matchside::HomeSpectatorRoute>().JoinAsSpectator(gameId + hosted::relay::kNodeSuffix);
    if (!co_await joining) ui::Toast(ui::ToastKey::SpectatorModeUnavailable);
}

}  // namespace

/// A running match or a waiting lobby of a group.
class GroupMatchRowItem final : public Component {
public:
    static const TypeOf<GroupMatchRowItem> type;

    void Setup(const GroupMatchItemDto& item) {
        using enum GroupMatchRowItemStatus;
        assets::AvatarImage::SetAvatarIcon(*portrait, item.lobby.owner.avatar.current);
        ownerName->SetText(item.lobby.owner.profile_name);
        const char* cost = item.lobby.isShared ? "friendly.group.paid" : "friendly.group.free";
        lobbyCostStats->SetKey(item.identifier == Spectate ? "friendly.group.running" : cost);
        fullRoom->SetActive(item.identifier == LobbyIsFull);
        spectateBtn->GetNode().SetActive(item.identifier == Spectate);
        joinBtn->GetNode().SetActive(item.identifier == JoinLobby);
    }

    Ref<Button> joinBtn, spectateBtn;

private:
    Ref<Image> portrait;
    Ref<Label> ownerName, lobbyCostStats;
    Ref<Node> fullRoom;
};

const TypeOf<GroupMatchRowItem> GroupMatchRowItem::type{
    "Features.Groups.GroupMatchRowItem",
    {Field("joinBtn", &GroupMatchRowItem::joinBtn), Field("spectateBtn", &GroupMatchRowItem::spectateBtn),
     Field("portrait", &GroupMatchRowItem::portrait), Field("ownerName", &GroupMatchRowItem::ownerName),
     Field("lobbyCostStats", &GroupMatchRowItem::lobbyCostStats), Field("fullRoom", &GroupMatchRowItem::fullRoom)}};

/// A group's running matches, then its lobbies, and the button that opens a new one.
class Popup_GroupMatch final : public ui::BasePopup {
public:
    static const TypeOf<Popup_GroupMatch> type;

    void Setup(int groupId) {
        groupId_ = groupId;
        ui::Belongings::Get().Add(social::groups::OwnerKey(groupId), *this);
        list_ = ui::MakePooledList<GroupMatchRowItem, GroupMatchItemDto>(
            content->Content(), {.rowTemplate = "GroupMatchRowItem", .bind = {this, &Popup_GroupMatch::BindRow}});
        content->retryClicked.Add(this, [this] { Load().Forget(); });
        Load().Forget();
    }

private:
    Task<> Load() {
        content->SetState(ui::ListState::Loading);
        auto matchesRequest = GetGroupActiveMatchesRequest(groupId_).Send();
        auto lobbiesRequest = GetGroupLobbiesRequest(groupId_).Send();
        auto matches = co_await matchesRequest;
        auto lobbies = co_await lobbiesRequest;
        if (!matches || !lobbies) co_return content->SetState(ui::ListState::Failed);
        std::vector<GroupMatchItemDto> items;
        for (auto& match : matches->Lobbies)
            items.push_back({GroupMatchRowItemStatus::Spectate, match});
        for (auto& lobby : lobbies->Lobbies)
            items.push_back({GroupMatchRowItemStatus::JoinLobby, lobby});
        content->SetState(items.empty() ? ui::ListState::Empty : ui::ListState::Rows);
        list_->Show(std::move(items));
    }

    void BindRow(GroupMatchRowItem& row, const GroupMatchItemDto& item, int, Lifetime& use) {
        row.Setup(item);
        row.joinBtn->clicked.Add(&use, [this, lobby = item.lobby] {
            if (CloseOnce()) GroupBtn_JoinLobbyInGroupMatchService(lobby).Forget();
        });
        row.spectateBtn->clicked.Add(&use, [this, id = item.lobby.uuid] {
            if (CloseOnce()) GroupBtn_SpectateMatchInGroupMatchService(id).Forget();
        });
    }

    void GroupBtn_CreateLobbyService() {
        if (CloseOnce()) Popup_InitializeFriendlyMatch::Open(SetupLobby::Group);
    }

    /// False for a second tap while the popup closes.
    bool CloseOnce() {
        Close();
        return !std::exchange(isClosing_, true);
    }

    Ref<ui::ListView> content;
    Own<ui::PooledList<GroupMatchRowItem, GroupMatchItemDto>> list_;
    int groupId_ = 0;
    bool isClosing_ = false;
};

const TypeOf<Popup_GroupMatch> Popup_GroupMatch::type{
    "Features.Groups.Popup_GroupMatch",
    {Base<ui::BasePopup>(), Field("content", &Popup_GroupMatch::content),
     Operation("CreateLobby", &Popup_GroupMatch::GroupBtn_CreateLobbyService)}};

/// The banner over a group's chat that offers its newest lobby, unless that is the player's own.
class SetupNotificationComponent final : public Component {
public:
    static const TypeOf<SetupNotificationComponent> type;

    void Setup(int groupId) {
        groupId_ = groupId;
        newestLobby_ = &foundation::KeepCurrent(*this, {this, &SetupNotificationComponent::ShowNewestLobby});
        if (auto* socket = ServiceLocator::TryFind<net::SocketIOManager>()) {
            // It repeats nothing that was said while it was down.
            socket->OnConnected.Add(this, [this] { newestLobby_->Ask(); });
            socket->OnGroupGameLobbyCreated.Add(
                this, [this](const net::GroupGameLobbyCreatedResponse&) { lobbyNews_.Ask(); });
            socket->OnGroupGameStarted.Add(
                this, [this](const net::GroupGameStartedResponse& game) { OnLobbyGone(game.group.id); });
            socket->OnGroupLobbyClosed.Add(
                this, [this](const net::GroupLobbyClosedResponse& lobby) { OnLobbyGone(lobby.group); });
        }
    }

private:
    void OnLobbyGone(int groupId) {
        if (groupId != groupId_) return;
        banner->SetActive(false);
        lobbyNews_.Ask();
    }

    Task<bool> ShowNewestLobby() {
        auto list = co_await GetGroupLobbiesRequest(groupId_).Send();
        if (!list) co_return false;
        if (list->Lobbies.empty()) {
            banner->SetActive(false);
            co_return true;
        }
        std::ranges::stable_sort(list->Lobbies, {}, &LobbyResponseData::createdAt);
        lobby_ = list->Lobbies.back();
        banner->SetActive(lobby_.group == groupId_ && lobby_.owner.id != StoredId(Data<foundation::ID>()));
        inviter->SetKey("friendly.group.hosting", {lobby_.owner.profile_name});
        assets::AvatarImage::SetAvatarIcon(*portrait, lobby_.owner.avatar.current);
        co_return true;
    }

    void GroupChatBtn_JoinLobbyService() { JoinLobby().Forget(); }

    /// The banner stays for who isn't let in, or leaves again while the lobby still waits.
    Task<> JoinLobby() {
        co_await GroupBtn_JoinLobbyInGroupMatchService(lobby_);
        newestLobby_->Ask();
    }

    Ref<Node> banner;
    Ref<Label> inviter;
    Ref<Image> portrait;
    int groupId_ = 0;
    AddFriendToGroupLobbyDto lobby_;
    Ref<foundation::CurrentQuestion> newestLobby_;
    OnceASecond lobbyNews_{{this, [this] { newestLobby_->Ask(); }}};
};

const TypeOf<SetupNotificationComponent> SetupNotificationComponent::type{
    "Features.Groups.SetupNotificationComponent",
    {Field("banner", &SetupNotificationComponent::banner), Field("inviter", &SetupNotificationComponent::inviter),
     Field("portrait", &SetupNotificationComponent::portrait),
     Operation("JoinLobby", &SetupNotificationComponent::GroupChatBtn_JoinLobbyService)}};

void InstallGroupLobbies() {
    auto& hooks = social::groups::GroupLobbyHooks::Get();
    hooks.openMatches = [](int groupId) {
        if (auto* popup = foundation::Popups().OpenPopup<Popup_GroupMatch>()) popup->Setup(groupId);
    };
    hooks.chatOpened.Add([](int groupId, Node& notice) {
        if (notice.Children().empty()) Templates::Build<SetupNotificationComponent>(notice).Setup(groupId);
    });
}

}  // namespace lobby
