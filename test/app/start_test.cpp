/*
 * Plays the start of the game from launch to the home screen against the practice server, on good
 * days and bad. A test usually sets a fault or a configuration first, launches, answers the popup
 * it expects, heals the server and then checks that the player comes home. What was asked of the
 * server is counted through its list of calls, which shows both missing and needless requests.
 * Coming home doesn't mean that all data are there, so the tests wait separately for wallet,
 * badges and connections.
 */
#include "test/support/start_test.h"
#include "account/auth/user_account_manager.h"
#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "foundation/diagnostics/probes.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "match/transport/link/game_server_connection_service.h"
#include "net/cache/live_notify_response_cache.h"
#include "supporter/banner/support_banner_vorn_view.h"
#include "test/support/recording_device.h"
#include "test/support/shipped_data.h"
#include "ui/home/home_board.h"
#include "ui/popups/popup_message.h"
#include "ui/rtl/rich_text_link_opener.h"

namespace app {
namespace {

using foundation::ServiceLocator;
using practice::Fault;

struct Start : test::StartTest {};

TEST_F(Start, ANewPlayerComesHomeWithTheirCoins) {
    Launch();
    ASSERT_TRUE(ComesHome());
    auto& wallet = ServiceLocator::Find<inventory::InventoryWalletContainer>();
    // The coins may arrive after the home screen, so they are waited for.
    EXPECT_TRUE(RunUntil([&] { return wallet.AmountOf("coin") == 500; }));
    EXPECT_EQ(server.Calls("GET /api/common/configuration/time").size(), 1u);
}

TEST_F(Start, TheHomeScreenIsReadyWithTheWalletAndAsksAnewLater) {
    Launch();
    ASSERT_TRUE(ComesHome());
    EXPECT_TRUE(RunUntil(foundation::MetaReadinessProbe::IsContentReady));
    EXPECT_EQ(server.Calls("GET /api/player/wallet/").size(), 1u);
    // After 31 seconds the first answers are too old to be used again, so returning home asks for
    // the wallet a second time.
    loop.Run(31, 0.5);
    ServiceLocator::Find<foundation::SceneController>().RequestToChangeSceneToMeta(false);
    EXPECT_TRUE(RunUntil(foundation::MetaReadinessProbe::IsContentReady)) << "the curtain waits for it";
    EXPECT_EQ(server.Calls("GET /api/player/wallet/").size(), 2u);
}

TEST_F(Start, TheHomeScreenFetchesTheLiveBadges) {
    Launch();
    ASSERT_TRUE(ComesHome());
    EXPECT_TRUE(RunUntil([] { return ServiceLocator::Find<net::LiveNotifyResponseCache>().HasShopPackageBadge(203); }));
}

TEST_F(Start, WhatABadStartCostComesToTheHomePageLater) {
    // Without these data the home page would have too little on it to show what a bad start costs.
    for (const char* file : {"season.json", "boards.json", "starter_pack.json", "configuration.json", "shop.json"})
        test::UseShippedData(server, file);
    // Takes down what the home page shows as a set of names. The badge texts are part of the
    // names, so a changed badge makes a difference too.
    const auto shown = [this] {
        auto& home = ServiceLocator::Find<ui::HomeBoard>();
        std::set<std::string> names{"news: " + home.Badge(ui::HamburgerMenuItems::INBOX),
                                    "chats: " + home.Badge(ui::GamePages::SOCIAL)};
        if (world.Find<supporter::SupportBannerVornView>()) names.insert("banner");
        for (auto side : {ui::HomeIcon::Side::Left, ui::HomeIcon::Side::Right})
            for (auto& icon : home.Icons(side))
                names.insert(icon.name);
        return names;
    };
    Launch();
    ASSERT_TRUE(ComesHome());
    Settle(10);
    const auto usual = shown();

    // Cleared so that the search below finds the line of the second start and not that of the
    // first.
    log.clear();
    Restart();
    ASSERT_TRUE(RunUntil([&] { return log.find("Tasks.Fanout") != log.npos; }));
    // Set only after that line has appeared, so the restart gets this far before the server turns
    // busy.
    server.Fail("*", Fault::Parse("503 busy"));
    ASSERT_TRUE(ComesHome());
    Settle(10);
    // Makes sure that something is really missing. Otherwise the comparison at the end would prove
    // nothing.
    ASSERT_LT(shown().size(), usual.size());
    server.Heal();
    // Nobody taps anything in this minute: the missing parts must come by themselves.
    loop.Run(60, 0.1);
    EXPECT_EQ(shown(), usual);
    TakeErrors();
}

TEST_F(Start, WhatTheServerRefusesAtTheStartIsNotAskedForEachMinute) {
    const auto loads = {"GET /api/player/wallet/", "GET /api/reward/package/list_with_item/",
                        "GET /api/match/type/",    "GET /api/match/configuration/",
                        "GET /api/daily_reward/",  "GET /api/shop/configuration/",
                        "GET /api/season_pass/",   "GET /api/shop/package/starter"};
    for (const char* load : loads)
        server.Fail(load, Fault::Parse("403 forbidden"));
    Launch();
    ASSERT_TRUE(ComesHome());
    loop.Run(60, 0.1);
    // The counts after the first minute are the measure, not a fixed number, so more than one
    // attempt during the start is allowed. In the 200 seconds after that no call may be added.
    std::map<std::string, std::size_t> asked;
    for (const char* load : loads)
        asked[load] = server.Calls(load).size();
    loop.Run(200, 0.1);
    for (const char* load : loads)
        EXPECT_EQ(server.Calls(load).size(), asked[load]) << load;
    TakeErrors();
}

TEST_F(Start, TheLeadInSceneGivesWayToTheIntro) {
    server.Fail("*", Fault::Parse("500 broken"));  // so that the intro stays
    world.Load("SubIntro");
    ASSERT_TRUE(RunUntil([&] { return world.ActiveScene() == "Intro"; }));
    // For a moment both scenes are loaded: the intro is already active before the lead-in goes.
    EXPECT_TRUE(world.Loaded("SubIntro"));
    ASSERT_TRUE(RunUntil([&] { return !world.Loaded("SubIntro"); }));
    ASSERT_TRUE(Says("تلاش دوباره"));
    server.Heal();
    EXPECT_TRUE(ComesHome());
}

// The parameter is the fault, in the notation that Fault::Parse reads. A dropped connection, an
// error status and an unreadable answer must all end in the same popup.
struct WithoutAnAnswer : test::StartTest, testing::WithParamInterface<const char*> {};
TEST_P(WithoutAnAnswer, ItOffersAnotherAttempt) {
    server.Fail("*", Fault::Parse(GetParam()));
    Launch();
    ASSERT_TRUE(Says("ارتباط با سرور برقرار نشد"));
    // The back button must not close it, or the player would be left in the intro with nothing to
    // press.
    PressBack();
    EXPECT_TRUE(Shows("ارتباط با سرور برقرار نشد")) << "it must be answered";
    Tap("تلاش دوباره");
    server.Heal();
    EXPECT_TRUE(ComesHome());
    TakeErrors();  // answers that could not be read
}
INSTANTIATE_TEST_SUITE_P(Start, WithoutAnAnswer, testing::Values("drop", "500 broken", "garbage"));

TEST_F(Start, UnderMaintenanceItSaysWhyAndComesBack) {
    // The words after the error code are the server's own message and must reach the popup
    // unchanged.
    server.Fail("*", Fault::Parse("503 maintenance_mode تا ساعت ده برمی‌گردیم"));
    Launch();
    ASSERT_TRUE(Says("به‌روزرسانی سرور"));
    EXPECT_TRUE(Shows("تا ساعت ده برمی‌گردیم"));
    Picture("maintenance");
    // Pressing the button asks again. While maintenance lasts the same popup returns, and after
    // the healing it leads home.
    Tap("xButton");
    ASSERT_TRUE(Says("به‌روزرسانی سرور")) << "still";
    server.Heal();
    Tap("xButton");
    EXPECT_TRUE(ComesHome());
}

TEST_F(Start, AnOutdatedBuildStopsAtTheUpdate) {
    // The required version is set far above that of the running build.
    Configure(R"({"minimum_supported_bundle_version": 99, "json_config": [
        {"name": "update_popup", "config": {"title": "نسخهٔ تازه رسید"}},
        {"name": "change_log", "config": {"content": "صداهای شب و روز"}}]})");
    Launch();
    ASSERT_TRUE(Says("به‌روزرسانی"));
    EXPECT_TRUE(Shows("صداهای شب و روز"));
    Picture("outdated");
    EXPECT_FALSE(ComesHome(1));
    // The check comes before the sign-in, so an outdated build creates no guest account.
    EXPECT_TRUE(server.Calls("POST /api/player/signup/guest/").empty());
}

TEST_F(Start, TheUpdatePopupShowsItsMarkupAndOpensItsLinks) {
    // Records the links that are opened, so the tap can be checked by address.
    test::RecordingDevice links;
    // Mixes a heading, a list, bold and highlighted words, an image that leads nowhere and a link.
    // The text must show the result and none of the marks.
    Configure(R"json({"minimum_supported_bundle_version": 99, "json_config": [{"name": "update_popup", "config": {
        "content": "# تازه‌ها\n- **میزهای** تازه\n- ==دو برابر== سکه![](nowhere)[فهرست کامل همهٔ تغییرهای این نسخه را اینجا بخوان](https://a.example/news)"}}]})json");
    Launch();
    ASSERT_TRUE(Says("<b>میزهای</b>"));
    Picture("update_markup");
    EXPECT_FALSE(Shows("**") || Shows("# ") || Shows("]("));
    engine::Pointer::Tap(world.Find<ui::RichTextLinkOpener>()->GetNode());
    EXPECT_EQ(links.links, std::vector<std::string>{"https://a.example/news"});
}

TEST_F(Start, AClosedGameSaysWhy) {
    Configure(
        R"({"json_config": [{"name": "game_is_available", "config": {"is_available": false, "reason": "میزها را نو می‌کنیم"}}]})");
    Launch();
    ASSERT_TRUE(Says("میزها را نو می‌کنیم"));
    Picture("closed");
    // Back doesn't get past the notice; the offer to leave the game is there instead.
    PressBack();
    EXPECT_TRUE(Has("خروج"));
    EXPECT_FALSE(ComesHome(1));
}

// The second notice is meant for the main menu, so only the first and the third may appear during
// the start, in their order. The guest account is created only after both are confirmed.
TEST_F(Start, TheServersNoticesComeOneByOneAndMustBeConfirmed) {
    Configure(
        R"({"json_config": [{"name": "startup_popups", "config": {"data": [{"title": "یک", "confirm_button": "باشه"},
        {"title": "خانه", "confirm_button": "باشه", "place": "main-menu"}, {"title": "دو", "confirm_button": "باشه"}]}}]})");
    Launch();
    for (auto title : {"یک", "دو"}) {
        ASSERT_TRUE(Says(title));
        PressBack();
        EXPECT_TRUE(Shows(title));
        EXPECT_TRUE(server.Calls("POST /api/player/signup/guest/").empty());
        Tap("باشه");
    }
    EXPECT_TRUE(ComesHome());
}

TEST_F(Start, OfflineItSaysSoBeforeItAsksAnyone) {
    test::RecordingDevice device;
    // Set before the launch, so the game finds itself offline before its first request. No call at
    // all may reach the server.
    device.reach = engine::Device::Reach::None;
    Launch();
    ASSERT_TRUE(Says("اینترنت وصل نیست"));
    Settle(3);
    EXPECT_TRUE(server.Calls().empty());
    device.reach = engine::Device::Reach::Wifi;
    EXPECT_TRUE(ComesHome()) << "without another tap";
}

TEST_F(Start, GoesOnByItselfWhenTheServerIsBack) {
    // Once only the configuration fails and once everything does. In both cases the game must try
    // again without a tap.
    for (const char* call : {"GET /api/common/configuration/", "*"}) {
        server.Fail(call, Fault::Parse("503 busy"));
        Restart();
        ASSERT_TRUE(Says("ارتباط با سرور برقرار نشد")) << call;
        Settle(5);
        server.Heal();
        EXPECT_TRUE(ComesHome()) << call;
    }
}

TEST_F(Start, ALostSignInGoesOnByItselfWhenTheNetworkIsBack) {
    test::RecordingDevice device;
    // Only the sign-in fails here, so the start gets past the configuration before it stops.
    server.Fail("POST /api/player/signup/guest/", Fault::Parse("drop"));
    Launch();
    ASSERT_TRUE(Says("ورود به حساب نشد"));
    // The network goes away for three seconds and comes back. The server is healed before that, so
    // the attempt after the return can succeed.
    device.reach = engine::Device::Reach::None;
    Settle(3);
    server.Heal();
    device.reach = engine::Device::Reach::Wifi;
    EXPECT_TRUE(ComesHome());
}

TEST_F(Start, WhoComesBackToTheIntroIsNotSetUpTwice) {
    Launch();
    ASSERT_TRUE(ComesHome());
    // Kept to compare by address: after the second pass through the intro this must still be the
    // only manager, with no second one beside it.
    auto* manager = world.Find<ApplicationManager>();
    foundation::ServiceLocator::Find<foundation::SceneController>().RequestToChangeSceneToIntro();
    RunUntil([&] { return world.ActiveScene() == "Intro"; });
    ASSERT_TRUE(ComesHome());
    EXPECT_EQ(world.FindAll<ApplicationManager>(true), std::vector{manager});
    EXPECT_EQ(server.Calls("GET /api/common/configuration/time").size(), 1u);
    EXPECT_EQ(server.Calls("GET /api/player/wallet/").size(), 1u) << "the same player's data are there already";
}

TEST_F(Start, WhoSignsOutLeavesNoLineOpenForTheNextPlayer) {
    Launch();
    ASSERT_TRUE(ComesHome());
    auto& social = ServiceLocator::Find<net::SocketIOManager>();
    // Looks the service up at each call instead of keeping a reference, so it reads the current
    // client before and after signing out.
    auto linked = [] { return ServiceLocator::Find<match::GameServerConnectionService>().GetClient().IsConnected(); };
    ASSERT_TRUE(RunUntil([&] { return linked() && social.Connected; }));
    ServiceLocator::Find<account::UserAccountManager>().SignoutOfTheGame();
    // Checked without running the loop, so both lines must be closed by the time the call returns.
    EXPECT_FALSE(linked()) << "the game server knows a player by the line";
    EXPECT_FALSE(social.Connected);
    EXPECT_EQ(ServiceLocator::Find<inventory::InventoryWalletContainer>().AmountOf("coin"), 0);
    ASSERT_TRUE(Says("ورود مهمان"));
    Tap("As Guest");
    Tap("تایید");
    ASSERT_TRUE(ComesHome());
    EXPECT_TRUE(RunUntil([&] { return linked() && social.Connected; }))
        << "the same guest is back, and all is loaded anew";
}

TEST_F(Start, ANewPlayerIsLeftInPeaceUntilTheFirstMatch) {
    // Queues an offer, gives it half a second and tells whether it is on the screen.
    auto offer = [&] {
        foundation::Popups().EnqueuePopup<ui::Popup_Message>(
            foundation::PopupQueuePriority::SpecialOffer,
            [](ui::Popup_Message& popup) { popup.Setup({.Title = "پیشنهاد"}); });
        loop.Run(0.5);
        return Shows("پیشنهاد");
    };
    world.Define("Match", [](engine::Node&) {});
    Launch();
    ASSERT_TRUE(ComesHome());
    EXPECT_FALSE(offer());
    foundation::SetData<foundation::ProfileName>("سارا");
    // The match and the way back make the difference: afterwards the player is no longer new and
    // the same offer gets through.
    for (auto scene : {"Match", "Meta"}) {
        world.Load(scene);
        RunUntil([&] { return world.ActiveScene() == scene; });
    }
    loop.Frame();
    EXPECT_TRUE(offer());
}

TEST_F(Start, ARefusedSignInIsToldAndTriedAgain) {
    Launch();
    ASSERT_TRUE(ComesHome());
    // The first launch created the account, so entering the intro again signs in with a username
    // instead of signing up. That is the call to refuse.
    server.Fail("POST /api/player/signin/username/", Fault::Parse("401 invalid_credentials"));
    world.Load("Intro");
    ASSERT_TRUE(Says("ورود به حساب نشد"));
    // The popup must survive the back button, because its own button is tapped after the server
    // has been healed.
    PressBack();
    server.Heal();
    Tap("confirm");
    EXPECT_TRUE(ComesHome());
}

TEST_F(Start, ARefusedPasswordAndAFullWipeLeadHomeThroughTheSignInScene) {
    // Both ways out must return an AssertionResult, as the lambda's type is deduced from them. A
    // failure carries the log along.
    auto entersAsGuest = [&] {
        if (!Says("ورود مهمان")) return testing::AssertionFailure() << log;
        Tap("As Guest");
        Tap("تایید");
        return ComesHome();
    };
    Launch();
    ASSERT_TRUE(ComesHome());
    Settle();
    // Changed after the data have settled and before the intro is loaded, so the next sign-in uses
    // the wrong password.
    foundation::SetData<foundation::PasswordToken>("wrong");
    foundation::SetData<foundation::LastSignIn>("");
    world.Load("Intro");
    ASSERT_TRUE(Says("راه دیگر"));
    Tap("راه دیگر");
    ASSERT_TRUE(entersAsGuest());
    // Entering as a guest must replace the refused password, or the next start would fail in the
    // same way.
    EXPECT_NE(foundation::Data<foundation::PasswordToken>(), "wrong");

    Settle();
    // With all data wiped there is no password to refuse, so the sign-in scene comes without the
    // detour through the popup.
    foundation::WipeAllDataAndRestartTheGame();
    ASSERT_TRUE(entersAsGuest());
    EXPECT_TRUE(RunUntil([] { return ServiceLocator::Find<net::SocketIOManager>().Connected; }))
        << "the configuration is back";
}

TEST_F(Start, TheDeviceIdStandsInNoLogAndInNoFileThatOthersCanRead) {
    std::string wholeLog;
    // The reader is global and holds a reference to a local string, so it is taken away again
    // before the test ends.
    foundation::logReader = [&](auto, const std::string& line) { wholeLog += line; };
    engine::Device::Use(nullptr);
    Launch();
    ASSERT_TRUE(ComesHome());
    foundation::logReader = nullptr;
    const std::string id = foundation::Data<foundation::DeviceID>();
    // Proves that the log was really collected. Without this, an empty log would pass the next
    // check.
    EXPECT_NE(wholeLog.find("signup/guest"), wholeLog.npos);
    EXPECT_EQ(wholeLog.find(id), wholeLog.npos);

    // Writes the preferences out first, so that the search covers what is stored and not an older
    // state.
    engine::Preferences::Flush();
    using std::filesystem::perms;
    for (auto& file : std::filesystem::directory_iterator(engine::Folders::Persistent())) {
        // Files that others can't read are passed over: the id may stand there, as the game has to
        // keep it somewhere.
        if (!file.is_regular_file() || (file.status().permissions() & perms::others_read) == perms::none) continue;
        std::ifstream stream(file.path());
        EXPECT_EQ(std::string(std::istreambuf_iterator<char>(stream), {}).find(id), id.npos) << file.path();
    }
}

TEST_F(Start, ARefusedTokenIsRenewedOnTheWay) {
    // Only the first wallet request is refused. The token is then renewed once and the request
    // repeated, which makes two wallet calls and one refresh, without a popup to answer.
    server.Fail("GET /api/player/wallet/", Fault::Parse("401 token_not_valid access x1"));
    Launch();
    ASSERT_TRUE(ComesHome());
    EXPECT_TRUE(RunUntil([&] { return server.Calls("GET /api/player/wallet/").size() == 2; }));
    EXPECT_EQ(server.Calls("POST /api/player/token/refresh/").size(), 1u);
}

}  // namespace
}  // namespace app
