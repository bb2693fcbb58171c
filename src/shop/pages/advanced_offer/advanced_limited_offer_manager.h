#pragma once
#include "foundation/application/account_lifetime.h"
#include "shop/pages/advanced_offer/alo_model.h"
#include "shop/pages/older/older_shop_tools.h"

namespace shop::older {

/// Fetches the offers of this build's market, and keeps on the device which of them the player has bought.
class AdvancedLimitedOfferManager final : public engine::Object, public foundation::Service {
public:
    static constexpr const char* BoughtOffersDatabaseId = "BoughtOffers";

    AdvancedLimitedOfferManager();
    /// A response that can't be read counts as an empty list.
    engine::Task<bool> GetAllAdvancedLimitedOffersFromServer(Overlay overlay);
    /// The server's records replace the device's.
    engine::Task<bool> GetAllPurchasedAdvancedLimitedOffersFromServer(Overlay overlay);

    const std::vector<AdvancedOfferResponse>& GetAdvancedLimitedOffers() const { return *advancedOfferResponses_; }
    bool IsThereAnyAdvancedLimitedOffer() const { return !advancedOfferResponses_->empty(); }
    void SaveToBoughtOfferId(const AdvancedOfferResponse& offer);
    bool IsOfferBought(const AdvancedOfferResponse& offer) const;

private:
    foundation::PerAccount<std::vector<AdvancedOfferResponse>> advancedOfferResponses_;
};

}  // namespace shop::older
