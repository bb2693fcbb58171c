#pragma once
#include "foundation/services/event_manager.h"

namespace net {

/// The player has less than something costs. The wallet may have been spent on another device.
struct PriceWasRefused : foundation::GameEvent {};

}  // namespace net
