#include "social/friends/add_friend_requester_service.h"

#include "net/http/main_server_request.h"

namespace social {
namespace {

struct AddFriendRequest : net::Request<> {
    explicit AddFriendRequest(const FriendAddress& to) : Request(POST, "/api/player/friendship/request/") {
        if (!to.playerId.empty()) Body().Set("player_id", to.playerId);
        if (!to.zolvaneId.empty()) Body().Set("zolvane_id", to.zolvaneId);
        if (!to.mobileNumber.empty()) Body().Set("mobile_number", to.mobileNumber);
        SetHandleError(false);
    }
};

}  // namespace

engine::Task<bool> AddFriendRequesterImplementation::SendRequest(FriendAddress to) {
    auto request = AddFriendRequest(to).Send();
    const auto response = co_await request;
    co_return bool(response);
}

}  // namespace social
