/*
 * Runs the preview of a cosmetic purchase and the plain popup that tells its result. Setup resets
 * the preview, fills in title, picture and price, and keeps the request; OnPressPurchase sends
 * that request once and then waits for PurchaseSuccessful or PurchaseFailed to be called. Advanced
 * offers are converted to a ShopPackage and go through the same Setup. The flags set there decide
 * later how the success is celebrated.
 */
#include "shop/pages/older/popup_cosmetic_purchase_preview.h"

#include "engine/kernel/strings.h"
#include "engine/kernel/type.h"
#include "foundation/settings/sounds.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "shop/pages/older/older_shop_tools.h"
#include "shop/pages/older/package_presenters.h"
#include "ui/util/number_text.h"

namespace shop::older {

using engine::Field;
using engine::Operation;

const engine::TypeOf<Popup_CosmeticPurchasePreview> Popup_CosmeticPurchasePreview::type{
    "Features.LayerThree.Shop.Popup_CosmeticPurchasePreview",
    {engine::Base<ui::BasePopup>(), Field("button", &Popup_CosmeticPurchasePreview::button),
     Field("continueText", &Popup_CosmeticPurchasePreview::continueText),
     Field("mainMask", &Popup_CosmeticPurchasePreview::mainMask),
     Field("cosmeticImage", &Popup_CosmeticPurchasePreview::cosmeticImage),
     Field("currencyImage", &Popup_CosmeticPurchasePreview::currencyImage),
     Field("juiceup", &Popup_CosmeticPurchasePreview::juiceup), Field("light", &Popup_CosmeticPurchasePreview::light),
     Field("price", &Popup_CosmeticPurchasePreview::price),
     Field("popupTitleText", &Popup_CosmeticPurchasePreview::popupTitleText),
     Field("popup", &Popup_CosmeticPurchasePreview::popup),
     Operation("OnPressPurchase", &Popup_CosmeticPurchasePreview::OnPressPurchase),
     Operation("ClosePopup", &Popup_CosmeticPurchasePreview::ClosePopup)}};
const engine::TypeOf<Popup_PurchaseResult> Popup_PurchaseResult::type{
    "Features.LayerThree.Shop.Popup_PurchaseResult",
    {engine::Base<ui::BasePopup>(), Field("successfulText", &Popup_PurchaseResult::successfulText),
     Field("failedText", &Popup_PurchaseResult::failedText),
     Operation("ClosePopup", &Popup_PurchaseResult::ClosePopup)}};

// Has to run before a new cosmetic is requested: ending preview_ cuts off the callbacks of the
// previous request, and those of the next are bound to it afterwards. It also unlocks the button
// after an earlier press or a missing picture.
void Popup_CosmeticPurchasePreview::BeginPreview() {
    preview_.End();
    alreadyPressed_ = false;
    SetCosmeticMissing(false);
}

void Popup_CosmeticPurchasePreview::Setup(const ShopPackage& package, Request requestToPurchase,
                                          const std::string& rewardType,
                                          const std::optional<engine::Sprite>& customSprite) {
    BeginPreview();
    requestToPurchase_ = std::move(requestToPurchase);
    hasSupporter_ = !engine::IsBlank(package.support_type);
    // With a custom picture even an avatar counts as not being one, which also gives it the zoom
    // and the effects of a sticker in PurchaseSuccessful.
    isAvatar_ = !customSprite && rewardType == "avatar";
    // These four have a title of their own: "avatar" leads to the text "buy_avatar", while an
    // unlisted type such as "coin" gets the general "buy".
    const bool hasOwnTitle = std::ranges::count(std::array{"avatar", "sticker", "coupon", "package"}, rewardType) > 0;
    popupTitleText->SetText(OlderShopText(hasOwnTitle ? "buy_" + rewardType : "buy"));
    if (customSprite && *customSprite) cosmeticImage->sprite = *customSprite;
    // Only without a custom picture is the cosmetic loaded by its id. For coupons and packages the
    // image then stays as it is.
    if (!customSprite && (isAvatar_ || rewardType == "sticker")) ShowCosmetic(package.imageId);
    price->SetText(ui::NumberText(package.price));
    if (!package.items.empty()) SetCurrencyIcon(*currencyImage, package.items.front().currencyType);
}

void Popup_CosmeticPurchasePreview::SetupAdvancedLimitedOffer(const AdvancedOfferShopPackage& package,
                                                              Request requestToPurchase, const ALORewardInfo& reward) {
    std::optional<engine::Sprite> customSprite;
    // The reward's own sprite is used when the client isn't to supply the picture, and for coupons
    // in any case. Otherwise customSprite stays unset and Setup loads the avatar or sticker.
    if (!reward.SetFromClient || reward.AssetType == "coupon") customSprite = reward.RewardSpriteInternal;
    Setup(AdvancedOfferShopPackageAdapter::ToShopPackage(package), std::move(requestToPurchase), reward.AssetType,
          customSprite);
    if (package.Items.empty()) return;
    // Runs after Setup so that the offer's unit name has the last word on the icon. A name
    // containing "gem" in any case gives gems, and everything else counts as coins.
    SetCurrencyIcon(*currencyImage,
                    NameContains(package.Items.front().UnitName, "gem") ? CurrencyType::Gem : CurrencyType::Coin);
}

// Both callbacks are tied to preview_, so they matter only until the next BeginPreview. While the
// picture is loading it isn't counted as missing, and the button stays usable.
void Popup_CosmeticPurchasePreview::ShowCosmetic(const std::string& id) {
    const inventory::CosmeticCallbacks callbacks{
        .onApplied = {&preview_, [this](assets::CosmeticVisual) { SetCosmeticMissing(false); }},
        .onFailed = {&preview_, [this] { SetCosmeticMissing(true); }}};
    // Empties the image first, so the previous cosmetic isn't on show while the new one loads or
    // if it fails.
    cosmeticImage->sprite = {};
    if (isAvatar_)
        inventory::AvatarFullBodyView::SetAvatarFullBody(*cosmeticImage, id, callbacks);
    else
        inventory::StickerView::SetSticker(*cosmeticImage, id,
                                           {.onApplied = callbacks.onApplied, .onFailed = callbacks.onFailed});
}

// Keeps the flag and the button in step; OnPressPurchase tests the flag too, so a call that
// doesn't come through the button is also stopped.
void Popup_CosmeticPurchasePreview::SetCosmeticMissing(bool missing) {
    cosmeticMissing_ = missing;
    button->interactable = !missing;
}

void Popup_CosmeticPurchasePreview::OnPressPurchase() {
    // The missing picture is tested first, so such a press doesn't set alreadyPressed_. Otherwise
    // the first press sets it and further ones are dropped until the purchase ends or a new
    // preview begins, so one preview can't send the request twice at once.
    if (cosmeticMissing_ || std::exchange(alreadyPressed_, true)) return;
    foundation::PlaySound(foundation::SoundType::OpenPopup);
    requestToPurchase_();
}

// Turns the popup into the celebration: the frame and the button go, the hint to continue fades in
// and the picture grows.
void Popup_CosmeticPurchasePreview::PurchaseSuccessful() {
    constexpr float kFadeSeconds = 0.3f, kZoomSeconds = 0.6f;
    // The hint ends at 210 of 255, about 0.82 of full opacity.
    constexpr double kDarkAlpha = 210.0 / 255, kAvatarZoom = 1.6, kStickerZoom = 2;
    alreadyPressed_ = false;
    button->GetNode().SetActive(false);
    popup->FadePopup(false, kFadeSeconds);
    popup->Fade(*light);
    popup->close->GetNode().SetActive(false);
    popup->background->catches_touches = false;  // a tap anywhere closes it now
    continueText->SetActive(true);
    engine::Tween::Fade(*continueText->Find<engine::Graphic>(), kDarkAlpha, kZoomSeconds);
    // An avatar grows to 1.6 times its size, anything else to twice.
    const double zoom = isAvatar_ ? kAvatarZoom : kStickerZoom;
    engine::Tween::Scale(*mainMask, {zoom, zoom}, kZoomSeconds).SetEase(engine::Ease::OutCubic);
    if (!isAvatar_) {
        foundation::PlaySound(foundation::SoundType::BuySticker);
        juiceup->GetNode().SetActive(true);
        // The opening animation plays once, and the queued loop follows it for as long as the
        // popup stays.
        juiceup->Play("animation", /*loop=*/false);
        juiceup->Queue("z_Loop", /*loop=*/true);
    }
    // The supporter panel belongs only to packages whose support_type wasn't blank at set-up.
    if (hasSupporter_)
        engine::Guarded("supporter panel",
                        [] { engine::Make<SupporterPanelOpenerImplementation>()->OpenSupporterPanel(); });
}

// Shows exactly one of the two texts and returns the popup itself, so that calls can be chained.
Popup_PurchaseResult& Popup_PurchaseResult::Setup(bool wasSuccessful) {
    successfulText->SetActive(wasSuccessful);
    failedText->SetActive(!wasSuccessful);
    return *this;
}

}  // namespace shop::older
