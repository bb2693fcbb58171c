#include "shop/install.h"

#include "foundation/application/feature_setup.h"
#include "foundation/settings/feature_switches.h"
#include "shop/pages/config/shop_configuration.h"
#include "shop/payment/install_payments.h"

namespace shop {

using namespace foundation;

/// One attempt only: the shop opens with its built-in texts rather than late.
static engine::Task<bool> LoadShopConfiguration() {
    auto load = ServiceLocator::Find<ShopCommonConfigurationGetterRequester>().SendRequest();
    co_await load;
    co_return true;
}

static void InstallShopPage() {
    AddServices<ShopConfigurationProvider, ShopCommonConfigurationGetterRequester>();
    AddStartupTask({.name = "GetShopConfiguration", .run = LoadShopConfiguration, .readyKey = kShopConfigurationKey});
}

void Install() {
    payment::InstallPayments();
    AddSwitch<GiftingFeatureActivationService>(&CommonConfigDto::IsGiftingFeatureActive);
    AddSwitch<InGameShopActivationService>(&CommonConfigDto::IsInGameShopFeatureActive);

    InstallShopPage();

    // Nothing is loaded yet; the keys are marked so that nobody waits for them.
    AddStartupTask({.name = "GetSpecialOfferData", .readyKey = "specialOfferData"});
    AddStartupTask({.name = "GetStarterPackData", .readyKey = "starterpack"});
}

}  // namespace shop
