#pragma once
#include "foundation/services/event_manager.h"

namespace shop {

// Also raised when the offer's time is over: either way its icon leaves the home page.
struct OccasionalSpecialOfferPurchaseSucceeded : foundation::GameEvent {};
struct StarterPackPurchaseSucceeded : foundation::GameEvent {};

}  // namespace shop
