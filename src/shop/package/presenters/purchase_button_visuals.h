#pragma once
#include "shop/package/presenters/card_presenter.h"

namespace shop {

/// Draws a package's price, or the reason why it can't be bought, on one button.
class PurchaseButtonVisualApplier final : public engine::Object {
public:
    PurchaseButtonVisualApplier(CardContext& card, PackagePtr package, PurchaseButtonVornViewAttribute& view)
        : card_(&card), package_(std::move(package)), view_(&view) {}

    engine::Task<> ApplyBackgroundImageAsync();
    /// The price to pay, and the list price too if there is a discount. Throws for a discount on what has no amount.
    void ApplyCost();
    void ApplyWatchAdVisuals(int adsCount);
    /// Only this text, on a button that takes no taps.
    void ApplyUnavailable(const std::string& text);
    void ApplyBoughtButtonVisuals();
    void ApplyNotGiftableVisuals() { ApplyUnavailable(card_->Text("not_giftable_purchase_button_text")); }

private:
    void ApplyCostVisuals(const Cost* cost);
    void ApplyNormalCostVisuals(const Currency& currency);
    void ApplyPlainText(const std::string& text);
    engine::Task<ImageAsset> LoadCurrencyImage(const Currency& currency) const;
    engine::Task<> ShowCurrencyImage(engine::Task<ImageAsset> load, engine::Lifetime& whileWanted);

    engine::Ref<CardContext> card_;
    PackagePtr package_;
    engine::Ref<PurchaseButtonVornViewAttribute> view_;
    engine::Lifetime drawing_{this};  // ends with each new text, so that a late picture doesn't join the wrong one
};

/// Decides whether a package shows as bought.
struct IBoughtStateStrategy {
    virtual ~IBoughtStateStrategy() = default;
    virtual bool IsBought(const ShopPackageModel& package, const Wallet& wallet) const = 0;
};

struct NoBoughtStateStrategy final : IBoughtStateStrategy {
    bool IsBought(const ShopPackageModel&, const Wallet&) const override { return false; }
};

/// When the player owns its first item. Throws for a package without items.
struct WalletBoughtStateStrategy final : IBoughtStateStrategy {
    bool IsBought(const ShopPackageModel& package, const Wallet& wallet) const override;
};

/// When the player may buy no more of it, or owns all of it and it holds nothing that can be used up.
struct PurchaseLimitBoughtStateStrategy final : IBoughtStateStrategy {
    bool IsBought(const ShopPackageModel& package, const Wallet& wallet) const override;
};

/// Tells how a purchase ended: first the card, if it is still there, then the shop.
struct PurchaseEventPropagator {
    void PropagateSucceeded(const PackagePtr& package) const { Propagate(SucceedPurchaseEvent(package)); }
    void PropagateGiftingSucceeded(const PackagePtr& package) const { Propagate(SucceedGiftingPurchaseEvent(package)); }
    /// Nothing for a result that is no failure.
    void PropagateFailed(const PackagePtr& package, const PurchaseResultPtr& result) const;
    void Propagate(const Event& event) const;

    engine::Ref<EventPropagator> cardBus;
    engine::Ref<EventPropagator> outcomes;
    engine::Ref<EventPropagator> lateOutcomes;  // hears it instead when `outcomes` has gone, as a preview's bus may
};

}  // namespace shop
