// Bringing new members into a group.
#include "assets/avatars/avatar_image.h"
#include "engine/device/texts.h"
#include "foundation/settings/player_name_localization.h"
#include "net/http/refusal.h"
#include "net/socket/socket_io_manager.h"
#include "social/friends/friend_row.h"
#include "social/friends/popup_new_friend.h"
#include "social/groups/group_views.h"
#include "ui/lists/paged_list.h"
#include "ui/toasts/failure_text.h"

using namespace engine;

namespace social::groups {

class GroupJoinRequestItem final : public Component {
public:
    static const TypeOf<GroupJoinRequestItem> type;

    Ref<Image> avatar;
    Ref<Label> playerName;
    Ref<AcceptIgnoreSocialRequestBtn> answer;
};

const TypeOf<GroupJoinRequestItem> GroupJoinRequestItem::type{
    "Features.Groups.GroupJoinRequestItem",
    {Field("avatar", &GroupJoinRequestItem::avatar), Field("playerName", &GroupJoinRequestItem::playerName),
     Field("answer", &GroupJoinRequestItem::answer)}};

/// Invites a player, and lists those who have asked to join.
class Popup_AddMember final : public GroupPopup {
public:
    static const TypeOf<Popup_AddMember> type;

    void OnStart() override {
        GroupPopup::OnStart();
        inviteForm->sendInvitation = {this, &Popup_AddMember::Invite};
        requests_ = ui::MakePagedList<GroupJoinRequestItem, GroupJoinRequest>(
            *list, {this, &Popup_AddMember::LoadRequests},
            {.rowTemplate = "GroupJoinRequestItem", .bind = {this, &Popup_AddMember::BindRequest}});
        requests_->Reload();
        foundation::ServiceLocator::Find<net::SocketIOManager>().OnGroupJoinRequest.Add(
            this, [this](const net::GroupJoinRequestResponse& news) {
                if (news.group.id == GroupId()) requests_->Refresh();
            });
        Extend(false);
    }

private:
    using Answer = GroupServerManager::Response<> (GroupServerManager::*)(int groupId, int playerId);

    void changeSize() { Extend(!list->GetNode().ActiveSelf()); }

    void Extend(bool extended) {
        list->GetNode().SetActive(extended);
        arrow->rect.rotation = extended ? 0 : -90;
    }

    Task<std::string> Invite(FriendAddress to) {
        const auto response = co_await GroupServerManager::Get().SendInviteToPlayer(GroupId(), to);
        if (response.isLate) throw Cancelled();  // a toast tells it, and the form may hold another name by now
        co_return response ? "" : ui::FailureText(response);
    }

    Task<ui::PageResult<GroupJoinRequest>> LoadRequests(std::string) {
        auto response = co_await GroupServerManager::Get().ReceivedJoinRequests(GroupId());
        if (!response) co_return std::nullopt;
        if (!response->empty()) Extend(true);
        co_return ui::ListPage<GroupJoinRequest>{*response};
    }

    void BindRequest(GroupJoinRequestItem& row, const GroupJoinRequest& request, int, Lifetime& use) {
        const int playerId = request.user.id;
        row.GetNode().name = "Request_" + std::to_string(playerId);
        row.playerName->SetText(foundation::DisplayName(request.user.profile_name));
        assets::AvatarImage::SetAvatarIcon(*row.avatar, request.user.avatar);
        row.answer->Bind(use, {this, [=, this] { return Send(&GroupServerManager::AcceptGroupjoinRequest, playerId); }},
                         {this, [=, this] { return Send(&GroupServerManager::DeclineGroupjoinRequest, playerId); }});
    }

    Task<bool> Send(Answer answer, int playerId) {
        const ui::Loading loading(Texts::Get("busy.sending"));
        const auto response = co_await (GroupServerManager::Get().*answer)(GroupId(), playerId);
        if (!response) {
            if (!response.isLate) ui::ToastFailure(response);
            if (net::IsReasonedRefusal(response)) requests_->Reload();  // it may be answered already
            co_return true;
        }
        requests_->Edit([&](auto& all) { std::erase_if(all, [&](auto& one) { return one.user.id == playerId; }); });
        GroupServerManager::Get().RetrieveGroup(GroupId()).Forget();
        co_return true;
    }

    Ref<SendSocialRequestBtn> inviteForm;
    Ref<ui::ListView> list;
    Ref<Node> arrow;
    Own<ui::PagedList<GroupJoinRequestItem, GroupJoinRequest>> requests_;
};

const TypeOf<Popup_AddMember> Popup_AddMember::type{
    "Features.Groups.Popup_AddMember",
    {Base<GroupPopup>(), Field("inviteForm", &Popup_AddMember::inviteForm), Field("list", &Popup_AddMember::list),
     Field("arrow", &Popup_AddMember::arrow), Operation("changeSize", &Popup_AddMember::changeSize)}};

void OpenAddMember() { foundation::Popups().OpenPopup<Popup_AddMember>(); }

}  // namespace social::groups
