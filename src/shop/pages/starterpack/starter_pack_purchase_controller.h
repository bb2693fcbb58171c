#pragma once
#include "shop/pages/starterpack/starter_pack_registry.h"

namespace shop {

struct StarterPackPurchaseController {
    /// Buys the package for money, and shows the outcome and the rewards. It outlives the popup that starts it.
    static engine::Task<> PurchaseStarterPackPackage(StarterPackPackage package);
};

}  // namespace shop
