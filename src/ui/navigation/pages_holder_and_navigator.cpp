/*
 * Moves a camera along a row of pages and tells each page when to get ready, settle and clean up.
 * Each request takes a new version number and runs as a coroutine: the pages entered before clean
 * up, the target prepares, and the slide starts. After each wait the run checks its version and
 * ends if a newer request has come. AfterFrame moves the camera, independently of that coroutine,
 * and Arrive ends the slide and unlocks navigation. The current index in PageStripState changes
 * only after StartSlide, which still reads it as the page being left.
 */
#include "ui/navigation/pages_holder_and_navigator.h"

#include <cmath>

#include "engine/motion/skeleton_graphic.h"
#include "engine/motion/tween.h"
#include "engine/view/layout.h"
#include "engine/view/pointer.h"
#include "foundation/diagnostics/probes.h"
#include "foundation/diagnostics/startup_timeline.h"
#include "foundation/screens/back_key.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/log.h"
#include "ui/navigation/back_on_home_page.h"
#include "ui/navigation/meta_page_refresh_scheduler.h"
#include "ui/util/player_golden_name.h"

using namespace engine;
using foundation::StartupTimeline;

namespace ui {

const TypeOf<SinglePageController> SinglePageController::type{
    "Features.Navigation.SinglePageController",
    {Base<BaseView>(), Operation("OnBackButtonPressed", &SinglePageController::OnBackButtonPressed)}};
const TypeOf<PagesHolderAndNavigator> PagesHolderAndNavigator::type{
    "Features.Navigation.PagesHolderAndNavigator",
    {Field("pages", &PagesHolderAndNavigator::pages), Field("mainCamera", &PagesHolderAndNavigator::mainCamera),
     Field("hudAndNavigation", &PagesHolderAndNavigator::hudAndNavigation),
     Field("touchBlockerObject", &PagesHolderAndNavigator::touchBlockerObject),
     Field("slideDirectlyToDistantPages", &PagesHolderAndNavigator::slideDirectlyToDistantPages)}};

namespace {

/// A page's own work, whose failure must not keep the player from going on.
Task<> Through(Task<> work) {
    // The task is taken by value, so this coroutine's frame owns it for as long as it is awaited.
    try {
        co_await work;
    } catch (...) {
        LogException("page");
    }
}

// Besides the two classes, a component counts if its registered type name contains "Shiny", so
// renaming such a type changes what stops on hidden pages.
bool IsAnimator(const Component& component) {
    if (dynamic_cast<const SkeletonGraphic*>(&component)) return true;
    if (dynamic_cast<const PlayerGoldenNameVornView*>(&component)) return true;
    return component.GetType() && component.GetType()->fullName.find("Shiny") != std::string::npos;
}

void BlockQueue(bool blocked) { foundation::Popups().SetQueueBlocked(foundation::NotOnHomeQueueBlocker, blocked); }

}  // namespace

void PagesHolderAndNavigator::OnCreate() {
    if (foundation::PrimitiveGameManager::PopupAndStateManagerInstance())
        BlockQueue(true);  // until the home page has settled
    FitToScreen();
    Screen::resized.Add(this, [this] { FitToScreen(); });
    refreshScheduler = &GetNode().Add<MetaPageRefreshScheduler>();
    refreshScheduler->Initialize(*this);
    Keyboard::backPressed.Add(this, [this] {
        isBeingPressed = true;
        // One that opened in this very frame, too
        openPopupsCount = std::max(openPopupsCount, foundation::Popups().GetOpenPopupCount());
    });
    // OnFrame doesn't refresh the count while the key is down. A popup that was open at the press
    // and has closed by the release therefore still keeps the page from reacting to the same key
    // stroke. A release whose press wasn't seen here does nothing.
    Keyboard::backReleased.Add(this, [this] {
        if (!std::exchange(isBeingPressed, false) || openPopupsCount > 0) return;
        if (foundation::BackKey::Get().WasUsed()) return;
        for (auto& page : pages)
            if (page && page->isFocused) return page->OnBackButtonPressed();
    });
}

/// A page is as large as what the camera sees, and at least as large as pages are laid out for.
void PagesHolderAndNavigator::FitToScreen() {
    // The ends of a running slide were computed with the old page width, so it is finished before
    // the width changes.
    if (slide_) Arrive();
    // The larger value wins: an aspect of 0.5 gives 540 / 0.5 = 1080, while 0.5625 and above stay
    // at 960.
    mainCamera->size = std::max(960.0, 540 / Screen::Aspect());
    const Vec2 seen = mainCamera->Seen();
    // Only the sign depends on the layout direction. With 1080 seen across and kFromRight set,
    // page 2 lies at -2160.
    pageNavigationCoefficient = seen.x * (Layout::kFromRight ? -1 : 1);
    for (std::size_t i = 0; i < pages.size(); ++i)
        if (pages[i]) {
            Rect& rect = pages[i]->GetNode().rect;
            rect.anchorMin = rect.anchorMax = {0.5, 0.5};
            rect.SetSize(seen);
            rect.position = {XOf(int(i)), 0};
        }
    // Before the first navigation the camera is left alone; StartSlide then puts it on the target.
    if (hasNavigatedOnce) mainCamera->GetNode().rect.position.x = XOf(PageStripState::Get().currentPageIndex);
}

void PagesHolderAndNavigator::ProcessCurrentPageThenNavigateToPageOfIndex(GamePages targetPage,
                                                                          bool shouldShowHudAndNav,
                                                                          Section targetSection) {
    if (!Page(targetPage)) return foundation::LogWarning("the strip has no page {}", EnumName(targetPage));
    if (slide_) Arrive();  // the next slide begins where this one was to end
    // Set after Arrive, which clears it. A request that is overtaken leaves the lock on, and the
    // Arrive of the newer one takes it off.
    isNavigationLocked = true;
    BlockQueue(true);
    foundation::Popups().CloseAllClosablePopup(0);
    Navigate(++navigationRequestVersion, int(targetPage), shouldShowHudAndNav, std::move(targetSection)).Forget();
}

/// Lets the pages clean up that got ready. Whoever wants to go elsewhere meanwhile waits for the same.
Task<> PagesHolderAndNavigator::Leave() {
    // The list is emptied before the first wait, so each entry is cleaned up once. A page joins it
    // before its PrepareState ends, so OnBeforeStateChange can come while that is still running.
    for (auto& page : std::exchange(entered_, {})) {
        if (!page) continue;
        page->isFocused = false;
        co_await Through(page->OnBeforeStateChange());
    }
}

Task<> PagesHolderAndNavigator::Navigate(int version, int target, bool shouldShowHudAndNav, Section targetSection) {
    if (!leaving_ || leaving_->Done()) leaving_ = Leave();
    co_await leaving_->Finished();
    // A request overtaken here has not entered its page yet, so there is nothing to clean up for
    // it.
    if (!IsLatest(version)) co_return;

    const std::string number = std::to_string(target);
    StartupTimeline::Mark("Nav.Request." + number);
    foundation::FrameTimingProbe::BeginTransition(EnumName(GamePages(target)));
    refreshScheduler->OnPageNavigated(GamePages(target));
    hudAndNavigation->SetActive(shouldShowHudAndNav);
    SinglePageController& page = *pages[std::size_t(target)];
    page.targetSectionType = std::move(targetSection);
    page.isFocused = true;
    // Entered before PrepareState, so that the next request cleans this page up even if this run
    // is overtaken during the preparation.
    entered_.push_back(&page);
    StartupTimeline::Begin("Nav.PrepareState." + number);
    co_await Through(page.PrepareState());
    if (!IsLatest(version)) co_return;
    StartupTimeline::End("Nav.PrepareState." + number);

    // This must come before the index changes, because StartSlide takes the old index as its
    // starting page. Listeners of the event below already see the new one.
    const double distance = StartSlide(target);
    PageStripState::Get().currentPageIndex = target;
    foundation::Raise(PageWasChangedEvent(), this);
    // Nothing was awaited since the last check, but a listener of the event may itself have asked
    // for another page.
    if (!IsLatest(version)) co_return;
    // A slide of one page takes 0.55 s, so the page counts as settled after 0.22 s, while the
    // camera still moves. Without a slide AfterFrame has nothing to finish, so Arrive is called
    // here.
    if (distance > 0)
        co_await Seconds(slide_->seconds * SettleFractionOfTween);
    else
        Arrive();
    if (!IsLatest(version)) co_return;
    NotifyPageSettled(target);
    // The section opens 0.25 s per page plus 0.1 s after the slide began, less the time already
    // waited. For one page that is 0.35 - 0.22 = 0.13 s more, which is before the slide ends;
    // without a slide it is 0.1 s.
    co_await Seconds(0.25 * distance + 0.1 - 0.55 * distance * SettleFractionOfTween);
    if (IsLatest(version)) page.GoToSection();
}

/// Gives the way's length in pages. The first page is there at once.
double PagesHolderAndNavigator::StartSlide(int target) {
    Vec2& camera = mainCamera->GetNode().rect.position;
    const double pageWidth = std::abs(pageNavigationCoefficient);
    const bool first = !std::exchange(hasNavigatedOnce, true);
    // With the camera already on the target the distance below is 0, so the first page gets no
    // slide.
    if (first) camera.x = XOf(target);
    const int from = PageStripState::Get().currentPageIndex;
    const bool direct = !first && slideDirectlyToDistantPages && std::abs(target - from) > 1 && Page(GamePages(from));
    if (direct) {
        // The page that is being left moves beside the target, and the camera with it: nobody sees it.
        const int beside = target - (target > from ? 1 : -1);
        // From page 0 to page 3, page 0 and the camera both move to the place of page 2, and the
        // slide is one page long instead of three. The real page 2 stays hidden, and Arrive puts
        // page 0 back.
        Page(GamePages(from))->GetNode().rect.position.x = camera.x = XOf(beside);
        parked_ = from;
    }
    const double distance = std::abs(camera.x - XOf(target)) / pageWidth;
    // Allows for rounding, and keeps out a slide of zero seconds, by which AfterFrame would
    // divide.
    if (distance < 1e-6) return 0;
    // On a direct way only the target is named, as ShowPages also keeps the parked page; otherwise
    // all pages between the two are drawn.
    ShowPages(direct ? target : std::min(from, target), direct ? target : std::max(from, target));
    slide_ = {camera.x, XOf(target), 0.55 * distance};
    return distance;
}

void PagesHolderAndNavigator::OnFrame(double) {
    if (!isBeingPressed) openPopupsCount = foundation::Popups().GetOpenPopupCount();
}

void PagesHolderAndNavigator::AfterFrame(double) {
    const double step = step_.Next();
    if (!slide_) return;
    slide_->elapsed += step;
    // Capped at 1, so a long frame can't carry the camera past the target.
    const double share = std::min(slide_->elapsed / slide_->seconds, 1.0);
    mainCamera->GetNode().rect.position.x = slide_->from + (slide_->to - slide_->from) * Eased(Ease::OutExpo, share);
    if (share < 1) return;
    Arrive();
    // Reached only by a slide that ran to its end, not by one cut short by a new request or a
    // resize, nor by a jump without a slide.
    PageStripState::Get().OnNavigatePage();
}

/// The strip rests at its current page.
void PagesHolderAndNavigator::Arrive() {
    slide_.reset();
    mainCamera->GetNode().rect.position.x = XOf(PageStripState::Get().currentPageIndex);
    // parked_ is cleared before ShowPages below, which would otherwise keep that page drawn.
    if (const int parked = std::exchange(parked_, -1); parked >= 0)
        Page(GamePages(parked))->GetNode().rect.position.x = XOf(parked);
    isNavigationLocked = false;
    touchBlockerObject->SetActive(false);
    StartupTimeline::Mark("Nav.TouchUnblocked." + std::to_string(PageStripState::Get().currentPageIndex));
    foundation::MetaReadinessProbe::NotifyTouchUnblocked();
    ShowPages(PageStripState::Get().currentPageIndex, PageStripState::Get().currentPageIndex);
}

void PagesHolderAndNavigator::NotifyPageSettled(int target) {
    StartupTimeline::Mark("Nav.Settled." + std::to_string(target));
    // The block is lifted only for home, and before the page and the listeners hear that it has
    // settled.
    BlockQueue(GamePages(target) != GamePages::HOME);
    pages[std::size_t(target)]->OnPageSettled();
    PageSettled.Raise(target);
    if (GamePages(target) == GamePages::HOME && foundation::FlagsHolder::Get().IsMainMenuLoaded)
        foundation::Raise(BackOnHomePage(), this);
}

/// Draws and animates only these, and the one that lies beside its target. What is hidden goes on with its work.
void PagesHolderAndNavigator::ShowPages(int first, int last) {
    for (int i = 0; i < int(pages.size()); ++i) {
        SinglePageController* page = Page(GamePages(i));
        if (!page) continue;
        Canvas& canvas = page->GetNode().FindOrAdd<Canvas>();
        const bool shown = (i >= first && i <= last) || i == parked_;
        // A page whose state doesn't change is skipped, which saves searching all its components.
        if (canvas.SwitchedOn() == shown) continue;
        canvas.SetEnabled(shown);
        RefreshPageAnimators(*page);
    }
}

/// Starts again only what it has stopped: a page may have switched an animation off itself.
void PagesHolderAndNavigator::RefreshPageAnimators(SinglePageController& page) {
    auto& stopped = stoppedAnimators_[&page];
    auto* canvas = page.GetNode().Find<Canvas>();
    if (!canvas || canvas->SwitchedOn()) {
        // The list is emptied as it is used, and content destroyed while the page was hidden is
        // passed over.
        for (auto& animator : std::exchange(stopped, {}))
            if (animator) animator->SetEnabled(true);
        return;
    }
    for (Component* component : page.GetNode().FindAll<Component>()) {
        // What was stopped earlier is no longer switched on, so a second call for a hidden page
        // records only the new animators.
        if (!component->SwitchedOn() || !IsAnimator(*component)) continue;
        component->SetEnabled(false);
        stopped.push_back(component);
    }
}

void PagesHolderAndNavigator::OnDestroy() {
    auto* popups = foundation::PrimitiveGameManager::PopupAndStateManagerInstance();
    if (!popups) return;
    // This blocker stays set when the strip goes away, and popups still waiting in the queue are
    // dropped.
    popups->SetQueueBlocked(foundation::NotOnHomeQueueBlocker, true);
    popups->ClearPopupQueue();
}

}  // namespace ui
