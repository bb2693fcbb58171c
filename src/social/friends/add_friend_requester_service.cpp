#include "social/friends/add_friend_requester_service.h"

#include "social/api/friendship_requests.h"

namespace social {

engine::Task<bool> AddFriendRequesterImplementation::SendRequest(FriendAddress to) {
    const auto response = co_await FindPlayerRequest(to).Send();
    co_return bool(response);
}

}  // namespace social
