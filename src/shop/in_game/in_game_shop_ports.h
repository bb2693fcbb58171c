#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

/// What a match needs of the shop. Without these services a match offers no shop.
namespace shop {

struct InGameShopController : foundation::Service {
    virtual engine::Task<bool> GetFeatureAvailability() = 0;
    virtual void OpenPopup() = 0;
};

/// A payment takes the player out of the game; its result waits until the match is rejoined.
struct InGameShopPurchaseResultHandler : foundation::Service {
    virtual void TryShowPurchaseResult() = 0;
    virtual void ResetPurchaseResult() = 0;
};

}  // namespace shop
