#pragma once
#include "foundation/services/event_manager.h"

namespace foundation {

/// The player has pressed the back key where there is nothing to close and nowhere to go.
struct UnusedBackPress : GameEvent {};

}  // namespace foundation
