/*
 * Shows banners in turn on the home page and on the waiting pages, loading further pages as they
 * are needed. Each presenter requests the first page itself and gives it to a BannerFeed, which
 * appends the later pages. The home page runs one endless loop over the feed. The waiting pages
 * keep a current index that a timer and two buttons move, and each button press restarts the
 * timer.
 */
#include "supporter/screens/rotating_banners.h"

#include "engine/kernel/template.h"
#include "supporter/banner/banner_reactions.h"
#include "supporter/banner/support_banner_view_manager.h"
#include "supporter/server/supporter_requesters.h"

using namespace engine;

namespace supporter {

using SupportBannerViewManager::CreateSupportBannerView;

const TypeOf<NavigationOptionsVornView> NavigationOptionsVornView::type{
    "Features.AdvanceSupporter.NavigationOptionsVornView",
    {Field("nextButton", &NavigationOptionsVornView::nextButton),
     Field("previousButton", &NavigationOptionsVornView::previousButton)}};
const TypeOf<MatchMakingSupportBannerSection> MatchMakingSupportBannerSection::type{
    "Features.AdvanceSupporter.MatchMakingSupportBannerSection",
    {Optional("covered", &MatchMakingSupportBannerSection::covered)}};

Task<> BannerFeed::TryLoadNextPage() {
    // Starts a request only if none is running, so two callers can't advance the page number twice
    // for one load.
    if (!loading_ || loading_->Done()) loading_ = LoadPage();
    return *loading_;
}

Task<> BannerFeed::LoadPage() {
    if (noMorePages) co_return;
    // The feed is built with page 1 and currentPage_ starts at 1, so the first load here asks for
    // page 2.
    const Banners page = co_await SupportBannersDataGetterRequester::Request(section_, ++currentPage_);
    noMorePages = page.empty();
    // Growth can move the vector's storage, so code that awaits a load should keep an index, not a
    // reference to a banner.
    banners.insert(banners.end(), page.begin(), page.end());
}

// The home page

Task<> MainMenuSupporterBannerPresenter::Present(Node& section) {
    const Banners firstPage = co_await SupportBannersDataGetterRequester::Request(SupportBannerSection::MainMenu, 1);
    if (firstPage.empty()) co_return;

    // The old child goes before feed_ is replaced: its rotation ends with it, and that rotation
    // holds a reference to the old feed.
    if (placement_) placement_->Destroy();
    placement_ = &Templates::Build("MainMenuSupportBannerSection", section);
    feed_ = Make<BannerFeed>(SupportBannerSection::MainMenu, firstPage);
    if (firstPage.size() > 1)
        RotateBannersAsync(*feed_, *placement_).Forget();
    else
        CreateSupportBannerView(firstPage[0], SupportBannerStyle::MainMenu, *placement_).FadeIn();
}

Task<> MainMenuSupporterBannerPresenter::RotateBannersAsync(BannerFeed& feed, Node& placement) {
    constexpr std::size_t kLookAhead = 2;
    Ref<SupportBannerVornView> shown;
    for (std::size_t index = 0;; index = (index + 1) % feed.banners.size()) {
        // Loads before the end is reached. With 5 banners the first load comes at index 3, since 3
        // + 2 >= 5. If it brings 5 more, the loop goes on to index 5; if it brings none, index 4
        // is followed by 0.
        if (index + kLookAhead >= feed.banners.size()) {
            co_await feed.TryLoadNextPage();
        }
        if (shown) shown->FadeOut();
        shown = &CreateSupportBannerView(feed.banners[index], SupportBannerStyle::MainMenu, placement);
        // The new banner stays hidden while the old one fades out, so the two don't show over each
        // other.
        shown->Hide();
        co_await Seconds(SupportBannerVornView::kFadeSeconds);
        shown->FadeIn();
        co_await Seconds(BaseData().GetDelayBetweenMainMenuPageSupportsRotation());
    }
}

// The waiting pages

Task<> MatchMakingSupporterBannerPresenter::Present(Node& placement) {
    // Ends the mark of an earlier call. If its first page arrives after this point, that call
    // finds its mark dead and leaves the newer carousel alone.
    request_.End();
    const LifeMark thisRequest = request_.Life();
    const Banners firstPage = co_await SupportBannersDataGetterRequester::Request(SupportBannerSection::MatchMaking, 1);
    if (firstPage.empty() || !thisRequest.Alive()) co_return;

    if (placement_) placement_->DestroyChildren();
    placement_ = &placement;
    // The old view was among the destroyed children, so ShowBanner must not try to fade it out.
    currentBannerView_ = nullptr;
    navigationView_ = &Templates::Build<NavigationOptionsVornView>(placement);
    navigationView_->nextButton->SetClick(this, &MatchMakingSupporterBannerPresenter::GoToNextBanner);
    navigationView_->previousButton->SetClick(this, &MatchMakingSupporterBannerPresenter::GoToPreviousBanner);
    feed_ = Make<BannerFeed>(SupportBannerSection::MatchMaking, firstPage);
    // Needs the feed and the navigation view set above, because it reads the banner from one and
    // updates the buttons of the other.
    ShowBanner(0);
    ResetAutoRotation();
}

void MatchMakingSupporterBannerPresenter::GoToNextBanner() {
    // Comes first because it ends everything under rotation_; after the next line it would also
    // stop the new turn while that waits for its page.
    ResetAutoRotation();
    GoToNextBannerInternal().StopWith(rotation_);
}

void MatchMakingSupporterBannerPresenter::GoToPreviousBanner() {
    ResetAutoRotation();
    // At the first banner only the timer restarts.
    if (currentIndex_ > 0) ShowBanner(currentIndex_ - 1);
}

void MatchMakingSupporterBannerPresenter::ResetAutoRotation() {
    rotation_.End();
    if (feed_->banners.size() > 1) AutoRotate(*placement_).StopWith(rotation_);
}

Task<> MatchMakingSupporterBannerPresenter::AutoRotate(Node&) {
    for (;;) {
        // A delay of 0 or less becomes 1 second, so the loop can't spin without a real pause.
        co_await Seconds(std::max(1, BaseData().GetDelayBetweenMatchmakingPageSupportsRotation()));
        // The banner stays while the player chooses a reaction for it.
        if (foundation::Popups().GetPopup<Popup_ChooseSupportReaction>()) continue;
        // The turn is tied to rotation_ as well, so a button press also stops a turn that waits
        // for a page. It is awaited so that the next delay starts after the turn.
        auto turn = GoToNextBannerInternal();
        turn.StopWith(rotation_);
        co_await turn;
    }
}

// At the last of 5 banners next is 5. If the paging has ended, it wraps to 0. Otherwise it loads a
// page and shows index 5 if one came; an empty page leaves the banner as it is, and the following
// turn wraps.
Task<> MatchMakingSupporterBannerPresenter::GoToNextBannerInternal() {
    const std::size_t next = currentIndex_ + 1;
    if (next >= feed_->banners.size()) {
        if (feed_->noMorePages) co_return ShowBanner(0);
        co_await feed_->TryLoadNextPage();
    }
    if (next < feed_->banners.size()) ShowBanner(next);
}

void MatchMakingSupporterBannerPresenter::ShowBanner(std::size_t index) {
    if (!placement_) return;
    currentIndex_ = index;
    if (currentBannerView_) currentBannerView_->FadeOut();
    currentBannerView_ = &CreateSupportBannerView(feed_->banners[index], SupportBannerStyle::MatchMaking, *placement_);
    currentBannerView_->FadeIn();
    // The new banner was added to the same node after the buttons, so they are moved behind it in
    // the child order again.
    navigationView_->GetNode().MakeLast();
    UpdateNavigationState();
}

void MatchMakingSupporterBannerPresenter::UpdateNavigationState() {
    const std::size_t count = feed_->banners.size();
    navigationView_->previousButton->interactable = currentIndex_ > 0;
    // At the last loaded banner the button stays usable while another page may exist: with 3
    // banners at index 2 it depends on noMorePages. A single banner disables it.
    navigationView_->nextButton->interactable = count > 1 && (currentIndex_ + 1 < count || !feed_->noMorePages);
}

void MatchMakingSupportBannerSection::OnCreate() {
    // Follows the node's actual children, so it needs no call from the presenter when banners come
    // or go. covered is optional in the template, hence the check.
    GetNode().childrenChanged.Add(this, [this] {
        if (covered) covered->SetActive(GetNode().Children().empty());
    });
}

void MatchMakingSupportBannerSection::Present() {
    if (!IsSupporterFeatureActive()) return;
    if (auto* carousel = RetrievePresenter<MatchMakingSupporterBannerPresenter>())
        carousel->Present(GetNode()).Forget();
}

}  // namespace supporter
