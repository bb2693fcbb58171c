#pragma once
#include "foundation/services/event_manager.h"

namespace account {

/// The one way to open a player's profile, from any row, face or name. The social feature listens, loads the profile
/// and reports a failure: `foundation::Raise(account::ShowProfileRequested(row.userId), this);`
struct ShowProfileRequested : foundation::GameEvent {
    explicit ShowProfileRequested(int userId, bool notFromChatView = true)
        : userId(userId), notFromChatView(notFromChatView) {}
    int userId;
    bool notFromChatView;
};

}  // namespace account
