#pragma once
#include "account/user/user_model.h"
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace account {

/// What the own profile needs of the clans, which register it as a service. Without one, no tag shows.
struct OwnClanTagPort : foundation::Service {
    /// Requests the signed-in player's tag. The response raises `tagLoaded`.
    virtual void RequestTag() = 0;
    /// False when the server didn't take it.
    virtual engine::Task<bool> ChangeAppearanceStatus(bool isTagHidden) = 0;

    /// With nothing when the player has none or the request failed.
    engine::Event<std::optional<UserTag>> tagLoaded;
};

}  // namespace account
