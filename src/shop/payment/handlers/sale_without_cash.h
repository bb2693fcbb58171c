#pragma once
#include <map>

#include "shop/payment/contract/shop_package_model.h"
#include "shop/payment/requests/purchase_requests.h"
#include "shop/payment/verification/unfinished_purchases.h"

namespace shop::payment {

/// The amount of everything that the player holds, by its name in lower case.
using Holdings = std::map<std::string, int>;

/// What a purchase changes in the buyer's holdings: the price is below zero, the goods are above.
struct Exchange {
    Holdings changes;
    FIELDS(changes)
    void Add(const std::string& name, int amount);
};
/// All that a gift changes for its buyer.
Exchange PriceOf(const PackagePtr& package);
/// The price and the goods.
Exchange ExchangeIn(const PackagePtr& package);

/// What to compare with later, as the server has it now. Empty when it doesn't answer.
engine::Task<std::optional<Holdings>> HoldingsBeforePurchase();
/// What the player's holdings tell of it. Asks until the server answers, and twice unless it was made: the purchase may
/// reach the server after the first question.
engine::Task<SaleOutcome> FindInHoldings(Holdings before, Exchange exchange);

struct PurchaseRequesterConfig {
    static constexpr int DEFAULT_TIMEOUT_MILLISECONDS = 6000;
    int TimeoutMilliseconds = DEFAULT_TIMEOUT_MILLISECONDS;
};

// Codes of a reply that isn't the server's
inline constexpr const char* kNoConnection = "no_connection";    // nothing was asked for
inline constexpr const char* kNotMade = "not_made";              // the answer was lost, and nothing was bought
inline constexpr const char* kUnclear = "unclear";               // the answer was lost, and nothing tells the outcome
inline constexpr const char* kAlreadyBuying = "already_buying";  // another purchase will tell its own outcome
inline constexpr const char* kUnsettled = "unsettled";           // it is being found out, and the player will be told
/// Empty for a purchase that was made.
std::string CodeOf(SaleOutcome outcome);

/// Buys for coins, gems or nothing. These requests carry no order id, so none is ever repeated: when the answer is
/// lost, the player's holdings tell whether the purchase was made. Until that is known nothing else is bought, and only
/// one purchase runs at a time.
///
/// A restart doesn't end the question: FindOutInterruptedSale asks it again and tells the player.
engine::Task<net::RawReply> BuyWithoutCash(PurchaseWithoutCashRequest request, Exchange exchange,
                                           PurchaseRequesterConfig config = {});

engine::Task<bool> FindOutInterruptedSale();

}  // namespace shop::payment
