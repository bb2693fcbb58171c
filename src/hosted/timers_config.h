#pragma once
#include "foundation/services/state_service.h"

namespace hosted {

/// The timers of a match that a player's device hosts.
struct TimersConfig final : foundation::StateService<TimersConfig> {
    float timeScale = 1;  // multiplies the length of every phase
};

}  // namespace hosted
