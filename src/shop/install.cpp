#include "shop/install.h"

#include "foundation/application/feature_setup.h"
#include "foundation/settings/feature_switches.h"
#include "shop/payment/install_payments.h"

namespace shop {

using namespace foundation;

void Install() {
    payment::InstallPayments();
    AddSwitch<GiftingFeatureActivationService>(&CommonConfigDto::IsGiftingFeatureActive);
    AddSwitch<InGameShopActivationService>(&CommonConfigDto::IsInGameShopFeatureActive);

    // Nothing is loaded yet; the keys are marked so that nobody waits for them.
    AddStartupTask({.name = "GetShopConfiguration", .readyKey = "shopConfiguration"});
    AddStartupTask({.name = "GetShopCommonConfiguration", .readyKey = "shopCommonConfiguration"});
    AddStartupTask({.name = "GetSpecialOfferData", .readyKey = "specialOfferData"});
    AddStartupTask({.name = "GetStarterPackData", .readyKey = "starterpack"});
}

}  // namespace shop
