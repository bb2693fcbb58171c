/*
 * Tests the scheduler that loads the pages of the home scene in the background and refreshes them
 * later. RefreshTestPage counts the calls it gets and succeeds, fails or stays silent as its flags
 * say. The fixture builds a scene with two such pages, and the tests set IsMainMenuLoaded to let
 * the work begin. They then run the loop for set spans and compare the counters, so the spans
 * encode the scheduler's intervals and waits.
 */
#include "ui/navigation/meta_page_refresh_scheduler.h"
#include "foundation/application/look_again.h"
#include "foundation/settings/flags_holder.h"
#include "test/support/screen_test.h"
#include "ui/loading/loading_overlay.h"
#include "ui/navigation/pages_holder_and_navigator.h"

using namespace engine;
using namespace ui;

namespace {

/// A page whose data come and go as the test says.
struct RefreshTestPage final : SinglePageController {
    static const TypeOf<RefreshTestPage> type;
    bool initialized = false, succeeds = true, answers = true, refreshesOverTime = true;
    int initializations = 0, refreshes = 0;
    bool UsesBackgroundData() const override { return true; }
    bool IsDataInitialized() const override { return initialized; }
    bool RefreshesOverTime() const override { return refreshesOverTime; }
    // Not a coroutine itself: it counts the call and returns the task of Work, so failed and
    // unanswered tries are counted too.
    Task<bool> InitializeData() override {
        ++initializations;
        return Work();
    }
    Task<bool> RefreshData() override {
        ++refreshes;
        return Work();
    }
    Task<bool> Work() {
        // A wait of 1000 s is longer than any test runs, so the page doesn't answer within it.
        if (!answers) co_await Seconds(1000);
        if (!succeeds) throw std::runtime_error("no data");
        // Set on success alone, so a page that failed keeps asking for its first data.
        initialized = true;
        co_return true;
    }
};
const TypeOf<RefreshTestPage> RefreshTestPage::type{"Test.RefreshTestPage", {Base<SinglePageController>()}};

struct RefreshTest : test::ScreenTest {
    RefreshTest() {
        foundation::ServiceLocator::Register(Make<LoadingOverlay>());
        // An index into the scene's pages: 1 is Social, 2 is Home and 3 is Clan. Both test pages
        // thus start out of sight.
        PageStripState::Get().currentPageIndex = 2;
        Node& scene = Template::Parse(R"({"name": "Home", "children": [
            {"name": "Camera", "Camera": {}}, {"name": "Hud"}, {"name": "Blocker"},
            {"name": "Strip", "Canvas": {"mode": "World"}, "children": [{"name": "Social", "RefreshTestPage": {}}, {"name": "Clan", "RefreshTestPage": {}}, {"name": "Home", "SinglePageController": {}}],
             "PagesHolderAndNavigator": {"pages": [null, "Social", "Home", "Clan"], "mainCamera": "../Camera", "hudAndNavigation": "../Hud", "touchBlockerObject": "../Blocker"}}]})")
                          .Build(Root());
        social = scene.At("Strip/Social").Find<RefreshTestPage>();
        clan = scene.At("Strip/Clan").Find<RefreshTestPage>();
        scheduler = MetaPageRefreshScheduler::Instance;
    }
    bool Spins(const RefreshTestPage& page) { return page.GetNode().At("PageLoadingIndicator").ActiveSelf(); }
    Ref<RefreshTestPage> social, clan;
    Ref<MetaPageRefreshScheduler> scheduler;
};

TEST_F(RefreshTest, LoadsPagesOneAfterAnotherThenAnewInTheirTime) {
    loop.Run(5);
    EXPECT_EQ(social->initializations, 0) << "the home screen comes first";
    foundation::FlagsHolder::Get().IsMainMenuLoaded = true;
    loop.Run(1.1);
    EXPECT_EQ(social->initializations, 1);
    EXPECT_EQ(clan->initializations, 0);
    EXPECT_FALSE(Spins(*social));
    // The second page waits its turn, and its spinner shows that it has no data yet.
    EXPECT_TRUE(Spins(*clan));
    loop.Run(1.5);
    EXPECT_EQ(clan->initializations, 1);
    // Now 262.6 s have passed since the menu was loaded, and 15 s later it is 277.6 s. The refresh
    // of an unseen page has to fall between the two.
    loop.Run(260);
    EXPECT_EQ(social->refreshes, 0) << "nobody sees it";
    loop.Run(15);
    EXPECT_EQ(social->refreshes, 1);
    // From here the player is on the page, which shortens the interval: the next refresh comes by
    // itself within 92 s.
    PageStripState::Get().currentPageIndex = 1;
    scheduler->SetRefreshDueNow(GamePages::SOCIAL);
    loop.Run(1.1);
    EXPECT_EQ(social->refreshes, 2);
    loop.Run(92);
    EXPECT_EQ(social->refreshes, 3);

    // A page can opt out of refreshes by time, but a request still reaches it.
    social->refreshesOverTime = false;
    loop.Run(200);
    EXPECT_EQ(social->refreshes, 3);
    scheduler->RequestRefresh(GamePages::SOCIAL);
    loop.Run(1.1);
    EXPECT_EQ(social->refreshes, 4);
}

TEST_F(RefreshTest, WaitsLongerAfterEachFailure) {
    foundation::FlagsHolder::Get().IsMainMenuLoaded = true;
    social->succeeds = false;
    std::vector<int> tries;
    // Runs second by second and notes in which seconds a try began, so the gaps are exact to about
    // a second.
    for (int second = 0; second < 45; ++second) {
        const int before = social->initializations;
        loop.Run(1);
        if (social->initializations > before) tries.push_back(second);
    }
    ASSERT_EQ(tries.size(), 4u);
    // The first gap is left unchecked; after that the wait doubles, from 10 s to 20 s.
    EXPECT_NEAR(tries[2] - tries[1], 10, 1);
    EXPECT_NEAR(tries[3] - tries[2], 20, 1);
    EXPECT_TRUE(Spins(*social));
    EXPECT_EQ(TakeErrors().size(), 4u);
    social->succeeds = true;
    // If the doubling goes on, the next try is about 40 s after the last, which this span covers.
    loop.Run(41);
    EXPECT_FALSE(Spins(*social));
}

TEST_F(RefreshTest, AFailedRefreshIsTriedAgainUntilItSucceeds) {
    foundation::FlagsHolder::Get().IsMainMenuLoaded = true;
    loop.Run(5);
    social->succeeds = false;
    scheduler->RequestRefresh(GamePages::SOCIAL);
    // Leaves time for the requested refresh and one retry, both of which fail.
    loop.Run(8);
    EXPECT_EQ(social->refreshes, 2);
    EXPECT_EQ(TakeErrors().size(), 2u);
    social->succeeds = true;
    loop.Run(60);
    // One success settles the request. More refreshes in these 60 s would mean that it was still
    // pending.
    EXPECT_EQ(social->refreshes, 3);
}

TEST_F(RefreshTest, AfterALongTunnelTheReturnOfTheNetworkIsEnough) {
    foundation::FlagsHolder::Get().IsMainMenuLoaded = true;
    loop.Run(5);
    social->succeeds = false;
    scheduler->RequestRefresh(GamePages::SOCIAL);
    // The failures of this stretch make the waits long, so a retry by time alone couldn't be
    // expected soon.
    loop.Run(200);
    TakeErrors();
    social->succeeds = true;
    const int refreshes = social->refreshes;
    // The event cuts the current wait short, and the next try comes within about a second.
    foundation::Raise(foundation::LookAgain());
    loop.Run(1.1);
    EXPECT_EQ(social->refreshes, refreshes + 1);
}

TEST_F(RefreshTest, ALateAnswerCountsAsFailureAndHoldsNobodyUp) {
    foundation::FlagsHolder::Get().IsMainMenuLoaded = true;
    social->answers = false;
    // The page's answer is still far off, so the scheduler must have given up on it by itself. The
    // state says so: no longer initializing, with one failure.
    loop.Run(31.5);
    EXPECT_NE(scheduler->DescribeState().find(
                  "SOCIAL: initialized=false initializing=false refreshing=false refreshes=0 failures=1"),
              std::string::npos)
        << scheduler->DescribeState();
    loop.Run(1.5);
    EXPECT_EQ(clan->initializations, 1);
}

TEST_F(RefreshTest, WishesWaitForTheOverlay) {
    foundation::FlagsHolder::Get().IsMainMenuLoaded = true;
    loop.Run(5);
    {
        // The overlay is up as long as this object lives. The two wishes made meanwhile are kept,
        // not lost, and are served after the block ends.
        Loading loading;
        scheduler->RequestRefresh(GamePages::SOCIAL);
        // Arriving at the clan's page counts as a wish in itself; no refresh is requested for it.
        scheduler->OnPageNavigated(GamePages::CLAN);
        loop.Run(5);
        EXPECT_EQ(social->refreshes + clan->refreshes, 0);
    }
    loop.Run(1.5);
    EXPECT_EQ(social->refreshes, 1);
    EXPECT_EQ(clan->refreshes, 1) << "the clan's page wants fresh data each time";
}

}  // namespace
