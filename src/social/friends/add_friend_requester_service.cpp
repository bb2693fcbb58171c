#include "social/friends/add_friend_requester_service.h"

#include "foundation/data/data_manager.h"
#include "net/http/send_once.h"
#include "social/api/friendship_requests.h"
#include "ui/toasts/failure_text.h"

using namespace engine;
using foundation::SentFriendRequest;

namespace social {

Task<FriendRequestResult> AddFriendRequesterService::SendRequest(FriendAddress to) {
    const int playerId = std::atoi(to.playerId.c_str());  // 0 when only the server can tell who it is
    if (playerId) (*states_)[playerId] = State::Sending;
    std::optional<FriendRequestResult> result;
    try {
        result = co_await AskServer(to);
    } catch (const Cancelled&) {  // nothing was sent, since the outcome of another request is still sought
    }
    if (playerId) {
        const bool isSent = result && *result;
        (*states_)[playerId] = isSent ? State::Sent : State::Idle;
        if (isSent) foundation::MergeData<SentFriendRequest>({playerId});
        if (result && result->isFriendAlready) foundation::MergeData<foundation::Friends>({playerId});
        ended.Raise(playerId);
    }
    if (!result) throw Cancelled();
    co_return *result;
}

AddFriendRequesterService::State AddFriendRequesterService::StateOf(int playerId) const {
    const auto found = states_->find(playerId);
    return found == states_->end() ? State::Idle : found->second;
}

AddFriendRequesterService::State AddFriendRequesterService::StateOfPlaymate(int playerId) const {
    const bool wasSent = std::ranges::count(foundation::Data<SentFriendRequest>(), playerId) > 0;
    return wasSent && StateOf(playerId) == State::Idle ? State::Sent : StateOf(playerId);
}

void AddFriendRequesterService::BeginFriendship(int playerId) {
    foundation::MergeData<foundation::Friends>({playerId});
    ended.Raise(playerId);
}

void AddFriendRequesterService::EndFriendship(int playerId) {
    states_->erase(playerId);
    auto& data = foundation::ServiceLocator::Find<foundation::DataManager>();
    data.GetFieldOfType<foundation::Friends>().RemoveValue(playerId);
    data.GetFieldOfType<SentFriendRequest>().RemoveValue(playerId);
    friendshipEnded.Raise(playerId);
}

Task<FriendRequestResult> AddFriendRequesterImplementation::AskServer(FriendAddress to) {
    const std::string accepted = "already_friend";
    const auto response = co_await net::RepeatUntilKnown(FindPlayerRequest(to), accepted);
    if (response) co_return FriendRequestResult{.isSent = true, .isLate = response.isLate};
    co_return FriendRequestResult{.isFriendAlready = response.status == 409 && response.code == accepted,
                                  .isLate = response.isLate,
                                  .error = ui::FailureText(response)};
}

}  // namespace social
