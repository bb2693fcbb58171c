#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace social {

/// Who is asked to be a friend. One of the three is enough; empty ones are not sent.
struct FriendAddress {
    std::string playerId = {}, zolvaneId = {}, mobileNumber = {};
};

struct AddFriendRequesterService : foundation::Service {
    /// True when the server has accepted the request.
    virtual engine::Task<bool> SendRequest(FriendAddress to) = 0;
};

struct AddFriendRequesterImplementation final : engine::Object, AddFriendRequesterService {
    engine::Task<bool> SendRequest(FriendAddress to) override;
};

}  // namespace social
