/*
 * Takes payment for one use of a match item, counts the use and reports it. Both Consume overloads
 * find a usable item, settle on a coupon or a cost, and end in PayAndConsume.
 */
#include "matchside/items/match_item_consumer.h"

using foundation::ServiceLocator;
using inventory::Currency;

namespace matchside {
namespace {

// Null for an unknown name as well as for an item at its limit, so callers treat both alike.
ConsumableMatchItemWriteAccess FindUsableItem(const std::string& name) {
    auto item = ServiceLocator::Find<MatchItemContainer>().RetrieveMatchItemWithWriteAccess(name);
    return item && item->CanConsume() ? item : nullptr;
}

}  // namespace

bool MatchItemConsumeFeasibilityChecker::CanConsume(const std::string& matchItemName) const {
    return FindUsableItem(matchItemName) != nullptr;
}

void MatchItemConsumer::Consume(const std::string& matchItemName) {
    if (auto item = FindUsableItem(matchItemName)) PayAndConsume(*item, PriceOf(*item));
}

void MatchItemConsumer::Consume(const std::string& matchItemName, const std::string& currencyName) {
    // An affordable coupon is taken even if the item has no cost in the named currency.
    if (auto item = FindUsableItem(matchItemName))
        PayAndConsume(*item, GetCurrencyForWithdraw(*item, item->GetCurrentCost(currencyName)));
}

std::optional<Currency> MatchItemConsumer::PriceOf(const ConsumableMatchItem& item) {
    return GetCurrencyForWithdraw(item, item.GetCurrentBaseCost());
}

bool MatchItemConsumer::DoIHaveMatchItemCoupon(const ConsumableMatchItem& item) {
    auto& coupon = item.GetCouponCurrencyReadAccess();
    auto& wallet = ServiceLocator::Find<inventory::WalletCurrencyAmountCheckerService>();
    // The wallet must hold the coupon's full amount; otherwise the normal cost applies.
    return coupon && wallet.DoIHaveEnoughCurrency(coupon->name, coupon->amount);
}

std::optional<Currency> MatchItemConsumer::GetCurrencyForWithdraw(const ConsumableMatchItem& item,
                                                                  const std::optional<ConsumableMatchItemCost>& cost) {
    if (DoIHaveMatchItemCoupon(item)) return item.GetCouponCurrencyReadAccess();
    if (!cost) return std::nullopt;
    return cost->currency;
}

// The price is fixed before the count rises, because the count selects the price step. The
// listener is told last and sees a count that includes this use.
void MatchItemConsumer::PayAndConsume(ConsumableMatchItem& item, const std::optional<Currency>& price) {
    if (!price) return;
    // It takes nothing, and says so, when there is too little; the item is used all the same.
    ServiceLocator::Find<inventory::WalletWithdrawerService>().Withdraw(price->name, price->amount);
    item.Consume();
    ServiceLocator::Find<MatchItemConsumeNotifierOutputPort>().NotifyConsumingMatchItem(item, *price);
}

}  // namespace matchside
