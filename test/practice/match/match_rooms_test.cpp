#include "engine/link/socket_io.h"
#include "engine/link/udp.h"
#include "engine/link/web_socket.h"
#include "match/transport/contract/cancel_reasons.h"
#include "match/transport/contract/chat.h"
#include "match/transport/contract/flow.h"
#include "match/transport/contract/game_master.h"
#include "match/transport/contract/session.h"
#include "match/transport/contract/spectators.h"
#include "match/transport/packet/packet.h"
#include "practice/match/live_matches.h"
#include "practice/match/match_discounts.h"
#include "test/support/practice_server.h"

using namespace engine;
using namespace match;

namespace {

/// A player's game, as far as matches go.
struct Player {
    Json own;
    std::string token, team = "player";
    std::vector<Message> heard;
    ClientMatchToken seat;
    int pongs = 0;
    std::function<void(const Message&)> send;
    std::unique_ptr<UdpPort> udp;
    std::unique_ptr<WsLink> ws;
    std::optional<UdpPort::End> closed;  // how its UDP connection ended

    template <class T> const T* Heard(Envelope envelope = Envelope::General) const {
        for (auto& message : heard)
            if (auto* body = message.Body<T>(); body && message.kind.envelope == envelope) return body;
        return nullptr;
    }
};

class PracticeMatches : public test::PracticeTest {
protected:
    PracticeMatches() {
        Ask("POST /practice/matches/", {{"seed", 7}, {"filling", 0}, {"standing", 0}, {"chat", true}});
    }

    Player SignUp(const std::string& name) {
        Player player{.own = server.SignUp(name)};
        player.token = player.own["credentials"]["access"].String();
        return player;
    }
    /// The player's game on another device, or the same one started anew.
    Player SignIn(const Player& known) {
        const Json pair{{"username", known.own["username"]}, {"password", known.own["credentials"]["token"]}};
        Player player{.own = Ask("POST /api/player/signin/username/", pair).json};
        player.token = player.own["credentials"]["access"].String();
        return player;
    }
    void Hear(Player& player, const std::string& packet) {
        Message message = RpcProtocolV2_0::UnpackMessage(packet);
        if (auto* seat = message.Body<ClientMatchToken>()) player.seat = *seat;
        if (message.Body<Pong>())
            ++player.pongs;
        else
            player.heard.push_back(message);
    }
    void ConnectUdp(Player& player, bool welcome = true) {
        player.udp = UdpPort::Make();
        player.send = [&](const Message& message) { player.udp->Send(RpcProtocolV2_0::PackMessage(message)); };
        player.udp->received.Add(&Root(), [&](std::string packet) { Hear(player, packet); });
        player.udp->closed.Add(&Root(), [&](UdpPort::End end) { player.closed = end; });
        player.udp->Open("127.0.0.1", server.MatchPort(),
                         {.hello = RpcProtocolV2_0::PackMessage(AuthInfo{.authToken = player.token})});
        EXPECT_TRUE(RunUntil([&] { return welcome ? player.udp->IsOpen() : player.closed.has_value(); }));
    }
    void ConnectWebSocket(Player& player) {
        player.ws = WsLink::Make();
        player.send = [&](const Message& message) { player.ws->Send(RpcProtocolV2_0::PackMessage(message), true); };
        player.ws->received.Add(&Root(), [&](std::string packet, bool) { Hear(player, packet); });
        player.ws->Open("ws" + server.Address().substr(4) + "/match",
                        {.headers = {{"Authorization", "Bearer " + player.token}}});
        EXPECT_TRUE(RunUntil([&] { return player.ws->IsOpen(); }));
    }
    void Sit(Player& player) {
        player.send(JoinToRoomRequest{.matchId = player.seat.matchId, .jointClient = player.seat.token});
    }
    std::unique_ptr<SocketIoPort> OpenSocket(const Player& player, const std::string& space) {
        auto socket = SocketIoPort::Make();
        auto joined = std::make_shared<bool>();
        socket->joined.Add(&Root(), [joined](std::string) { *joined = true; });
        socket->received.Add(&Root(), [&](const SocketIoPort::Message& message) { log.push_back(message.event); });
        socket->Connect(server.Address(),
                        {.headers = {{"authorization", player.token}}, .query = {{"token", player.token}}});
        socket->Join(space);
        EXPECT_TRUE(RunUntil([&] { return *joined; }));
        return socket;
    }
    /// By way of the match-maker, as the game does it.
    void FindMatch(std::vector<Player*> players, int type = 21) {
        std::vector<std::unique_ptr<SocketIoPort>> sockets;
        std::vector<Json> tickets;
        for (auto* player : players) {
            sockets.push_back(OpenSocket(*player, "/"));
            auto answer =
                Ask(fmt::format("POST /api/match/type/{}/join_matchmaking/?version=1&team={}", type, player->team), {},
                    player->token);
            EXPECT_EQ(answer.status, 202);
            EXPECT_EQ(answer.json["ticket"]["user_label"].String(), player->team);
            tickets.push_back(answer.json["ticket"]["lobby_uuid"]);
        }
        // The table fills as soon as the first is in its lobby, so all have their tickets by then.
        for (std::size_t i = 0; i < sockets.size(); ++i)
            sockets[i]->Emit("join_match_make_lobby", {Json{{"match_uuid", tickets[i]}}});
        EXPECT_TRUE(RunUntil([&] {
            return std::ranges::count(log, "match_made") &&
                   std::ranges::all_of(players, [](auto* p) { return !p->seat.matchId.IsEmpty(); });
        }));
    }
    /// All of them sit at the table of one match when it begins.
    void BeginMatch(const std::vector<Player*>& players) {
        for (auto* player : players)
            ConnectUdp(*player);
        FindMatch(players);
        for (auto* player : players)
            Sit(*player);
        ASSERT_TRUE(RunUntil([&] {
            return std::ranges::all_of(players, [](Player* p) { return p->Heard<StartGameSuccessResponseModel>(); });
        }));
    }
    /// The match goes on in steps, each of which the player has heard before the next begins.
    bool PlayUntil(Player& player, const std::function<bool()>& done) {
        for (int steps = 0; steps < 2000 && !done(); ++steps) {
            loop.Frame(4);
            const int pongs = player.pongs;
            player.send(Ping());
            if (!RunUntil([&] { return player.pongs > pongs; })) return false;
        }
        return done();
    }
    std::vector<std::string> log;
};

}  // namespace

TEST_F(PracticeMatches, TheTokenForMatchesOpensMatchesAndNothingElse) {
    Player omid = SignUp("omid");
    const engine::Json tokens = omid.own["credentials"];
    omid.token = tokens["jwt"].String();
    ConnectUdp(omid);
    ConnectWebSocket(omid);
    for (auto call : {"GET /api/player/wallet/", "POST /api/player/set_market/", "POST /api/match/voice/pass/"})
        EXPECT_EQ(Ask(call, Json::Object(), omid.token).status, 401) << call;
    EXPECT_EQ(Ask("POST /api/player/token/refresh/", {{"refresh", omid.token}}).status, 401);
    omid.token = tokens["refresh"].String();
    ConnectUdp(omid, /*welcome=*/false);
}

TEST_F(PracticeMatches, ExhibitionsRunOnlyWhileWatchedAndGoOnWhereTheyWere) {
    Player omid = SignUp("omid");
    ConnectUdp(omid);
    auto running = [&] { return Ask("GET /practice/matches/").json; };
    const Json page = Ask("GET /api/match/?page_size=1&tv_available=true&page=1&tag_type=1", {}, omid.token).json;
    ASSERT_EQ(page["results"].Size(), 1u);
    EXPECT_FALSE(page["next"].IsNull());
    EXPECT_EQ(running().Size(), 0u);

    const Guid id = *Guid::Parse(page["results"].Items()[0]["uuid"].String());
    std::vector<std::string> seen;
    for (int visit = 0; visit < 2; ++visit) {
        omid.heard.clear();
        omid.send(JoinSpectatorToRoomRequest{.matchId = id});
        ASSERT_TRUE(RunUntil([&] { return omid.Heard<SpectatorPresenceResponse>(); }));
        EXPECT_GT(omid.Heard<SpectatorStartGameResponse>()->spectatorId, 10);
        EXPECT_TRUE(omid.Heard<BlindDayAnnouncementResponse>(Envelope::Rejoin));
        seen.push_back(running().Text());
        omid.send(LeaveSpectatorFromRoomRequest{.matchId = id});
        EXPECT_TRUE(RunUntil([&] { return running().Size() == 0; }));
    }
    EXPECT_EQ(seen[0], seen[1]);
}

TEST_F(PracticeMatches, TheListLeavesOutTheOwnMatchAndSeatsNobodyTwice) {
    Player sara = SignUp("sara"), omid = SignUp("omid");
    ConnectUdp(sara);
    FindMatch({&sara});
    Sit(sara);
    ASSERT_TRUE(RunUntil([&] { return sara.Heard<StartGameSuccessResponseModel>(); }));
    const auto listed = [&](const Player& player) {
        return Ask("GET /api/match/?page_size=100", {}, player.token).json["results"];
    };
    std::map<std::int64_t, int> seats;
    const Json all = listed(omid);
    for (auto& match : all.Items()) {
        for (auto& player : match["players"].Items())
            ++seats[player["id"].Int()];
        if (match["god"].IsMap()) ++seats[match["god"]["id"].Int()];
    }
    EXPECT_TRUE(std::ranges::all_of(seats, [](auto& seat) { return seat.second == 1; }));
    EXPECT_EQ(all[0]["uuid"], Json(sara.seat.matchId.Text()));
    EXPECT_EQ(listed(sara).Size(), all.Size() - 1);
}

TEST_F(PracticeMatches, AMatchIsFoundPlayedAndRewarded) {
    Player sara = SignUp("sara"), omid = SignUp("omid");
    ConnectUdp(sara);
    ConnectWebSocket(omid);
    FindMatch({&sara, &omid});
    EXPECT_EQ(log.front(), "joined_match");
    EXPECT_EQ(sara.seat.matchId, omid.seat.matchId);
    EXPECT_EQ(Ask("POST /api/match/type/21/leave_matchmaking/", {}, sara.token).status, 204);

    Sit(sara);
    Sit(omid);
    ASSERT_TRUE(RunUntil(
        [&] { return sara.Heard<StartGameSuccessResponseModel>() && omid.Heard<StartGameSuccessResponseModel>(); }));
    ASSERT_TRUE(PlayUntil(sara, [&] { return sara.Heard<FinishGameResponse>() && omid.Heard<FinishGameResponse>(); }));
    auto* start = sara.Heard<StartGameSuccessResponseModel>();
    EXPECT_EQ(start->profiles.size(), 10u);
    EXPECT_EQ(start->profiles[std::size_t(start->playerLogicalId)].sId, sara.own["id"].Int());
    EXPECT_NE(start->playerLogicalId, omid.Heard<StartGameSuccessResponseModel>()->playerLogicalId);

    auto* finish = sara.Heard<FinishGameResponse>();
    auto wallet = Ask("GET /api/player/wallet/", {}, sara.token).json;
    EXPECT_EQ(wallet[0]["amount"].Int(), 500 - 10 + finish->playerRewards.coin);
    auto history = Ask("GET /api/match/result/history/?limit=10", {}, sara.token).json;
    EXPECT_TRUE(history[0]["result"]["players"].Has(sara.own["uuid"].String()));
}

TEST_F(PracticeMatches, AnEmoteIsPaidOnceAndOnlyWhenItFlies) {
    Ask("POST /practice/matches/", {{"introduction", 120}});  // the day lasts while the emotes are thrown
    Player player = SignUp("thrower");
    ConnectUdp(player);
    FindMatch({&player});
    Sit(player);
    auto amountOf = [&](const std::string& name) {
        const Json wallet = Ask("GET /api/player/wallet/", {}, player.token).json;
        for (auto& holding : wallet.Items())
            if (holding["currency"]["name"] == Json(name)) return holding.Get("amount", 0);
        return 0;
    };
    auto ownEmotes = [&] {
        const int seat = player.Heard<StartGameSuccessResponseModel>()->playerLogicalId;
        return std::ranges::count_if(player.heard, [&](const Message& message) {
            auto* emote = message.Body<PlayerEmoteResponse>();
            return emote && emote->PlayerId == seat;
        });
    };
    auto throwEmote = [&](const std::string& name) {
        player.send(GeneralGameRequestModel<PlayerEmoteRequest>{{}, {.EmoteName = name, .ReceiverId = 1}});
        int steps = 0;
        PlayUntil(player, [&] { return ++steps > 2; });
    };
    auto report = [&](int item, int currency) {
        return Ask("POST /v1/api/match/" + player.seat.matchId.Text() + "/purchase/item/",
                   {{"match_item_id", item}, {"currency_id", currency}}, player.token);
    };
    const int coins = amountOf("coin");
    throwEmote("egg");  // before the day
    ASSERT_TRUE(PlayUntil(player, [&] { return player.Heard<BlindDayPlayerSpeakingResponse>() != nullptr; }));
    for (auto name : {"tomato", "egg", "unknown", "cake", "cake"})  // the gems are enough for one cake
        throwEmote(name);
    EXPECT_EQ(ownEmotes(), 3);
    for (auto picture : {"owl", "cool"})  // the first isn't the player's, and practice players send neither
        player.send(GeneralGameRequestModel<PlayerStickerRequest>{{}, {.StickerId = picture}});
    auto heardSticker = [&](const std::string& id) {
        return std::ranges::any_of(player.heard, [&](const Message& message) {
            auto* sticker = message.Body<PlayerStickerResponse>();
            return sticker && sticker->StickerId == id;
        });
    };
    EXPECT_TRUE(PlayUntil(player, [&] { return heardSticker("cool"); }));
    EXPECT_FALSE(heardSticker("owl"));
    EXPECT_EQ(report(2, 1).status, 200);
    EXPECT_EQ(amountOf("tomato_emote_coupon"), 1);
    EXPECT_EQ(amountOf("coin"), coins - 20);
    EXPECT_EQ(amountOf("gem"), 2);

    const auto receipt = report(2, 1);  // for a use that no game server has seen
    EXPECT_EQ(amountOf("coin"), coins - 40);
    EXPECT_EQ(receipt.json["purchase_cost"]["wallet_amount"].Int(), coins - 40);
    EXPECT_EQ(report(2, 2).status, 400);
    EXPECT_EQ(report(99, 1).status, 404);
}

TEST_F(PracticeMatches, TwoWhoSearchAtAboutTheSameTimeSitAtOneTable) {
    Ask("POST /practice/matches/", {{"filling", 7}});
    auto search = [&](const Player& player) {
        return Ask("POST /api/match/type/21/join_matchmaking/", {}, player.token).json["ticket"];
    };
    Player sara = SignUp("sara"), omid = SignUp("omid");
    ConnectUdp(sara);
    ConnectUdp(omid);
    const auto atHome = OpenSocket(omid, "/social"), searching = OpenSocket(sara, "/");
    const Json lobby = search(sara)["lobby_uuid"];
    searching->Emit("join_match_make_lobby", {Json{{"match_uuid", lobby}}});
    ASSERT_TRUE(RunUntil([&] { return !log.empty(); }));
    auto passSecond = [&] {
        for (int step = 0; step < 5; ++step) {
            loop.Frame(0.2);
            Ask("GET /practice/matches/");
        }
    };
    for (int second = 0; second < 12; ++second)  // alone, she would be playing by now
        passSecond();

    EXPECT_EQ(search(omid)["lobby_uuid"], lobby);
    for (int second = 0; second < 30 && omid.seat.matchId.IsEmpty(); ++second)
        passSecond();
    ASSERT_TRUE(RunUntil([&] { return !sara.seat.matchId.IsEmpty() && !omid.seat.matchId.IsEmpty(); }));
    EXPECT_EQ(sara.seat.matchId, omid.seat.matchId);
}

TEST_F(PracticeMatches, WhoGivesUpGetsNothingAndWhoDroppedOutIsPaidOnComingBack) {
    Player sara = SignUp("sara"), omid = SignUp("omid"), nima = SignUp("nima");
    BeginMatch({&sara, &omid, &nima});
    sara.udp->Close();
    ASSERT_TRUE(RunUntil([&] { return omid.Heard<LeftGameResponseModel>(); }));
    nima.udp->Close();
    auto search = [&](const Player& player) {
        return Ask("POST /api/match/type/21/join_matchmaking/", {}, player.token).status;
    };
    EXPECT_EQ(search(sara), 202);
    EXPECT_EQ(search(omid), 208);  // he is at the table

    ASSERT_TRUE(PlayUntil(omid, [&] { return omid.Heard<FinishGameResponse>(); }));
    auto coins = [&](const Player& player) {
        return Ask("GET /api/player/wallet/", {}, player.token).json[0]["amount"].Int();
    };
    EXPECT_GT(coins(omid), 490);
    EXPECT_EQ(coins(sara), 490);
    EXPECT_EQ(coins(nima), 490);

    std::vector<std::size_t> offered;
    for (Player* player : {&nima, &nima, &sara}) {
        player->heard.clear();
        ConnectUdp(*player);
        player->send(QueryForRunningMatches{.clientId = player->seat.token});
        Sit(*player);
        EXPECT_TRUE(RunUntil([&] { return player->Heard<FinishGameResponse>(Envelope::Rejoin); }));
        const auto* running = player->Heard<RunningMatchesResponse>(Envelope::None);
        offered.push_back(running->runningMatches.size());
        if (offered.back()) EXPECT_EQ(running->runningMatches[0].matchState, Shared::MatchState::Finished);
    }
    EXPECT_EQ(offered, (std::vector<std::size_t>{1, 0, 0})) << "a reward waits once";
    const int reward = nima.Heard<FinishGameResponse>(Envelope::Rejoin)->playerRewards.coin;
    EXPECT_EQ(coins(nima), 490 + reward);
    EXPECT_EQ(coins(sara), 490);
    for (auto& [player, paid] : {std::pair(&sara, 0), {&nima, reward}}) {
        const Json history = Ask("GET /api/match/result/history/?limit=10", {}, player->token).json;
        ASSERT_EQ(history.Size(), 1u);
        EXPECT_EQ(history[0]["result"]["players"][player->own["uuid"].String()]["coin"].Int(), paid);
    }
}

TEST_F(PracticeMatches, WhoMissedTheEndIsOfferedTheResultOnceAlsoWhenItsRewardIsPaid) {
    Ask("POST /practice/matches/", {{"absence", 100000}});  // no practice player takes the seat
    Player omid = SignUp("omid"), nima = SignUp("nima");
    BeginMatch({&omid, &nima});
    nima.udp->Close();
    ASSERT_TRUE(PlayUntil(omid, [&] { return omid.Heard<FinishGameResponse>(); }));
    for (const std::size_t offers : {1u, 0u}) {
        nima.heard.clear();
        ConnectUdp(nima);
        nima.send(QueryForRunningMatches{.clientId = nima.seat.token});
        Sit(nima);
        ASSERT_TRUE(RunUntil([&] { return nima.Heard<FinishGameResponse>(Envelope::Rejoin); }));
        EXPECT_EQ(nima.Heard<RunningMatchesResponse>(Envelope::None)->runningMatches.size(), offers);
    }
}

TEST_F(PracticeMatches, ARewardThatNobodyFetchesIsPaidWhenTheRoomCloses) {
    Player omid = SignUp("omid"), nima = SignUp("nima");
    BeginMatch({&omid, &nima});
    nima.udp->Close();
    const auto coins = [&] { return Ask("GET /api/player/wallet/", {}, nima.token).json[0]["amount"].Int(); };
    ASSERT_TRUE(PlayUntil(omid, [&] { return omid.Heard<FinishGameResponse>(); }));
    const auto atTheEnd = coins();
    ASSERT_TRUE(PlayUntil(omid, [&] { return omid.Heard<GameEnded>(); }));
    EXPECT_GT(coins(), atTheEnd);
}

TEST_F(PracticeMatches, StrangersAndGarbageDoNoHarm) {
    Player stranger{.token = "made up"}, sara = SignUp("sara");
    ConnectUdp(stranger, false);
    EXPECT_EQ(stranger.closed, UdpPort::End::Refused);
    ConnectUdp(sara);
    for (auto garbage :
         {"", "x", "{}",
          R"({"assemblyName":"Frameworks.Contract","typeName":"Frameworks.Contract.Ping","rawData":"????"})"})
        sara.udp->Send(garbage);
    sara.send(GeneralGameRequestModel<SkippingSpeakRequestModel>{});
    sara.send(MakeMatchVipRequest());
    sara.send(Ping());
    EXPECT_TRUE(RunUntil([&] { return sara.pongs == 1; }));
}

TEST_F(PracticeMatches, WhoFallsOutComesBackToWhatIsGoingOn) {
    Player sara = SignUp("sara"), omid = SignUp("omid");
    ConnectUdp(sara);
    ConnectUdp(omid);
    FindMatch({&sara});
    Sit(sara);
    ASSERT_TRUE(PlayUntil(sara, [&] { return sara.Heard<DayAnnouncementResponse>(); }));
    EXPECT_EQ(Ask("POST /api/match/type/21/join_matchmaking/", {}, sara.token).status, 208);

    const auto role = sara.Heard<RoleDistributionResponse>()->Role;

    // Another device of hers isn't offered the seat while she is on it.
    for (const Guid& device : {Guid::New(), sara.seat.token}) {
        sara.heard.clear();
        sara.send(QueryForRunningMatches{.clientId = device});
        EXPECT_TRUE(RunUntil([&] { return sara.Heard<RunningMatchesResponse>(Envelope::None); }));
        EXPECT_EQ(sara.Heard<RunningMatchesResponse>(Envelope::None)->runningMatches.size(),
                  device == sara.seat.token ? 1u : 0u);
    }

    // Nobody else takes her seat, speaks for her, or gets into a match that isn't.
    omid.seat = sara.seat;
    Sit(omid);
    omid.send(GeneralGameRequestModel<SkippingSpeakRequestModel>{{{}, sara.seat.matchId, sara.seat.token}, {}});
    EXPECT_TRUE(RunUntil([&] { return omid.Heard<CancelGameNotification>(Envelope::None); }));
    EXPECT_FALSE(omid.Heard<StartGameSuccessResponseModel>(Envelope::Rejoin));

    // Omid may watch, but learns no role.
    omid.send(JoinSpectatorToRoomRequest{.matchId = sara.seat.matchId});
    EXPECT_TRUE(
        RunUntil([&] { return omid.Heard<SpectatorStartGameResponse>() && sara.Heard<SpectatorPresenceResponse>(); }));
    EXPECT_FALSE(omid.Heard<RoleDistributionResponse>(Envelope::Rejoin));

    sara.udp->Close();
    EXPECT_TRUE(RunUntil([&] { return omid.Heard<LeftGameResponseModel>(); }));
    sara.heard.clear();
    ConnectUdp(sara);
    sara.send(QueryForRunningMatches{.clientId = Guid::New()});  // from any of her devices
    EXPECT_TRUE(RunUntil([&] { return sara.Heard<RunningMatchesResponse>(Envelope::None); }));
    ASSERT_EQ(sara.Heard<RunningMatchesResponse>(Envelope::None)->runningMatches.size(), 1u);
    sara.seat.token = sara.Heard<RunningMatchesResponse>(Envelope::None)->clientId;
    EXPECT_FALSE(sara.Heard<ClientMatchToken>(Envelope::None));
    Sit(sara);
    EXPECT_TRUE(RunUntil([&] { return sara.Heard<RejoinNotificationResponse>(); }));
    EXPECT_TRUE(sara.Heard<StartGameSuccessResponseModel>(Envelope::Rejoin));
    EXPECT_EQ(sara.Heard<RoleDistributionResponse>(Envelope::Rejoin)->Role, role);
    ASSERT_TRUE(
        PlayUntil(sara, [&] { return sara.Heard<FinishGameResponse>() && omid.Heard<SpectatorFinishGameResponse>(); }));

    sara.send(JoinToChatRoomRequest{});
    EXPECT_TRUE(RunUntil([&] { return sara.Heard<JoinedChatResponse>(); }));
    SendMessageRequest hello;
    hello.Message = "سلام";
    hello.ChannelId = sara.Heard<JoinedChatResponse>()->ChannelId;
    sara.send(hello);
    EXPECT_TRUE(RunUntil([&] { return sara.Heard<SendMessageResponse>(); }));
}

TEST_F(PracticeMatches, OnlyTheDeviceThatSearchedIsCalledAndASeatHasOneAtATime) {
    const Player sara = SignUp("sara");
    Player phone = SignIn(sara), tablet = SignIn(sara);
    const auto isTold = [&](Player& device) {
        return RunUntil([&] {
            const auto* cancelled = device.Heard<CancelGameNotification>(Envelope::None);
            return cancelled && cancelled->CancelReason == cancel_reasons::kPlaysElsewhere;
        });
    };
    const auto sitsDown = [&](Player& device) {
        device.heard.clear();
        Sit(device);
        return RunUntil([&] {
            return device.Heard<StartGameSuccessResponseModel>() ||
                   device.Heard<StartGameSuccessResponseModel>(Envelope::Rejoin);
        });
    };
    const auto findSeat = [&](Player& device) {
        device.heard.clear();
        device.send(QueryForRunningMatches{.clientId = Guid::New()});
        EXPECT_TRUE(RunUntil([&] { return device.Heard<RunningMatchesResponse>(Envelope::None); }));
        const auto& found = *device.Heard<RunningMatchesResponse>(Envelope::None);
        if (!found.runningMatches.empty())
            device.seat = {.matchId = found.runningMatches[0].matchGuid, .token = found.clientId};
        return found.runningMatches.size() == 1;
    };
    ConnectUdp(phone);
    ConnectUdp(tablet);
    FindMatch({&phone});
    EXPECT_FALSE(findSeat(tablet)) << "the phone is on its way to the table";
    ConnectUdp(tablet);
    EXPECT_FALSE(findSeat(tablet));
    EXPECT_TRUE(tablet.seat.token.IsEmpty());

    // The phone's link breaks, its token is renewed, and in the end its game is started anew.
    const ClientMatchToken call = phone.seat;
    const Json refresh{{"refresh", phone.own["credentials"]["refresh"]}};
    for (const std::string& token : {Ask("POST /api/player/token/refresh/", refresh).json["access"].String(),
                                     SignIn(phone).own["credentials"]["jwt"].String()}) {
        phone.seat = {};
        phone.token = token;
        ConnectUdp(phone);
        EXPECT_TRUE(RunUntil([&] { return phone.seat.token == call.token; }));
    }
    ASSERT_TRUE(sitsDown(phone));
    EXPECT_FALSE(findSeat(tablet));

    // It falls asleep, the tablet goes on in its place, and the phone can't win the seat back.
    phone.udp->Close();
    ASSERT_TRUE(RunUntil([&] { return findSeat(tablet); }));
    ASSERT_TRUE(sitsDown(tablet));
    ConnectUdp(phone);
    phone.heard.clear();
    Sit(phone);
    EXPECT_TRUE(isTold(phone));
    tablet.heard.clear();
    EXPECT_TRUE(PlayUntil(tablet, [&] { return tablet.Heard<DayAnnouncementResponse>(); })) << "its table isn't silent";
    EXPECT_FALSE(findSeat(phone));

    tablet.udp->Close();
    EXPECT_TRUE(RunUntil([&] { return findSeat(phone); }));
    EXPECT_TRUE(sitsDown(phone));
}

TEST_F(PracticeMatches, AConnectedDeviceThatSearchesIsTheOnlyOneHeeded) {
    Ask("POST /practice/matches/", {{"filling", 100000}});
    const Player sara = SignUp("sara"), phone = SignIn(sara), tablet = SignIn(sara);
    const auto ask = [&](const Player& device, const std::string& call) {
        return Ask("POST /api/match/type/21/" + call + "_matchmaking/", {}, device.token).status;
    };
    const auto isWaiting = [&] {
        return Ask("GET /api/match/type/match_make_info/", {}, sara.token).json["matchmaking_info"]["player"].Size() ==
               1;
    };
    auto searching = OpenSocket(phone, "/");
    EXPECT_EQ(ask(phone, "join"), 202);
    EXPECT_EQ(ask(tablet, "leave"), 204);
    EXPECT_EQ(ask(tablet, "join"), 208);
    EXPECT_TRUE(isWaiting());
    EXPECT_EQ(ask(SignIn(phone), "leave"), 204);
    EXPECT_FALSE(isWaiting()) << "the same phone after a restart";

    EXPECT_EQ(ask(phone, "join"), 202);
    searching.reset();  // and it never comes back
    EXPECT_TRUE(RunUntil([&] { return ask(tablet, "join") == 202; }));
    EXPECT_EQ(ask(tablet, "leave"), 204);
    EXPECT_FALSE(isWaiting());
}

TEST_F(PracticeMatches, AGameMasterAndAPlayerMeetAtOneTableAndTheGameMasterIsPaid) {
    Player master = SignUp("bahram"), player = SignUp("sara");
    master.team = "god";
    auto coins = [&](Player& who) {
        return server.Do([&] { return server.players.Amount(who.own["id"].Int(), "coin"); });
    };
    const auto before = coins(master);
    ConnectUdp(master);
    ConnectUdp(player);
    FindMatch({&master, &player}, 22);
    EXPECT_EQ(coins(master), before);
    Sit(master);
    Sit(player);
    ASSERT_TRUE(
        PlayUntil(master, [&] { return master.Heard<FinishGameResponse>() && player.Heard<FinishGameResponse>(); }));

    const auto* start = player.Heard<GameMasterModeStartGameSuccessResponseModel>();
    ASSERT_TRUE(start);
    EXPECT_EQ(start->profiles.at(std::size_t(start->gameMasterLogicalId)).sId, master.own["id"].Int());
    EXPECT_TRUE(master.Heard<GameMasterPlayerRoleBinding>());
    EXPECT_FALSE(player.Heard<GameMasterPlayerRoleBinding>());
    const int wage = master.Heard<FinishGameResponse>()->playerRewards.coin;
    EXPECT_GT(wage, 0);
    EXPECT_TRUE(RunUntil([&] { return coins(master) == before + wage; }));
    const Json history = Ask("GET /api/match/result/history/?limit=10", {}, master.token).json;
    EXPECT_EQ(history[0]["result"]["players"][master.own["uuid"].String()]["coin"].Int(), wage);
}

TEST_F(PracticeMatches, AnEntryCostsLessInTheHoursOfADiscount) {
    const Player player = SignUp("sara");
    const auto cost = [&] {
        return server.Do([&] {
            return practice::EntryCost(server, practice::MatchTypeNamed(server, "server_authoritative"), false);
        });
    };
    const auto banner = [&] {
        return Ask("GET /api/match/configuration/", {}, player.token).json["discount_window_banner_theme"];
    };
    EXPECT_EQ(cost(), 10);
    EXPECT_TRUE(banner().IsNull());

    server.Change("match_types.json", "server_authoritative.discount",
                  {{"name", "now"}, {"percent", 50}, {"every_minutes", 60}, {"lasts_minutes", 60}});
    EXPECT_EQ(cost(), 5);
    EXPECT_EQ(banner()["upper_text"], Json("now"));
    const Json types = Ask("GET /api/match/type/", {}, player.token).json;
    for (auto& type : types.Items())
        EXPECT_EQ(type["current_discount_window"].IsMap(), type["name"] == Json("server_authoritative"));
}

TEST_F(PracticeMatches, AGameMasterNeedsTheCupsAndAMatchThatHasOne) {
    server.Change("match_types.json", "server_authoritative_god.god_minimum_cup", 500);
    const Player player = SignUp("sara");
    EXPECT_EQ(Ask("GET /api/match/type/22/can_join/", {}, player.token).status, 200);
    EXPECT_EQ(Ask("GET /api/match/type/22/can_join_god/", {}, player.token).status, 403);
    EXPECT_EQ(Ask("POST /api/match/type/22/join_matchmaking/?team=god", {}, player.token).status, 403);
    EXPECT_EQ(Ask("POST /api/match/type/21/join_matchmaking/?team=god", {}, player.token).status, 400);
}
