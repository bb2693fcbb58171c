#pragma once
#include <memory>
#include <string>

#include "shop/util/polymorphic.h"

namespace shop::payment {

/// How a payment ended. A refusal is a result, never an exception.
struct PurchaseResult : Polymorphic {};
using PurchaseResultPtr = std::shared_ptr<const PurchaseResult>;

struct PurchaseSuccessResult : PurchaseResult {};

struct PurchaseFailedResult : PurchaseResult {
    std::string message;  // empty unless the server gave one
};

/// A failure that none of the codes below tells. It has words of its own for the player; none after the player's own
/// cancel.
struct ExplainedPurchaseFailureResult : PurchaseFailedResult {
    std::string title;
};

/// It is sold at another price than the player saw.
struct PriceChangedPurchaseFailureResult : ExplainedPurchaseFailureResult {};

// One for each of the server's error codes.
struct InsufficientCoinPurchaseFailureResult : PurchaseFailedResult {};       // "insufficient_coin"
struct InsufficientGemPurchaseFailureResult : PurchaseFailedResult {};        // "insufficient_gem"
struct OutOfStockPurchaseFailureResult : PurchaseFailedResult {};             // "out_of_stock"
struct PackageExpiredPurchaseFailureResult : PurchaseFailedResult {};         // "expired"
struct PackageWillComingSoonPurchaseFailureResult : PurchaseFailedResult {};  // "coming_soon"
struct PlayerUsageLimitPurchaseFailureResult : PurchaseFailedResult {};       // "player_usage_limit"

}  // namespace shop::payment
