/*
 * Fills the card of an advanced limited offer and keeps it in step with the server's clock. Setup
 * stores the model, connects the buttons, writes the fixed parts into the view and renders once.
 * From then on OnFrame renders again whenever the second changes, and RenderState chooses between
 * not yet started, running and over. The view's setters partly touch the same nodes, so the order
 * of calls matters: the bought look has to follow SetPrice. renderedAt_ holds the moment that one
 * pass of rendering works with.
 */
#include "shop/pages/advanced_offer/alo_presenter.h"

#include "engine/kernel/type.h"
#include "engine/motion/tween.h"
#include "foundation/util/utility.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "shop/pages/older/older_shop_tools.h"
#include "ui/popups/popup_message.h"
#include "ui/util/number_text.h"

namespace shop::older {

using engine::Field;
using engine::TypeOf;
using foundation::Utility::GetServerUnixTime;

const TypeOf<ALOController> ALOController::type{
    "Features.AdvancedLimitedOffer.ALOController",
    {Field("priceButton", &ALOController::priceButton), Field("helpButton", &ALOController::helpButton)}};
// No fields are listed: the presenter gets its state from Setup and finds the view and the
// controller through its node.
const TypeOf<ALOPresenter> ALOPresenter::type{"Features.AdvancedLimitedOffer.ALOPresenter", {}};
const TypeOf<ALOView> ALOView::type{"Features.AdvancedLimitedOffer.ALOView",
                                    {Field("offerDetail", &ALOView::offerDetail),
                                     Field("loadingMode", &ALOView::loadingMode),
                                     Field("loadingImage", &ALOView::loadingImage),
                                     Field("offerRibbonBadge", &ALOView::offerRibbonBadge),
                                     Field("soldOutImage", &ALOView::soldOutImage),
                                     Field("timerBar", &ALOView::timerBar),
                                     Field("nextOffer", &ALOView::nextOffer),
                                     Field("price", &ALOView::price),
                                     Field("afterBuyPrice", &ALOView::afterBuyPrice),
                                     Field("priceBeforeDiscount", &ALOView::priceBeforeDiscount),
                                     Field("titleText", &ALOView::titleText),
                                     Field("rewardAmountText", &ALOView::rewardAmountText),
                                     Field("periodTextField", &ALOView::periodTextField),
                                     Field("priceText", &ALOView::priceText),
                                     Field("priceBeforeDiscountText", &ALOView::priceBeforeDiscountText),
                                     Field("currencyText", &ALOView::currencyText),
                                     Field("offerRibbonTextField", &ALOView::offerRibbonTextField),
                                     Field("buttonDiscountTextField", &ALOView::buttonDiscountTextField),
                                     Field("nextOfferTitleText", &ALOView::nextOfferTitleText),
                                     Field("nextOfferDetailText", &ALOView::nextOfferDetailText),
                                     Field("remainingTimeTextField", &ALOView::remainingTimeTextField),
                                     Field("remainingTimeTitleTextField", &ALOView::remainingTimeTitleTextField),
                                     Field("reviewStoreTextField", &ALOView::reviewStoreTextField),
                                     Field("remainingQuantityText", &ALOView::remainingQuantityText),
                                     Field("rewardImage", &ALOView::rewardImage),
                                     Field("currencyImage", &ALOView::currencyImage),
                                     Field("portraitImage", &ALOView::portraitImage),
                                     Field("backgroundImage", &ALOView::backgroundImage),
                                     Field("backgroundFadeImage", &ALOView::backgroundFadeImage),
                                     Field("periodsImage", &ALOView::periodsImage),
                                     Field("buttonDiscountBadge", &ALOView::buttonDiscountBadge),
                                     Field("timerBackgroundImage", &ALOView::timerBackgroundImage),
                                     Field("timerTitleImage", &ALOView::timerTitleImage),
                                     Field("counterBackgroundImage", &ALOView::counterBackgroundImage),
                                     Field("helpInfoImage", &ALOView::helpInfoImage),
                                     Field("priceButton", &ALOView::priceButton),
                                     Field("supporter", &ALOView::supporter),
                                     Field("unavailableAffectsImage", &ALOView::unavailableAffectsImage)}};

// A price of 0 reads as the word for "free" instead of a digit, for the current price as well as
// for the old one.
static std::string OfferPriceText(std::int64_t price) {
    return price == 0 ? OlderShopText("free") : ui::NumberText(price);
}

// The view

void ALOView::OnCreate() {
    offerDetail->SetActive(false);
    loadingMode->SetActive(true);
    // One full turn takes a second and -1 repeats it without end, so ShowOfferDetail has to stop
    // it.
    engine::Tween::TurnBy(*loadingImage, -360, 1).SetEase(engine::Ease::InOutBack).SetLoops(-1);
}

void ALOView::ShowOfferDetail() {
    // The spinner's tween has no end of its own and would go on turning a hidden image.
    engine::Tween::Kill(*loadingImage);
    loadingMode->SetActive(false);
    offerDetail->SetActive(true);
}

void ALOView::SetOfferRibbon(const ALORibbonInfo& ribbon) {
    offerRibbonBadge->SetActive(ribbon.ShowOfferRibbon);
    offerRibbonTextField->SetText(ribbon.OfferRibbonText);
}

void ALOView::SetPeriod(const ALOPeriodInfo& period) {
    periodsImage->GetNode().SetActive(period.IsPeriodic);
    // The text is set even while the badge is hidden. Period 2 of 3 gives "2/3", in the digits of
    // NumberText.
    periodTextField->SetText(ui::NumberText(period.CurrentPeriod) + "/" + ui::NumberText(period.PeriodsCount));
}

void ALOView::SetReward(const ALORewardInfo& reward) {
    // An empty sprite is passed over, so a picture that failed to load doesn't blank the image.
    if (!reward.SetFromClient && reward.RewardSpriteInternal) rewardImage->sprite = reward.RewardSpriteInternal;
    if (reward.SetFromClient && reward.AssetType == "avatar")
        inventory::AvatarFullBodyView::SetAvatarFullBody(*rewardImage, reward.AssetId);
    if (reward.SetFromClient && reward.AssetType == "sticker")
        inventory::StickerView::SetSticker(*rewardImage, reward.AssetId);
    // The amount shares its place with the next offer. SetPictures can run after the offer has
    // ended, and without the second condition the amount would then appear on top of that panel.
    rewardAmountText->GetNode().SetActive(reward.HasAmount && !nextOffer->ActiveSelf());
    rewardAmountText->SetText(reward.AmountText);
}

void ALOView::SetTheme(const ALOSpriteCollection& sprites) {
    // Skips empty sprites, so a design can replace some pictures and leave the others as they are
    // on the card.
    auto apply = [](engine::Image& part, const engine::Sprite& sprite) {
        if (sprite) part.sprite = sprite;
    };
    apply(*portraitImage, sprites.PortraitSprite);
    apply(*backgroundImage, sprites.BackgroundSprite);
    apply(*backgroundFadeImage, sprites.BackgroundFadeSprite);
    apply(*periodsImage, sprites.PeriodBadgeSprite);
    apply(*buttonDiscountBadge, sprites.DiscountBadgeSprite);
    apply(*timerBackgroundImage, sprites.TimerBackgroundSprite);
    apply(*timerTitleImage, sprites.TimerTitleSprite);
    apply(*counterBackgroundImage, sprites.CounterBackgroundSprite);
    apply(*helpInfoImage, sprites.HelpInfoSprite);
}

void ALOView::SetPrice(const ALOPaymentInfo& payment) {
    const bool isFree = payment.NormalPrice == 0;
    // With a discount from 100 to 80, PriceAfterDiscount puts 80 here and PriceBeforeDiscount puts
    // 100 in the old price below. Without one, NormalPrice is shown and the old price is hidden.
    priceText->SetText(OfferPriceText(payment.HasDiscount ? payment.PriceAfterDiscount : payment.NormalPrice));
    // Hard currency is named by this label. The icon on the next line depends on what
    // SetCurrencyIcon returns for the currency.
    currencyText->GetNode().SetActive(!isFree && payment.CurrencyType == CurrencyType::HardCurrency);
    // For a free offer the && stops before SetCurrencyIcon, so the icon is hidden and its picture
    // stays untouched.
    currencyImage->GetNode().SetActive(!isFree && SetCurrencyIcon(*currencyImage, payment.CurrencyType));
    priceBeforeDiscount->SetActive(payment.HasDiscount);
    priceBeforeDiscountText->SetText(OfferPriceText(payment.PriceBeforeDiscount));
    buttonDiscountBadge->GetNode().SetActive(payment.ShowDiscountBadgeOnButton);
    buttonDiscountTextField->SetText(ui::NumberText(payment.DiscountPercentage));
}

// Call this after SetPrice, which decides anew about the old price and the discount badge and
// could bring both back. No other method of the view undoes the bought look.
void ALOView::SetAlreadyBoughtMode() {
    price->SetActive(false);
    priceBeforeDiscount->SetActive(false);
    buttonDiscountBadge->GetNode().SetActive(false);
    afterBuyPrice->SetActive(true);
}

void ALOView::SetAvailable(bool isAvailable) {
    for (auto& image : unavailableAffectsImage)
        image->color = isAvailable ? engine::kWhite : engine::Color{0.5, 0.5, 0.5, 1};
}

void ALOView::SetQuantityLimit(const std::string& text) {
    counterBackgroundImage->GetNode().SetActive(!text.empty());
    remainingQuantityText->SetText(text);
}

void ALOView::SetTimeLimit(const std::string& title, const std::string& remainingTime) {
    // The timer bar and the store text exclude each other: this method shows the bar and hides the
    // text, and SetCheckOutStore does the reverse.
    timerBar->SetActive(true);
    reviewStoreTextField->GetNode().SetActive(false);
    remainingTimeTitleTextField->SetText(title);
    remainingTimeTextField->SetText(remainingTime);
}

void ALOView::SetCheckOutStore(const std::string& text) {
    timerBar->SetActive(false);
    reviewStoreTextField->GetNode().SetActive(true);
    reviewStoreTextField->SetText(text);
}

void ALOView::SetNextOffer(const std::string& title, const std::string& detail) {
    // One text is enough to show the panel; it is hidden only when both are empty.
    nextOffer->SetActive(!title.empty() || !detail.empty());
    if (nextOffer->ActiveSelf()) rewardAmountText->GetNode().SetActive(false);  // both have the same place
    nextOfferTitleText->SetText(title);
    nextOfferDetailText->SetText(detail);
    // With a title alone, as in the text about waiting for the next special offer, the detail line
    // is hidden too.
    nextOfferDetailText->GetNode().SetActive(!detail.empty());
}

// The presenter

void ALOPresenter::Setup(ALOModel model, engine::Callback<void(const ALOModel&)> onPurchase,
                         const ALOSpriteCollection& sprites) {
    // Comes first, because everything below reads model_, not the parameter that was moved from.
    model_ = std::move(model);
    auto& controller = *GetNode().Find<ALOController>();
    // Both calls add a handler and remove none. A second Setup on the same card would make one
    // click buy twice.
    controller.OnUserClickForHelp({this, &ALOPresenter::ShowHelp});
    // Passes model_ as it is at the time of the click, including changes made by later calls of
    // SetPictures.
    controller.OnUserClickForPurchase({this, [this, onPurchase] { onPurchase(model_); }});

    ALOView& view = View();
    view.ShowOfferDetail();
    view.ShowHelpButton(model_.HelpInfo.ShowHelpButton);
    view.SetTitle(model_.TitleInfo.Title);
    view.SetOfferRibbon(model_.RibbonInfo);
    view.SetPrice(model_.PaymentInfo);
    // Has to follow SetPrice, which would otherwise show the old price and the badge again.
    if (model_.PaymentInfo.HasBought) SetBoughtMode();
    view.SetPeriod(model_.PeriodInfo);
    SetPictures(sprites);
    if (model_.SupporterInfo.ShowSupporterBadge) view.SetupSupporterPurchaseType(model_.SupporterInfo.SupporterType);
    // The first render comes last, as it has the final say on the price button. It also sets
    // renderedAt_, which starts the updates in OnFrame.
    RenderState();
}

void ALOPresenter::SetPictures(const ALOSpriteCollection& sprites) {
    // Kept in the model too, so the purchase callback gets the reward's picture along with the
    // offer.
    model_.RewardInfo.RewardSpriteInternal = sprites.RewardSprite;
    View().SetReward(model_.RewardInfo);
    // The default theme keeps the card's own pictures; the reward above is part of the offer, not
    // of the theme, and is set regardless.
    if (!model_.ThemeInfo.UseDefaultTheme) View().SetTheme(sprites);
}

void ALOPresenter::SetBoughtMode() {
    // The flag has to be stored, not just shown: RenderState runs again within a second and would
    // otherwise enable the button of a running offer.
    model_.PaymentInfo.HasBought = true;
    View().SetPriceButtonInteractable(false);
    View().SetAlreadyBoughtMode();
}

void ALOPresenter::OnFrame(double) {
    // Renders at most once for each new second: frames at 100, 100 and 101 give one render, at
    // 101. The test is for a different time, not a later one, so a clock that is set back also
    // updates the card. Before Setup renderedAt_ is empty and nothing happens.
    if (renderedAt_ && *renderedAt_ != GetServerUnixTime()) RenderState();
}

void ALOPresenter::RenderState() {
    // Stores the time and reads it back in one step, so RenderNextOffer counts from the same
    // moment as this method.
    const std::int64_t now = *(renderedAt_ = GetServerUnixTime());
    const ALOTimeLimitInfo& time = model_.TimeLimitInfo;
    const ALOQuantityLimitInfo& quantity = model_.QuantityLimitInfo;
    // The end second still belongs to the offer: with an end of 1000 it is available at 1000, with
    // 0 seconds left, and over at 1001. The quantity counts only for limited offers, as it is 0 by
    // default.
    if (now > time.OfferEndTime || (quantity.IsLimitedQuantitiesOffer && quantity.RemainingQuantity <= 0))
        return RenderUnavailable();

    const bool hasStarted = now >= time.OfferStartTime;
    ALOView& view = View();
    view.SetAvailable(hasStarted);
    // A bought offer keeps its button off even while it runs; this line is evaluated at every
    // render.
    view.SetPriceButtonInteractable(hasStarted && !model_.PaymentInfo.HasBought);
    // Counts to the start first and to the end afterwards. With a start of 1000 and an end of
    // 1600, the time 900 gives 100 seconds to the start and 1200 gives 400 seconds to the end.
    view.SetTimeLimit(OlderShopText(hasStarted ? "time_left" : "starts_in"),
                      CountdownText((hasStarted ? time.OfferEndTime : time.OfferStartTime) - now));
    if (!quantity.IsLimitedQuantitiesOffer) return view.SetQuantityLimit("");
    // Before the start the card says only that the quantity is limited; the number left appears
    // once the sale is on.
    view.SetQuantityLimit(hasStarted ? OlderShopText("left", {ui::NumberText(quantity.RemainingQuantity)})
                                     : OlderShopText("limited_quantity"));
}

// Runs every second once the offer is over or sold out, which keeps the countdown to the next
// period moving.
void ALOPresenter::RenderUnavailable() {
    ALOView& view = View();
    view.SetAvailable(false);
    view.SetSoldOut(true);
    view.SetPriceButtonInteractable(false);
    view.SetQuantityLimit("");
    view.SetCheckOutStore(model_.TimeLimitInfo.CheckOutStoreText);
    RenderNextOffer();
}

void ALOPresenter::RenderNextOffer() {
    const ALOTimeLimitInfo& time = model_.TimeLimitInfo;
    const ALOPeriodInfo& period = model_.PeriodInfo;
    // Without periods, or in the last one such as 3 of 3, no further period can be announced, so
    // the general text is used.
    if (!period.IsPeriodic || period.CurrentPeriod == period.PeriodsCount) {
        const std::string& text = time.WaitForNextSpecialOfferText;
        // The shop's own text stands in for an empty one, since SetNextOffer hides the panel when
        // it gets no text at all.
        View().SetNextOffer(text.empty() ? OlderShopText("wait_for_next") : text);
    } else if (time.IsNextOfferStartTimeDeclared) {
        // Needs renderedAt_ to be set, which RenderState does before it gets here. A start at 5000
        // seen at 4400 counts down from 600 seconds.
        View().SetNextOffer(period.NextPeriodTitle, CountdownText(time.NextOfferStartTime - *renderedAt_));
    } else {
        View().SetNextOffer(period.NextPeriodTitle, period.NextPeriodNotDeclaredText);
    }
}

void ALOPresenter::ShowHelp() {
    const ALOHelpInfo& help = model_.HelpInfo;
    // A design that brings no help texts of its own gets the general explanation of limited
    // offers.
    if (!help.OverwriteHelpTexts) return ShowLimitedOfferInfo();
    ui::Popup_Message::Show({.Title = help.InfoTitleText, .Content = help.InfoDescriptionText});
}

}  // namespace shop::older
