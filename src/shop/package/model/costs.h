#pragma once
#include "shop/package/model/items.h"

namespace shop {

struct Cost : Polymorphic {};

/// A price in money, coins or gems: the currency's `Amount`.
struct NormalCost : Cost {
    explicit NormalCost(std::shared_ptr<shop::Currency> currency) : Currency(std::move(currency)) {}
    std::shared_ptr<shop::Currency> Currency;
};

struct FreeCost : Cost {};

/// Paid by watching a rewarded video.
struct WatchAdCost : Cost {
    int Amount = 0;                     // the videos that the player may still watch
    foundation::DateTime NextAdTime{};  // the earliest moment for the next one
};

}  // namespace shop
