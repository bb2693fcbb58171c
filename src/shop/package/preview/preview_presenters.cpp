/*
 * Fills the parts of a purchase preview that belong to a limited offer: the backdrop, the line
 * with the remaining count and the turn, and the countdown. Each presenter looks up its own view
 * on the card and leaves without a trace when the view or a needed attribute is absent. Pictures
 * are loaded apart from the texts and colours, through SetWhenLoaded. Later changes take two
 * paths: the turn line follows the events of the offer's start and finish, while the countdown
 * picks its next target from the model's time window.
 */
#include "shop/package/preview/preview_presenters.h"

#include "shop/package/events/shop_events.h"
#include "shop/package/model/package_attributes.h"
#include "shop/package/presenters/offer_presenters.h"
#include "shop/package/preview/preview_visual_configs.h"
#include "shop/package/views/shop_package_vorn_view.h"
#include "ui/util/number_text.h"

namespace shop {

using engine::Task;

const engine::TypeOf<PreviewLimitedOfferTimerVornView> PreviewLimitedOfferTimerVornView::type{
    "Shop.PreviewLimitedOfferTimerVornView",
    {engine::Base<ShopAttributeVornView>(),
     engine::Field("remainingTimeText", &PreviewLimitedOfferTimerVornView::remainingTimeText),
     engine::Field("backgroundImage", &PreviewLimitedOfferTimerVornView::backgroundImage)}};

Task<> LimitedPackagePreviewPopupBackgroundPresenter::Present(PackagePtr model, ShopPackageVornView& view) {
    using Background = ShopPackageBackgroundVornViewAttribute;
    auto* background = view.RetrieveAttributeView<Background>();
    if (!background) co_return;
    const std::string url = VisualText(*model, &PackagePreviewPopupBackgroundImageVisualAttribute::BackgroundImageUrl);
    SetWhenLoaded(Load<LimitedPreviewPopupAssetContainer>(url), *background, &Background::SetBackgroundAsset);
    background->SetActivationState(true);
}

// The counter

Task<> PreviewRotationCountPresenter::Present(PackagePtr model, ShopPackageVornView& view) {
    using Counter = ShopPackageRotationCountVornAttributeView;
    auto* window = model->GetAttribute<OfferTimeWindowAttribute>();
    auto* turn = model->GetAttribute<OfferTurnAttribute>();
    // RunningTitle reads RemainingOfferCountAttribute without a check, so its presence is settled
    // here, before view_ is set and OnEvent can reach that method.
    if (!window || !turn || !model->HasAttribute<RemainingOfferCountAttribute>()) co_return;
    model_ = model;
    view_ = view.RetrieveAttributeView<Counter>();
    if (!view_) co_return;

    // Both borders belong to the outer cases. For an offer from 10:00 to 12:00, the running title
    // is chosen only strictly between the two; at 12:00 sharp the offer already counts as
    // finished.
    if (card_->Now() <= window->StartTime)
        view_->SetTurnTitleText(card_->Text("limited_remaining_count_text"));
    else if (card_->Now() >= window->EndTime)
        view_->SetTurnTitleText(card_->Text("offer_turn_is_finished_text"));
    else
        view_->SetTurnTitleText(RunningTitle());
    view_->SetRotationTurnText(ui::NumberText(turn->CurrentTurn) + "/" + ui::NumberText(turn->TotalTurn));
    view_->SetActivationState(true);

    if (auto* color = GetVisualConfig<PackageTurnFontColorAttribute>(*model)) view_->SetFontColor(color->FontColor);
    const std::string url = VisualText(*model, &PreviewPackageRotationTurnBackgroundAttribute::Url);
    SetWhenLoaded(Load<PreviewPackageRotationTurnBackgroundAssetContainer>(url), *view_, &Counter::SetBackgroundAsset);
}

// The configured text wins only when its flag is set. Otherwise the count is read from the model
// on each call, so a title set by OnEvent carries the count of that moment.
std::string PreviewRotationCountPresenter::RunningTitle() const {
    auto* config = GetVisualConfig<RemainingCountConfig>(*model_);
    if (config && config->ShouldReplaceActiveOfferTitle) return config->RemainingCountText;
    const int remaining = model_->GetAttribute<RemainingOfferCountAttribute>()->RemainingCount;
    return ui::NumberText(remaining) + " " + card_->Text("remaining_count_text");
}

// The constructor already listens to the bus, so events can arrive before Present has found a
// view, or when it found none. They are dropped then.
void PreviewRotationCountPresenter::OnEvent(const Event& event) {
    if (!view_) return;
    if (event.Is<OfferStartedEvent>()) view_->SetTurnTitleText(RunningTitle());
    if (event.Is<OfferFinishedEvent>()) view_->SetTurnTitleText(card_->Text("offer_turn_is_finished_text"));
}

// The timer

PreviewLimitedShopPackageTimerPresenter::PreviewLimitedShopPackageTimerPresenter(CardContext& card)
    : CardPresenter(card), countdown_(engine::Make<Countdown>(card)) {
    AddDependent(*countdown_);
}

Task<> PreviewLimitedShopPackageTimerPresenter::Present(PackagePtr model, ShopPackageVornView& view) {
    model_ = model;
    view_ = view.RetrieveAttributeView<PreviewLimitedOfferTimerVornView>();
    // ApplyState dereferences the time window unchecked, and it is reached only after this test:
    // from below, or from the countdown that it started.
    if (!view_ || !model->HasAttribute<OfferTimeWindowAttribute>()) co_return;

    SetWhenLoaded(
        Load<PreviewTimerBackgroundAssetContainer>(VisualText(*model, &PreviewTimerBackgroundConfig::ImageUrl)), *view_,
        &PreviewLimitedOfferTimerVornView::SetBackgroundImage);
    if (auto* color = GetVisualConfig<PreviewLimitedTimerFontColorAttribute>(*model))
        view_->SetTextColor(color->FontColor);
    ApplyState();
    view_->SetActivationState(true);
}

// Runs once from Present and again whenever a countdown ends. A preview opened at 9:30 for an
// offer from 10:00 to 12:00 counts half an hour, then two hours, and then shows zero.
void PreviewLimitedShopPackageTimerPresenter::ApplyState() {
    using enum TimerVisualState;
    const auto& window = *model_->GetAttribute<OfferTimeWindowAttribute>();
    const TimerVisualState state = ShopPackageTimerPresenter::DetermineState(*model_, card_->Now());
    if (state == OfferPreview)
        CountDownTo(window.StartTime);
    else if (state == DuringStartOffer)
        CountDownTo(window.EndTime);
    else if (state != ShowUntil && card_->Now() >= window.EndTime)
        ShowRemaining(foundation::TimeSpan::zero());
}

void PreviewLimitedShopPackageTimerPresenter::CountDownTo(foundation::DateTime target) {
    using Self = PreviewLimitedShopPackageTimerPresenter;
    view_->ShowCountDownTimer();
    countdown_->Start(target, {this, &Self::ShowRemaining}, {this, &Self::ApplyState});
}

// Serves both the ticks of the countdown and the final zero, so the two are formatted alike.
void PreviewLimitedShopPackageTimerPresenter::ShowRemaining(foundation::TimeSpan remaining) {
    view_->SetRemainingTimeText(Countdown::Format(remaining, Countdown::Days::Shown));
}

}  // namespace shop
