/*
 * Runs the shop's purchase buttons: each shows a price, a bought state or a reason for refusal,
 * and a tap starts one purchase whose result goes out as events. Present stores the model, the
 * visuals and the view before SetupView runs, and later mode, wallet and offer events redraw only
 * while the view is set. SetupView goes by the mode to the bought look, the not-giftable text or
 * Offer, which subclasses extend with a video cooldown or the offer's terms. Purchases run in
 * static coroutines on copied data, so they don't rely on the presenter after they start.
 */
#include "shop/package/presenters/purchase_button_presenters.h"

#include "foundation/services/game_events.h"
#include "foundation/services/service_locator.h"
#include "foundation/util/retry_pause.h"
#include "net/http/send_once.h"
#include "shop/package/presentation/shop_adapters.h"

using engine::Ref;
using engine::Task;

namespace shop {

// Null unless the price is a video, so callers also use it as the test for a button paid by
// watching one.
static WatchAdCost* VideoCostOf(ShopPackageModel& package) {
    auto* button = package.GetAttribute<ShopPackagePurchaseButtonAttribute>();
    return button && button->Cost ? button->Cost->As<WatchAdCost>() : nullptr;
}

PurchaseButtonPresenter::PurchaseButtonPresenter(CardContext& card, PurchaseEventPropagator events,
                                                 std::unique_ptr<IBoughtStateStrategy> boughtStateStrategy)
    : CardPresenter(card), events_(events), boughtStateStrategy_(std::move(boughtStateStrategy)) {
    ListenTo(card.globalEventPropagator);
}

Task<> PurchaseButtonPresenter::Present(PackagePtr model, ShopPackageVornView& view) {
    auto* button = view.RetrieveAttributeView<PurchaseButtonVornViewAttribute>();
    if (!button) co_return;
    // The button stays off until it is fully set up, and for good if the package has no button
    // attribute or the setup throws.
    button->SetActivationState(false);
    if (!model->HasAttribute<ShopPackagePurchaseButtonAttribute>()) co_return;

    model_ = model;
    visualApplier_ = engine::Make<PurchaseButtonVisualApplier>(*card_, model, *button);
    view_ = button;
    try {
        // Not awaited: the price shows at once and the background follows when it has loaded.
        visualApplier_->ApplyBackgroundImageAsync().Forget();
        // An always-gifting button stays in Normal mode even when the shop is in gift mode, and
        // OnEvent keeps it there.
        SetupView(!alwaysGifts_ && card_->IsInGiftMode() ? Mode::Gifting : Mode::Normal);
    } catch (...) {
        view_ = nullptr;  // or the same fault would stop every change of mode at this card
        throw;
    }
    button->SetActivationState(true);
}

void PurchaseButtonPresenter::OnEvent(const Event& event) {
    auto* change = event.As<OnShopModeSwitchEvent>();
    if (!change || !view_ || alwaysGifts_) return;
    if (change->IsTo<NormalShopMode>()) SetupView(Mode::Normal);
    if (change->IsTo<GiftingShopMode>()) SetupView(Mode::Gifting);
}

void PurchaseButtonPresenter::SetupView(Mode mode) {
    // Stored before the drawing, because later refreshes and events read it to decide what they
    // may redraw.
    mode_ = mode;
    if (mode == Mode::Normal)
        SetupViewInNormalShopMode();
    else
        SetupViewInGiftingShopMode();
}

void PurchaseButtonPresenter::SetupViewInNormalShopMode() {
    if (!TryApplyBoughtState()) Offer();
}

void PurchaseButtonPresenter::SetupViewInGiftingShopMode() {
    // The bought state isn't asked here, so a player can give away a package that he already owns.
    if (IsGiftable()) {
        Offer();
        return;
    }
    visualApplier_->ApplyNotGiftableVisuals();
    // The not-giftable text only blocks taps; unlike the bought look, it leaves the animations
    // running.
    view_->StopAllAnimations();
}

void PurchaseButtonPresenter::Offer() {
    visualApplier_->ApplyCost();
    view_->SetButtonAction({this, &PurchaseButtonPresenter::OnTap});
    // Needed on each offer, since the bought, not-giftable and cooldown looks all switch taps off
    // and ApplyCost doesn't switch them on again.
    view_->SetPurchaseButtonInteractable(true);
}

bool PurchaseButtonPresenter::IsBought() const {
    return !alwaysGifts_ && boughtStateStrategy_->IsBought(*model_, *card_->wallet);
}

bool PurchaseButtonPresenter::TryApplyBoughtState() {
    // Remembers what is drawn, so that FollowWallet can tell whether a wallet change makes a
    // difference.
    isShownAsBought_ = IsBought();
    if (isShownAsBought_) visualApplier_->ApplyBoughtButtonVisuals();
    return isShownAsBought_;
}

bool PurchaseButtonPresenter::IsGiftable() const {
    auto* giftability = model_->GetAttribute<GiftibiltyShopPackageAttribute>();
    return giftability && giftability->IsGiftable;
}

void PurchaseButtonPresenter::OnTap() {
    if (net::IsStillOpen(purchase_)) return;
    purchase_ = Purchase();
}

bool PurchaseButtonPresenter::Order::Report(const PurchaseResultPtr& result) const {
    // A null result counts as no success too, but it raises no event, since PropagateFailed finds
    // no failure in it.
    if (!result || !result->Is<PurchaseSuccessResult>()) {
        events.PropagateFailed(package, result);
        return false;
    }
    if (reportsAsGift)
        events.PropagateGiftingSucceeded(package);
    else
        events.PropagateSucceeded(package);
    return true;
}

// The button that buys

GemAndCoinPurchaseButtonPresenter::GemAndCoinPurchaseButtonPresenter(CardContext& card, PurchaseEventPropagator events,
                                                                     PurchaseHandler& purchaseHandler,
                                                                     PurchaseHandler& giftingPurchaseHandler)
    : PurchaseButtonPresenter(card, events, std::make_unique<NoBoughtStateStrategy>()),
      purchaseHandler_(&purchaseHandler),
      giftingPurchaseHandler_(&giftingPurchaseHandler),
      cooldown_(engine::Make<Countdown>(card)) {
    AddDependent(*cooldown_);
}

void GemAndCoinPurchaseButtonPresenter::OnEvent(const Event& event) {
    PurchaseButtonPresenter::OnEvent(event);
    if (event.Is<UpdateWatchAdsButtonState>() && view_ && VideoCostOf(*model_)) RefreshWatchAdState();
}

void GemAndCoinPurchaseButtonPresenter::SetupViewInGiftingShopMode() {
    // The not-giftable branch never reaches Offer, so a running countdown would write its time
    // over that text.
    cooldown_->Stop();
    PurchaseButtonPresenter::SetupViewInGiftingShopMode();
}

void GemAndCoinPurchaseButtonPresenter::Offer() {
    // Stopped before the price is drawn, or an old countdown could replace it.
    cooldown_->Stop();
    PurchaseButtonPresenter::Offer();
    auto* video = VideoCostOf(*model_);
    // With videos left the price stands. With none, the countdown takes over the button, and its
    // end leads to a question to the server. A next time already past is raised to now, so the
    // target never lies behind the clock.
    if (!video || video->Amount >= 1) return;
    StartCooldown(std::max(video->NextAdTime, card_->Now()));
}

void GemAndCoinPurchaseButtonPresenter::StartCooldown(foundation::DateTime endTime) {
    auto show = [this](foundation::TimeSpan remaining) {
        visualApplier_->ApplyUnavailable(Countdown::Format(remaining, Countdown::Days::Dropped));
    };
    cooldown_->Start(endTime, {this, show}, {this, &GemAndCoinPurchaseButtonPresenter::RefreshWatchAdState});
}

void GemAndCoinPurchaseButtonPresenter::RefreshWatchAdState() {
    // Ends the refresh that may still be waiting, so that two loops don't ask and write side by
    // side.
    refresh_.End();
    RefreshWatchAdStateAsync(refresh_).Forget();
}

// Callers make sure that the price is a video, as it is dereferenced unchecked. An answer is news
// if it brings videos, or a next time still ahead. With Amount 0, "can watch, 0 videos" is no
// news, so it pauses and asks again; "can't watch, next in 30 seconds" stores 0 and that time, and
// Offer counts down 30 seconds.
Task<> GemAndCoinPurchaseButtonPresenter::RefreshWatchAdStateAsync(engine::Lifetime&) {
    constexpr double kLongestPause = 60;
    WatchAdCost& video = *VideoCostOf(*model_);
    std::optional<CanWatchVideoDto> answer;
    for (foundation::RetryPause pause(kLongestPause);; co_await pause.Next()) {
        answer = co_await card_->watchAdAvailablityChecker->GetCanWatchVideoAvailablity();
        const bool isNews =
            answer && (answer->CanWatchVideo ? answer->AdsCount > 0 : answer->NextAdsTime > card_->Now());
        if (isNews) break;
        // While videos are left, an answer without news ends the loop and keeps the old count. A
        // missing answer is asked for again in either case.
        if (answer && video.Amount > 0) co_return;
    }

    // The package keeps the news, so that a change of mode doesn't bring the old count back.
    video.Amount = answer->CanWatchVideo ? answer->AdsCount : 0;
    video.NextAdTime = answer->CanWatchVideo ? foundation::DateTime() : answer->NextAdsTime;
    // A package that can't be given keeps its text in gift mode; the stored news is drawn at the
    // next switch to normal mode.
    if (mode_ == Mode::Normal || IsGiftable()) Offer();
}

Task<> GemAndCoinPurchaseButtonPresenter::Purchase() {
    Order order{model_, events_};
    if (!alwaysGifts_ && mode_ == Mode::Normal) return Buy(order, purchaseHandler_, card_->globalEventPropagator);
    // An always-gifting button uses the gifting handler and confirmation as well, but reports a
    // plain success.
    order.reportsAsGift = !alwaysGifts_;
    return PurchaseForGifting(order, giftingPurchaseHandler_, *card_);
}

Task<> GemAndCoinPurchaseButtonPresenter::Buy(Order order, Ref<PurchaseHandler> handler, Ref<EventPropagator> shopBus) {
    if (!handler) co_return;
    const PurchaseResultPtr result = co_await handler->PurchaseAsync(order.package);
    // Sent on the shop's bus rather than the card's, so that other cards' video buttons refresh
    // too, after a success only.
    if (order.Report(result) && VideoCostOf(*order.package) && shopBus) shopBus->Propagate(UpdateWatchAdsButtonState());
}

Task<> GemAndCoinPurchaseButtonPresenter::PurchaseForGifting(Order order, Ref<PurchaseHandler> handler,
                                                             CardServices services) {
    auto& confirmer = services.giftingPurchaseConfirmer ? *services.giftingPurchaseConfirmer
                                                        : foundation::ServiceLocator::Find<GiftingPurchaseConfirmer>();
    // Declining ends the purchase without any event, not even a failure.
    if (!co_await confirmer.ConfirmGiftingPurchase()) co_return;
    co_await Buy(order, handler, services.globalEventPropagator);
}

// The buttons that open a preview

PreviewingPurchaseButtonPresenter::PreviewingPurchaseButtonPresenter(
    CardContext& card, PurchasePreviewPopupOpener& opener, std::unique_ptr<IBoughtStateStrategy> boughtStateStrategy)
    : PurchaseButtonPresenter(card, {card.bus, card.purchaseOutcomes}, std::move(boughtStateStrategy)),
      purchasePreviewPopupOpener_(&opener) {
    foundation::Listen<foundation::WalletDataWasUpdated>(this, &PreviewingPurchaseButtonPresenter::FollowWallet);
}

void PreviewingPurchaseButtonPresenter::FollowWallet() {
    // Redraws only if the answer differs from what is shown. Gift mode doesn't show ownership, so
    // wallet changes are ignored there.
    if (view_ && mode_ == Mode::Normal && IsBought() != isShownAsBought_) SetupView(mode_);
}

Task<> PreviewingPurchaseButtonPresenter::Purchase() {
    // The mode is read at the tap, so a switch while the preview is open doesn't change how the
    // purchase is reported.
    const Order order{model_, events_, !alwaysGifts_ && card_->IsInGiftMode()};
    return AwaitPreview(order, purchasePreviewPopupOpener_->OpenPurchasePreviewPopup(model_), this);
}

Task<> PreviewingPurchaseButtonPresenter::AwaitPreview(Order order, Task<PurchaseResultPtr> preview,
                                                       Ref<PreviewingPurchaseButtonPresenter> button) {
    const PurchaseResultPtr result = co_await preview;
    // The result is reported even if the button has gone; only the redraw needs it.
    if (order.Report(result) && button) button->OnPurchased(order.reportsAsGift);
}

void RotationalPurchaseButtonPresenter::OnPurchased(bool asGift) {
    // A gift doesn't make the player an owner, so the button stays on offer.
    if (asGift) return;
    visualApplier_->ApplyBoughtButtonVisuals();
    isShownAsBought_ = true;  // until the wallet says otherwise: a loan can be bought again
}

LimitedPurchaseButtonPresenter::LimitedPurchaseButtonPresenter(CardContext& card, PurchasePreviewPopupOpener& opener)
    : PreviewingPurchaseButtonPresenter(card, opener, std::make_unique<PurchaseLimitBoughtStateStrategy>()) {
    // The base listens to the shop's bus for mode changes; the offer's start and end come on the
    // card's own bus.
    ListenTo(card.bus);
}

void LimitedPurchaseButtonPresenter::OnEvent(const Event& event) {
    PurchaseButtonPresenter::OnEvent(event);
    if (!view_) return;
    // A full setup, since the price, the bought state and the terms must all be judged again.
    if (event.Is<OfferStartedEvent>()) SetupView(mode_);
    if (event.Is<OfferFinishedEvent>() || event.Is<OfferFinishedInCountEvent>()) Disable();
}

void LimitedPurchaseButtonPresenter::Offer() {
    PurchaseButtonPresenter::Offer();
    // The base has just enabled the button, so the terms are checked afterwards and can switch it
    // off again. Gift mode skips the bought check, so there a used-up player limit gets its bought
    // look here.
    const auto refusal = TermsOf(*model_).WhyNotAt(card_->Now());
    if (!refusal) return;
    Disable();
    if (refusal->Is<payment::PlayerUsageLimitPurchaseFailureResult>()) visualApplier_->ApplyBoughtButtonVisuals();
}

void LimitedPurchaseButtonPresenter::Disable() {
    view_->SetPurchaseButtonInteractable(false);
    view_->StopAllAnimations();
}

void LimitedPurchaseButtonPresenter::OnPurchased(bool asGift) {
    // Must come first, as the bought check reads this count: with 1 left it falls to 0, the button
    // turns to bought and the event goes out.
    UpdatePlayerPurchaseAttribute();
    if (asGift) return SetupView(mode_);
    if (TryApplyBoughtState()) card_->bus->Propagate(PackageReachesLimitOfPurchaseEvent());
}

void LimitedPurchaseButtonPresenter::UpdatePlayerPurchaseAttribute() {
    auto* purchases = model_->GetAttribute<PlayerPurchasesAttribute>();
    // Despite its name, PlayerPurchasedLimitCount holds what the player may still buy. Both counts
    // fall together or not at all: 3 and 10 become 2 and 9, while 0 and 10 stay.
    if (!purchases || purchases->PlayerPurchasedLimitCount < 1 || purchases->TotalPurchaseLimitCount < 1) return;
    --purchases->PlayerPurchasedLimitCount;
    --purchases->TotalPurchaseLimitCount;
}

}  // namespace shop
