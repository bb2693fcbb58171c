/*
 * Runs the real client against a GameServerPeer on the loopback address and compares, in order,
 * what the game hears. The fixture's Connect, NextAtServer and Heard run the loop until something
 * has happened, so a test reads as a sequence of steps. Events and presented messages go into one
 * list in the witness, and Heard empties it, so each check covers just what came since the last
 * one. Several tests go through both transports, because a loss, a token and a requested end must
 * look the same to the game on either.
 */
#include "match/transport/link/lite_net_lib_client.h"

#include <gmock/gmock.h>

#include "engine/kernel/enums.h"
#include "engine/kernel/strings.h"
#include "foundation/application/scene_controller.h"
#include "match/transport/contract/flow.h"
#include "match/transport/link/analytics.h"
#include "match/transport/link/client_event_dispatcher.h"
#include "match/transport/registry/presenter_registry.h"
#include "test/match/transport/game_server_peer.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace match {
namespace {

/// What the rest of the game hears of the link.
struct Witness : engine::Object, foundation::EventListener {
    // Listens to events and presents messages at once. SetReady is needed because the registry
    // holds messages back until it is called.
    Witness() {
        foundation::ServiceLocator::Find<foundation::EventManager>().Register(this);
        PresenterRegistry::Register<DayAnnouncementResponse, CancelGameNotification>(this);
        PresenterRegistry::SetReady();
    }
    void OnEvent(const foundation::GameEvent& event, engine::Object*) override {
        // The network may work elsewhere, but the game must be told on the main thread.
        EXPECT_TRUE(engine::Loop::OnMainThread());
        if (event.As<GameServerSocketConnected>()) heard.push_back("connected");
        if (event.As<GameServerSocketFailedToConnecte>()) heard.push_back("failed");
        if (auto* lost = event.As<GameServerSocketDisconnected>())
            heard.push_back("lost: " + engine::EnumName(lost->Reason));
        if (event.As<PongReceivedEvent>()) heard.push_back("pong");
        if (event.As<StartHealthCheckEvent>()) heard.push_back("start");
        if (event.As<ReceivedMatchMadeFromGameServer>()) heard.push_back("match made");
        // The value is added just when there is one: a success reads
        // "GameServer:Connect:udp:ok=1", a failure "GameServer:Connect:udp:fail".
        if (auto* told = event.As<GameServerConnectionAnalytics>())
            heard.push_back(told->CustomId + (told->HasValue ? "=" + std::to_string(int(told->Value)) : ""));
    }
    void Present(const DayAnnouncementResponse& day) { heard.push_back("day " + std::to_string(day.Day)); }
    void Present(const CancelGameNotification& cancel) { heard.push_back("cancelled: " + cancel.CancelReason); }
    std::vector<std::string> heard;
};

/// Counts the scenes that were loaded behind its curtain.
struct CurtainedScenes final : engine::Object, foundation::SceneController {
    // Still loads the scene through the base class, so the active scene really changes; the other
    // requests are left empty.
    engine::Task<> LoadSceneAsync(const std::string& name) override {
        ++loads;
        return SceneController::LoadSceneAsync(name);
    }
    void RequestToChangeScene(const std::string&) override {}
    void RequestToChangeSceneToMeta(bool) override {}
    void RequestToChangeSlideToMetaHome(bool) override {}
    void RequestToEnterMetaFromStartup() override {}
    void RequestToChangeSceneToGamePlay() override {}
    void RequestToChangeSceneToIntro() override {}
    void RequestToChangeSceneToSplashScreen() override {}
    void RequestToChangeSceneToSignupSigninFlow() override {}
    void ChangeSceneToMetaAfterGameplaySession(foundation::WayHome) override {}
    void ChangeMetaNavigationToHome(foundation::WayHome) override {}
    void ChangeSceneToMetaAfterGameplayPhoton(bool) override {}
    int loads = 0;
};

struct GameServerLink : test::NetTest {
    // Releases the client while the peer, the witness and the base fixture still exist.
    ~GameServerLink() override { client = nullptr; }
    GameServerEndpoint Udp() { return {.Kind = GameTransportKind::Udp, .Host = "127.0.0.1", .Port = peer.UdpPort()}; }
    GameServerEndpoint Ws() { return {.Kind = GameTransportKind::WebSocket, .Url = peer.WsUrl()}; }
    // Candidates are tried in the order given. The result is read after the loop has run, so
    // events of the attempt may already be in the witness's list.
    bool Connect(std::vector<GameServerEndpoint> candidates) {
        auto connecting = client->ConnectAsync(candidates, {});
        EXPECT_TRUE(RunUntil([&] { return connecting.Done(); }, test::kHoldClock));
        return connecting.await_resume();
    }
    Message NextAtServer() {
        Message message;
        // The assignment inside the condition takes a message off the queue and tests it in one
        // step. If none comes in time, the caller gets an empty message, and its check of the body
        // fails.
        RunUntil([&] { return bool(message = peer.Next()); }, test::kHoldClock);
        return message;
    }
    std::vector<std::string> Heard(std::size_t count) {
        RunUntil([&] { return witness.heard.size() >= count; }, test::kHoldClock);
        // Waiting for the count alone would miss surplus events. Running on for a moment lets a
        // second loss or a late failure into the list, where ElementsAre rejects it.
        loop.Run(0.1);
        return std::exchange(witness.heard, {});
    }

    GameServerPeer peer;
    engine::Own<Witness> listening = engine::Make<Witness>();
    // Bound to the object that listening owns, so it has to be declared after it.
    Witness& witness = *listening;
    // Declared last, so the peer and the witness are there before the client is made.
    engine::Own<LiteNetLibClient> client = engine::Make<LiteNetLibClient>();
};

TEST_F(GameServerLink, BothTransportsCarryMessagesAndTellOfALossOnce) {
    for (auto& endpoint : {Udp(), Ws()}) {
        SCOPED_TRACE(endpoint.Text());
        ASSERT_TRUE(Connect({endpoint}));
        std::string kind = GameServerTransportSelector::NameOf(endpoint.Kind);
        EXPECT_THAT(Heard(2), ElementsAre("GameServer:Connect:" + kind + ":ok=1", "connected"));
        // Over UDP the token travels in a first message, over WebSocket in the header of the
        // upgrade, so it is looked for in different places.
        if (endpoint.Kind == GameTransportKind::Udp) {
            Message hello = NextAtServer();
            ASSERT_TRUE(hello.Body<AuthInfo>());
            EXPECT_EQ(hello.Body<AuthInfo>()->authToken, "access-1");
        } else {
            EXPECT_EQ(peer.authorization, "Bearer access-1");
        }
        client->SendDataToServer(Ping{.ClientId = Guid::New()});
        EXPECT_TRUE(NextAtServer().Body<Ping>());
        peer.Send(Pong());
        peer.Send(GeneralResponseModel<DayAnnouncementResponse>{{.Day = 2}});
        EXPECT_THAT(Heard(2), ElementsAre("pong", "day 2"));

        // The peer ends the link here, so a loss is heard, exactly one, and sending throws
        // afterwards instead of dropping the message.
        peer.DropAll();
        EXPECT_THAT(Heard(1), ElementsAre("lost: ServerShutdown"));
        EXPECT_FALSE(client->IsConnected());
        EXPECT_THROW(client->SendDataToServer(Ping()), GameServerNotConnected);

        ASSERT_TRUE(Connect({endpoint}));
        auto closing = client->DisconnectAsync();
        EXPECT_TRUE(RunUntil([&] { return closing.Done(); }, test::kHoldClock));
        EXPECT_FALSE(client->IsConnected());
        EXPECT_THAT(Heard(2), ElementsAre("GameServer:Connect:" + kind + ":ok=1", "connected"))
            << "a requested end is no loss";
        // The second UDP connect left another AuthInfo in the queue. Without draining it, the
        // WebSocket pass would read that message where it expects the Ping.
        while (peer.Next()) {}
    }
}

/// Whoever reads the network must not get what opens the account.
TEST_F(GameServerLink, ATokenForMatchesOnlyIsSentInPlaceOfTheAccounts) {
    // Puts the claims, in the URL alphabet of Base64, between a fixed header and a signature that
    // is plain text. The client therefore has to choose by the claims alone.
    const auto token = [](const engine::Json& claims) {
        return "e30." + engine::ToBase64(claims.Text(), engine::Base64Alphabet::Url) + ".signature";
    };
    // The exp claim counts seconds since 1970, so this lies decades ahead, while the 1 used below
    // ended long ago. The value does not fit into 32 signed bits.
    constexpr std::int64_t kLater = 4'000'000'000;
    const std::string forMatches = token({{"token_type", "game"}, {"exp", kLater}});
    // The stored token is sent just when its type is "game" and it has not ended. A refresh token,
    // an ended one and a text that is no JWT all fall back to the account's access-1.
    const struct {
        const char* what;
        std::string stored, sent;
    } cases[] = {{"for matches only", forMatches, forMatches},
                 {"another server's", token({{"token_type", "refresh"}, {"exp", kLater}}), "access-1"},
                 {"it has ended", token({{"token_type", "game"}, {"exp", 1}}), "access-1"},
                 {"no JWT", "jwt-1", "access-1"}};
    for (auto& c : cases) {
        // Stored before connecting, with the same client for all cases, so the choice has to be
        // made anew at each connect.
        foundation::SetData<foundation::JwtToken>(c.stored);
        for (auto& endpoint : {Udp(), Ws()}) {
            SCOPED_TRACE(c.what + (" " + endpoint.Text()));
            ASSERT_TRUE(Connect({endpoint}));
            if (endpoint.Kind == GameTransportKind::Udp) {
                const Message hello = NextAtServer();
                ASSERT_TRUE(hello.Body<AuthInfo>());
                EXPECT_EQ(hello.Body<AuthInfo>()->authToken, c.sent);
            } else {
                EXPECT_EQ(peer.authorization, "Bearer " + c.sent);
            }
            // A standing link would make the next Connect succeed without an attempt, and the
            // token of the next case would never be sent.
            const auto closing = client->DisconnectAsync();
            EXPECT_TRUE(RunUntil([&] { return closing.Done(); }, test::kHoldClock));
        }
    }
}

TEST_F(GameServerLink, TheNextEndpointIsTriedAndAFailedAttemptIsNoLoss) {
    // Nothing is expected to listen on port 1, so this attempt fails quickly.
    GameServerEndpoint closed{.Kind = GameTransportKind::WebSocket, .Url = "ws://127.0.0.1:1/"};
    EXPECT_TRUE(Connect({closed, Udp()}));
    EXPECT_EQ(MatchSession::Get().LastConnectedTransport, GameTransportKind::Udp);
    // The failed first candidate shows up in the analytics but raises no "failed", since the list
    // as a whole succeeded. The value 2 goes with the second candidate.
    EXPECT_THAT(Heard(3), ElementsAre("GameServer:Connect:ws:fail", "GameServer:Connect:udp:ok=2", "connected"));
    EXPECT_TRUE(Connect({closed})) << "it is connected already";
    // Not awaited: the next connect has to cope with a link that may still be closing.
    client->DisconnectAsync().Forget();
    EXPECT_FALSE(Connect({closed}));
    // An empty list has no attempt to report, yet it still ends in "failed". That is why the list
    // below holds one "ws:fail" but two "failed".
    EXPECT_FALSE(Connect({}));
    EXPECT_THAT(Heard(3), ElementsAre("GameServer:Connect:ws:fail", "failed", "failed"));
}

TEST_F(GameServerLink, ATokenThatIsRefusedOverUdpIsAFailedAttempt) {
    // The peer lets the client join and closes it on its first packet, so the refusal comes after
    // the UDP connection stood. It must still count as a failed attempt: the next candidate is
    // tried and no loss is heard.
    peer.refusesUdp = true;
    EXPECT_TRUE(Connect({Udp(), Ws()}));
    EXPECT_EQ(client->CurrentTransport(), GameTransportKind::WebSocket);
    EXPECT_THAT(Heard(3), ElementsAre("GameServer:Connect:udp:fail", "GameServer:Connect:ws:ok=2", "connected"));
}

TEST_F(GameServerLink, AHandlerOfTheUdpTransportHearsWhyItWasRefusedThoughAnotherFails) {
    struct Handler : engine::Object, NetworkClientEventHandler {
        void OnConnectionFailed(const ConnectionFailedEvent& event) override {
            if (broken) throw std::runtime_error("broken");
            reason = event.Reason;
        }
        bool broken = false;
        std::string reason;
    };
    auto first = engine::Make<Handler>();
    auto second = engine::Make<Handler>();
    // The handler that throws is subscribed first, so the second hears the reason just if the
    // dispatcher catches the exception and goes on. The one expected error is that exception being
    // logged.
    first->broken = true;
    peer.refusesUdp = true;
    auto transport = IGameTransport::Make(GameTransportKind::Udp, 1000, 60'000);
    transport->EventDispatcher()->Subscribe(first.get());
    transport->EventDispatcher()->Subscribe(second.get());
    auto connected =
        transport->ConnectAsync(Udp(), "token", RpcProtocolV2_0::PackMessage(AuthInfo{.authToken = "token"}), 60'000);
    ASSERT_TRUE(RunUntil([&] { return connected.Done(); }, test::kHoldClock));
    EXPECT_EQ(second->reason, "Disconnected: Kicked");
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("Error in network client event handler")));
}

TEST_F(GameServerLink, APauseClosesTheLinkAndOnlyAtHomeThatIsTold) {
    ASSERT_TRUE(Connect({Udp()}));
    // Discards the two events of connecting, so that the next check sees the loss alone.
    Heard(2);
    // This pause closes the link and is told as a loss with the reason UserRequested.
    foundation::Raise(OnApplicationPause());
    EXPECT_THAT(Heard(1), ElementsAre("lost: UserRequested"));

    ASSERT_TRUE(Connect({Udp()}));
    foundation::Raise(ApplicationPausedOnMatchmaking(false));
    // No frame has run since the event, so the link must count as closed at once.
    EXPECT_FALSE(client->IsConnected());
    // Waits for the closing to finish, so that a loss told late would still show up in the list
    // below, which holds just the events of connecting.
    auto closing = client->DisconnectAsync();
    EXPECT_TRUE(RunUntil([&] { return closing.Done(); }, test::kHoldClock));
    EXPECT_THAT(Heard(2), ElementsAre("GameServer:Connect:udp:ok=1", "connected"));
}

TEST_F(GameServerLink, ADisconnectEndsAnAttemptAndTheNextOneIsFree) {
    // Nobody is expected to answer here, so the attempt is still pending when the disconnect
    // comes.
    GameServerEndpoint silent{.Kind = GameTransportKind::Udp, .Host = "127.0.0.1", .Port = 9};
    // The second call arrives while the first is under way. Both must end with the disconnect, and
    // both must report false, although each names an endpoint that could be reached.
    auto first = client->ConnectAsync({silent, Udp()}, {}), shared = client->ConnectAsync({Udp()}, {});
    loop.Run(0.1);
    auto closing = client->DisconnectAsync();
    EXPECT_TRUE(RunUntil([&] { return closing.Done(); }, test::kHoldClock));
    EXPECT_TRUE(first.Done() && shared.Done());
    EXPECT_FALSE(first.await_resume() || shared.await_resume());
    EXPECT_TRUE(Connect({Udp()}));
    // Neither a failure nor a loss from the ended attempts may appear, just the events of the new
    // one.
    EXPECT_THAT(Heard(2), ElementsAre("GameServer:Connect:udp:ok=1", "connected"));
}

TEST_F(GameServerLink, APortThatCannotBeIsNotTakenForAnother) {
    GameServerEndpoint beyond = Udp();
    // Cut to 16 bits this would be the peer's real port again: 9050 + 65536 = 74586, whose low 16
    // bits are 9050. A client that cut it would connect over UDP, so the check for WebSocket below
    // would fail.
    beyond.Port += 65536;
    EXPECT_TRUE(Connect({beyond, Ws()}));
    EXPECT_EQ(client->CurrentTransport(), GameTransportKind::WebSocket);
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("Port must be between 1 and 65535")));
}

TEST_F(GameServerLink, ALinkThatIsClosingIsNotTakenForOneThatStands) {
    for (auto& endpoint : {Udp(), Ws()}) {
        ASSERT_TRUE(Connect({endpoint}));
        // No frame runs before the check, so the client must stop counting the link as soon as
        // closing is asked for. In the second pass the WebSocket connect also has to work right
        // after the UDP link was told to close.
        client->DisconnectAsync().Forget();
        EXPECT_FALSE(client->IsConnected());
    }
}

TEST_F(GameServerLink, NoPacketBringsTheClientDown) {
    ASSERT_TRUE(Connect({Ws()}));
    // With a match set, a message that names another match must not be presented.
    MatchSession::Get().matchId = Guid::New();
    DayAnnouncementResponse own{.Day = 7}, foreign{.Day = 8};
    own.MatchId = MatchSession::Get().matchId;
    foreign.MatchId = Guid::New();
    std::string packet = RpcProtocolV2_0::PackMessage(GeneralResponseModel<DayAnnouncementResponse>{own}),
                unknown = packet;
    // Both names have six letters, so the packet keeps its length and differs just in naming a
    // type that does not exist.
    unknown.replace(unknown.find("DayAnn"), 6, "NoSuch");
    Heard(2);
    // The length is given for the first packet because a zero byte would otherwise end the string
    // at once. The others are an object without content, a packet cut in half, brackets nested
    // 50,000 deep and the unknown type.
    for (auto& hostile : {std::string("\0\xff", 2), std::string("{}"), packet.substr(0, packet.size() / 2),
                          std::string(50'000, '['), unknown})
        peer.SendRaw(hostile);
    peer.Send(GeneralResponseModel<DayAnnouncementResponse>{foreign});
    // Sent last over the same link: "day 7" arriving proves that the client still reads after all
    // the packets before it, and its being alone proves that the foreign day 8 was dropped.
    peer.SendRaw(packet);
    EXPECT_THAT(Heard(1), ElementsAre("day 7"));
    // Five bad packets and a foreign one leave four errors, so not all of them are logged.
    EXPECT_THAT(TakeErrors(), testing::SizeIs(4));
    EXPECT_TRUE(client->IsConnected());
}

TEST_F(GameServerLink, AMatchTokenLeadsIntoTheMatch) {
    // An empty scene is enough, as the test just waits for it to become active.
    world.Define("ServerAuthoritativeGameplay", [](engine::Node&) {});
    auto& scenes = foundation::ServiceLocator::Register(engine::Make<CurtainedScenes>());
    ASSERT_TRUE(Connect({Udp()}));
    // Left set, it would make the player a spectator of the new match; the token has to reset it.
    foundation::SetData<foundation::IsServerAuthoritativeSpectator>(true);  // of the last match
    ClientMatchToken token{.matchId = Guid::New(), .token = Guid::New()};
    peer.Send(token);
    // The same token twice must lead in once: one "match made" and one scene load.
    peer.Send(token);
    EXPECT_TRUE(RunUntil([&] { return world.ActiveScene() == "ServerAuthoritativeGameplay"; }, test::kHoldClock));
    EXPECT_EQ(MatchSession::Get().matchId, token.matchId);
    EXPECT_EQ(MatchSession::Get().clientToken, token.token);
    EXPECT_EQ(foundation::Data<foundation::RiziMatchId>(), token.matchId.Text());
    EXPECT_EQ(foundation::Data<foundation::ClientGuid>(), token.token.Text());
    EXPECT_FALSE(foundation::Data<foundation::IsServerAuthoritativeSpectator>());
    // A start of the game told again after a rejoin has to begin the health check as well.
    peer.Send(RejoinResponseModel<StartGameSuccessResponseModel>());
    EXPECT_THAT(Heard(4), ElementsAre("GameServer:Connect:udp:ok=1", "connected", "match made", "start"));
    EXPECT_EQ(scenes.loads, 1);

    // Lost there, the player goes home unless someone takes care of it.
    int home = 0;
    client->NavigateToMeta = {&witness, [&] { ++home; }};
    client->ConnectionLostInterceptor = {&witness, [&](DisconnectedReason) { return true; }};
    // In the first pass the interceptor returns true and home stays 0; in the second it is gone
    // and home becomes 1.
    for (bool handled : {true, false}) {
        if (!handled) client->ConnectionLostInterceptor = {};
        // The link still stands in the first pass, so this returns true at once; in the second it
        // connects anew.
        ASSERT_TRUE(Connect({Udp()}));
        peer.DropAll();
        EXPECT_TRUE(RunUntil([&] { return !client->IsConnected(); }, test::kHoldClock));
        // No frame is run in between, so the way home must have been taken by the time the link
        // counts as down.
        EXPECT_EQ(home, handled ? 0 : 1);
    }
}

TEST_F(GameServerLink, AsksForRunningMatches) {
    EXPECT_THROW(Await(client->QueryRunningMatchesAsync(Guid::New())), GameServerNotConnected);
    // There is no link here either, yet the empty id is what gets reported, so the id is checked
    // before the connection.
    EXPECT_THROW(Await(client->QueryRunningMatchesAsync({})), InvalidGuidException);
    ASSERT_TRUE(Connect({Ws()}));
    auto query = client->QueryRunningMatchesAsync(Guid::New());
    EXPECT_TRUE(NextAtServer().Body<QueryForRunningMatches>());
    peer.Send(
        RunningMatchesResponse{.runningMatches = {{.matchType = "simple", .matchState = Shared::MatchState::Started}}});
    EXPECT_TRUE(RunUntil([&] { return query.Done(); }, test::kHoldClock));
    EXPECT_EQ(query.await_resume().runningMatches.at(0).matchState, Shared::MatchState::Started);
    // The peer just stores what it gets, so nothing answers this query and it has to end by
    // itself.
    EXPECT_THROW(Await(client->QueryRunningMatchesAsync(Guid::New()), 8), RequestTimeoutException);
}

}  // namespace
}  // namespace match
