#include <gmock/gmock.h>

#include "foundation/application/account_lifetime.h"
#include "foundation/settings/flags_holder.h"
#include "match/core/link/afk_socket_observer.h"
#include "match/core/link/game_server_connection_service_implementation.h"
#include "match/core/link/in_match_reconnect.h"
#include "match/core/link/server_clock.h"
#include "match/transport/link/analytics.h"
#include "test/match/transport/game_server_peer.h"
#include "test/support/match_test.h"

using namespace foundation;
using testing::ElementsAre;

namespace match {
namespace {

/// A match whose server keeps a lost player's seat for 7 seconds, of which 2 are for coming back.
struct MatchLink : test::MatchTest {
    struct Leaver : engine::Object, EventListener {
        void OnEvent(const GameEvent& event, engine::Object*) override {
            times += bool(event.As<DisconnectedFromGameCommand>());
        }
        int times = 0;
    };
    MatchLink() : MatchTest({}) {
        SetData<GameServerNetworkConfigJson>(R"({"reconnect": {"enabled": true}})");
        SetData<GameServerHealthCheckerAvailability>(true);
        SetData<GameServerHealthCheckerIntervalInSec>(10);
        EnterMatch();
        StartGame();
        ServiceLocator::Find<EventManager>().Register(leaver.get());
        server->sent.clear();
    }
    bool IsHome() { return world.ActiveScene() == "Meta"; }
    std::size_t Joins() { return Sent<JoinToRoomRequest>().size(); }
    engine::Own<Leaver> leaver = engine::Make<Leaver>();
    int& left = leaver->times;
};

TEST_F(MatchLink, ComesBackIntoTheMatch) {
    server->canReconnect = false;
    EXPECT_TRUE(InMatchReconnect::TryStart("lost"));
    EXPECT_TRUE(InMatchReconnect::TryStart("lost again"));
    EXPECT_FALSE(InMatchReconnect::RejoinMatchInPlace("voice"));
    EXPECT_TRUE(RunUntil([&] { return Shows("در حال اتصال مجدد"); }, 0.45));
    server->canReconnect = true;  // for the second attempt, half a second later
    loop.Run(3.2);
    EXPECT_EQ(Joins(), 1u);
    EXPECT_EQ(left, 0);
    EXPECT_FALSE(Shows("در حال اتصال مجدد"));
    EXPECT_FALSE(InMatchReconnect::IsInProgress());
}

TEST_F(MatchLink, GivesUpWhenTheSeatIsLost) {
    server->canReconnect = false;
    EXPECT_TRUE(InMatchReconnect::TryStart("lost"));
    loop.Run(1.9);
    EXPECT_FALSE(IsHome());
    loop.Run(0.3);
    EXPECT_TRUE(IsHome());
    EXPECT_FALSE(InMatchReconnect::IsInProgress());
}

TEST_F(MatchLink, WhoGoesHomeMeanwhileStaysThere) {
    server->canReconnect = false;
    EXPECT_TRUE(InMatchReconnect::TryStart("lost"));
    loop.Run(0.2);
    MetaNavigator::NavigateToMeta();
    server->canReconnect = true;
    loop.Run(4);
    EXPECT_TRUE(IsHome());
    EXPECT_FALSE(InMatchReconnect::IsInProgress());
}

TEST_F(MatchLink, AnAccountThatEndsMeanwhileLeavesNobodyToBringBack) {
    server->canReconnect = false;
    EXPECT_TRUE(InMatchReconnect::TryStart("lost"));
    loop.Run(0.2);
    EndAccount();
    world.Load("Meta");
    server->canReconnect = true;
    loop.Run(4);
    EXPECT_TRUE(IsHome());
}

TEST_F(MatchLink, WhoIsOnTheWayHomeIsNotBroughtBack) {
    MetaNavigator::NavigateToMeta();
    EXPECT_FALSE(InMatchReconnect::TryStart("lost"));
    EXPECT_FALSE(InMatchReconnect::RejoinMatchInPlace("voice"));
    loop.Run(0.1);
    EnterMatch();
    EXPECT_TRUE(InMatchReconnect::CanReconnect(0));
}

TEST_F(MatchLink, ALinkThatBreaksAgainOnTheWayBackIsMendedAgain) {
    EXPECT_TRUE(InMatchReconnect::TryStart("lost"));
    ASSERT_TRUE(InMatchReconnect::IsReloadingScene());
    server->connected = false;
    EXPECT_TRUE(InMatchReconnect::TryStart("lost behind the curtain"));
    loop.Run(3);
    EXPECT_EQ(Joins(), 1u);
    EXPECT_FALSE(IsHome());
}

TEST_F(MatchLink, NeitherTheJoinNorTheHealthCheckDisturbsAReconnect) {
    SetData<GameServerNetworkConfigJson>(R"({"reconnect": {"enabled": true, "grace_period_seconds": 30}})");
    world.Load(kScene);
    loop.Run(0.1);
    Raise(StartHealthCheckEvent());
    server->connected = server->canReconnect = false;
    EXPECT_TRUE(InMatchReconnect::TryStart("lost before the join"));
    loop.Run(9);
    server->connected = true;  // as by an attempt that is just done
    loop.Run(1.5);
    EXPECT_TRUE(server->connected);
    server->canReconnect = true;
    loop.Run(4);
    EXPECT_EQ(Joins(), 1u);
    EXPECT_FALSE(IsHome());
}

TEST_F(MatchLink, OnlyPlayersOfARunningMatchComeBack) {
    EXPECT_TRUE(InMatchReconnect::CanReconnect(1.9));
    EXPECT_FALSE(InMatchReconnect::CanReconnect(2));
    SetData<IsServerAuthoritativeSpectator>(true);
    EXPECT_FALSE(InMatchReconnect::TryStart("lost"));
    SetData<IsServerAuthoritativeSpectator>(false);
    SetData<GameServerNetworkConfigJson>("{}");
    EXPECT_FALSE(InMatchReconnect::TryStart("lost"));
}

TEST_F(MatchLink, AsksWhetherTheServerIsThere) {
    Raise(StartHealthCheckEvent());
    Raise(StartHealthCheckEvent());
    for (int i = 1; i < 4; ++i) {
        EXPECT_EQ(Sent<Ping>().size(), std::size_t(i));
        EXPECT_EQ(Sent<Ping>().back().MatchId, id);
        Raise(PongReceivedEvent());
        loop.Run(10.1);
    }
    EXPECT_TRUE(server->connected);
    loop.Run(13);  // no answer, and back again
    EXPECT_EQ(Joins(), 1u);
}

TEST_F(MatchLink, ASilentServerEndsTheMatchUnlessItIsOver) {
    SetData<GameServerNetworkConfigJson>("{}");
    PostMatchWindow::MarkEnded();
    Raise(StartHealthCheckEvent());
    loop.Run(11);
    EXPECT_FALSE(IsHome());
    PostMatchWindow::Reset();
    Raise(StartHealthCheckEvent());
    loop.Run(11);
    EXPECT_TRUE(IsHome());
}

TEST_F(MatchLink, APauseGivesUpTheLink) {
    struct {
        double away;
        bool ended, back;
    } rows[] = {{1, false, true}, {1, true, true}, {3, false, false}};
    for (auto& row : rows) {
        SCOPED_TRACE(row.away);
        PostMatchWindow::Get().IsEnded = row.ended;
        server->sent.clear();
        left = 0;
        engine::App::paused.Raise(true);
        EXPECT_EQ(left, row.ended ? 0 : 1);
        loop.Run(row.away);
        engine::App::paused.Raise(false);
        loop.Run(3);
        EXPECT_EQ(!IsHome(), row.back);
        EXPECT_EQ(Joins(), row.back && !row.ended ? 1u : 0u);
    }
}

TEST_F(MatchLink, NobodySitsDownInTheBackground) {
    struct {
        std::string leaves;
        std::function<void()> begin;
        double away;
    } rows[] = {{"as a match is found", [&] { world.Load(kScene); }, 20},
                {"between two attempts to reconnect",
                 [&] {
                     server->canReconnect = false;
                     InMatchReconnect::TryStart("lost");
                     loop.Run(0.2);
                     server->canReconnect = true;
                 },
                 1},
                {"as the scene is reloaded", [] { InMatchReconnect::TryStart("lost"); }, 20}};
    for (auto& row : rows) {
        SCOPED_TRACE(row.leaves);
        server->sent.clear();
        server->connected = true;
        row.begin();
        engine::App::paused.Raise(true);
        loop.Run(row.away);
        EXPECT_EQ(Joins(), 0u);
        engine::App::paused.Raise(false);
        loop.Run(4);
        EXPECT_EQ(Joins(), 1u);
        EXPECT_FALSE(IsHome());
    }
}

TEST_F(MatchLink, AConnectionLostWhileTheMatchIsRejoinedInPlaceIsMended) {
    EXPECT_TRUE(InMatchReconnect::RejoinMatchInPlace("voice"));
    server->connected = false;
    EXPECT_TRUE(InMatchReconnect::TryStart("lost behind the curtain"));
    loop.Run(3);
    EXPECT_EQ(Joins(), 1u);
    EXPECT_FALSE(IsHome());
}

TEST_F(MatchLink, AJoinWithoutAnAnswerIsToldInTheEnd) {
    EnterMatch();
    loop.Run(30);
    EXPECT_FALSE(Shows("خطا در اتصال"));
    loop.Run(30);
    Tap("متوجه شدم");
    EXPECT_TRUE(IsHome());
    EXPECT_EQ(Data<RiziMatchId>(), id.Text()) << "the way back stays open";
}

TEST_F(MatchLink, AViewerWhoLookedAwayIsLedToTheListOfLiveMatches) {
    SetData<IsServerAuthoritativeSpectator>(true);
    engine::App::paused.Raise(true);
    loop.Run(1);
    engine::App::paused.Raise(false);
    loop.Run(1);
    EXPECT_TRUE(IsHome());
    EXPECT_TRUE(FlagsHolder::Get().MustOpenReduvOdOnMeta);
}

struct CancelledMatch : test::MatchTest {};

TEST_F(CancelledMatch, IsNotReconnectedToWhenItsServerClosesTheConnection) {
    SetData<GameServerNetworkConfigJson>(R"({"reconnect": {"enabled": true}})");
    TellBare(CancelGameNotification{.MatchId = id});
    const auto service = engine::Make<GameServerConnectionServiceImplementation>();
    EXPECT_TRUE(service->GetClient().ConnectionLostInterceptor(DisconnectedReason::ConnectionLost));
    EXPECT_FALSE(InMatchReconnect::IsInProgress());
    Tap("بازگشت به خانه");
    loop.Run(0.1);
    EXPECT_EQ(world.ActiveScene(), "Meta");
}

// ---- the service, against a server

struct ConnectionService : test::NetTest {
    ConnectionService() { service = engine::Make<GameServerConnectionServiceImplementation>(); }
    ~ConnectionService() override { service = nullptr; }
    void Configure(const std::string& transport) {
        const engine::Json how{{"force_transport", transport},
                               {"udp", "127.0.0.1:" + std::to_string(peer.UdpPort())},
                               {"ws_url", peer.WsUrl()}};
        SetData<GameServerNetworkConfigJson>(engine::Json{{"transport", how}}.Text());
    }
    bool Run(const engine::Task<bool>& task) {
        EXPECT_TRUE(RunUntil([&] { return task.Done(); }, test::kHoldClock));
        return task.await_resume();
    }
    GameServerPeer peer;
    engine::Own<GameServerConnectionServiceImplementation> service;
};

TEST_F(ConnectionService, FollowsTheConfigurationBetweenMatchesAndKeepsTheTransportWithinOne) {
    Configure("ws");
    EXPECT_TRUE(Run(service->EnsureConfiguredTransportAsync()));
    EXPECT_EQ(service->GetClient().CurrentTransport(), GameTransportKind::WebSocket);
    EXPECT_EQ(GameServerNetworkConfigStore::LastSuccessfulTransport(), "ws");
    Configure("udp");
    EXPECT_TRUE(Run(service->EnsureConfiguredTransportAsync()));
    EXPECT_EQ(service->GetClient().CurrentTransport(), GameTransportKind::Udp);

    MatchSession::Get().matchId = Guid::New();
    service->DisconnectAsync().Forget();
    EXPECT_FALSE(service->GetClient().IsConnected());
    EXPECT_TRUE(service->GetClient().ConnectionLostInterceptor.Alive());
    EXPECT_TRUE(MatchSession::Get().matchId.IsEmpty()) << "or the next match would be taken for another's";
    EXPECT_TRUE(Run(service->ReconnectForRunningMatchAsync(GameTransportKind::WebSocket)));
    EXPECT_EQ(service->GetClient().CurrentTransport(), GameTransportKind::WebSocket);
}

TEST_F(ConnectionService, WaitsOnlyOnceForATransportThatTheNetworkSwallows) {
    const engine::Json how{
        {"mode", "auto"}, {"udp", "127.0.0.1:" + std::to_string(peer.UdpPort())}, {"wss_url", "wss://127.0.0.1:1"}};
    SetData<GameServerNetworkConfigJson>(engine::Json{{"transport", how}}.Text());
    std::vector<std::string> tried;
    foundation::Listen<GameServerConnectionAnalytics>(
        service.get(), [&](const GameServerConnectionAnalytics& event) { tried.push_back(event.CustomId); });
    for (int search = 0; search < 2; ++search) {
        EXPECT_TRUE(Run(service->ConnectAsync()));
        service->DisconnectAsync().Forget();
    }
    EXPECT_THAT(tried,
                ElementsAre("GameServer:Connect:wss:fail", "GameServer:Connect:udp:ok", "GameServer:Connect:udp:ok"));
}

TEST_F(ConnectionService, SendsInTheNameOfThisClient) {
    Configure("ws");
    service->SendRequest(PlayerLikeRequest());  // lost without a link
    EXPECT_TRUE(Run(service->ConnectAsync()));
    MatchSession::Get().matchId = Guid::New();
    SetData<IsServerAuthoritativeSpectator>(true);
    service->SendRequest(PlayerLikeRequest());
    SetData<IsServerAuthoritativeSpectator>(false);
    service->SendRequest(PlayerDisLikeRequest());
    Message first;
    EXPECT_TRUE(RunUntil([&] { return bool(first = peer.Next()); }, test::kHoldClock));
    EXPECT_TRUE(first.Body<PlayerDisLikeRequest>());
    EXPECT_EQ(first.matchGuid, MatchSession::Get().matchId);
    MatchSession::Get().matchId = {};
}

// ---- the clock

struct MatchClock : test::GameTest {};

TEST_F(MatchClock, GoesByTheQuickestOfTheLastTurns) {
    const DateTime now = Utility::GetDateTime(1'790'000'000);
    auto after = [&](std::initializer_list<int> seconds) {
        for (int s : seconds)
            GameplayServerClock::Observe(now + std::chrono::seconds(s), now);
        return ToSeconds(GameplayServerClock::Correction());
    };
    GameplayServerClock::Reset();
    EXPECT_EQ(after({2, 5, 3}), 5);
    EXPECT_EQ(after({13 * 3600}), 5);
    GameplayServerClock::Observe({}, now);
    EXPECT_EQ(after({1, 1, 1, 1, 1, 1, 1, 1}), 5);
    EXPECT_EQ(after({1, 1}), 1);
    GameplayServerClock::Reset();
    EXPECT_EQ(after({-4}), -4);
    GameplayServerClock::Reset();
}

TEST_F(MatchLink, TheClockFollowsLiveTurnsOnly) {
    auto turn = Turn(1);
    turn.TurnStartTime = In(4);
    TellAgain(DayPlayerSpeakingResponse{.PlayerTurnDto = turn});
    EXPECT_EQ(GameplayUtility::GetDateTimeUtc(), Now());
    turn.TurnStartTime = In(4);
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = turn});
    EXPECT_EQ(GameplayUtility::GetDateTimeUtc(), In(4));
    StartGame();
    EXPECT_EQ(GameplayUtility::GetDateTimeUtc(), Now());
}

}  // namespace
}  // namespace match
