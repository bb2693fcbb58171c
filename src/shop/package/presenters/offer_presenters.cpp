/*
 * Shows the state of a timed offer in three parts that work together over the card's bus. The
 * timer derives a state from the time window, the stock and the turn, counts down to the next
 * change, then derives the state anew and announces a start or a finish. The counter and the
 * banner follow those events. The counter also lowers the stock on each purchase and reports when
 * it reaches zero, which brings up the banner. On `Present` each part reads the model itself,
 * since the timer sends no event for its first state.
 */
#include "shop/package/presenters/offer_presenters.h"

#include "ui/util/number_text.h"

using engine::Task;
using foundation::DateTime;
using foundation::TimeSpan;

namespace shop {

// The timer

ShopPackageTimerPresenter::ShopPackageTimerPresenter(CardContext& card)
    : CardPresenter(card), countdown_(engine::Make<Countdown>(card)) {
    AddDependent(*countdown_);
}

Task<> ShopPackageTimerPresenter::Present(PackagePtr model, ShopPackageVornView& view) {
    // Done before the early returns, so that a card without a timer view or a time window does not
    // go on counting for its previous package.
    ClearCountdown();
    model_ = model;
    view_ = view.RetrieveAttributeView<LimitedOfferTimerVornView>();
    if (!view_) co_return;
    const bool isTimed = model->HasAttribute<OfferTimeWindowAttribute>();
    view_->SetActivationState(isTimed);
    if (!isTimed) co_return;

    if (auto* background = GetVisualConfig<TimerBackgroundConfig>(*model))
        SetWhenLoaded(Load<TimerBackgroundAssetContainer>(background->ImageUrl), *view_,
                      &LimitedOfferTimerVornView::SetBackgroundImage);
    if (auto* color = GetVisualConfig<LimitedTimerFontColorAttribute>(*model)) view_->SetTextColor(color->FontColor);
    ApplyState();
}

// The offer must have a time window. The start belongs to the window and the end does not: for
// 10:00 to 12:00, 9:59 is a preview, 10:00 is running and 12:00 is over. The preview is decided
// before the stock is looked at, so an offer with no stock still counts down to its start.
TimerVisualState ShopPackageTimerPresenter::DetermineState(const ShopPackageModel& offer, DateTime now) {
    using enum TimerVisualState;
    const auto& window = *offer.GetAttribute<OfferTimeWindowAttribute>();
    if (now < window.StartTime) return OfferPreview;

    auto* remaining = offer.GetAttribute<RemainingOfferCountAttribute>();
    const bool isOver = now >= window.EndTime;
    const bool isSoldOut = remaining && remaining->RemainingCount == 0;  // without a count its stock is endless
    if (!isOver && !isSoldOut) return DuringStartOffer;

    auto* turn = offer.GetAttribute<OfferTurnAttribute>();
    // No further turn follows, so the state is final. On turn 3 of 3, selling out at 11:00 gives
    // `DurationSoldOutOffer`, and from 12:00 on it is `ShowUntil`. On turn 2 of 3 the code goes on
    // to look for the next start.
    if (!turn || turn->CurrentTurn == turn->TotalTurn) return isOver ? ShowUntil : DurationSoldOutOffer;

    auto* next = offer.GetAttribute<NextOfferStartTimeAttribute>();
    // When the countdown to the next start reaches zero, that start is no longer ahead, so the
    // state turns into the hold, which shows a remaining time of zero.
    const bool isAhead = next && next->NextOfferStartTime > now;
    return isAhead ? OfferDurationCountDownForNextIteration : OfferDurationHoldForNextIteration;
}

// Needs `view_` and a model with a time window, which `Present` has checked. Only the branches
// that call `ShowCountdown` lead to another call of this method; the others keep their display
// until the next `Present`.
void ShopPackageTimerPresenter::ApplyState() {
    using enum TimerVisualState;
    const auto& window = *model_->GetAttribute<OfferTimeWindowAttribute>();
    auto* configured = GetVisualConfig<TimerTitlesAttribute>(*model_);
    const TimerTitlesAttribute titles = configured ? *configured : TimerTitlesAttribute();
    auto* visibility = model_->GetAttribute<TimerVisibilityAttribute>();

    state_ = DetermineState(*model_, card_->Now());
    switch (state_) {
    case ShowUntil: return ShowFixedText(titles.VisibleUntilNextStateText);
    case DurationSoldOutOffer: return ShowFixedText(titles.RemainingTimeTillNextOfferTitle);
    case DuringStartOffer: return ShowCountdown(titles.OfferStartTimerTitle, window.EndTime);
    case OfferPreview: return ShowCountdown(titles.OfferPreviewTimerText, window.StartTime);
    case OfferDurationHoldForNextIteration: return ShowRemaining(TimeSpan::zero());
    case OfferDurationCountDownForNextIteration:
        if (!visibility || visibility->IsTimerAndIterationVisible)
            return ShowCountdown(titles.RemainingTimeTillNextOfferTitle,
                                 model_->GetAttribute<NextOfferStartTimeAttribute>()->NextOfferStartTime);
        // The wait for the next turn is kept from the player: the title stays, but a question mark
        // replaces the time.
        view_->HideVisibleUntilText();
        view_->SetRemainingTimeText("?");
        view_->SetTimerTitleText(titles.RemainingTimeTillNextOfferTitle);
    }
}

void ShopPackageTimerPresenter::ShowFixedText(const std::string& text) {
    ClearCountdown();
    view_->HideCountDownTimer();
    view_->SetVisibleUntilText(text);
}

void ShopPackageTimerPresenter::ShowCountdown(const std::string& title, DateTime target) {
    view_->SetTimerTitleText(title);
    view_->ShowCountDownTimer();
    view_->HideVisibleUntilText();
    // The first tick comes within this call, so the remaining time is filled in at once.
    countdown_->Start(target, {this, &ShopPackageTimerPresenter::ShowRemaining},
                      {this, &ShopPackageTimerPresenter::OnCountdownEnded});
}

void ShopPackageTimerPresenter::ShowRemaining(TimeSpan remaining) {
    if (view_) view_->SetRemainingTimeText(Countdown::Format(remaining, Countdown::Days::Shown));
}

void ShopPackageTimerPresenter::OnCountdownEnded() {
    if (!view_) return;
    // Read before `ApplyState` overwrites `state_`. The event goes out after the timer's own view
    // is up to date.
    const TimerVisualState previous = state_;
    ApplyState();
    OnStateChanged(previous, state_);
}

void ShopPackageTimerPresenter::OnStateChanged(TimerVisualState previous, TimerVisualState state) {
    using enum TimerVisualState;
    if (!card_->bus) return;
    if (previous == OfferPreview && state == DuringStartOffer) card_->bus->Propagate(OfferStartedEvent());
    // A turn that was running has ended whatever comes next, so going from turn 2 of 3 into the
    // wait for turn 3 is a finish too. Going straight from the preview to `ShowUntil` sends the
    // finish without a start.
    if (state == ShowUntil || previous == DuringStartOffer) card_->bus->Propagate(OfferFinishedEvent());
}

// The counter

RotationCountPresenter::RotationCountPresenter(CardContext& card) : CardPresenter(card) { ListenTo(card.bus); }

Task<> RotationCountPresenter::Present(PackagePtr model, ShopPackageVornView& view) {
    auto* counter = view.RetrieveAttributeView<ShopPackageRotationCountVornAttributeView>();
    auto* window = model->GetAttribute<OfferTimeWindowAttribute>();
    const bool isCounted =
        window && model->HasAttribute<RemainingOfferCountAttribute>() && model->HasAttribute<OfferTurnAttribute>();
    model_ = model;
    // A null `view_` also switches off `OnEvent`. The methods below it can therefore rely on the
    // window, the count and the turn being there.
    view_ = isCounted ? counter : nullptr;
    if (counter) counter->SetActivationState(isCounted);
    if (!view_) co_return;

    if (card_->Now() <= window->StartTime)
        Show(card_->Text("limited_remaining_count_text"));
    else if (card_->Now() >= window->EndTime)
        ShowFinished();
    else
        ShowRunning();
    ApplyVisualConfigs();
}

void RotationCountPresenter::ApplyVisualConfigs() {
    using View = ShopPackageRotationCountVornAttributeView;
    // Without any visual configs no picture is loaded. With configs that lack an address,
    // `VisualText` gives an empty one and the container's default picture is used.
    if (!model_->HasAttribute<VisualConfigsAttribute>()) return;
    if (auto* color = GetVisualConfig<PackageTurnFontColorAttribute>(*model_)) view_->SetFontColor(color->FontColor);
    const std::string background = VisualText(*model_, &PackageRotationTurnBackgroundAttribute::Url);
    const std::string icon = VisualText(*model_, &PackageRotationTurnIconAttribute::Url);
    SetWhenLoaded(Load<PackageRotationTurnBackgroundAssetContainer>(background), *view_, &View::SetBackgroundAsset);
    SetWhenLoaded(Load<PackageRotationTurnIconAssetContainer>(icon), *view_, &View::SetTurnIconAsset);
}

void RotationCountPresenter::OnEvent(const Event& event) {
    if (!view_) return;
    if (event.Is<OfferStartedEvent>()) ShowRunning();
    if (event.Is<OfferFinishedEvent>()) ShowFinished();
    if (event.Is<SucceedPurchaseEvent>() || event.Is<SucceedGiftingPurchaseEvent>()) DecreaseRemainingCount();
}

void RotationCountPresenter::Show(const std::string& title) {
    const auto& turn = *model_->GetAttribute<OfferTurnAttribute>();
    view_->SetTurnTitleText(title);
    // Turn 2 of 5 reads as 2/5.
    view_->SetRotationTurnText(ui::NumberText(turn.CurrentTurn) + "/" + ui::NumberText(turn.TotalTurn));
}

void RotationCountPresenter::ShowRunning() {
    auto* config = GetVisualConfig<RemainingCountConfig>(*model_);
    // Tested first, so that a configured title cannot cover up an offer that is sold out.
    if (RemainingCount() == 0)
        Show(card_->Text("offer_turn_is_finished_text"));
    else if (config && config->ShouldReplaceActiveOfferTitle)
        Show(config->RemainingCountText);
    else
        Show(ui::NumberText(RemainingCount()) + " " + card_->Text("remaining_count_text"));
}

void RotationCountPresenter::ShowFinished() {
    Show(card_->Text("offer_turn_is_finished_text"));
    auto* visibility = model_->GetAttribute<IterationVisibilityAttribute>();
    // Must follow `Show`, which has just written the turn that this replaces.
    if (visibility && !visibility->IsTimerAndIterationVisible) view_->SetRotationTurnText("?");
}

void RotationCountPresenter::DecreaseRemainingCount() {
    // Keeps the count from going below zero. It also means the event below is sent only on the
    // step from 1 to 0, not again for later purchases.
    if (RemainingCount() < 1) return;
    --RemainingCount();
    ShowRunning();
    if (RemainingCount() == 0) card_->bus->Propagate(OfferFinishedInCountEvent());
}

// The banner

SoldOutBannerPresenter::SoldOutBannerPresenter(CardContext& card) : CardPresenter(card) { ListenTo(card.bus); }

Task<> SoldOutBannerPresenter::Present(PackagePtr model, ShopPackageVornView& view) {
    view_ = view.RetrieveAttributeView<SoldOutBannerVornView>();
    if (!view_) co_return;
    // Stored before the early return, because `OnEvent` needs the address when the offer ends
    // later.
    bannerImageUrl_ = VisualText(*model, &SoldOutBannerAttribute::BannerImageUrl);
    view_->SetActivationState(false);

    auto* remaining = model->GetAttribute<RemainingOfferCountAttribute>();
    auto* window = model->GetAttribute<OfferTimeWindowAttribute>();
    const bool isOver = window && card_->Now() >= window->EndTime;
    // The banner shows at once if the stock is used up or the window has passed. A package without
    // a count starts without it.
    if (!remaining || (remaining->RemainingCount > 0 && !isOver)) co_return;
    co_await ShowBanner();
}

void SoldOutBannerPresenter::OnEvent(const Event& event) {
    const bool finished = event.Is<OfferFinishedEvent>() || event.Is<OfferFinishedInCountEvent>();
    // Without an address an event does not bring up the banner, whereas `Present` shows the view
    // with the picture it already has.
    if (finished && view_ && !bannerImageUrl_.empty()) ShowBanner().Forget();
}

Task<> SoldOutBannerPresenter::ShowBanner() {
    if (!bannerImageUrl_.empty()) {
        // The view is turned on after this wait, so the banner does not appear before its picture.
        const ImageAsset picture = co_await Load<ShopPackageSoldOutBannerAssetContainer>(bannerImageUrl_);
        view_->SetBannerImage(picture);
    }
    view_->SetActivationState(true);
}

}  // namespace shop
