#pragma once
#include <map>

#include "shop/payment/requests/purchase_requests.h"

namespace shop::payment {

/// The amount of everything that the player holds, by name.
using Holdings = std::map<std::string, int>;
/// What to compare with later: as the server has them now, or as they were known last. Empty without a connection.
engine::Task<std::optional<Holdings>> HoldingsBeforePurchase();
/// Whether the player's holdings are no longer as they were. Asks until the server answers.
engine::Task<bool> HaveHoldingsChanged(Holdings before);

struct PurchaseRequesterConfig {
    static constexpr int DEFAULT_TIMEOUT_MILLISECONDS = 6000;
    int TimeoutMilliseconds = DEFAULT_TIMEOUT_MILLISECONDS;
};

// Codes of a reply that isn't the server's
inline constexpr const char* kNoConnection = "no_connection";    // nothing was asked for
inline constexpr const char* kNotMade = "not_made";              // the answer was lost, and nothing was bought
inline constexpr const char* kAlreadyBuying = "already_buying";  // another purchase runs, and will tell its own outcome
inline constexpr const char* kUnsettled = "unsettled";           // it is being found out, and the player will be told

/// Buys for coins, gems or nothing. These requests carry no order id, so none is ever repeated: when the answer is
/// lost, the player's holdings tell whether the purchase was made. Until that is known nothing else is bought, and only
/// one purchase runs at a time.
engine::Task<net::RawReply> BuyWithoutCash(PurchaseWithoutCashRequest request, PurchaseRequesterConfig config = {});

}  // namespace shop::payment
