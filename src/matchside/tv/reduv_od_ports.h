#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

/// What the live-match lists need of the features above them.
namespace matchside {

/// The message for the player when something has failed; none on success.
using Rejection = std::optional<std::string>;

struct ReduvOdGameServerGate : foundation::Service {
    virtual engine::Task<Rejection> EnsureConnected() = 0;
};

struct ReduvOdSpectatorJoiner : foundation::Service {
    /// On success, the match's scene has loaded.
    virtual engine::Task<Rejection> Join(std::string matchGuid) = 0;
};

/// The home page's way into a match, for links and the older list. It asks the main server first.
struct HomeSpectatorRoute : foundation::Service {
    /// The id may end in a relay node's name. False when the match can't be watched.
    virtual engine::Task<bool> JoinAsSpectator(std::string matchId) = 0;
};

}  // namespace matchside
