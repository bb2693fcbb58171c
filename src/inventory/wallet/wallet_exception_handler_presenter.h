#pragma once
#include "inventory/wallet/inventory_wallet_container.h"

namespace inventory {

/// Tells the player that a currency is short, and offers the shop. A withdrawal that fails does this by itself.
class WalletExceptionHandlerPresenter final : public engine::Object, public foundation::Service {
public:
    WalletExceptionHandlerPresenter();
    void HandleNotEnoughCurrencyException(const std::string& currencyName);
    void HandleCurrencyNotFoundException() { HandleNotEnoughCurrencyException("-1"); }
};

}  // namespace inventory
