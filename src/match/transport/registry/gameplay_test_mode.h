#pragma once
#include "foundation/services/state_service.h"

namespace match {

/// Whether the running match was started by the developer tools rather than by the game server.
struct GameplayTestMode final : foundation::StateService<GameplayTestMode> {
    static void MarkTestStart() { Get().IsActive = true; }
    static void MarkServerStart() { Get().IsActive = false; }
    bool IsActive = false;
};

}  // namespace match
