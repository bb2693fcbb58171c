#include "lobby/friendly/friendly_match_meta_manager.h"

#include "engine/device/texts.h"
#include "engine/kernel/once_a_second.h"
#include "engine/motion/tween.h"
#include "engine/view/widgets.h"
#include "foundation/application/keep_current.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/log.h"
#include "lobby/friendly/friendly_match_join_flow_handler_service.h"
#include "lobby/friendly/popup_initialize_friendly_match.h"
#include "lobby/friendly/popup_lobby.h"
#include "net/socket/socket_io_manager.h"
#include "ui/loading/loading_overlay.h"
#include "ui/toasts/toasts.h"
#include "ui/util/number_text.h"

using namespace engine;
using foundation::LogInfo;
using foundation::ServiceLocator;

namespace lobby {

Task<std::optional<std::vector<ListedInvitation>>> FriendlyMatchMetaManager::GetAllInvitationItemsRequest() {
    auto invitations = co_await GetAllInvitationsRequest().Send();
    if (invitations)
        invitationsCount_ = int(invitations->size());
    else
        LogInfo("Failed to request friends list with the result of : {}", invitations.text);
    co_return invitations.data;
}

Task<bool> FriendlyMatchMetaManager::SendRequest() {
    auto friends = co_await GetFriendRequestListRequest().Send();
    if (friends)
        friends_ = *friends;
    else
        LogInfo("Failed to request friends list with the result of : {}", friends.text);
    co_return bool(friends);
}

Task<bool> FriendlyMatchMetaManager::Accept(net::AddFriendDto invitation, Callback<void()> onJoined) {
    bool isAccepted = false;
    if (co_await LobbyService().TryJoinALobby(SetupLobby::FriendlyMatch, StoredId(invitation.LobbyName))) {
        StoreLobbyOwner(invitation.Id, invitation.FriendName, invitation.AvatarFace);
        ui::Loading loading(Texts::Get("busy.lobby"));
        isAccepted = bool(co_await AcceptInvitationRequest(invitation.InvitationId).Send());
        if (isAccepted) {
            onJoined();
            Popup_Lobby::Open(SetupLobby::FriendlyMatch);
        } else {
            LobbyService().LeaveLobby();
            ui::Toast(Texts::Get("friendly.not_accepted"));
        }
    }
    OnUpdateInviteBadge.Raise();
    co_return isAccepted;
}

Task<> FriendlyMatchMetaManager::Decline(int invitationId) {
    co_await DeclineInvitationRequest(invitationId).Send();
    OnUpdateInviteBadge.Raise();
}

Task<> FriendlyMatchMetaManager::Invite(int lobbyId, std::vector<int> invitees) {
    std::vector<Task<net::Reply<InviteFriendToLobbyResponse>>> requests;
    for (int invitee : invitees)
        requests.push_back(InviteFriendToLobbyRequest(lobbyId, invitee).Send());
    int failed = 0;
    for (auto& request : requests)
        if (!co_await request) ++failed;
    if (failed)
        ui::Toast(Texts::Get("friendly.not_invited", {ui::NumberText(failed)}));
    else if (!invitees.empty())
        ui::Toast(Texts::Get("friendly.invited"));
}

/// The home page's way to the lobbies. Its badge counts the invitations.
class FriendlyMatchButtonHandler final : public Component {
public:
    static const TypeOf<FriendlyMatchButtonHandler> type;

    void OnStart() override {
        auto* manager = ServiceLocator::TryFind<FriendlyMatchMetaManager>();
        const bool available = manager && foundation::FlagsHolder::Get().IsFriendlyMatchAvailable;
        friendlyMatchButton->GetNode().SetActive(available);
        if (!available) {
            neighbour->rect.position.x = 0;
            return;
        }
        invitations_ = &foundation::KeepCurrent(*this, {this, &FriendlyMatchButtonHandler::RefreshBadge});
        const auto refresh = [this] { invitations_->Ask(); };
        manager->OnUpdateInviteBadge.Add(this, refresh);
        if (auto* socket = ServiceLocator::TryFind<net::SocketIOManager>()) {
            socket->OnConnected.Add(this, refresh);
            socket->OnFriendlyMatchInvited.Add(this, [this](const net::AddFriendDto&) { invited_.Ask(); });
        }
        friendlyMatchButton->clicked.Add(this, [refresh] {
            Popup_InitializeFriendlyMatch::Open(SetupLobby::FriendlyMatch);
            refresh();
        });
        ShakeBadge().Forget();
    }

private:
    Task<bool> RefreshBadge() {
        if (!co_await FriendlyMatchMetaManager::Get().GetAllInvitationItemsRequest()) co_return false;
        const int count = FriendlyMatchMetaManager::Get().InvitationsCount();
        badgeGameobject->SetActive(count > 0);
        badgeText->SetText(ui::NumberText(count));
        co_return true;
    }

    Task<> ShakeBadge() {
        constexpr double kPauseSeconds = 3, kShakeSeconds = 0.5, kStrength = 10, kRandomness = 50;
        constexpr int kVibrato = 10;
        for (;;) {
            co_await Seconds(kPauseSeconds + kShakeSeconds);
            if (badgeGameobject->Active())
                Tween::ShakePosition(*badgeGameobject, kStrength, kShakeSeconds, kVibrato, kRandomness);
        }
    }

    Ref<Button> friendlyMatchButton;
    Ref<Node> badgeGameobject;
    Ref<Label> badgeText;
    Ref<Node> neighbour;  // stands in the middle when there is no button
    Ref<foundation::CurrentQuestion> invitations_;
    OnceASecond invited_{{this, [this] { invitations_->Ask(); }}};
};

const TypeOf<FriendlyMatchButtonHandler> FriendlyMatchButtonHandler::type{
    "Features.FriendlyMatch.FriendlyMatchButtonHandler",
    {Field("friendlyMatchButton", &FriendlyMatchButtonHandler::friendlyMatchButton),
     Field("badgeGameobject", &FriendlyMatchButtonHandler::badgeGameobject),
     Field("badgeText", &FriendlyMatchButtonHandler::badgeText),
     Field("neighbour", &FriendlyMatchButtonHandler::neighbour)}};

}  // namespace lobby
