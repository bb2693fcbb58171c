/*
 * Registers the services of the wallet, and for trying screens without a server also fills it with
 * sample amounts.
 */
#include "inventory/wallet/wallet_feature_initializer.h"

#include "foundation/application/feature_setup.h"
#include "inventory/assets/player_assets/inventory_container.h"
#include "inventory/wallet/currencies_image_config.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "inventory/wallet/wallet_exception_handler_presenter.h"

namespace inventory {

void WalletFeatureInitializer::Install() {
    foundation::AddServices<InventoryWalletContainer, WalletExceptionHandlerPresenter, CurrenciesImageConfig,
                            player_assets::InventoryContainer, WalletDataGetterRequestService>();
}

void MockedWalletFeatureInitializer::Install() {
    WalletFeatureInitializer::Install();
    // Must follow Install, which adds the wallet looked up here. Only the wallet is filled; stored
    // avatars and stickers stay as they are.
    foundation::ServiceLocator::Find<WalletInitializerService>().InitializeCurrencies(
        {{1, "coin", 1000}, {2, "Gem", 1000}, {3, "bomb_coupon", 2}, {4, "speak10", 1}});
}

}  // namespace inventory
