/*
 * Gives the parts of a shop card, such as its button, badges, timer and banner, components whose
 * setters write into the labels, images and nodes that the template points them to. A card,
 * ShopPackageVornView, gathers the ones that derive from ShopAttributeVornView, finds them by
 * class and drives them through the virtual methods. ResetView hides a part, its presenter fills
 * it and shows it with SetActivationState, and PlayShowingAnimation follows once the card's own
 * motion has completed. Filling a part and activating it are separate calls.
 */
#pragma once
#include "engine/view/button.h"
#include "shop/package/views/asset_containers.h"
#include "shop/package/views/view_animators.h"
#include "shop/package/views/view_configs.h"

/// The parts of a card. They are passive: presenters fill them, and none of them reads a package.
namespace shop {

/// Lets the template's own picture on its node stretch between its corners, as the containers' pictures do.
class ShopPlate final : public engine::Component {
public:
    static const engine::TypeOf<ShopPlate> type;
    // The class derives straight from Component, so a card's search for ShopAttributeVornView
    // passes over it and a reset of the card calls no method here.
    void OnEnable() override;

private:
    double corner = 24;  // pixels
};

// The base of the parts that a card finds, resets and animates. RetrieveAttributeView picks a part
// by dynamic_cast and returns the first match, so a part needs a class of its own even when, like
// the notification badge, it adds no behaviour. The defaults suit a part that is merely shown and
// hidden.
class ShopAttributeVornView : public engine::Component {
public:
    static const engine::TypeOf<ShopAttributeVornView> type;
    // Switches the node that Content() picks. With `content` set, the component's own node keeps
    // its state while the part is hidden.
    void SetActivationState(bool isActive) { Content().SetActive(isActive); }
    // The answer concerns the content node alone: a part can count as shown while its card is
    // still transparent.
    bool IsShown() const { return Content().ActiveSelf(); }
    // The card calls this without asking IsShown first, so an override also runs for a part that
    // is hidden.
    virtual void PlayShowingAnimation() {}
    // A reset of the card calls ResetView and not this method, so a part whose motions must not
    // outlive the reset has to end them from its ResetView.
    virtual void StopAllAnimations() {}
    // The card calls this after it has restored the template's active flags, so that hiding the
    // content has the last word.
    virtual void ResetView() { SetActivationState(false); }

private:
    engine::Node& Content() const { return content ? *content : GetNode(); }
    engine::Ref<engine::Node> content;  // what is shown and hidden; its own node unless set
};

// The button of a card with its caption, its currency and a second price. These are switched
// separately, so a presenter has to settle each for its package: showing the discount container
// doesn't fill its text, and setting the text doesn't show the container.
class PurchaseButtonVornViewAttribute final : public ShopAttributeVornView {
public:
    static const engine::TypeOf<PurchaseButtonVornViewAttribute> type;
    void SetMainPurchaseButtonText(std::string text) { mainPurchaseButtonText->SetText(std::move(text)); }
    // Assigns the icon as it comes, so an asset with an empty Icon also replaces the earlier
    // sprite. Compare LoanItemVornView, whose picture setters keep the old one in that case.
    void SetBackgroundAsset(const ImageAsset& image) { backgroundImage->sprite = image.Icon; }
    void SetCurrencyImage(const ImageAsset& image);
    void SetCurrencyText(const std::string& text);
    void ShowCurrencyImage() { SetCurrencyImageShown(true); }
    void HideCurrencyImage() { SetCurrencyImageShown(false); }
    void ShowCurrencyText() { SetCurrencyTextShown(true); }
    void HideCurrencyText() { SetCurrencyTextShown(false); }
    /// Replaces the earlier action.
    void SetButtonAction(engine::Callback<void()> action);
    void SetPurchaseButtonInteractable(bool isInteractable);
    void SetDiscountedCostAmountText(std::string text) { discountedCostText->SetText(std::move(text)); }
    void ShowDiscountPrice() { discountPriceContainer->SetActive(true); }
    void HideDiscountPrice() { discountPriceContainer->SetActive(false); }

    // Starts the coroutine without awaiting its end, so the card's loop goes on to the next part
    // while the button is still moving.
    void PlayShowingAnimation() override { OpenAndPulse().Forget(); }
    void StopAllAnimations() override;
    void ResetView() override;

private:
    void SetCurrencyImageShown(bool shown);
    void SetCurrencyTextShown(bool shown);
    engine::Task<> OpenAndPulse();

    engine::Ref<engine::Button> purchaseButton;
    engine::Ref<engine::Image> backgroundImage;
    engine::Ref<engine::Label> mainPurchaseButtonText;
    engine::Ref<engine::Image> currencyImage;
    engine::Ref<engine::Label> currencyText;
    engine::Ref<engine::Image> discountedCurrencyImage;
    engine::Ref<engine::Label> discountedCurrencyText;
    engine::Ref<engine::Node> discountPriceContainer;  // the price before the discount
    engine::Ref<engine::Label> discountedCostText;
    engine::Ref<OpeningAnimator> openingAnimator;
    engine::Ref<PunchingAnimator> punchingAnimator;
};

// A text on a picture. The two setters write to different components and leave the activation
// alone, so they can run in either order and while the badge is hidden.
class BadgeVornViewAttribute final : public ShopAttributeVornView {
public:
    static const engine::TypeOf<BadgeVornViewAttribute> type;
    void SetText(std::string text) { badgeText->SetText(std::move(text)); }
    void SetBackgroundAsset(const ImageAsset& image) { backgroundImage->sprite = image.Icon; }

private:
    engine::Ref<engine::Label> badgeText;
    engine::Ref<engine::Image> backgroundImage;
};

// A package without a background of its own can rely on the template's, because the card's reset
// puts that sprite back. The image has to lie on a node below the card's own for this, since the
// card records its children and not itself.
class ShopPackageBackgroundVornViewAttribute final : public ShopAttributeVornView {
public:
    static const engine::TypeOf<ShopPackageBackgroundVornViewAttribute> type;
    void SetBackgroundAsset(const ImageAsset& image) { backgroundImage->sprite = image.Icon; }

private:
    engine::Ref<engine::Image> backgroundImage;
};

class DiscountBadgeVornViewAttribute final : public ShopAttributeVornView {
public:
    static const engine::TypeOf<DiscountBadgeVornViewAttribute> type;
    void SetBackgroundImageAsset(const ImageAsset& image) { backgroundImage->sprite = image.Icon; }
    // Takes the finished text: no number is formatted here and no percent sign is added.
    void SetDiscountPercentageText(std::string text) { discountPercentageText->SetText(std::move(text)); }

private:
    engine::Ref<engine::Image> backgroundImage;
    engine::Ref<engine::Label> discountPercentageText;
};

/// Marks a package that the player hasn't seen yet.
class NotificationBadgeVornViewAttribute final : public ShopAttributeVornView {
public:
    static const engine::TypeOf<NotificationBadgeVornViewAttribute> type;
};

class ShopPackageInfoVornViewAttribute final : public ShopAttributeVornView {
public:
    static const engine::TypeOf<ShopPackageInfoVornViewAttribute> type;
    void SetInfoButtonAction(engine::Callback<void()> action);
    void SetInfoButtonImageAsset(const ImageAsset& image) { infoButtonImage->sprite = image.Icon; }

private:
    engine::Ref<engine::Button> infoButton;
    engine::Ref<engine::Image> infoButtonImage;
};

class ShopPackageNameVornViewAttribute final : public ShopAttributeVornView {
public:
    static const engine::TypeOf<ShopPackageNameVornViewAttribute> type;
    void SetPackageName(std::string name) { packageNameText->SetText(std::move(name)); }
    // The colour outlasts a change of name. The card's reset restores the template's colour, so
    // this call is needed only for a package that wants another one.
    void SetTextColor(engine::Color color) { packageNameText->color = color; }

private:
    engine::Ref<engine::Label> packageNameText;
};

/// The places of a supporter package's ribbon and badge.
class SupportVornViewAttribute final : public ShopAttributeVornView {
public:
    static const engine::TypeOf<SupportVornViewAttribute> type;
    // Wraps the node itself, so what is placed there becomes part of this card. A factory such as
    // ShopPackageVornViewFactory dereferences the container without a check, so the template has
    // to set it.
    ViewPlacement GetViewPlacementSupportType() const { return {supportTypeViewPlacement}; }
    ViewPlacement GetViewPlacementPurchaseType() const { return {purchaseTypeViewPlacement}; }
    void ResetView() override;

private:
    engine::Ref<engine::Node> purchaseTypeViewPlacement;
    engine::Ref<engine::Node> supportTypeViewPlacement;
};

class SoldOutBannerVornView final : public ShopAttributeVornView {
public:
    static const engine::TypeOf<SoldOutBannerVornView> type;
    void SetBannerImage(const ImageAsset& image);
    void PlayShowingAnimation() override;
    void StopAllAnimations() override;
    void ResetView() override;

private:
    engine::Ref<engine::Image> soldOutBannerImage;
    engine::Ref<engine::Node> caption;  // the words on the game's own banner; one from the server brings its own
    engine::Ref<StumblingAnimator> stumblingAnimator;
};

// Tells the time left in two ways, a countdown and a "visible until" text, which are hidden
// separately. It holds no clock: a presenter has to send a new text whenever the display should
// change.
class LimitedOfferTimerVornView final : public ShopAttributeVornView {
public:
    static const engine::TypeOf<LimitedOfferTimerVornView> type;
    void SetRemainingTimeText(std::string text) { remainingTimeText->SetText(std::move(text)); }
    void SetTimerTitleText(std::string text) { timerTitleText->SetText(std::move(text)); }
    void ShowCountDownTimer() { SetCountDownShown(true); }
    void HideCountDownTimer() { SetCountDownShown(false); }
    void SetVisibleUntilText(std::string text);
    // Hides only this label's node, while SetActivationState(false) hides the whole part. The text
    // stays in the label.
    void HideVisibleUntilText() { visibleUntilText->GetNode().SetActive(false); }
    void SetBackgroundImage(const ImageAsset& image) { backgroundImage->sprite = image.Icon; }
    void SetTextColor(engine::Color color);

private:
    void SetCountDownShown(bool shown);

    engine::Ref<engine::Label> remainingTimeText;
    engine::Ref<engine::Label> visibleUntilText;
    engine::Ref<engine::Label> timerTitleText;
    engine::Ref<engine::Image> backgroundImage;
};

class ItemAmountVornViewAttribute final : public ShopAttributeVornView {
public:
    static const engine::TypeOf<ItemAmountVornViewAttribute> type;
    void SetMainText(std::string text) { mainAmountText->SetText(std::move(text)); }
    // The colour stays until the other one is chosen or the card's reset restores the template's,
    // which need not be either of the two.
    void SetMainAmountWhiteColor() { mainAmountText->color = whiteColor; }
    void SetMainAmountGoldenColor() { mainAmountText->color = goldenColor; }
    void SetNonBonusAmountText(std::string text) { nonBonusAmountText->SetText(std::move(text)); }
    // Switches the whole container, so anything else that the template keeps beside the text goes
    // with it.
    void ShowNonBonusAmount() { nonBonusAmountContainer->SetActive(true); }
    void HideNonBonusAmount() { nonBonusAmountContainer->SetActive(false); }

private:
    engine::Ref<engine::Label> mainAmountText;
    engine::Ref<engine::Label> nonBonusAmountText;
    engine::Ref<engine::Node> nonBonusAmountContainer;
    engine::Color whiteColor = engine::kWhite;
    engine::Color goldenColor{1, 0.78, 0.2, 1};
};

class ShopPackageRotationCountVornAttributeView final : public ShopAttributeVornView {
public:
    static const engine::TypeOf<ShopPackageRotationCountVornAttributeView> type;
    void SetTurnTitleText(std::string text) { turnTitleText->SetText(std::move(text)); }
    // Takes the count as finished text, so its wording is up to the caller.
    void SetRotationTurnText(std::string text) { rotationTurnText->SetText(std::move(text)); }
    void SetBackgroundAsset(const ImageAsset& image) { background->sprite = image.Icon; }
    void SetTurnIconAsset(const ImageAsset& image) { turnIcon->sprite = image.Icon; }
    void SetFontColor(engine::Color color);

private:
    engine::Ref<engine::Label> turnTitleText;
    engine::Ref<engine::Label> rotationTurnText;
    engine::Ref<engine::Image> background;
    engine::Ref<engine::Image> turnIcon;
};

/// Holds the views of the goods. It is transparent until its animation reveals them one by one.
class ShopPackageItemsSectionVornViewAttribute final : public ShopAttributeVornView {
public:
    static const engine::TypeOf<ShopPackageItemsSectionVornViewAttribute> type;
    enum class IterationDirection { Increasing, Decreasing };

    ViewPlacement GetItemsSectionViewPlacement() const { return {itemsSectionTransform}; }
    void OnCreate() override;
    void PlayShowingAnimation() override;
    void StopAllAnimations() override;
    void ResetView() override;

private:
    engine::CanvasGroup* Group() const;
    void PopAndJump(engine::Node& item);

    engine::Ref<engine::Node> itemsSectionTransform;
    engine::Ref<engine::CanvasGroup> targetCanvasGroup;  // the one on its own node unless set
    double scaleDuration = 0.25;
    double jumpPower = 20;
    double jumpDuration = 0.35;
    double delayBetweenItems = 0.08;
    double finalScaleUpFactor = 1;
    IterationDirection iterationDirection = IterationDirection::Decreasing;
    engine::Tween sequence_;
};

/// Says for how long an item is lent.
class LoanItemVornView final : public ShopAttributeVornView {
public:
    static const engine::TypeOf<LoanItemVornView> type;
    // Unlike the two picture setters, this one replaces what is there in any case: an empty text
    // clears the label.
    void SetTimerText(std::string text) { timerText->SetText(std::move(text)); }
    /// Without a picture, these keep the one they have.
    void SetBannerBackgroundImage(const ImageAsset& image);
    void SetTimerIcon(const ImageAsset& image);

private:
    engine::Ref<engine::Label> timerText;
    engine::Ref<engine::Image> bannerBackgroundImage;
    engine::Ref<engine::Image> timerIconImage;
};

/// Announces a time of discounts on the popups that lead into a match.
class DiscountBannerVornView final : public engine::Component {
public:
    // This is no ShopAttributeVornView, so a card doesn't list it among its parts and no ResetView
    // reaches it. Whoever shows it has to fill it.
    static const engine::TypeOf<DiscountBannerVornView> type;
    void SetBannerImage(engine::Sprite sprite) { bannerImage->sprite = std::move(sprite); }
    void SetUpperText(std::string text) { upperText->SetText(std::move(text)); }
    void SetLowerText(std::string text) { lowerText->SetText(std::move(text)); }

private:
    engine::Ref<engine::Image> bannerImage;
    engine::Ref<engine::Label> upperText;
    engine::Ref<engine::Label> lowerText;
};

}  // namespace shop
