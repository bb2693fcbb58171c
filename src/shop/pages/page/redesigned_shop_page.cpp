#include "shop/pages/page/redesigned_shop_page.h"

#include "engine/view/layout.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/look_again.h"
#include "foundation/settings/flags_holder.h"
#include "net/cache/live_notify_response_cache.h"
#include "shop/package/events/shop_events.h"
#include "shop/package/presenters/notification_targets.h"
#include "shop/package/presenters/purchase_button_presenters.h"
#include "shop/pages/sections/section_views.h"
#include "shop/pages/sections/tab_navigation.h"
#include "shop/payment/contract/sale_terms.h"
#include "shop/payment/verification/late_purchase_delivered.h"
#include "ui/loading/loading_overlay.h"
#include "ui/navigation/pages_holder_and_navigator.h"

namespace shop {

using engine::Field;
using engine::Task;
using foundation::ServiceLocator;

const engine::TypeOf<RedesignedShopPage> RedesignedShopPage::type{
    "Features.Shop.RedesignedShopPage",
    {engine::Base<ui::SinglePageController>(), Field("pageNavigator", &RedesignedShopPage::pageNavigator),
     Field("failedNotice", &RedesignedShopPage::failedNotice), Field("closedNotice", &RedesignedShopPage::closedNotice),
     Field("modeBar", &RedesignedShopPage::modeBar),
     Field("delayBeforeScrollingToNotification", &RedesignedShopPage::delayBeforeScrollingToNotification),
     Field("durationToCountNotificationAsSeen", &RedesignedShopPage::durationToCountNotificationAsSeen),
     Field("visiblePartToCountNotificationAsSeen", &RedesignedShopPage::visiblePartToCountNotificationAsSeen),
     Field("buildInBackground", &RedesignedShopPage::buildInBackground),
     Field("backgroundBuildDelaySeconds", &RedesignedShopPage::backgroundBuildDelaySeconds),
     engine::Operation("Open", &RedesignedShopPage::Open)}};

void RedesignedShopPage::Initialize(EventPropagator& eventPropagator) {
    eventPropagator_ = &eventPropagator;
    eventPropagator.RegisterListener(*this);
    foundation::Listen<payment::LatePurchaseDelivered>(this, &RedesignedShopPage::Reload);
    foundation::Listen<payment::ShelfOutdated>(this, &RedesignedShopPage::Reload);
    foundation::Listen<foundation::LookAgain>(this, &RedesignedShopPage::Reload);
}

void RedesignedShopPage::Reload() {
    // As in the background: the player has read already that it failed.
    if (isCurrentPage_ && failedNotice->ActiveSelf())
        return eventPropagator_->Propagate(OnShopOpenedFirstTimeEvent(OnShopOpenedFirstTimeEvent::Build::InBackground));
    if (!isShopContentPresented_) return;
    if (std::exchange(isReloading_, true)) {
        isOutdatedAgain_ = true;
        return;
    }
    pageNavigator->Keep();
    Open();
}

void RedesignedShopPage::OnStart() {
    if (buildInBackground && eventPropagator_) BuildInBackground().Forget();
}

Task<> RedesignedShopPage::BuildInBackground() {
    while (!foundation::FlagsHolder::Get().IsMainMenuLoaded)
        co_await engine::NextFrame();
    co_await engine::RealSeconds(backgroundBuildDelaySeconds);
    if (std::exchange(isBuildRequested_, true)) co_return;
    isBackgroundBuildRunning_ = true;
    eventPropagator_->Propagate(OnShopOpenedFirstTimeEvent(OnShopOpenedFirstTimeEvent::Build::InBackground));
}

Task<> RedesignedShopPage::PrepareState() {
    foundation::Raise(analytics::VisitShopPage(), this);
    isCurrentPage_ = true;
    if (targetSectionType) eventPropagator_->Propagate(GiftingInterruptedEvent());  // it leads to what the player lacks
    if (!isBackgroundBuildRunning_) Open();
    co_return;
}

void RedesignedShopPage::Open() {
    eventPropagator_->Propagate(UpdateWatchAdsButtonState());  // videos are watched elsewhere, too
    openedAt_ = engine::Loop::Get().real.now;
    wasFilledAtOpening_ = GetNode().FindBelow<TabOptionVornView>() != nullptr;
    if (std::exchange(isBuildRequested_, true))
        eventPropagator_->Propagate(OnShopOpenedEvent());
    else
        eventPropagator_->Propagate(OnShopOpenedFirstTimeEvent(OnShopOpenedFirstTimeEvent::Build::InSight));
}

Task<> RedesignedShopPage::OnBeforeStateChange() {
    isCurrentPage_ = false;
    isShopContentPresented_ = false;
    isReloading_ = isOutdatedAgain_ = false;
    visibleSinceByPackage_.clear();
    co_return;
}

void RedesignedShopPage::OnEvent(const Event& propagatedEvent) {
    if (propagatedEvent.Is<OnShopLoadingFailedEvent>()) OnLoadingFailed();
    if (propagatedEvent.Is<OnShopLoadingCompletedEvent>()) OnLoadingCompleted();
}

void RedesignedShopPage::OnLoadingFailed() {
    const bool wasInBackground = std::exchange(isBackgroundBuildRunning_, false);
    if (!wasInBackground)
        ShowNotice(/*isFailed=*/true, /*isClosed=*/false);
    else if (isCurrentPage_)
        Open();
}

/// Where nothing is sold, nobody chooses for whom to buy.
void RedesignedShopPage::ShowNotice(bool isFailed, bool isClosed) {
    failedNotice->SetActive(isFailed);
    closedNotice->SetActive(isClosed);
    auto& modes = modeBar->FindOrAdd<engine::CanvasGroup>();
    modes.alpha = isFailed || isClosed ? 0 : 1;
    modes.blocks_touches = modes.alpha > 0;
}

void RedesignedShopPage::OnLoadingCompleted() {
    isBackgroundBuildRunning_ = false;
    ShowNotice(/*isFailed=*/false, /*isClosed=*/!GetNode().FindBelow<TabOptionVornView>());
    if (!isCurrentPage_) {
        if (auto* strip = GetNode().FindAbove<ui::PagesHolderAndNavigator>()) strip->RefreshPageAnimators(*this);
        return;
    }
    const bool isReloaded = std::exchange(isShopContentPresented_, true);
    visibleSinceByPackage_.clear();
    if (targetSectionType)
        eventPropagator_->Propagate(NavigateToSectionEvent(std::exchange(targetSectionType, nullptr)));
    else if (isReloaded)
        pageNavigator->ReturnToKept();
    else if (Enabled() && !IsInUse())
        WhileEnabled(ScrollToFirstNotification()).Forget();
    isReloading_ = false;
    if (std::exchange(isOutdatedAgain_, false)) Reload();
}

/// When the server answers late, the player is already choosing among the cards of the last visit: nothing may move.
bool RedesignedShopPage::IsInUse() const {
    constexpr double kSecondsToLookAround = 1;
    return wasFilledAtOpening_ && engine::Loop::Get().real.now > openedAt_ + kSecondsToLookAround;
}

Task<> RedesignedShopPage::ScrollToFirstNotification() {
    co_await engine::Seconds(delayBeforeScrollingToNotification);
    auto* card = ShopNotificationScrollTargetRegistry::Get().TryGetFirstTarget();
    if (!card) co_return;
    engine::Layout::Update();
    if (VisibleShare(*card, pageNavigator->Viewport()) < visiblePartToCountNotificationAsSeen)
        pageNavigator->NavigateToRect(*card);
}

void RedesignedShopPage::OnFrame(double) {
    if (!isShopContentPresented_) return;
    auto& registry = ShopNotificationScrollTargetRegistry::Get();
    for (auto& target : registry.GetTargetsSnapshot()) {
        if (!HasBeenSeen(target)) continue;
        ServiceLocator::Find<net::LiveNotifyResponseCache>().MarkNotificationAsSeen(target.NotificationIdentifier);
        target.HideBadge();
        registry.Unregister(target.Target.Get());
        visibleSinceByPackage_.erase(target.Target.Get());
    }
}

/// Whether the card has been in sight long enough without a break.
bool RedesignedShopPage::HasBeenSeen(const ShopNotificationTarget& target) {
    const engine::Node* card = target.Target.Get();
    if (!target.IsVisibleInHierarchy() ||
        VisibleShare(*card, pageNavigator->Viewport()) < visiblePartToCountNotificationAsSeen) {
        visibleSinceByPackage_.erase(card);
        return false;
    }
    const double now = engine::Loop::Get().game.now;
    const double since = visibleSinceByPackage_.try_emplace(card, now).first->second;
    return now - since >= durationToCountNotificationAsSeen;
}

void ShopPageLoadingController::ShowLoading() {
    ++depth_;
    if (hasCompletedOnce_ || !host_) return;
    if (!indicator_) indicator_ = &ui::PageLoadingIndicator::Attach(*host_);
    indicator_->SetVisible(true);
}

void ShopPageLoadingController::HideLoading() {
    depth_ = std::max(depth_ - 1, 0);
    if (depth_ > 0) return;
    hasCompletedOnce_ = true;
    if (indicator_) indicator_->SetVisible(false);
}

void ShopLoadingController::ShowLoading() { ServiceLocator::Find<ui::LoadingOverlay>().StartShowingLoadingOverlay(""); }
void ShopLoadingController::HideLoading() { ServiceLocator::Find<ui::LoadingOverlay>().StopShowingLoadingOverlay(); }

}  // namespace shop
