/*
 * Plays the search for a server-run match from the tap on the start button to its end: found,
 * given up, timed out, refused or cut off. The fixture builds the home scene on top of scripted
 * web answers, a fake socket and a fake game server, and the tests then push the messages a real
 * server would send. A search first asks whether the player may join, then opens the socket, joins
 * the queue over the web and enters the lobby through the socket with the ticket it got. Most
 * checks look at three things that have to agree afterwards: whether the search still runs,
 * whether the socket is gone, and how many requests to leave were sent.
 */
#include "engine/app/app.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/flags_holder.h"
#include "lobby/home/install_home.h"
#include "lobby/join/found_player_indicator_icon.h"
#include "lobby/join/match_type_data_provider_service.h"
#include "lobby/matchmaking/game_server_config_container_service.h"
#include "lobby/matchmaking/install_matchmaking.h"
#include "lobby/matchmaking/match_making_controller.h"
#include "lobby/matchmaking/server_authoritative_matchmaking_page_controller.h"
#include "match/transport/link/game_server_socket_reconnection_service.h"
#include "settings/player/settings_manager.h"
#include "test/support/account_test.h"
#include "test/support/fake_band.h"
#include "test/support/fake_socket_io.h"
#include "test/support/match_test.h"
#include "test/support/recording_device.h"
#include "ui/home/home_board.h"
#include "ui/navigation/pages_holder_and_navigator.h"

using namespace engine;
using namespace lobby;
using foundation::Data;
using foundation::Raise;
using foundation::ServiceLocator;
using foundation::SetData;

namespace {

// The lobby's id in the answer to joining. The socket has to send it back, and it becomes the id
// of the match once one is found.
constexpr auto kTicket = "0a1b2c3d-0000-4000-8000-00000000000a";
constexpr auto kLeave = "/api/match/type/41/leave_matchmaking/", kJoin = "/api/match/type/41/join_matchmaking/";

/// A player on the home page who may join a match; the test plays the servers.
struct MatchmakingTest : test::AccountTest {
    // Services come first, then the pages' installers and the settings, and the scene last,
    // because what is built with it looks for them. The event that the scene was loaded is raised
    // after one frame and starts the work of the home page.
    MatchmakingTest() {
        Service<settings::SettingsManager>();
        ServiceLocator::Find<account::XpSystemManager>().SetXpLevelData({{1, 0}, {2, 1000}});
        SignIn(7, {{"profile_name", "آرش"}, {"avatar", {{"current", "1"}}}});
        gameServer = &Service<test::FakeGameServer>();
        Service<match::GameServerReconnectionServiceImplementation>();
        foundation::FlagsHolder::Get().HasReceivedRiziJoinAblilityData =
            false;                                                           // an earlier test may have played a match
        http.On("GET", "/api/player/wallet/", engine::Json::Object(), 503);  // the wallet stays as the test has it
        Service<ui::FeatureActivationService>();
        Service<ui::HomeBoard>();
        InstallHome();
        InstallMatchmaking();
        maker = &ServiceLocator::Find<MatchMakingController>().GetMatchMaker();
        const Json mode{{"game_server_mode", "server_authoritative"}};
        // Both modes are run by the server, so the start button leads to this kind of search
        // unless a test sets another configuration.
        ServiceLocator::Find<GameServerConfigContainerService>().SetGameServerConfig(
            {{"normal_mode", mode}, {"god_mode", mode}});
        SetData<foundation::AgeClassificationCode>(2);
        SetData<foundation::MatchmakerSocketUrl>("https://match.example");
        // This limit is in minutes and the one below it in seconds: the tests wait 7 * 60 seconds
        // for the first and about 25 for the second.
        SetData<foundation::MatchmakerTimeout>(7);
        SetData<foundation::FailedMatchmakingTimeoutDuration>(25);
        SetData<foundation::RiziMatchTypeId>(41);
        foundation::FlagsHolder::Get().IsGameSetupAndReady = true;

        http.On("GET", "/api/match/type/", Json::Array({{{"id", 41}, {"name", "server_authoritative"}}}));
        http.On("GET", "/api/match/type/41/can_join/", {{"servers", Json::Array()}});
        http.On("GET", "/v1/api/match/type/server_authoritative/", {{"id", 41}});
        http.On("POST", kLeave, Script{204});
        http.On("POST", kJoin,
                {{"ticket", {{"lobby_uuid", kTicket}, {"player", Json::Array({"7"})}, {"user_label", "player"}}}}, 202);
        const char* names[] = {"نگار", "کاوه", "مریم", "Sam_77", "ساناز", "بردیا", "گلناز", "محمدحسین رضایی", "رها"};
        // Ids 101 to 109 get a name and a picture, the same ids that Players hands out after the
        // player's own 7.
        for (int i = 0; i < 9; ++i) {
            const Json profile{{"profile_name", names[i]}, {"avatar", {{"current", std::to_string(2 + i)}}}};
            http.On("GET", fmt::format("/api/player/{}/", 101 + i), Player(101 + i, profile));
        }

        Node& scene = Templates::Build("Meta", Root());
        // The pop-ups need the canvas of the new scene before anything in it can open one.
        popups->canvas = &scene.At("Popups");
        page = scene.FindBelow<ServerAuthoritativeMatchmakingPageController>();
        loop.Frame();
        Raise(foundation::MetaSceneWasLoaded());
        Settle();
    }
    using Script = test::FakeHttp::Script;

    // The player's own id is part of the count: Players(4) gives 7, 101, 102 and 103.
    static Json Players(int count) {
        Json list = Json::Array({"7"});
        for (int i = 1; i < count; ++i)
            list.Add(std::to_string(100 + i));
        return list;
    }
    // The newest connection. Tests wait until there is a link before they call this.
    test::FakeSocketIo::Link& Socket() { return sockets.Last(); }
    /// From the tap on the start button into the lobby.
    void StartAndWait() {
        Tap("Start");
        // An ASSERT that fails in here ends this helper but not the test that called it, so later
        // failures may just follow from the first.
        ASSERT_TRUE(RunUntil([&] { return !sockets.links.empty(); }));
        Socket().Accept();
        ASSERT_TRUE(RunUntil([&] { return !Socket().sent.empty(); }));
        EXPECT_EQ(Socket().sent[0].event, "join_match_make_lobby");
        EXPECT_EQ(Socket().sent[0].argument["match_uuid"], kTicket);
        Socket().Push("joined_match", Json::Object());
        Settle(1);
    }
    // The message carries the whole lobby, not just the newcomer, so count is the number of
    // players present afterwards.
    void Come(int count) {
        Socket().Push("user_joined_lobby", {{"player", Players(count)}, {"players", Players(count)}});
        Settle(0.3);
    }
    // The player's own seat is counted too, so someone waiting alone gives 1.
    int Seated() {
        int taken = 0;
        for (auto* seat : page->GetNode().FindAll<FoundPlayerIndicatorIcon>())
            taken += seat->Taken();
        return taken;
    }
    void GoHome() {
        Raise(ui::ReturnToHomeEvent());
        Settle();
    }
    int Page() { return ui::PageStripState::Get().currentPageIndex; }
    // A first request to leave is sent before any search, so tests compare with an earlier count
    // instead of expecting a fixed number.
    std::size_t Left() { return http.Count("POST", kLeave); }

    test::FakeSocketIo sockets;
    test::FakeGameServer* gameServer;
    // Belongs to the controller; the fixture only looks at it.
    const MatchMaker* maker;
    Ref<ServerAuthoritativeMatchmakingPageController> page;
};

TEST_F(MatchmakingTest, ANewPlayersFirstSearchIsCounted) {
    struct Statistics final : Object, foundation::EventListener {
        void OnEvent(const foundation::GameEvent& event, Object*) override {
            // As gives null for an event of another type, so a comparison adds one or nothing.
            first += event.As<analytics::Start1stMatchFunnel>() != nullptr;
            all += event.As<analytics::SimpleMatchMakingStarted>() != nullptr;
        }
        int first = 0, all = 0;
    };
    auto statistics = Make<Statistics>();
    ServiceLocator::Find<foundation::EventManager>().Register(statistics.get());
    SetData<foundation::IsThisUsersFirstGameplaySession>(1);
    StartAndWait();
    EXPECT_EQ(statistics->first, 1);
    EXPECT_EQ(statistics->all, 1);
}

TEST_F(MatchmakingTest, OthersComeAndTheMatchIsFound) {
    EXPECT_EQ(Left(), 1u) << "what the end of the game may have cut off";
    StartAndWait();
    EXPECT_EQ(Socket().options.headers, (decltype(Socket().options.headers){{"authorization", "access-7"}}));
    EXPECT_EQ(Page(), 8);
    EXPECT_EQ(http.Last("POST", kJoin).query, "team=player&version=1");
    EXPECT_EQ(Seated(), 1);
    EXPECT_TRUE(Shows("آرش"));
    EXPECT_TRUE(maker->IsInMatchmaking());
    Screen::Resize(1080, 1920);
    Picture("waiting_alone");
    // The back button does not lead off the waiting page; it is still page 8 afterwards.
    PressBack();
    EXPECT_EQ(Page(), 8);
    for (int count = 2; count <= 7; ++count)
        Come(count);
    EXPECT_EQ(Seated(), 7);
    EXPECT_TRUE(Shows("نگار"));
    EXPECT_TRUE(Shows("۷"));
    for (auto [name, width, height] :
         {std::tuple("waiting", 1080, 1920), {"waiting_narrow", 1080, 2400}, {"waiting_tablet", 1440, 1920}}) {
        Screen::Resize(width, height);
        Picture(name);
    }
    Screen::Resize(1080, 1920);
    Socket().Push("user_left_lobby", {{"players", Players(6)}});
    EXPECT_EQ(Seated(), 6);
    Come(10);
    // Twelve players are told to a page with ten seats. The surplus must be left out without
    // upsetting those who sit already.
    Come(12);
    EXPECT_EQ(Seated(), 10);

    // Leaves the question about leaving open, so that the match is found while the player still
    // hesitates.
    Tap("خروج از صف");
    const std::size_t left = Left();
    // The news arrives three times, twice over the socket and once from the game server. It must
    // be acted on once: a single request to leave the queue follows, and the socket is closed.
    Socket().Push("match_made", Json::Object());
    Socket().Push("match_made_broadcast", Json::Object());
    Raise(match::ReceivedMatchMadeFromGameServer());
    EXPECT_FALSE(maker->IsInMatchmaking());
    EXPECT_EQ(match::MatchSession::Get().matchId.Text(), kTicket);
    EXPECT_TRUE(Shows("بازی پیدا شد!"));
    Picture("waiting_found");
    EXPECT_FALSE(popups->CurrentPopup()) << "it is too late to leave";
    EXPECT_EQ(Left(), left + 1);
    EXPECT_TRUE(sockets.links.empty());
}

TEST_F(MatchmakingTest, WhoLeavesIsOutOfTheQueue) {
    // The band has to be in place before the search starts, or the change of music would go
    // unheard.
    auto& band = Service<test::FakeBand>();
    StartAndWait();
    Come(4);
    EXPECT_EQ(band.music, "MatchmakingBGM");
    Tap("خروج از صف");
    Tap("انصراف");
    EXPECT_TRUE(maker->IsInMatchmaking()) << "it was only a question";
    const std::size_t left = Left();
    Tap("خروج از صف");
    Picture("waiting_leave");
    Tap("تأیید");
    EXPECT_FALSE(maker->IsInMatchmaking());
    EXPECT_EQ(Page(), 2);
    EXPECT_EQ(band.music, "Meta") << "the playlist, which goes round";
    EXPECT_EQ(Left(), left + 1);
    EXPECT_TRUE(sockets.links.empty());
    // A connection that is lost after the player has left must not bring up a message about a
    // search that no longer exists.
    gameServer->connected = false;
    Raise(match::GameServerSocketDisconnected(match::DisconnectedReason::ConnectionLost));
    EXPECT_FALSE(Shows("ارتباط قطع شد")) << "nobody searches any more";
}

/// The server takes requests in the order in which they come: whoever leaves while the request to join is on its way
/// would be let in after all, and whoever starts anew would be thrown out again.
TEST_F(MatchmakingTest, ALateLeaveThrowsNobodyOut) {
    // Joining takes 3 seconds and leaving 2, which leaves room to give up and start anew while
    // answers are still on their way.
    http.On("POST", kJoin,
            Script{.status = 202, .body = Json{{"ticket", {{"lobby_uuid", kTicket}}}}.Text(), .delay = 3});
    http.On("POST", kLeave, Script{.status = 204, .delay = 2});
    const std::size_t left = Left();
    Tap("Start");
    ASSERT_TRUE(RunUntil([&] { return !sockets.links.empty(); }));
    Socket().Accept();
    ASSERT_TRUE(RunUntil([&] { return http.Count("POST", kJoin) == 1; }));
    // The request to join is out but not answered, so the request to leave has to be held back
    // until it is.
    ServiceLocator::Find<MatchMakingController>().LeaveMatchmaking();
    loop.Run(1);
    EXPECT_EQ(Left(), left + 1) << "that of the start: the next waits until the server has answered";
    Raise(StartServerAuthoritativeMatchmakingEvent("server_authoritative", "player"));
    // One more request to leave serves both the search that was given up and the one that starts
    // now.
    ASSERT_TRUE(RunUntil([&] { return Left() == left + 2; }));
    // One second is less than the 2 that leaving takes, so the new request to join must not have
    // gone out yet.
    loop.Run(1);
    EXPECT_EQ(http.Count("POST", kJoin), 1u);
    // The socket of the first search may still be listed, so this waits for one that has not been
    // accepted.
    ASSERT_TRUE(RunUntil([&] { return !sockets.links.empty() && !Socket().Joined("/"); }));
    Socket().Accept();
    ASSERT_TRUE(RunUntil([&] { return http.Count("POST", kJoin) == 2; }));
    // Long enough for late answers to arrive. Neither a third request to leave nor the end of the
    // new search may follow.
    loop.Run(10);
    EXPECT_EQ(Left(), left + 2);
    EXPECT_TRUE(maker->IsInMatchmaking());
}

TEST_F(MatchmakingTest, NobodyWaitsForEver) {
    StartAndWait();
    // The limit is 420 seconds. At 410 the search still runs, and the next ten end it; the seconds
    // spent in StartAndWait count as well.
    loop.Run(7 * 60 - 10);
    EXPECT_TRUE(maker->IsInMatchmaking());
    loop.Run(10);
    EXPECT_FALSE(maker->IsInMatchmaking());
    EXPECT_TRUE(Shows("بازی پیدا نشد"));
    Picture("waiting_too_long");
    PressBack();
    Tap("تأیید");
    EXPECT_EQ(scenes->went, "home");
}

TEST_F(MatchmakingTest, AFoundMatchThatDoesNotBeginIsReported) {
    StartAndWait();
    Socket().Push("match_made", Json::Object());
    // The match has 25 seconds to begin. After 24 there is no message yet, and after 26 there is,
    // with the game server cut off.
    loop.Run(24);
    EXPECT_FALSE(Shows("بازی آماده نشد"));
    loop.Run(2);
    EXPECT_TRUE(Shows("بازی آماده نشد"));
    Picture("waiting_not_set_up");
    EXPECT_FALSE(gameServer->connected);

    Tap("تأیید");
    GoHome();
    StartAndWait();
    Socket().Push("match_made", Json::Object());
    // Leaving the scene must stop the wait for the match as well: 40 seconds are well past the
    // limit, yet no message may follow into the new scene.
    world.Define("Elsewhere", [](Node&) {});
    world.Load("Elsewhere");
    loop.Run(40);
    EXPECT_FALSE(Shows("بازی آماده نشد"));
}

TEST_F(MatchmakingTest, ALostConnectionEndsTheSearch) {
    StartAndWait();
    const std::size_t left = Left();
    Socket().Lose();
    Settle();
    EXPECT_FALSE(maker->IsInMatchmaking());
    EXPECT_TRUE(Shows("ارتباط قطع شد"));
    EXPECT_EQ(Left(), left + 1);
    // Reads the label anew on each call, so two readings tell whether the clock of the waiting
    // page still runs.
    const auto clock = [&] { return page->GetNode().Named("Time")->Find<Label>()->Text(); };
    const std::string before = clock();
    Settle(3);
    EXPECT_EQ(clock(), before) << "nobody waits any more";
    Picture("waiting_lost");
    Tap("تأیید");
    EXPECT_EQ(scenes->went, "Meta");

    GoHome();
    StartAndWait();
    // The game server's connection matters as much as the lobby's: losing it ends the search with
    // the same message.
    Raise(match::GameServerSocketDisconnected(match::DisconnectedReason::ConnectionLost));
    Settle();
    EXPECT_FALSE(maker->IsInMatchmaking());
    EXPECT_TRUE(Shows("ارتباط قطع شد"));
}

TEST_F(MatchmakingTest, SaysWhyThereIsNoSearch) {
    // The socket refuses three times.
    Tap("Start");
    // Each refusal makes the search open a new link, up to the third. After that it gives up and
    // never gets as far as joining the queue.
    for (int attempt = 0; attempt < 3; ++attempt) {
        ASSERT_TRUE(RunUntil([&] { return !sockets.links.empty(); }));
        Socket().Refuse("NOT AUTHORIZED");
        Settle(0.1);
    }
    Settle();
    EXPECT_TRUE(Shows("سرور در دسترس نیست")) << "the main server has just answered";
    EXPECT_EQ(http.Count("POST", kJoin), 0u);
    EXPECT_TRUE(sockets.links.empty()) << "nothing goes on trying";
    popups->CloseAllPopups();

    // The configuration names no server.
    SetData<foundation::MatchmakerSocketUrl>("match.example");
    Tap("Start");
    EXPECT_TRUE(RunUntil([&] { return Shows("سرور در دسترس نیست"); }));
    SetData<foundation::MatchmakerSocketUrl>("https://match.example");
    popups->CloseAllPopups();

    // The queue lets nobody in, or not this player.
    const std::int64_t end = epoch / 1000 + 3600 + 90;
    // Only the game master's block is in the answer, so its text is shown even though the player
    // searches as an ordinary one. 3600 + 90 seconds read as 1 hour and 1 minute.
    const Json blocked{{"code", "you_are_blocked"}, {"god_block_info", {{"is_blocked", true}, {"un_block_time", end}}}};
    for (auto& [answer, text] :
         {std::pair(Script{500, "{}"}, "سرور در دسترس نیست"),
          {Script{403, blocked.Text()},
           "تا ۰۱ ساعت ۰۱ دقیقه دیگر نمی‌توانی گرداننده باشی."},
          {Script{403, R"({"code": "not_enough_cups"})"}, "هنوز جام کافی نداری"}}) {
        SCOPED_TRACE(text);
        http.Once("POST", kJoin, answer);
        // The count goes on from the case before, so the wait below is for one request more than
        // there were.
        const std::size_t asked = http.Count("POST", kJoin);
        Tap("Start");
        ASSERT_TRUE(RunUntil([&] { return !sockets.links.empty(); }));
        Socket().Accept();
        ASSERT_TRUE(RunUntil([&] { return http.Count("POST", kJoin) == asked + 1; }));
        Settle();
        EXPECT_FALSE(maker->IsInMatchmaking());
        EXPECT_TRUE(sockets.links.empty());
        EXPECT_TRUE(Shows(text));
        popups->CloseAllPopups();
    }
}

TEST_F(MatchmakingTest, WhoIsInAMatchAlreadyIsToldSo) {
    // Status 208 and a 202 whose ticket is empty mean the same: the server has the player in a
    // match already and gives out no place in the queue.
    for (auto& [status, body] : {std::pair(208, "{}"), {202, R"({"ticket": {}})"}}) {
        SCOPED_TRACE(status);
        http.Once("POST", kJoin, Script{status, body});
        Tap("Start");
        ASSERT_TRUE(RunUntil([&] { return !sockets.links.empty(); }));
        Socket().Accept();
        EXPECT_TRUE(RunUntil([&] { return Shows("سر بازی هستی"); }));
        EXPECT_FALSE(maker->IsInMatchmaking());
        EXPECT_TRUE(sockets.links.empty());
        PressBack();
    }
}

TEST_F(MatchmakingTest, AnAnswerThatCantBeReadSaysNothingOfAnotherMatch) {
    // The status is that of a success, but the body is no JSON. It must count as a failing server,
    // not as the empty ticket of the test above.
    http.Once("POST", kJoin, Script{202, "<html>"});
    Tap("Start");
    ASSERT_TRUE(RunUntil([&] { return !sockets.links.empty(); }));
    Socket().Accept();
    EXPECT_TRUE(RunUntil([&] { return Shows("سرور در دسترس نیست"); }));
    EXPECT_FALSE(Shows("سر بازی هستی"));
    EXPECT_FALSE(maker->IsInMatchmaking());
}

TEST_F(MatchmakingTest, NoSearchGoesOnInAnotherScene) {
    StartAndWait();
    const std::size_t left = Left();
    world.Define("Elsewhere", [](Node&) {});
    // Loading another scene takes the place of leaving: the search ends and the queue is told,
    // without the player being asked.
    world.Load("Elsewhere");
    loop.Run(2);
    EXPECT_FALSE(maker->IsInMatchmaking());
    EXPECT_EQ(Left(), left + 1);
}

// Seats must not jump about while players come and go. When 101 leaves the second seat, the one in
// the last seat, 104, moves there and 102 and 103 stay; 105 then takes the next free seat at the
// end.
TEST_F(MatchmakingTest, WhoWaitsKeepsTheSeat) {
    using Ids = std::vector<std::string>;
    StartAndWait();
    const std::pair<Ids, Ids> steps[] = {
        {{"101", "102", "7"}, {"7", "101", "102"}},  // the player's own seat is the lowest
        {{"101", "102", "7", "103", "104"}, {"7", "101", "102", "103", "104"}},
        {{"102", "7", "103", "104"}, {"7", "104", "102", "103"}},  // the last one closes the gap
        {{"102", "7", "103", "104", "105"}, {"7", "104", "102", "103", "105"}},
        {{}, {}}};
    for (auto& [told, seated] : steps) {
        page->UpdateInPoolPlayers(told);
        Settle();
        Ids found;
        for (auto* seat : page->GetNode().FindAll<FoundPlayerIndicatorIcon>())
            if (seat->Taken()) found.push_back(seat->Player());
        EXPECT_EQ(found, seated);
    }
    // Player 102 was there through four updates, yet the profile was fetched once.
    EXPECT_EQ(http.Count("GET", "/api/player/102/"), 1u);
}

TEST_F(MatchmakingTest, TheServerSaysWhoRunsAMatch) {
    // A mode that is not known leaves the match type as it was, while a missing configuration
    // falls back to matches hosted by a player.
    const struct {
        const char* config;
        const char* type;
    } cases[] = {{R"({"normal_mode": {"game_server_mode": "both"}})", "none"},
                 {R"({"normal_mode": {"game_server_mode": "client_authoritative"}})", "simple"},
                 {"null", "simple"},
                 {R"({"normal_mode": {"game_server_mode": "server_authoritative"}})", "server_authoritative"}};
    for (auto& [config, type] : cases) {
        ServiceLocator::Find<GameServerConfigContainerService>().SetGameServerConfig(Json::Parse(config));
        // Set back for each case, so that the type can't be left over from the one before.
        SetData<foundation::DesiredMatchTypeName>("none");
        Tap("Start");
        EXPECT_EQ(Data<foundation::DesiredMatchTypeName>(), type) << config;
        popups->CloseAllPopups();
    }
}

TEST_F(MatchmakingTest, TheMicrophoneIsAskedForFirst) {
    test::RecordingDevice device;
    // Nothing is granted yet. The tap leads to an explanation, and the device is asked after it is
    // confirmed; until then the server hears nothing of a search.
    Tap("Start");
    Picture("microphone_permission");
    Tap("تأیید");
    EXPECT_EQ(device.asked, std::vector{Device::Permission::Microphone});
    EXPECT_EQ(http.Count("GET", "/api/match/type/41/can_join/"), 0u);
    device.granted = {Device::Permission::Microphone};
    StartAndWait();
}

TEST_F(MatchmakingTest, APauseEndsTheSearch) {
    StartAndWait();
    // There is no Settle after this: the search must be over by the time the event returns, since
    // a paused app may get no further frames. The message waits until the app is back.
    App::paused.Raise(true);
    EXPECT_FALSE(maker->IsInMatchmaking());
    EXPECT_EQ(scenes->went, "home");
    App::paused.Raise(false);
    Settle();
    EXPECT_TRUE(Shows("از صف بیرون آمدی"));
}

TEST_F(MatchmakingTest, AGameMasterSeesOthersComeByChance) {
    page->Present("server_authoritative_god");
    // On the game master's page the seats fill with time and not from the list, which may well be
    // empty. Nine are taken within 270 seconds.
    page->ContinueFillingPoolPlayers({});
    Settle();
    EXPECT_GE(Seated(), 1);
    loop.Run(9 * 30);
    EXPECT_EQ(Seated(), 9);
    // Eleven names for a page that is full change nothing; nine is the limit here.
    page->ContinueFillingPoolPlayers(std::vector<std::string>(11, "x"));
    EXPECT_EQ(Seated(), 9);
    EXPECT_FALSE(Shows("FakePlayer"));
    EXPECT_TRUE(Shows("بازی با گرداننده"));
    Picture("waiting_game_master");
    page->ContinueFillingPoolPlayers({});
    // Stopping must also end the filling that was begun on the line before, or seats would go on
    // changing during the next 300 seconds.
    page->StopFillingPoolPlayers();
    const int seated = Seated();
    loop.Run(300);
    EXPECT_EQ(Seated(), seated);
}

TEST_F(MatchmakingTest, TheStartButtonTellsOnlyTheDiscountOfItsOwnMatch) {
    auto type = [this](int id, const char* name, int percent) {
        // The slot lasts two hours from now, so the discount can't run out while the test works.
        DiscountWindowDto window{.StartTimeTimestamp = epoch / 1000, .Slots = {{7200, percent, 0}}};
        return MatchTypeListItemDto{.Id = id, .Name = name, .EntryCost = {10}, .CurrentDiscountWindow = window};
    };
    auto& types = ServiceLocator::Find<MatchTypeDataProviderService>();
    auto& modes = ServiceLocator::Find<GameServerConfigContainerService>();
    const auto ribbonFor = [&](const char* mode, int hostedPercent) {
        modes.SetGameServerConfig({{"normal_mode", {{"game_server_mode", mode}}}});
        types.Cache({type(40, "simple", hostedPercent), type(41, "server_authoritative", 50),
                     type(42, "server_authoritative_god", 70)});
        Settle();
        // Gives back the first percentage found on the screen, or nothing if there is no ribbon.
        for (const char* percent : {"۲۰٪", "۵۰٪", "۷۰٪"})
            if (Shows(percent)) return std::string(percent);
        return std::string();
    };
    EXPECT_EQ(ribbonFor("server_authoritative", 0), "۵۰٪");
    // The types run by the server still offer 50 and 70 percent, but with hosted matches the
    // button leads to "simple", which has no discount.
    EXPECT_EQ(ribbonFor("client_authoritative", 0), "");
    EXPECT_EQ(ribbonFor("client_authoritative", 20), "۲۰٪");
}

TEST_F(MatchmakingTest, ModesAndWhatTheyCost) {
    const std::int64_t now = epoch / 1000;
    auto type = [&](int id, const char* name, float cost, int percent) {
        DiscountWindowDto window{.StartTimeTimestamp = now, .Slots = {{7200, percent, 0}}};
        return MatchTypeListItemDto{.Id = id, .Name = name, .EntryCost = {cost}, .CurrentDiscountWindow = window};
    };
    auto& types = ServiceLocator::Find<MatchTypeDataProviderService>();
    const std::vector offered{type(41, "server_authoritative", 100, 20), type(42, "server_authoritative_god", 1500, 0)};
    http.On("GET", "/api/match/type/", engine::ToJson(offered));  // asked again on coming home
    types.Cache(offered);
    ServiceLocator::Find<foundation::FeatureInitBufferService>().MarkReady("matchTypeDiscountData");
    Screen::Resize(1080, 1920);
    Picture("discount");
    EXPECT_TRUE(Shows("۲۰٪"));
    EXPECT_FALSE(Shows("تغییر")) << "there is nothing to choose";

    const Json theme{{"upper_text", "ساعت طلایی"}, {"lower_text", "نصف قیمت"}};
    const Json configuration{{"discount_window_banner_theme", theme}};
    http.On("GET", "/api/match/configuration/", configuration);
    // The same theme is served over the web and set directly, so it is there at once and a later
    // fetch does not take it away.
    types.SetMatchConfigurationData({configuration});
    // With both flags set the player may run matches, and only then is there a mode to choose. The
    // event makes the home page look at them again.
    SetData<foundation::IsActiveGod>(true);
    SetData<foundation::IsAvailableGod>(true);
    Raise(foundation::MainMenuLoaded_GameStartupEvent());
    Tap("Game Mode");
    Picture("game_modes");
    EXPECT_TRUE(Shows("ساعت طلایی"));
    // 20 percent off 100 leaves 80; the old price stays visible beside it.
    EXPECT_TRUE(Shows("۸۰"));
    EXPECT_TRUE(Shows("۱۰۰")) << "what it was";
    Tap("master");
    Picture("game_master_modes");
    http.On("GET", "/api/match/type/42/can_join/", Json::Object());
    // Starting from the game master's list asks about type 42, even when taking part as a player.
    Tap("as_player");
    EXPECT_TRUE(RunUntil([&] { return http.Count("GET", "/api/match/type/42/can_join/") == 1; }));
}

}  // namespace
