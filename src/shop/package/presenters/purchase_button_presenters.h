#pragma once
#include "shop/package/presenters/purchase_button_visuals.h"

namespace shop {

/// A video was watched: every button that is paid by one asks the server again.
struct UpdateWatchAdsButtonState : Event {};

/// What all purchase buttons share. A tap is ignored while the purchase of an earlier one runs, and a purchase runs to
/// its end and is reported even when its card has gone meanwhile.
class PurchaseButtonPresenter : public CardPresenter {
public:
    engine::Task<> Present(PackagePtr model, ShopPackageVornView& view) override;
    void OnEvent(const Event& event) override;

protected:
    enum class Mode { Normal, Gifting };
    /// What a purchase needs to be reported.
    struct Order {
        PackagePtr package;
        PurchaseEventPropagator events;
        bool reportsAsGift = false;
        /// Raises the event of the result, and says whether it is a success.
        bool Report(const PurchaseResultPtr& result) const;
    };

    PurchaseButtonPresenter(CardContext& card, PurchaseEventPropagator events,
                            std::unique_ptr<IBoughtStateStrategy> boughtStateStrategy);

    virtual void SetupViewInNormalShopMode();
    virtual void SetupViewInGiftingShopMode();
    virtual engine::Task<> Purchase() = 0;

    void SetupView(Mode mode);
    /// Draws the price and takes taps.
    virtual void Offer();
    bool IsBought() const;
    bool TryApplyBoughtState();
    bool IsGiftable() const;

    PurchaseEventPropagator events_;
    PackagePtr model_;
    engine::Ref<PurchaseButtonVornViewAttribute> view_;
    engine::Own<PurchaseButtonVisualApplier> visualApplier_;
    Mode mode_ = Mode::Normal;
    bool isShownAsBought_ = false;
    bool alwaysGifts_ = false;  // it ignores the shop's mode and what the player owns, and reports plain successes

private:
    void OnRetire() override { visualApplier_.reset(); }
    void OnTap();

    std::unique_ptr<IBoughtStateStrategy> boughtStateStrategy_;
    std::optional<engine::Task<>> purchase_;
};

/// The button that buys: on a card of coins or gems, and in a preview.
class GemAndCoinPurchaseButtonPresenter : public PurchaseButtonPresenter {
public:
    GemAndCoinPurchaseButtonPresenter(CardContext& card, PurchaseEventPropagator events,
                                      PurchaseHandler& purchaseHandler, PurchaseHandler& giftingPurchaseHandler);
    void OnEvent(const Event& event) override;

private:
    void SetupViewInGiftingShopMode() override;
    void Offer() override;
    engine::Task<> Purchase() override;
    static engine::Task<> Buy(Order order, engine::Ref<PurchaseHandler> handler, engine::Ref<EventPropagator> shopBus);
    static engine::Task<> PurchaseForGifting(Order order, engine::Ref<PurchaseHandler> handler, CardServices services);

    void StartCooldown(foundation::DateTime endTime);
    void RefreshWatchAdState();
    /// While no video is left, the server is asked until it says when the next one comes.
    engine::Task<> RefreshWatchAdStateAsync(engine::Lifetime&);

    engine::Ref<PurchaseHandler> purchaseHandler_;
    engine::Ref<PurchaseHandler> giftingPurchaseHandler_;
    engine::Own<Countdown> cooldown_;
    engine::Lifetime refresh_{this};
};

/// A button that opens the package's preview, in which it is bought.
class PreviewingPurchaseButtonPresenter : public PurchaseButtonPresenter {
protected:
    PreviewingPurchaseButtonPresenter(CardContext& card, PurchasePreviewPopupOpener& opener,
                                      std::unique_ptr<IBoughtStateStrategy> boughtStateStrategy);
    virtual void OnPurchased(bool asGift) = 0;

private:
    /// What is on the shelf may also come as a gift, from an offer or from another device.
    void FollowWallet();
    engine::Task<> Purchase() override;
    static engine::Task<> AwaitPreview(Order order, engine::Task<PurchaseResultPtr> preview,
                                       engine::Ref<PreviewingPurchaseButtonPresenter> button);

    engine::Ref<PurchasePreviewPopupOpener> purchasePreviewPopupOpener_;
};

/// Of a daily package.
class RotationalPurchaseButtonPresenter : public PreviewingPurchaseButtonPresenter {
public:
    RotationalPurchaseButtonPresenter(CardContext& card, PurchasePreviewPopupOpener& opener)
        : PreviewingPurchaseButtonPresenter(card, opener, std::make_unique<WalletBoughtStateStrategy>()) {}

private:
    void OnPurchased(bool asGift) override;
};

/// Of a limited offer: it is off outside the offer's time, and when none are left.
class LimitedPurchaseButtonPresenter : public PreviewingPurchaseButtonPresenter {
public:
    LimitedPurchaseButtonPresenter(CardContext& card, PurchasePreviewPopupOpener& opener);
    void OnEvent(const Event& event) override;

private:
    void Offer() override;
    void OnPurchased(bool asGift) override;
    void Disable();
    void UpdatePlayerPurchaseAttribute();
};

/// A button of a shop that sells nothing but gifts.
template <class Button> class AlwaysGifting final : public Button {
public:
    template <class... A> explicit AlwaysGifting(A&&... arguments) : Button(std::forward<A>(arguments)...) {
        this->alwaysGifts_ = true;
    }
};
using GemAndCoinGiftingPurchaseButtonPresenter = AlwaysGifting<GemAndCoinPurchaseButtonPresenter>;
using RotationalGiftingPurchaseButtonPresenter = AlwaysGifting<RotationalPurchaseButtonPresenter>;
using LimitedGiftingPurchaseButtonPresenter = AlwaysGifting<LimitedPurchaseButtonPresenter>;

}  // namespace shop
