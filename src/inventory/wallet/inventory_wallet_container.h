#pragma once
#include "engine/kernel/callback.h"
#include "foundation/services/service_locator.h"

namespace inventory {

/// An amount of a named unit: "coin", "gem", a coupon. Also a price, a cost or a reward.
struct Currency {
    int id = 0;  // the server's, 0 when it has none
    std::string name;
    int amount = 0;
};
/// A living look into the wallet: it shows later changes, until the server's next list takes the wallet's place.
using CurrencyReadAccess = std::shared_ptr<const Currency>;

/// What the player holds, in memory: the server's list, with what was spent and won since. Names match in any letter
/// case.
///
///     auto& wallet = ServiceLocator::Find<WalletWithdrawerService>();
///     wallet.Withdraw("coin", 50);
class InventoryWalletContainer final : public engine::Object, public foundation::Service {
public:
    InventoryWalletContainer();

    void InitializeCurrencies(const std::vector<Currency>& currencies);

    CurrencyReadAccess RetrieveCurrencyWithReadAccess(std::string_view currencyName) const;  // null when there is none
    std::vector<CurrencyReadAccess> RetrieveAllCurrencies() const { return {currencies_.begin(), currencies_.end()}; }
    int AmountOf(std::string_view currencyName) const;
    bool DoIHaveEnoughCurrency(std::string_view currencyName, int amount) const;
    void Deposit(std::string_view currencyName, int amount);
    /// Takes nothing when there is too little, and tells notEnough.
    void Withdraw(const std::string& currencyName, int amount);

    engine::Event<const Currency&, int, int> changed;  // the currency, its old amount, and how much went in or out
    engine::Event<std::string> notEnough;              // the name as it was asked for
    engine::Event<> notFound;                          // a deposit that the wallet has no place for

private:
    std::shared_ptr<Currency> Find(std::string_view name) const;
    void Change(Currency& currency, int by, int told);
    std::vector<std::shared_ptr<Currency>> currencies_;
};

/// Its sides, as their users know them.
using WalletInitializerService = InventoryWalletContainer;
using WalletCurrencyRetrieverService = InventoryWalletContainer;
using WalletCurrencyAmountCheckerService = InventoryWalletContainer;
using WalletDepositorService = InventoryWalletContainer;
using WalletWithdrawerService = InventoryWalletContainer;

}  // namespace inventory
