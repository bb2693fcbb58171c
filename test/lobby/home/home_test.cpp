#include "foundation/analytics/micro_events.h"
#include "foundation/application/feature_setup.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/settings/player_name_localization.h"
#include "foundation/settings/setting_data.h"
#include "foundation/settings/sounds.h"
#include "lobby/home/home_hud.h"
#include "lobby/home/install_home.h"
#include "lobby/home/state_main.h"
#include "match/core/entry/leaving.h"
#include "net/socket/socket_io_manager.h"
#include "settings/player/settings_manager.h"
#include "social/friends/add_friend_requester_service.h"
#include "test/support/account_test.h"
#include "test/support/fake_band.h"
#include "test/support/fake_socket_io.h"
#include "ui/home/home_board.h"
#include "ui/navigation/navigation_controller.h"
#include "ui/toasts/toasts_parent.h"

using namespace engine;
using namespace lobby;
using foundation::Raise;
using foundation::ServiceLocator;
using Item = ui::HamburgerMenuItems;

namespace {

/// The home scene of a player who has been here before.
struct HomeTest : test::AccountTest {
    HomeTest() {
        Service<settings::SettingsManager>();
        ServiceLocator::Find<account::XpSystemManager>().SetXpLevelData({{26, 0}, {27, 1000}, {28, 2000}});
        SignIn(7, {{"profile_name", "آرش کمانگیر"}, {"avatar", {{"current", "1"}}}, {"cup", 1280}, {"maturity", 1640}});
        wallet = &ServiceLocator::Find<inventory::InventoryWalletContainer>();
        wallet->InitializeCurrencies({{1, "coin", 24850}, {2, "gem", 320}});
        ServiceLocator::Find<foundation::FeatureInitBufferService>().MarkReady("xp");
        http.On("GET", "/api/player/wallet/", engine::Json::Object(), 503);  // the wallet stays as the test has it
        Service<ui::FeatureActivationService>();
        Service<ui::HomeBoard>();
        InstallHome();
        board = &ServiceLocator::Find<ui::HomeBoard>();
        foundation::FlagsHolder::Get().IsGameSetupAndReady = true;
        Enter();
    }
    void Enter() {
        if (scene) scene->Destroy();
        loop.Frame();
        scene = &Templates::Build("Meta", Root());
        popups->canvas = &scene->At("Popups");
        hud = scene->FindBelow<HomeHud>();
        loop.Run(0.25);
    }
    std::string Coins() { return scene->At("Front/Controls/Hud/Background/Coins/Text").Find<Label>()->Text(); }
    std::string Icons(const char* side) {
        std::string names;
        for (auto& icon : scene->At(std::string("Pages/Home/") + side + "/Content").Children())
            names += icon->name + " ";
        return names;
    }
    int Page() { return ui::PageStripState::Get().currentPageIndex; }

    Ref<Node> scene;
    Ref<inventory::InventoryWalletContainer> wallet;
    Ref<ui::HomeBoard> board;
    Ref<HomeHud> hud;
};

TEST_F(HomeTest, ShowsWhatAMatchBringsThatIsOverLaterThanItsPlayerLeft) {
    const auto pay = [this](int cups, int wins, int coins) {
        http.On("GET", "/api/player/7/", Player(7, {{"cup", cups}, {"city_wins", wins}}));
        const Json holding{{"amount", coins}, {"currency", {{"id", 1}, {"name", "coin"}}}};
        http.On("GET", "/api/player/wallet/", Json::Array({holding}));
    };
    pay(1280, 3, 24850);
    foundation::SetData<foundation::TotalPlayedGamesCount>(3);
    Enter();
    Raise(match::LeavingMatch());
    Enter();
    loop.Run(100);
    EXPECT_EQ(foundation::Data<foundation::CupCount>(), 1280);
    pay(1305, 4, 24920);
    loop.Run(70);
    EXPECT_EQ(foundation::Data<foundation::CupCount>(), 1305);
    EXPECT_EQ(Coins(), "۲۴٬۹۲۰");
}

TEST_F(HomeTest, ShowsWhoPlaysAndWhatTheyHave) {
    EXPECT_TRUE(foundation::FlagsHolder::Get().IsMainMenuLoaded);
    EXPECT_TRUE(Shows("آرش کمانگیر"));
    EXPECT_EQ(Coins(), "۲۴٬۸۵۰");
    for (auto [name, width, height] : {std::tuple("home", 1080, 1920), std::tuple("home_narrow", 1080, 2400),
                                       std::tuple("home_tablet", 1440, 1920)}) {
        Screen::Resize(width, height);
        Picture(name);
    }
    EXPECT_TRUE(Shows("۲۷")) << "the level";
    EXPECT_TRUE(Shows("۶۴۰ از ۱٬۰۰۰"));

    wallet->Deposit("coin", 1000);
    Raise(foundation::WalletDataWasUpdated());
    loop.Run(0.1);
    EXPECT_NE(Coins(), "۲۴٬۸۵۰") << "it runs there";
    EXPECT_NE(Coins(), "۲۵٬۸۵۰");
    Settle();
    EXPECT_EQ(Coins(), "۲۵٬۸۵۰");
    EXPECT_EQ(http.calls.size(), http.Count("GET", "/api/player/wallet/")) << "to show a name is not to change it";
}

TEST_F(HomeTest, TheLevelIsThereAtOnceAfterAMatch) {
    Settle(4);  // until the bar has filled up
    Enter();
    EXPECT_TRUE(Shows("۲۷"));
}

TEST_F(HomeTest, RewardsHoldTheCounters) {
    hud->SetCurrencyRefreshSuspended(false);
    hud->SetCurrencyRefreshSuspended(true);
    wallet->Deposit("coin", 150);
    foundation::SetData<foundation::ProfileName>(std::string("سارا"));
    Raise(foundation::WalletDataWasUpdated());
    Settle();
    EXPECT_TRUE(Shows("سارا"));
    EXPECT_EQ(Coins(), "۲۴٬۸۵۰");
    hud->IncreseCoinOrGemCount(50, "coin", true);
    Settle();
    EXPECT_EQ(Coins(), "۲۴٬۹۰۰");
    EXPECT_EQ(hud->GetCoinOrGemCount("coin"), 24900);
    hud->IncreseCoinOrGemCount(-50, "coin", false);
    EXPECT_EQ(Coins(), "۲۴٬۸۵۰") << "a step back isn't counted before the player's eyes";
    hud->SetCurrencyRefreshSuspended(false);
    hud->UpdateHUDData();
    Settle();
    EXPECT_EQ(Coins(), "۲۵٬۰۰۰");
    EXPECT_EQ(hud->GetCoinOrGemPosition("ruby"), Vec2{});
}

TEST_F(HomeTest, FeaturesHangThingsOnIt) {
    struct Feature final : Object {
        int opened = 0;
        void Open() { ++opened; }
    };
    Own<Feature> feature = Make<Feature>();
    ui::HomeIcon missions{.name = "missions",
                          .picture = "scroll",
                          .text = "مأموریت",
                          .order = 20,
                          .action = {feature.get(), &Feature::Open},
                          .badge = "4"};
    board->Show(missions);
    board->Show({.name = "daily",
                 .picture = "gift",
                 .text = "جایزهٔ روز",
                 .order = 10,
                 .action = {feature.get(), &Feature::Open}});
    board->SetBadge("daily", "1");
    board->SetBadge(ui::GamePages::SOCIAL, "3");
    board->SetBadge(Item::INBOX, "5");
    board->Serve(Item::INBOX, {feature.get(), &Feature::Open});
    board->Serve(ui::HomeButton::GameMode, {feature.get(), &Feature::Open});
    Screen::Resize(1080, 1920);
    Picture("home_full");
    EXPECT_EQ(Icons("Right"), "daily missions ");
    EXPECT_EQ(Icons("Left"), "");
    for (auto button : {"daily", "Inbox", "تغییر"})
        EXPECT_TRUE(Has(button) || Shows(button)) << button;
    Tap("daily");
    Tap("Inbox");
    Tap("Game Mode");
    EXPECT_EQ(feature->opened, 3);

    Enter();
    EXPECT_EQ(Icons("Right"), "daily missions ") << "they come back with the scene";
    board->Hide("missions");
    loop.Frame();
    EXPECT_EQ(Icons("Right"), "daily ");
    feature = nullptr;
    Enter();
    EXPECT_EQ(Icons("Right"), "");
    EXPECT_FALSE(Has("Inbox"));
}

TEST_F(HomeTest, AnIconIsOpenedByItsWholeCaptionAndByNoneOfAnothers) {
    std::string opened;
    for (const std::string name : {"a", "b"})
        board->Show(
            {.name = name, .picture = "gift", .text = "جایزه", .action = {board.Get(), [&, name] { opened += name; }}});
    loop.Frame();
    Layout::Update();
    for (auto& icon : scene->At("Pages/Home/Right/Content").Children()) {
        const Area square = icon->rect.Local(), caption = icon->At("Text").rect.Local();
        Pointer::Tap(LocalToScreen(*icon, {square.Center().x, square.Top() - 1}));
        Settle(1);
        Pointer::Tap(LocalToScreen(icon->At("Text"), {caption.Center().x, caption.y + 1}));
        Settle(1);
    }
    EXPECT_EQ(opened, "aabb");
}

TEST_F(HomeTest, IconsWithoutRoomLieBehindOneThatShowsTheirNews) {
    std::string opened;
    for (const std::string name : {"a", "b", "c", "d", "e"})
        board->Show(
            {.name = name, .picture = "gift", .text = "جایزه", .action = {board.Get(), [&, name] { opened += name; }}});
    board->SetBadge("e", "2");
    loop.Frame();
    EXPECT_EQ(Icons("Right"), "a b c More ");
    EXPECT_TRUE(scene->At("Pages/Home/Right/Content/More/Badge").Active());
    Tap("More");
    Tap("e");
    Settle();
    EXPECT_EQ(opened, "e");
    EXPECT_EQ(popups->GetOpenPopupCount(), 0);

    board->Hide("a");
    loop.Frame();
    EXPECT_EQ(Icons("Right"), "b c d e ");
}

TEST_F(HomeTest, TheMenuFoldsDownAndCloses) {
    Screen::Resize(1080, 1920);
    ServiceLocator::Find<ui::FeatureActivationService>().SetHamburgerMenuItemActivationState(Item::UPDATE_DATA, false);
    Tap("Menu");
    Picture("menu");
    EXPECT_FALSE(Has("UPDATE_DATA"));
    EXPECT_FALSE(Has("GIFT_CODE")) << "nobody serves it";
    Raise(ui::GoToShopEvent());
    loop.Frame();
    EXPECT_FALSE(Has("SETTINGS")) << "it is gone at once when the page changes";

    Tap("Menu");
    Tap("TEXT_TUTORIAL");
    Picture("tutorial");
    Tap("Understood");
    Tap("Menu");
    PressBack();
    EXPECT_FALSE(Has("SETTINGS"));
    EXPECT_EQ(Page(), 0) << "the back key belonged to the menu";
    PressBack();
    EXPECT_EQ(Page(), 2);
}

TEST_F(HomeTest, SignsOutOnlyWhoMeansIt) {
    Tap("Menu");
    Tap("LOGOUT");
    Tap("انصراف");
    EXPECT_EQ(scenes->went, "");
    Tap("Menu");
    Tap("LOGOUT");
    Tap("خارج می‌شوم");
    EXPECT_EQ(scenes->went, "Intro");
    EXPECT_EQ(foundation::Data<foundation::ProfileName>(), "");
}

TEST_F(HomeTest, StartWaitsForTheCostsButNotForEver) {
    foundation::AddStartupTask({.name = "GetMatchTypeData", .readyKey = "matchTypeDiscountData"});
    int started = 0;
    board->Serve(ui::HomeButton::Start, {board.Get(), [&] { ++started; }});
    Button& start = *scene->Named("Start")->Find<Button>();
    EXPECT_TRUE(start.interactable);

    Enter();
    Button& locked = *scene->Named("Start")->Find<Button>();
    locked.Click();
    EXPECT_EQ(started, 0);
    loop.Run(15);
    locked.Click();
    EXPECT_EQ(started, 1);

    Enter();
    Button& unlocked = *scene->Named("Start")->Find<Button>();
    EXPECT_FALSE(unlocked.interactable);
    ServiceLocator::Find<foundation::FeatureInitBufferService>().MarkReady("matchTypeDiscountData");
    loop.Frame();
    unlocked.Click();
    EXPECT_EQ(started, 2);
}

TEST_F(HomeTest, GoesStraightOnToTheNextMatch) {
    int started = 0;
    board->Serve(ui::HomeButton::Start, {board.Get(), [&] { ++started; }});
    Tap("Start");
    EXPECT_EQ(started, 1);
    foundation::FlagsHolder::Get().MustFindMatchAutomatically = true;
    Enter();
    EXPECT_EQ(started, 2);
    Enter();
    EXPECT_EQ(started, 2) << "once";
}

TEST_F(HomeTest, WhoComesFromAMatchSeesWhatItBrought) {
    loop.Run(3);
    EXPECT_EQ(http.Count("GET", "/api/player/7/"), 0u) << "the start has just fetched it";
    http.On("GET", "/api/player/7/", Player(7, {{"cup", 1305}, {"maturity", 2100}}));
    Raise(match::LeavingMatch());
    Enter();
    loop.Run(4);
    EXPECT_EQ(Coins(), "۷۰۰");
    EXPECT_TRUE(Shows("۱٬۳۰۵"));
    EXPECT_TRUE(Shows("۲۸")) << "the next level";
}

TEST_F(HomeTest, ShowsTheNameAsTheLanguageHasIt) {
    struct Pseudonyms final : Object, foundation::PlayerNameLocalizationService {
        std::string GetDisplayName(const std::string&) override { return "Archer"; }
    };
    Service<Pseudonyms>();
    hud->UpdateHUDData();
    EXPECT_TRUE(Shows("Archer"));
}

TEST_F(HomeTest, TellsOfNewFriends) {
    test::FakeSocketIo sockets;
    foundation::SetData<foundation::SocketIP>("http://social.example/social");
    Service<net::SocketIOManager>();
    Service<social::AddFriendRequesterImplementation>();
    Raise(foundation::GameFeaturesSetupSuccess());
    Raise(foundation::MetaSceneWasLoaded());
    sockets.Last().Accept();
    for (auto name : {"امید", "کاوه", "مینا"})
        sockets.Last().Push("friend_request_received", {{"sender", Json{{"profile_name", name}}}});
    sockets.Last().Push("friend_request_accepted", {{"sender", Json{{"id", 31}, {"profile_name", "رها"}}}});
    const std::vector<std::string> expected{"امید می‌خواهد با تو دوست شود.",
                                            "مینا می‌خواهد با تو دوست شود.",
                                            "رها درخواست دوستی‌ات را پذیرفت."};
    for (auto& text : expected) {
        loop.Run(1);
        EXPECT_TRUE(Shows(text));
        EXPECT_EQ(world.FindAll<ui::ToastItem>().size(), 1u) << "they cover nothing";
        loop.Run(2);
    }
    EXPECT_EQ(foundation::Data<foundation::Friends>(), std::vector{31}) << "the profile offers no second request";
}

TEST_F(HomeTest, TheMusicFollowsThePlayer) {
    auto& band = Service<test::FakeBand>();
    Raise(foundation::MetaSceneWasLoaded());
    EXPECT_EQ(band.music, "Meta") << "it doesn't wait for the home page's requests";
    Raise(foundation::MatchMakingStateLoaded());
    EXPECT_EQ(band.music, "MatchMaking");
    Raise(foundation::MatchMakingStateClosed());
    EXPECT_EQ(band.music, "Meta");
    Raise(foundation::UserLogout());
    EXPECT_EQ(band.music, "");
}

TEST_F(HomeTest, TwoQuickTapsOpenOneProfile) {
    std::vector<Callback<void()>> requests;
    board->openOwnProfile = {board.Get(), [&](Callback<void()> opened) { requests.push_back(opened); }};
    bool completed = false;
    hud->OnProfileClick({board.Get(), [&] { completed = true; }});
    hud->OnProfileClick();
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_FALSE(completed) << "not before the popup is there";
    requests[0]();
    EXPECT_TRUE(completed);
    Tap("Profile");
    EXPECT_EQ(requests.size(), 2u);
}

TEST_F(HomeTest, TheMenuCountsVisitsAndLeadsToTheGroups) {
    int visits = 0;
    foundation::Listen<analytics::VisitGiftCodePage>(board.Get(), [&] { ++visits; });
    board->Serve(Item::GIFT_CODE, [] {});
    for (auto entry : {"GIFT_CODE", "GROUP"}) {
        Tap("Menu");
        Tap(entry);
    }
    EXPECT_EQ(visits, 1);
    EXPECT_EQ(Page(), int(ui::GamePages::GROUP));
    EXPECT_FALSE(Has("GROUP"));
}

}  // namespace
