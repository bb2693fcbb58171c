#include "shop/install.h"

#include "foundation/application/feature_setup.h"
#include "foundation/settings/feature_switches.h"
#include "shop/stand_ins.h"

namespace shop {

using namespace foundation;

void Install() {
    AddServices<FallbackMarketService>();
    AddSwitch<GiftingFeatureActivationService>(&CommonConfigDto::IsGiftingFeatureActive);
    AddSwitch<InGameShopActivationService>(&CommonConfigDto::IsInGameShopFeatureActive);
    AddConfigurationReader([](const CommonConfigDto& config) {
        auto& market = ServiceLocator::Find<FallbackMarketService>();
        if (!config.FallbackMarketConfig.IsNull())
            market.SetFallbackMarketApplicationMetaDataConfig(config.FallbackMarketConfig);
        market.Flags = config.FallbackMarketFlags;
    });

    // Nothing is loaded yet; the keys are marked so that nobody waits for them.
    AddStartupTask({.name = "GetShopConfiguration", .readyKey = "shopConfiguration"});
    AddStartupTask({.name = "GetShopCommonConfiguration", .readyKey = "shopCommonConfiguration"});
    AddStartupTask({.name = "GetSpecialOfferData", .readyKey = "specialOfferData"});
    AddStartupTask({.name = "GetStarterPackData", .readyKey = "starterpack"});
}

}  // namespace shop
