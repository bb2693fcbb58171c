#pragma once
#include "shop/payment/contract/shop_package_model.h"
#include "shop/payment/requests/purchase_requests.h"
#include "shop/payment/verification/unfinished_purchases.h"

namespace shop::payment {

/// All that a gift changes for its buyer.
Exchange PriceOf(const PackagePtr& package);
/// The price and the goods.
Exchange ExchangeIn(const PackagePtr& package);

struct PurchaseRequesterConfig {
    static constexpr int DEFAULT_TIMEOUT_MILLISECONDS = 6000;
    int TimeoutMilliseconds = DEFAULT_TIMEOUT_MILLISECONDS;
};

// Codes of a reply that isn't the server's
inline constexpr const char* kNoConnection = "no_connection";    // nothing was asked for
inline constexpr const char* kNotMade = "not_made";              // the answer was lost, and nothing was bought
inline constexpr const char* kUnclear = "unclear";               // the answer was lost, and nothing tells the outcome
inline constexpr const char* kRefused = "refused";               // it was paid, and the money comes back
inline constexpr const char* kEarlierOpen = "earlier_open";      // not made while an earlier one is being asked for
inline constexpr const char* kAlreadyBuying = "already_buying";  // the record of a purchase tells its own outcome
/// Empty for a purchase that was made.
std::string CodeOf(SaleOutcome outcome);

/// Buys for coins, gems or nothing. These requests carry no order id, so none is ever repeated: when the answer is
/// lost, the player's holdings tell whether the purchase was made. Until that is known nothing else is bought, and only
/// one purchase runs at a time.
engine::Task<net::RawReply> BuyWithoutCash(PurchaseWithoutCashRequest request, Exchange exchange,
                                           PurchaseRequesterConfig config = {});

}  // namespace shop::payment
