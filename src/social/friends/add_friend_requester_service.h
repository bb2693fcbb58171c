#pragma once
#include <map>

#include "engine/kernel/callback.h"
#include "engine/kernel/task.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/services/service_locator.h"

namespace social {

/// Who is asked to be a friend. One of the three is enough; empty ones are not sent.
struct FriendAddress {
    std::string playerId = {}, zolvaneId = {}, mobileNumber = {};
};

struct FriendRequestResult {
    bool isSent = false, isFriendAlready = false;
    bool isLate = false;     // see net/http/send_once.h
    std::string error = {};  // why it wasn't sent, for the player to read

    explicit operator bool() const { return isSent; }
};

/// Sends the friend requests of all screens, and remembers to whom they went.
class AddFriendRequesterService : public engine::Object, public foundation::Service {
public:
    enum class State { Idle, Sending, Sent };

    engine::Task<FriendRequestResult> SendRequest(FriendAddress to);
    /// Since the game's start. No call tells what has become of an earlier request, and a second one does no harm.
    State StateOf(int playerId) const;
    /// On the row of a playmate, where a request stays sent for good.
    State StateOfPlaymate(int playerId) const;
    /// One of the two has accepted the other's request.
    void BeginFriendship(int playerId);
    /// A former friend may be asked again.
    void EndFriendship(int playerId);

    engine::Event<int> ended;            // the request to that player: it is sent or accepted, or has failed
    engine::Event<int> friendshipEnded;  // with that player

protected:
    virtual engine::Task<FriendRequestResult> AskServer(FriendAddress to) = 0;

private:
    foundation::PerAccount<std::map<int, State>> states_;  // by player; without an entry it is Idle
};

class AddFriendRequesterImplementation final : public AddFriendRequesterService {
    engine::Task<FriendRequestResult> AskServer(FriendAddress to) override;
};

}  // namespace social
