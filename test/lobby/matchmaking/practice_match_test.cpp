#include "app/scenes/city_scene_loader.h"
#include "engine/app/app.h"
#include "engine/device/device.h"
#include "engine/link/socket_io.h"
#include "engine/view/button.h"
#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "foundation/devtools/dev_options.h"
#include "foundation/services/game_events.h"
#include "lobby/join/match_type_data_provider_service.h"
#include "lobby/matchmaking/game_server_config_container_service.h"
#include "lobby/matchmaking/get_match_info_request.h"
#include "lobby/matchmaking/match_making_controller.h"
#include "lobby/matchmaking/running_match.h"
#include "lobby/matchmaking/server_authoritative_matchmaking_page_controller.h"
#include "match/transport/link/game_server_connection_service.h"
#include "test/support/home_test.h"
#include "ui/links/deep_link_manager.h"
#include "ui/navigation/pages_holder_and_navigator.h"
#include "ui/popups/popup_message.h"
#include "ui/util/player_golden_name.h"

using namespace lobby;
using foundation::ServiceLocator;

namespace {

constexpr auto kMatch = "ServerAuthoritativeGameplay";

/// The whole game and its servers: from the home page into a match.
struct WayIntoAMatch : test::HomeTest {
    const MatchMaker& Maker() { return ServiceLocator::Find<MatchMakingController>().GetMatchMaker(); }
    int Seated() {
        return world.Find<ServerAuthoritativeMatchmakingPageController>()->GetNode().Find<WaitingTable>()->Taken();
    }
    engine::Json Ask(const char* method, const std::string& path, const std::string& body = "",
                     const std::string& token = foundation::Data<foundation::AccessToken>()) {
        std::optional<engine::HttpResponse> answer;
        engine::HttpPort::Get().Send({.method = method,
                                      .url = server.Address() + path,
                                      .headers = {{"Authorization", "Bearer " + token}},
                                      .body = body},
                                     {&world, [&](const engine::HttpResponse& given) { answer = given; }});
        EXPECT_TRUE(RunUntil([&] { return answer && answer->status < 300; })) << path;
        return engine::Json::Parse(answer.value().body);
    }
    int Page() { return ui::PageStripState::Get().currentPageIndex; }
};

TEST_F(WayIntoAMatch, ADeveloperIsGivenAMatchWithoutASearch) {
    ComeHome();
    const auto options =
        devtools::DevelopmentOptionsDefinition::Find("Features.MatchMaking.MatchMakingDevOptions")->Options();
    const auto run = [&](const char* name) {
        for (auto& option : options)
            if (option.option.commandName == name) option.function.Invoke({});
    };
    run("Log Connections");
    EXPECT_NE(log.find("socket io connection : False"), log.npos);
    run("Open Friendly Lobby");
    EXPECT_TRUE(Says("مهمون من")) << log;
    foundation::Popups().CloseAllPopups();
    run("Ask Game Server For Match");
    ASSERT_TRUE(RunUntil([&] { return world.ActiveScene() == kMatch; })) << log;
    EXPECT_NE(log.find("ForcedMatchMake received from server"), log.npos);
    EXPECT_TRUE(RunUntil([&] { return log.find("StartGameSuccessResponseModel") != log.npos; })) << log;
}

TEST_F(WayIntoAMatch, WithoutCoinsAPlayerCanOnlyLead) {
    ComeHome();
    server.Do([&] { server.players.Give(me, "coin", -server.players.Amount(me, "coin")); });
    const auto search = [](const char* as) {
        foundation::SetData<foundation::DesiredMatchTypeName>("server_authoritative_god");
        foundation::Raise(StartServerAuthoritativeMatchmakingEvent("server_authoritative_god", as));
    };
    search("player");
    ASSERT_TRUE(Says("موجودی کافی نیست")) << log;
    foundation::Popups().CloseAllPopups();
    EXPECT_FALSE(Maker().IsInMatchmaking());
    search("god");
    EXPECT_TRUE(RunUntil([&] { return Page() == int(ui::GamePages::SERVER_AUTHORITATIVE_MATCHMAKING); })) << log;
}

TEST_F(WayIntoAMatch, FromTheStartButtonToTheTableAndBackAfterAFall) {
    ComeHome();
    Tap("Start");
    ASSERT_TRUE(RunUntil([&] { return world.ActiveScene() == kMatch; })) << log;
    EXPECT_FALSE(Maker().IsInMatchmaking());
    ASSERT_TRUE(RunUntil([&] { return log.find("StartGameSuccessResponseModel") != log.npos; })) << log;
    EXPECT_TRUE(RunUntil([&] { return Has("HandleButton"); })) << "the panel for pings";
    EXPECT_TRUE(RunUntil([] { return !foundation::Data<foundation::StickerInventory>().empty(); }))
        << "a new player's stickers";

    const std::string type = foundation::Data<foundation::DesiredMatchTypeName>();

    // After a crash the server takes the player for seated for some seconds. Then only the queue says so, for the way
    // back is offered from there.
    EXPECT_TRUE(Ask("GET", "/api/match/type/21/can_join/").Has("servers"));

    // The game ended in the middle of it, and is started anew.
    auto gone = ServiceLocator::Find<match::GameServerConnectionService>().DisconnectAsync();
    ASSERT_TRUE(RunUntil([&] { return gone.Done(); }));
    const auto leftAt = log.size();
    foundation::Listen<foundation::MainMenuLoaded_GameStartupEvent>(&world,
                                                                    [this] { log += "[the home page has started]"; });
    ServiceLocator::Find<foundation::SceneController>().RequestToChangeSceneToMeta(false);
    ASSERT_TRUE(Says("بازی‌ات هنوز ادامه دارد")) << log;
    ASSERT_TRUE(RunUntil([&] { return !world.Find<app::CitySceneLoader>(); })) << "the curtain";
    EXPECT_LT(log.find("RunningMatchesResponse", leftAt), log.find("[the home page has started]", leftAt));
    Picture("practice_rejoin");
    bool linkFollowed = false;
    ui::DeepLinkManager::Get().Serve(ui::DeepLinkType::JoinLobby,
                                     {&world, [&](const ui::DeepLink&) { linkFollowed = true; }});
    engine::Device::linkOpened.Raise("gloamtide://game?join_lobby?id!12");
    Settle(2);
    EXPECT_FALSE(linkFollowed) << "the question comes first";
    foundation::Popups().CloseAllPopups();  // no answer
    EXPECT_TRUE(RunUntil([&] { return linkFollowed; }));

    // As on another phone, which has no id in the match and comes out of a pocket.
    foundation::SetData<foundation::ClientGuid>("");
    engine::App::paused.Raise(false);
    Tap("Start");
    ASSERT_TRUE(Says("بازی‌ات هنوز ادامه دارد")) << log;
    foundation::SetData<foundation::DesiredMatchTypeName>("another");
    Tap("برمی‌گردم");
    EXPECT_TRUE(RunUntil([&] { return world.ActiveScene() == kMatch; })) << log;
    EXPECT_TRUE(foundation::Data<foundation::IsRejoining>());
    EXPECT_EQ(foundation::Data<foundation::DesiredMatchTypeName>(), type) << "its prices depend on it";

    // Once more, and this time the game server can't be asked for a while.
    server.network.SetOnline(false);
    ServiceLocator::Find<foundation::SceneController>().RequestToChangeSceneToMeta(false);
    ASSERT_TRUE(ComesHome());
    Settle(5);
    foundation::Popups().CloseAllPopups();
    Tap("Start");
    EXPECT_TRUE(RunUntil([&] { return Shows("به سرور وصل نشدیم"); }, 30)) << "a search would give the match up";
    Picture("practice_rejoin_unknown");
    foundation::Popups().CloseAllPopups();
    server.network.SetOnline(true);
    EXPECT_TRUE(RunUntil([&] { return Shows("بازی‌ات هنوز ادامه دارد"); }, 30)) << log;
}

TEST_F(WayIntoAMatch, AConnectionThatIsLostAgainWhileItComesBackLeadsNobodyHome) {
    ComeHome();
    Tap("Start");
    ASSERT_TRUE(RunUntil([&] { return log.find("StartGameSuccessResponseModel") != log.npos; })) << log;
    for (int frames = 0; frames < 8; ++frames) {
        for (bool isAgain : {false, true}) {
            server.network.SetOnline(false);
            server.network.SetOnline(true);
            if (!isAgain) test::RunFor(frames / 60.0);
        }
        test::RunFor(5);
        ASSERT_EQ(world.ActiveScene(), kMatch) << frames << " frames later";
    }
}

TEST_F(WayIntoAMatch, TheSeatMayBeGivenUpOnAnotherPhoneBeforeTheAnswer) {
    ComeHome();
    Tap("Start");
    ASSERT_TRUE(RunUntil([&] { return log.find("StartGameSuccessResponseModel") != log.npos; })) << log;
    ServiceLocator::Find<foundation::SceneController>().RequestToChangeSceneToMeta(false);
    ASSERT_TRUE(Says("بازی‌ات هنوز ادامه دارد")) << log;
    ASSERT_TRUE(RunUntil([&] { return !world.Find<app::CitySceneLoader>(); })) << "the curtain";
    Ask("POST", "/api/match/type/21/join_matchmaking/");
    Tap("برمی‌گردم");
    ASSERT_TRUE(Says("آن بازی تمام شده، یا روی دستگاه دیگرت")) << log;
    Picture("practice_rejoin_too_late");
}

TEST_F(WayIntoAMatch, AReturnThatFailsIsOfferedAgain) {
    ComeHome();
    Tap("Start");
    ASSERT_TRUE(RunUntil([&] { return log.find("StartGameSuccessResponseModel") != log.npos; })) << log;
    ServiceLocator::Find<foundation::SceneController>().RequestToChangeSceneToMeta(false);
    ASSERT_TRUE(Says("بازی‌ات هنوز ادامه دارد")) << log;
    ASSERT_TRUE(RunUntil([&] { return !world.Find<app::CitySceneLoader>(); })) << "the curtain";
    server.network.SetOnline(false);
    Tap("برمی‌گردم");
    ASSERT_TRUE(RunUntil([&] { return log.find("the game server can't be asked") != log.npos; }, 60)) << log;
    Settle();
    foundation::Popups().CloseAllPopups();
    server.network.SetOnline(true);
    EXPECT_TRUE(RunUntil([&] { return Shows("بازی‌ات هنوز ادامه دارد"); }, 30)) << log;
}

TEST_F(WayIntoAMatch, AGameServerThatIsGoneKeepsNobodyFromSearchingForEver) {
    ComeHome();
    foundation::SetData<foundation::ClientGuid>(match::Guid::New().Text());
    foundation::SetData<foundation::GameServerNetworkConfigJson>(
        R"({"transport": {"force_transport": "udp", "udp": "127.0.0.1:9", "connect_timeout_ms": 1}})");
    ServiceLocator::Find<match::GameServerConnectionService>().DisconnectAsync().Forget();
    const auto maySearch = [this] { return Result(ServiceLocator::Find<RunningMatch>().OfferBeforeSearch()); };
    EXPECT_FALSE(maySearch()) << "there may be a match";
    foundation::Popups().CloseAllPopups();
    epoch += 44 * 60'000;
    EXPECT_FALSE(maySearch());
    foundation::Popups().CloseAllPopups();
    epoch += 2 * 60'000;
    EXPECT_TRUE(maySearch()) << "no match lasts that long";
}

TEST_F(WayIntoAMatch, WhoDeclinesToReturnPlaysAnotherMatchAndIsNotAskedAgain) {
    const auto leaveForHome = [&] {
        ASSERT_TRUE(RunUntil([&] { return log.find("StartGameSuccessResponseModel") != log.npos; })) << log;
        ServiceLocator::Find<foundation::SceneController>().RequestToChangeSceneToMeta(false);
        ASSERT_TRUE(Says("بازی‌ات هنوز ادامه دارد")) << log;
        ASSERT_TRUE(RunUntil([&] { return !world.Find<app::CitySceneLoader>(); })) << "the curtain";
        log.clear();
    };
    ComeHome();
    Tap("Start");
    leaveForHome();
    foundation::Popups().CloseAllPopups();  // no answer

    Tap("FriendlyMatchButton");
    Tap("OpenLobbyButton");
    ASSERT_TRUE(Says("بازی‌ات هنوز ادامه دارد"))
        << "a friends' room would lead into another match";
    foundation::Popups().CloseAllPopups();
    Settle();

    Tap("Start");
    ASSERT_TRUE(Says("بازی‌ات هنوز ادامه دارد")) << log;
    Tap("نه، بماند");
    leaveForHome();
    Tap("نه، بماند");
    Settle();
    Tap("Start");
    EXPECT_TRUE(RunUntil([&] { return world.ActiveScene() == kMatch; })) << log;
}

TEST_F(WayIntoAMatch, AMatchThatEndedMeanwhileIsOfferedForItsResult) {
    ComeHome();
    Ask("POST", "/practice/matches/", R"({"speed": 20})");
    Tap("Start");
    ASSERT_TRUE(RunUntil([&] { return log.find("StartGameSuccessResponseModel") != log.npos; })) << log;
    ServiceLocator::Find<foundation::SceneController>().RequestToChangeSceneToMeta(false);
    ASSERT_TRUE(Says("بازی‌ات هنوز ادامه دارد")) << log;
    ASSERT_TRUE(RunUntil([&] { return !world.Find<app::CitySceneLoader>(); })) << "the curtain";
    world.Find<ui::Popup_Message>()->GetNode().At("Scrim").Find<engine::Button>()->Click();
    Settle(2);
    EXPECT_TRUE(Shows("بازی‌ات هنوز ادامه دارد")) << "a tap beside it answers nothing";
    foundation::Popups().CloseAllPopups();

    ASSERT_TRUE(RunUntil([&] { return !Ask("GET", "/practice/matches/")[0]["winner"].IsNull(); }, 300)) << log;
    Tap("Start");
    ASSERT_TRUE(Says("آخرین بازی‌ات تمام شد")) << log;
    Settle();
    Picture("practice_result_waits");
    Tap("دیدن نتیجه");
    EXPECT_TRUE(RunUntil([&] { return world.ActiveScene() == kMatch; })) << log;
    EXPECT_TRUE(RunUntil([&] { return log.find("FinishGameResponse") != log.npos; })) << log;
}

TEST_F(WayIntoAMatch, TwoDevicesOfAPlayerDoNotDisturbEachOthersSearch) {
    ComeHome();
    Ask("POST", "/practice/matches/", R"({"filling": 100000})");
    const std::string tablet =
        server.Do([&] { return server.players.Own({me, "tablet"})["credentials"]["access"].String(); });
    const auto searching = engine::SocketIoPort::Make();
    bool isThere = false;
    searching->joined.Add(&world, [&](std::string) { isThere = true; });
    searching->Connect(server.Address(), {.headers = {{"authorization", tablet}}});
    searching->Join("/");
    ASSERT_TRUE(RunUntil([&] { return isThere; }));
    const engine::Json lobby = Ask("POST", "/api/match/type/21/join_matchmaking/", "", tablet)["ticket"]["lobby_uuid"];
    Tap("Start");
    EXPECT_TRUE(Says("شاید روی دستگاهی دیگر")) << log;
    Picture("practice_searches_elsewhere");
    foundation::Popups().CloseAllPopups();

    // Where nobody else comes, this one's home page would have ended the search.
    ServiceLocator::Find<foundation::SceneController>().RequestToChangeSceneToMeta(false);
    ASSERT_TRUE(ComesHome());
    Settle(2);
    Ask("POST", "/practice/matches/", R"({"filling": 0})");
    searching->Emit("join_match_make_lobby", {engine::Json{{"match_uuid", lobby}}});
    ASSERT_TRUE(RunUntil([&] { return Ask("GET", "/practice/matches/").Size() == 1; })) << log;
    Settle(2);
    EXPECT_EQ(world.ActiveScene(), "Meta") << "only the tablet is called to the table";
}

TEST_F(WayIntoAMatch, AGoldenNameThatItsPlayerHidesIsPlainAtTheTable) {
    ComeHome();
    server.Do([&] {
        for (auto& person : server.Data("players.json").Items())
            server.players.Change(person["id"].Int(), {{"profile_theme", "golden"}});
        server.players.Change(me, {{"profile_theme", "golden"}, {"visible_name_theme", false}});
    });
    Tap("Start");
    ASSERT_TRUE(RunUntil([&] { return world.ActiveScene() == kMatch; })) << log;
    auto goldenNames = [&] {
        std::vector<std::string> names;
        for (auto* view : world.FindAll<ui::PlayerGoldenNameVornView>())
            names.push_back(view->GetNode().Find<engine::Label>()->Text());
        return names;
    };
    ASSERT_TRUE(RunUntil([&] { return goldenNames().size() >= 9; }));
    Settle(3);
    EXPECT_THAT(goldenNames(), testing::Not(testing::Contains("سارا")));
}

TEST_F(WayIntoAMatch, TheWayHomeFromAFailedSearchIsOneSlide) {
    ComeHome();
    Tap("Start");
    ASSERT_TRUE(RunUntil([&] { return Page() == 8; })) << log;
    Settle(1);
    ServiceLocator::Find<foundation::SceneController>().RequestToChangeSlideToMetaHome(false);
    auto* strip = world.Find<ui::PagesHolderAndNavigator>();
    EXPECT_TRUE(RunUntil([&] { return Page() == 2 && !strip->IsNavigationLocked(); }, 0.8));
}

TEST_F(WayIntoAMatch, TheStartUpFetchesTheMatchConfiguration) {
    ComeHome();
    EXPECT_TRUE(ServiceLocator::Find<MatchTypeDataProviderService>().GetMatchConfigurationData());
}

TEST_F(WayIntoAMatch, WhoLeavesTheQueueHoldsNoPlace) {
    ComeHome();
    Ask("POST", "/practice/matches/", R"({"filling": 100000})");  // nobody else comes, however slowly this runs
    auto waiting = [&] {
        auto request = GetMatchInfoRequest().Send();
        EXPECT_TRUE(RunUntil([&] { return request.Done(); }));
        return request.await_resume().data.value().players.size();
    };
    for (int time = 0; time < 2; ++time) {
        Tap("Start");
        ASSERT_TRUE(RunUntil([&] { return Page() == 8; })) << log;
        EXPECT_EQ(Seated(), 1);
        EXPECT_EQ(waiting(), 1u);
        Tap("خروج از صف");
        Tap("تأیید");
        ASSERT_TRUE(RunUntil([&] { return Page() == 2 && !Maker().IsConnected(); })) << log;
        EXPECT_EQ(waiting(), 0u);
    }
}

}  // namespace
