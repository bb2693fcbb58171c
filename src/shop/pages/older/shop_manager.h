#pragma once
#include "foundation/application/account_lifetime.h"
#include "shop/pages/older/older_shop_tools.h"
#include "shop/pages/older/shop_package.h"
#include "shop/payment/handlers/sale_without_cash.h"

namespace shop::older {

enum class PurchaseOutcome {
    Bought,
    Refused,  // a popup has told why
    Failed
};

/// The older shop's packages, and its purchases for coins and gems. A failed load keeps what was loaded before.
class ShopManager final : public engine::Object, public foundation::Service {
public:
    /// Done at once while the cached list is fresh.
    engine::Task<bool> GetShopPackagesRequest(Overlay overlay);
    /// The list as it is sold now, whatever is cached.
    engine::Task<bool> GetPackagesForSale(Overlay overlay);
    const ShopPackages& GetShopPackagesList() const { return *items_; }
    /// Stores the data field StarterPackDuration.
    engine::Task<bool> GetShopConfigurationRequest(Overlay overlay);
    /// After a success it waits for the wallet, so that what was bought counts as owned.
    engine::Task<PurchaseOutcome> PurchaseWithoutCash(payment::PurchaseWithoutCashRequest request, int id,
                                                      payment::Exchange exchange, Overlay overlay);

private:
    bool ReadCache();

    foundation::PerAccount<ShopPackages> items_;
};

/// Avatars and stickers that are sold for a time, in a limited number.
class LimitedOfferManager final : public engine::Object, public foundation::Service {
public:
    engine::Task<bool> GetAllLimitedOffersFromServer(Overlay overlay);
    const ShopPackages& GetLimitedOffers() const { return *limitedOffers_; }
    bool IsThereAnyLimittedOffer() const { return !limitedOffers_->empty(); }

private:
    foundation::PerAccount<ShopPackages> limitedOffers_;
};

}  // namespace shop::older
