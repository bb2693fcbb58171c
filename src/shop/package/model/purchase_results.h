#pragma once
#include <memory>
#include <string>

#include "shop/util/polymorphic.h"

namespace shop {

/// How an attempt to buy ended, as the shop's pages see it. It may be neither a success nor a failure, as when a
/// preview is closed; purchase buttons ignore such a result.
struct PurchaseResult : Polymorphic {};
using PurchaseResultPtr = std::shared_ptr<const PurchaseResult>;

struct PurchaseSuccessResult : PurchaseResult {};

/// Any failure. Each kind below has a dialog of its own.
struct PurchaseFailedResult : PurchaseResult {
    std::string message;
};
struct InsufficientCoinPurchaseFailureResult : PurchaseFailedResult {};
struct InsufficientGemPurchaseFailureResult : PurchaseFailedResult {};
struct OutOfStockPurchaseFailureResult : PurchaseFailedResult {};
struct PackageExpiredPurchaseFailureResult : PurchaseFailedResult {};
struct PackageWillComingSoonPurchaseFailureResult : PurchaseFailedResult {};
struct PlayerUsageLimitPurchaseFailureResult : PurchaseFailedResult {};
struct GiftedPlayerAlreadyHaveItem : PurchaseFailedResult {};
/// It brings its dialog's words; without a title there is nothing to tell.
struct ExplainedPurchaseFailureResult : PurchaseFailedResult {
    std::string title;
};

}  // namespace shop
