#pragma once
#include "foundation/services/service_locator.h"
#include "lobby/friendly/lobby_requests.h"

namespace lobby {

/// The player's friends and the number of lobby invitations, as the server last told them.
class FriendlyMatchMetaManager final : public engine::Object, public foundation::Service {
public:
    static FriendlyMatchMetaManager& Get() { return foundation::ServiceLocator::Find<FriendlyMatchMetaManager>(); }

    /// After a failure both keep what they had.
    engine::Task<std::optional<std::vector<ListedInvitation>>> GetAllInvitationItemsRequest();
    engine::Task<bool> SendRequest();  // for the friends

    const std::vector<FriendDataDeserializer>& GetAllFriends() const { return friends_; }
    int InvitationsCount() const { return invitationsCount_; }

    /// These go on when the invitation's row is gone. Accepting ends in the lobby popup.
    engine::Task<bool> Accept(net::AddFriendDto invitation, engine::Callback<void()> onJoined);
    engine::Task<> Decline(int invitationId);
    engine::Task<> Invite(int lobbyId, std::vector<int> invitees);

    engine::Event<> OnUpdateInviteBadge;

private:
    std::vector<FriendDataDeserializer> friends_;
    int invitationsCount_ = 0;
};

}  // namespace lobby
