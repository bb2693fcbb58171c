#pragma once
#include "foundation/services/game_events.h"
#include "inventory/loans/loan_item_initializer.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"

namespace rewards {

/// Fetches the wallet after a grant and lets the counters follow. It outlives the popup that asks for it.
inline engine::Task<bool> RefreshWalletAndHud() {
    const bool refreshed =
        co_await foundation::ServiceLocator::Find<inventory::WalletDataGetterRequestService>().Refresh();
    if (refreshed) foundation::Raise(foundation::WalletDataWasUpdated());
    if (auto* loans = foundation::ServiceLocator::TryFind<inventory::LoanItemInitializer>())
        loans->NotifyInventoryChanged();
    co_return refreshed;
}

}  // namespace rewards
