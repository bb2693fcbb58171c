#pragma once
#include <optional>

#include "engine/kernel/task.h"
#include "foundation/services/event_manager.h"
#include "foundation/util/date_time.h"
#include "shop/payment/contract/purchase_results.h"
#include "shop/payment/contract/shop_package_model.h"

namespace shop::payment {

/// How a package is sold to this player. What isn't said sets no limit.
struct SaleTerms {
    std::optional<int> price;  // what is paid
    std::optional<foundation::DateTime> start, end;
    std::optional<int> stock;      // what is left for all players
    std::optional<int> allowance;  // how many this player may still buy
    bool isOwned = false;

    /// Null while the player may buy it, else the failure to tell them.
    PurchaseResultPtr WhyNotAt(foundation::DateTime now) const;
    static SaleTerms Ended() { return {.end = foundation::DateTime()}; }
};

/// The question before money moves: may this player buy this now, at this price? The payment system asks it for each
/// package that has this attribute.
struct ShopPackageTermsAttribute : ShopPackageAttribute {
    /// The terms as the server has them now. Nothing when it doesn't answer.
    engine::Callback<engine::Task<std::optional<SaleTerms>>()> AskServer;
};

/// What was shown for sale isn't sold so any more. Whoever shows it asks the server again.
struct ShelfOutdated : foundation::GameEvent {};
/// After such a failure that is raised.
bool IsAboutWhatIsSold(const PurchaseResultPtr& result);

}  // namespace shop::payment
