#pragma once
#include "engine/view/canvas.h"
#include "foundation/services/state_service.h"
#include "ui/navigation/single_page_controller.h"
#include "ui/util/frame_step.h"

namespace ui {

class MetaPageRefreshScheduler;

/// What of the strip outlives the home scene; whoever leaves that for a match resets it.
struct PageStripState final : foundation::StateService<PageStripState> {
    int currentPageIndex = 0;
    engine::Callback<void()> OnNavigatePage;  // after each slide
};

/// The home scene's pages, side by side on a strip. The camera looks at one of them and slides to the next; only those
/// on the way are drawn. What is asked last wins: the rest of an earlier way is forgotten.
///
/// To go somewhere, raise one of the events of navigation_events.h.
class PagesHolderAndNavigator final : public engine::Component {
public:
    static const engine::TypeOf<PagesHolderAndNavigator> type;
    static constexpr double SettleFractionOfTween = 0.4;  // of the slide; then the page counts as reached

    void NavigateToPage(GamePages page, Section targetSection) {
        ProcessCurrentPageThenNavigateToPageOfIndex(page, true, std::move(targetSection));
    }
    void ProcessCurrentPageThenNavigateToPageOfIndex(GamePages targetPage, bool shouldShowHudAndNav,
                                                     Section targetSection);
    bool IsNavigationLocked() const { return isNavigationLocked; }  // until the slide is over
    SinglePageController* Page(GamePages page) const {
        return std::size_t(page) < pages.size() ? pages[std::size_t(page)].Get() : nullptr;
    }
    /// For a page that has built new content: while it is hidden, the new animations stop too.
    void RefreshPageAnimators(SinglePageController& page);
    /// For a view that takes the whole screen, such as an open chat.
    void ShowHudAndNavigation(bool shown) {
        const bool pageHasThem = !IsMatchmakingPage(GamePages(PageStripState::Get().currentPageIndex));
        if (hudAndNavigation) hudAndNavigation->SetActive(shown && pageHasThem);
    }

    engine::Event<int> PageSettled;

    void OnCreate() override;
    void OnFrame(double) override;
    void AfterFrame(double) override;
    void OnDestroy() override;

private:
    /// Where the camera looks at a page. The pages follow each other as the words of a line do.
    double XOf(int page) const { return pageNavigationCoefficient * page; }
    void FitToScreen();
    engine::Task<> Navigate(int version, int target, bool shouldShowHudAndNav, Section targetSection);
    engine::Task<> Leave();
    bool IsLatest(int version) const { return version == navigationRequestVersion; }
    double StartSlide(int target);
    void Arrive();
    void NotifyPageSettled(int target);
    void ShowPages(int first, int last);

    std::vector<engine::Ref<SinglePageController>> pages;  // by their number; some may be missing
    engine::Ref<engine::Camera> mainCamera;
    engine::Ref<engine::Node> hudAndNavigation, touchBlockerObject;
    engine::Ref<MetaPageRefreshScheduler> refreshScheduler;
    double pageNavigationCoefficient = -1080;  // from one page to the next
    bool slideDirectlyToDistantPages = true, isNavigationLocked = false, hasNavigatedOnce = false;
    int navigationRequestVersion = 0;

    struct Slide {
        double from, to, seconds, elapsed = 0;
    };
    std::optional<Slide> slide_;
    int parked_ = -1;  // the page that was brought beside a distant target, so that the way is one page long
    std::vector<engine::Ref<SinglePageController>> entered_;  // got ready, and did not clean up yet
    std::map<SinglePageController*, std::vector<engine::Ref<engine::Component>>> stoppedAnimators_;
    std::optional<engine::Task<>> leaving_;
    std::size_t openPopupsCount = 0;  // when the back key went down
    bool isBeingPressed = false;
    FrameStep step_;
};

}  // namespace ui
