#include "inventory/install.h"

#include "foundation/application/feature_setup.h"
#include "foundation/settings/feature_switches.h"
#include "inventory/cosmetics/owned_cosmetics_prefetcher.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"

namespace inventory {

using namespace foundation;

void Install() {
    AddServices<InventoryWalletContainer, WalletDataGetterRequestService>();
    AddServices<OwnedCosmeticsPrefetcher>();
    AddSwitch<InventoryFeatureActivationService>(&CommonConfigDto::IsInventoryFeatureActive);
    AddStartupTask({.name = "GetInventoryData", .run = Run<&WalletDataGetterRequestService::Refresh>});
}

}  // namespace inventory
