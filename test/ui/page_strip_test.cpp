/*
 * Puts a page strip, its navigation bar and a camera into a small scene and checks where the
 * camera stands, which pages are drawn and what the pages are told, and when. The fixture parses
 * the scene from JSON with one test page per GamePages value. The pages append their callbacks to
 * one static log that outlives a single test, so the fixture empties it after the first frame. The
 * tests step the loop themselves, which lets them look at a slide that is still under way.
 */
#include "engine/motion/skeleton_graphic.h"
#include "engine/view/layout.h"
#include "test/support/screen_test.h"
#include "ui/navigation/feature_activation_service.h"
#include "ui/navigation/navigation_controller.h"
#include "ui/popups/base_popup.h"
#include "ui/popups/popup_default_prefab.h"

using namespace engine;
using namespace ui;
using foundation::Raise;

namespace {

/// Notes what the strip tells it.
struct StripTestPage final : SinglePageController {
    static const TypeOf<StripTestPage> type;
    static inline std::vector<std::string> told;
    // While one of these is engaged, the matching method returns its result and the page stays
    // pending until the test calls Set(). An empty one falls through to the base class.
    std::optional<Completion<>> preparing, loading;  // it takes that long
    int loads = 0;

    void Tell(const char* what) { told.push_back(GetNode().name + " " + what); }
    Task<> PrepareState() override {
        Tell("prepares");
        return preparing ? preparing->Result() : SinglePageController::PrepareState();
    }
    void OnPageSettled() override { Tell("settled"); }
    // Plain navigation leaves no entry, so a test that compares the whole log sees this one just
    // where a section was asked for.
    void GoToSection() override {
        if (targetSectionType) Tell("opens its section");
    }
    Task<> OnBeforeStateChange() override {
        Tell("leaves");
        co_return;
    }
    // Counts before it waits, so loads is the number of loads begun, finished or not.
    Task<> OnChosen() override {
        ++loads;
        return loading ? loading->Result() : SinglePageController::OnChosen();
    }
};
const TypeOf<StripTestPage> StripTestPage::type{"Test.StripTestPage", {Base<SinglePageController>()}};
using Told = std::vector<std::string>;

struct PageStripTest : test::ScreenTest {
    PageStripTest() {
        std::string pages, paths, items;
        for (auto page : EnumAll<GamePages>()) {
            // SHOP has to be the first value and no matchmaking page, or the JSON arrays would
            // begin with a comma.
            const std::string name = EnumName(page), comma = page == GamePages::SHOP ? "" : ", ";
            pages += comma + R"({"name": ")" + name + R"(", "StripTestPage": {}, "Panel": {}})";
            paths += comma + '"' + name + '"';
            // Matchmaking pages get no button in the bar, so the tests reach them by
            // ChangePageEvent.
            if (!IsMatchmakingPage(page))
                items += comma + R"({"name": "to )" + name +
                         R"(", "template": "Navigation_Item", "NavigationItemPresenter": {"refrencePage": ")" + name +
                         R"("}})";
        }
        // The paths are relative to the node that holds them: from Bar, "../../../Strip" climbs
        // over Hud and Screen to Home and goes down to Strip.
        Node& scene =
            Template::Parse(
                R"({"name": "Home", "children": [
            {"name": "Camera", "Camera": {}},
            {"name": "Strip", "Canvas": {"mode": "World", "order": -1}, "children": [)" +
                pages + R"(],
             "PagesHolderAndNavigator": {"pages": [)" +
                paths +
                R"(], "mainCamera": "../Camera", "hudAndNavigation": "../Screen/Hud", "touchBlockerObject": "../Screen/Blocker"}},
            {"name": "Screen", "anchor": "stretch", "Canvas": {"order": 1}, "children": [
              {"name": "Hud", "anchor": "stretch", "children": [
                {"name": "Bar", "anchor": "bottomstretch", "size": [0, 230], "HorizontalGroup": {"align": "upperCenter"},
                 "NavigationController": {"pageHolderRefrence": "../../../Strip"}, "children": [)" +
                items + R"(]}]},
              {"name": "Blocker", "anchor": "stretch", "TouchArea": {}}]}]})")
                .Build(Root());
        strip = scene.FindBelow<PagesHolderAndNavigator>();
        bar = scene.FindBelow<NavigationController>();
        camera = &scene.At("Camera");
        hud = &scene.At("Screen/Hud");
        loop.Frame();
        StripTestPage::told.clear();
    }
    // The cast is unchecked. It holds because the scene gives each page node a StripTestPage.
    StripTestPage& Page(GamePages page) { return static_cast<StripTestPage&>(*strip->Page(page)); }
    /// Where the camera is, in pages.
    double At() { return camera->rect.position.x / -1080; }
    // Strings together the numbers of the pages whose canvas is enabled, in enum order: "12" is
    // SOCIAL and HOME. It can be read without doubt as long as those numbers have one digit.
    std::string Drawn() {
        std::string drawn;
        for (auto page : EnumAll<GamePages>())
            if (Page(page).GetNode().Find<Canvas>()->Enabled()) drawn += std::to_string(int(page));
        return drawn;
    }
    // Empties the log as it reads it, so each call returns what came since the last.
    Told Heard() { return std::exchange(StripTestPage::told, {}); }
    bool QueueBlocked() { return popups->IsQueueBlocked(foundation::NotOnHomeQueueBlocker); }

    Ref<PagesHolderAndNavigator> strip;
    Ref<NavigationController> bar;
    Ref<Node> camera, hud;
};

// HOME is page 2 and SOCIAL page 1, so the camera goes from x = -2160 to -1080.
TEST_F(PageStripTest, BeginsAtHomeAndSlidesToTheNeighbour) {
    EXPECT_EQ(At(), 2);
    EXPECT_FALSE(strip->IsNavigationLocked());
    EXPECT_FALSE(QueueBlocked());
    Tap("to HOME");
    EXPECT_EQ(Heard(), Told{}) << "the chosen button leads nowhere";

    Pointer::Tap(bar->Item(GamePages::SOCIAL)->GetNode());
    EXPECT_EQ(Heard(), (Told{"HOME leaves", "SOCIAL prepares"}));
    EXPECT_TRUE(strip->IsNavigationLocked());
    EXPECT_EQ(Drawn(), "12");
    // The page hears that it has settled between 0.2 and 0.25 s, well before the slide ends. The
    // lock outlasts that call and is gone by 0.6 s.
    loop.Run(0.2);
    EXPECT_EQ(Heard(), Told{});
    loop.Run(0.05);
    EXPECT_EQ(Heard(), Told{"SOCIAL settled"});
    EXPECT_TRUE(strip->IsNavigationLocked());
    loop.Run(0.35);
    EXPECT_EQ(At(), 1);
    EXPECT_FALSE(strip->IsNavigationLocked());
    EXPECT_EQ(Drawn(), "1");
    EXPECT_TRUE(QueueBlocked()) << "popups that wait open at home only";
    Raise(GoToHomeEvent());
    Settle();
    EXPECT_FALSE(QueueBlocked());
}

// From page 0 to page 4 the camera first jumps to 3, next to its goal, and the shop is moved there
// with it. The slide then covers one page width, with just the two pages "04" drawn.
TEST_F(PageStripTest, JumpsToADistantPageInOneStep) {
    Raise(GoToShopEvent());
    Settle(1);
    Raise(GoToLeaderboardEvent());
    EXPECT_EQ(Drawn(), "04");
    EXPECT_NEAR(At(), 3, 1e-6) << "the shop came along";
    EXPECT_NEAR(Page(GamePages::SHOP).GetNode().rect.position.x, camera->rect.position.x, 1e-6);
    loop.Run(0.56);
    EXPECT_EQ(At(), 4);
    EXPECT_EQ(Page(GamePages::SHOP).GetNode().rect.position.x, 0) << "and went back";
}

TEST_F(PageStripTest, HiddenPagesDoNotAnimate) {
    Node& shop = Page(GamePages::SHOP).GetNode();
    auto& figure = shop.AddChild("Figure").Add<SkeletonGraphic>();
    auto& unused = shop.AddChild("Unused").Add<SkeletonGraphic>();
    // Has to come before the refresh, the last moment at which the two graphics differ: afterwards
    // both are disabled.
    unused.SetEnabled(false);
    strip->RefreshPageAnimators(Page(GamePages::SHOP));
    EXPECT_FALSE(figure.Enabled());
    Raise(GoToShopEvent());
    EXPECT_TRUE(figure.Enabled());
    EXPECT_FALSE(unused.Enabled()) << "the page switched it off itself";
    Settle(1);
    Raise(GoToHomeEvent());
    EXPECT_TRUE(figure.Enabled()) << "while it slides away";
    Settle(1);
    EXPECT_FALSE(figure.Enabled());
}

// CLAN is overtaken while it slides in and SOCIAL while it still prepares. Both are told to leave,
// but neither settles, and CLAN's section isn't opened either.
TEST_F(PageStripTest, TheLastWishCounts) {
    Page(GamePages::SOCIAL).preparing.emplace();
    bar->NavigateToPage(GamePages::CLAN, std::make_shared<VirtualCurrencySectionType>());
    loop.Run(0.1);
    bar->NavigateToPage(GamePages::SOCIAL);
    EXPECT_EQ(At(), 3) << "the first way ended at once";
    loop.Run(2);
    bar->NavigateToPage(GamePages::LEADERBOARD);
    // SOCIAL becomes ready after LEADERBOARD was chosen. If that still counted, the camera would
    // end at 1 instead of 4.
    Page(GamePages::SOCIAL).preparing->Set();
    Settle(3);
    EXPECT_EQ(At(), 4) << "a page that was ready too late changes nothing";
    EXPECT_EQ(Drawn(), "4");
    EXPECT_EQ(Heard(), (Told{"HOME leaves", "CLAN prepares", "CLAN leaves", "SOCIAL prepares", "SOCIAL leaves",
                             "LEADERBOARD prepares", "LEADERBOARD settled"}));
    Raise(GoToShopEvent(std::make_shared<VirtualCurrencySectionType>()));
    Settle(2);
    EXPECT_EQ(Heard().back(), "SHOP opens its section");
}

// HOME is 0.1 s into its slide when page 8 is asked for. The shop is dropped at once, pages 3 to 7
// stay undrawn, and the way takes no longer than one to a neighbour.
TEST_F(PageStripTest, PassesNoPageOnTheWayFromOneThatStillSlidesIn) {
    Raise(GoToShopEvent());
    Settle();
    Raise(GoToHomeEvent());
    loop.Run(0.1);
    Raise(ChangePageEvent(GamePages::SERVER_AUTHORITATIVE_MATCHMAKING));
    EXPECT_EQ(Drawn(), "28");
    loop.Run(0.56);
    EXPECT_EQ(At(), 8);
}

TEST_F(PageStripTest, TheSearchForAMatchHasTheScreenForItself) {
    Raise(ChangePageEvent(GamePages::MATCHMAKINGINDEX));
    Settle();
    EXPECT_FALSE(hud->Active());
    EXPECT_EQ(At(), 6);
    Raise(ReturnToHomeEvent());
    Settle();
    EXPECT_TRUE(hud->Active());
    EXPECT_EQ(At(), 2);
}

TEST_F(PageStripTest, BackKeyLeadsHomeUnlessAPopupTakesIt) {
    Raise(GoToShopEvent());
    Settle();
    Open<Popup_DefaultPrefab>();
    PressBack();
    EXPECT_EQ(At(), 0);
    Open<Popup_DefaultPrefab>();  // and the key in the same frame
    // No frame runs between opening the popup and the key, so the popup has to claim the key from
    // the moment it opens.
    Keyboard::Back(true);
    Keyboard::Back(false);
    Settle();
    EXPECT_EQ(At(), 0);
    PressBack();
    EXPECT_EQ(At(), 2);
}

// Choosing a page starts a load unless one is still running, and the spinner shows just for the
// first, when the page has no content yet.
TEST_F(PageStripTest, APageLoadsWhatItShowsWhenItIsChosen) {
    auto& clan = Page(GamePages::CLAN);
    auto spins = [&] {
        Node* spinner = clan.GetNode().Look("PageLoadingIndicator");
        return spinner && spinner->Active();
    };
    clan.loading.emplace();
    bar->NavigateToPage(GamePages::CLAN);
    EXPECT_TRUE(spins());
    bar->NavigateToPage(GamePages::HOME);
    bar->NavigateToPage(GamePages::CLAN);
    EXPECT_EQ(clan.loads, 1) << "it still loads";
    clan.loading->Set();
    loop.Run(0.1);
    EXPECT_FALSE(spins());
    // A fresh completion keeps the second load pending. Without it the spinner could be absent
    // merely because the load had ended.
    clan.loading.emplace();
    bar->NavigateToPage(GamePages::CLAN);
    EXPECT_EQ(clan.loads, 2);
    EXPECT_FALSE(spins()) << "there is something to see already";
}

// The scale is the smaller of width / 1080 and height / 1920. At 900 x 1200 that is 0.625, so the
// page is 900 / 0.625 = 1440 wide; at 540 x 1200 it is 0.5 and the page is 2400 high. The page's
// origin stays at mid-screen, 450 and 270.
TEST_F(PageStripTest, FollowsAnotherScreen) {
    Raise(GoToShopEvent());
    Settle();
    Screen::Resize(900, 1200);
    Raise(GoToHomeEvent());
    Settle();
    EXPECT_NEAR(Page(GamePages::HOME).GetNode().rect.Size().x, 1440, 0.1);
    EXPECT_NEAR(LocalToScreen(Page(GamePages::HOME).GetNode(), {}).x, 450, 0.1);
    Screen::Resize(540, 1200);
    EXPECT_NEAR(Page(GamePages::HOME).GetNode().rect.Size().y, 2400, 0.1);
    EXPECT_NEAR(LocalToScreen(Page(GamePages::HOME).GetNode(), {}).x, 270, 0.1);
}

struct ActivationTest : PageStripTest {
    // The scene already stands when a test calls this, so strip and bar must ask for the service
    // when they navigate, not when they are built.
    FeatureActivationService& Service() {
        static const Json config{{"fa", Json{{"pages", Json{{"CLAN", false}}}}}};
        return foundation::ServiceLocator::Register(Make<FeatureActivationService>(config));
    }
};

// Pages and menu items that the config doesn't name count as active. A page switched off is
// refused by the bar and by the event alike, before the current page is told to leave.
TEST_F(ActivationTest, PagesMayBeSwitchedOff) {
    FeatureActivationService& service = Service();
    EXPECT_FALSE(service.IsPageActive(GamePages::CLAN));
    EXPECT_TRUE(service.IsPageActive(GamePages::SHOP));
    EXPECT_TRUE(service.IsHamburgerMenuItemActive(HamburgerMenuItems::RULES));
    bar->NavigateToPage(GamePages::CLAN);
    Raise(ChangePageEvent(GamePages::CLAN));
    EXPECT_EQ(Heard(), Told{});
    service.SetPageActivationState(GamePages::CLAN, true);
    bar->NavigateToPage(GamePages::CLAN);
    EXPECT_EQ(Heard().back(), "CLAN prepares");
}

}  // namespace
