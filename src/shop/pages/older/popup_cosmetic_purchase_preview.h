#pragma once
#include "engine/motion/skeleton_graphic.h"
#include "engine/view/graphics.h"
#include "shop/pages/advanced_offer/alo_model.h"
#include "ui/popups/base_popup.h"

namespace shop::older {

/// Shows what is about to be bought for coins or gems, and celebrates it afterwards.
class Popup_CosmeticPurchasePreview final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_CosmeticPurchasePreview> type;
    using Request = engine::Callback<void()>;

    /// `rewardType` is "avatar", "sticker", "coupon" or "package". A custom picture takes the cosmetic's place; an
    /// empty one leaves the template's.
    void Setup(const ShopPackage& package, Request requestToPurchase, const std::string& rewardType,
               const std::optional<engine::Sprite>& customSprite = {});
    void SetupAdvancedLimitedOffer(const AdvancedOfferShopPackage& package, Request requestToPurchase,
                                   const ALORewardInfo& reward);
    void BeginPreview();

    void OnPressPurchase();
    void PurchaseSuccessful();
    void PurchaseFailed() { alreadyPressed_ = false; }
    void ClosePopup() { Close({}, kCloseDelay); }

private:
    void ShowCosmetic(const std::string& id);
    void SetCosmeticMissing(bool missing);

    engine::Ref<engine::Button> button;
    engine::Ref<engine::Node> continueText, mainMask;
    engine::Ref<engine::Image> cosmeticImage, currencyImage, light;
    engine::Ref<engine::SkeletonGraphic> juiceup;
    engine::Ref<engine::Label> price, popupTitleText;
    engine::Ref<ui::BasePopupPresenter> popup;
    Request requestToPurchase_;
    engine::Lifetime preview_{this};  // a cosmetic of an earlier set-up that arrives late changes nothing
    bool isAvatar_ = false, alreadyPressed_ = false, hasSupporter_ = false, cosmeticMissing_ = false;
};

class Popup_PurchaseResult final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_PurchaseResult> type;
    Popup_PurchaseResult& Setup(bool wasSuccessful);
    void ClosePopup() { Close({}, kCloseDelay); }

private:
    engine::Ref<engine::Node> successfulText, failedText;
};

}  // namespace shop::older
