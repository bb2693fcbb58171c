#pragma once
#include "account/user/user_model.h"
#include "engine/kernel/task.h"

namespace account {

/// Carries to the server what players change about themselves: of what is wanted, only what is new. False when the
/// server refused any of it; the player has been told then.
struct UserModelUpdateRequester {
    /// The name, which costs coins, and whether its theme shows.
    static engine::Task<bool> RequestUserModelUpdate(UserProfile now, UserProfile wanted);
    static engine::Task<bool> RequestUserModelUpdate(UserCosmetic now, UserCosmetic wanted);
};

}  // namespace account
