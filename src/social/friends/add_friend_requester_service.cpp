#include "social/friends/add_friend_requester_service.h"

#include "foundation/data/data_manager.h"
#include "social/api/friendship_requests.h"

using namespace engine;
using foundation::SentFriendRequest;

namespace social {

Task<FriendRequestResult> AddFriendRequesterService::SendRequest(FriendAddress to) {
    const int playerId = std::atoi(to.playerId.c_str());  // 0 when only the server can tell who it is
    if (playerId) pending_->insert(playerId);
    const FriendRequestResult result = co_await AskServer(to);
    if (!playerId) co_return result;

    pending_->erase(playerId);
    if (result) foundation::MergeData<SentFriendRequest>({playerId});
    ended.Raise(playerId);
    co_return result;
}

AddFriendRequesterService::State AddFriendRequesterService::StateOf(int playerId) const {
    if (pending_->contains(playerId)) return State::Sending;
    const bool wasSent = std::ranges::count(foundation::Data<SentFriendRequest>(), playerId) > 0;
    return wasSent ? State::Sent : State::Idle;
}

void AddFriendRequesterService::Forget(int playerId) {
    foundation::ServiceLocator::Find<foundation::DataManager>().GetFieldOfType<SentFriendRequest>().RemoveValue(
        playerId);
}

Task<FriendRequestResult> AddFriendRequesterImplementation::AskServer(FriendAddress to) {
    const auto response = co_await FindPlayerRequest(to).Send();
    if (response) co_return FriendRequestResult{.isSent = true};
    co_return FriendRequestResult{.isFriendAlready = response.status == 409 && response.code == "already_friend",
                                  .error = MessageError(response.text)};
}

}  // namespace social
