#pragma once
#include <map>

#include "shop/pages/sections/section_data.h"
#include "ui/navigation/page_loading_indicator.h"
#include "ui/navigation/single_page_controller.h"

namespace shop {

class VornPageNavigator;
struct ShopNotificationTarget;

/// The shop's page on the home strip. It has the shop built in the background or at the first visit, leads to the
/// wanted section or the first new package, and marks new packages as seen.
class RedesignedShopPage final : public ui::SinglePageController, public EventListener {
public:
    static const engine::TypeOf<RedesignedShopPage> type;
    void Initialize(EventPropagator& eventPropagator);

    void OnStart() override;
    void OnFrame(double) override;
    engine::Task<> PrepareState() override;
    engine::Task<> OnBeforeStateChange() override;
    void OnEvent(const Event& propagatedEvent) override;

private:
    engine::Task<> BuildInBackground();
    void Open();
    /// In sight, without moving the page.
    void Reload();
    void OnLoadingFailed();
    void OnLoadingCompleted();
    void ShowNotice(bool isFailed, bool isClosed);
    bool IsInUse() const;
    engine::Task<> ScrollToFirstNotification();
    bool HasBeenSeen(const ShopNotificationTarget& target);

    engine::Ref<VornPageNavigator> pageNavigator;
    engine::Ref<engine::Node> failedNotice;
    engine::Ref<engine::Node> closedNotice;  // for a shop without sections
    engine::Ref<engine::Node> modeBar;
    double delayBeforeScrollingToNotification = 0.1;
    double durationToCountNotificationAsSeen = 1;
    double visiblePartToCountNotificationAsSeen = 0.6;
    bool buildInBackground = true;
    double backgroundBuildDelaySeconds = 2;

    engine::Ref<EventPropagator> eventPropagator_;
    std::map<const engine::Node*, double> visibleSinceByPackage_;  // game time
    bool isReloading_ = false;                                     // in sight
    bool isOutdatedAgain_ = false;                                 // since that began
    double openedAt_ = 0;                                          // real time
    bool wasFilledAtOpening_ = false;
    bool isShopContentPresented_ = false;
    bool isBuildRequested_ = false;
    bool isBackgroundBuildRunning_ = false;
    bool isCurrentPage_ = false;
};

/// A spinner inside the page, only until its first load has ended.
class ShopPageLoadingController final : public engine::Object, public LoadingController {
public:
    explicit ShopPageLoadingController(engine::Node& host) : host_(&host) {}
    void ShowLoading() override;
    void HideLoading() override;

private:
    engine::Ref<engine::Node> host_;
    engine::Ref<ui::PageLoadingIndicator> indicator_;
    int depth_ = 0;
    bool hasCompletedOnce_ = false;
};

/// The game's blocking overlay.
class ShopLoadingController final : public engine::Object, public LoadingController {
public:
    void ShowLoading() override;
    void HideLoading() override;
};

}  // namespace shop
