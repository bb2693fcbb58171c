/*
 * Holds the currencies as shared objects in one list, which lookups search from the front. A
 * deposit or withdrawal that succeeds ends in Change, which edits the shared object in place and
 * raises changed; one that fails raises notFound or notEnough and alters nothing. Replacing the
 * whole list raises none of these events.
 */
#include "inventory/wallet/inventory_wallet_container.h"

#include <strings.h>

#include "foundation/application/account_lifetime.h"

namespace inventory {

InventoryWalletContainer::InventoryWalletContainer() {
    foundation::WhenAccountEnds({this, [this] { InitializeCurrencies({}); }});
}

void InventoryWalletContainer::InitializeCurrencies(const std::vector<Currency>& currencies) {
    currencies_.clear();
    // Makes new objects, so a CurrencyReadAccess handed out earlier keeps the old object with its
    // last amount.
    for (auto& currency : currencies)
        currencies_.push_back(std::make_shared<Currency>(currency));
}

std::shared_ptr<Currency> InventoryWalletContainer::Find(std::string_view name) const {
    // The sizes must be equal first, because strncasecmp compares only the given number of
    // characters: without that, "gem" would find "gems".
    for (auto& currency : currencies_)
        if (currency->name.size() == name.size() && strncasecmp(currency->name.data(), name.data(), name.size()) == 0)
            return currency;
    return nullptr;
}

CurrencyReadAccess InventoryWalletContainer::RetrieveCurrencyWithReadAccess(std::string_view currencyName) const {
    return Find(currencyName);
}

int InventoryWalletContainer::AmountOf(std::string_view currencyName) const {
    auto currency = Find(currencyName);
    return currency ? currency->amount : 0;
}

bool InventoryWalletContainer::DoIHaveEnoughCurrency(std::string_view currencyName, int amount) const {
    auto currency = Find(currencyName);
    return currency && currency->amount >= amount;
}

void InventoryWalletContainer::Deposit(std::string_view currencyName, int amount) {
    if (auto currency = Find(currencyName))
        Change(*currency, amount, amount);
    else
        notFound.Raise();
}

void InventoryWalletContainer::Withdraw(const std::string& currencyName, int amount) {
    // An unknown currency fails this check too, so it raises notEnough, and the Find below does
    // not return null.
    if (DoIHaveEnoughCurrency(currencyName, amount))
        Change(*Find(currencyName), -amount, amount);
    else
        notEnough.Raise(currencyName);
}

// `by` carries the sign and `told` the plain size: withdrawing 50 from 200 leaves 150 and raises
// changed with 200 and 50.
void InventoryWalletContainer::Change(Currency& currency, int by, int told) {
    int old = currency.amount;
    currency.amount += by;
    changed.Raise(currency, old, told);
}

}  // namespace inventory
