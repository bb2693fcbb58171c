#include "engine/link/http.h"
#include "engine/link/socket_io.h"
#include "match/core/link/game_server_connection_service.h"
#include "match/core/link/in_match_reconnect.h"
#include "test/support/match_test.h"
#include "test/support/practice_server.h"

using namespace foundation;

namespace match {
namespace {

/// Hears how the match goes on.
struct Listener final : engine::Object {
    void Present(const GeneralResponseModel<DayPlayerSpeakingResponse>&) { ++turns; }
    void Present(const RejoinResponseModel<DayPlayerSpeakingResponse>&) {}
    void Present(const GeneralResponseModel<NightAnnouncementResponse>&) { ++nights; }
    void Present(const RejoinResponseModel<NightAnnouncementResponse>&) {}
    void Present(const RejoinResponseModel<StartGameSuccessResponseModel>& start) { seat = start.response.playerLogicalId, ++returns; }
    void Present(const GeneralResponseModel<StartGameSuccessResponseModel>& start) { seat = start.response.playerLogicalId; }
    void Present(const FinishGameResponse&) { finished = true; }
    static inline int turns, nights, returns, seat;
    static inline bool finished;
};

/// A match on the practice server, many times faster than for people.
struct CutLink : test::MatchTest {
    CutLink() : MatchTest({{Feature<Listener, DayPlayerSpeakingResponse, NightAnnouncementResponse, StartGameSuccessResponseModel,
                    FinishGameResponse>()}}) {
        ServiceLocator::UnRegister<GameServerConnectionService>();
        ServiceLocator::Register(engine::Make<GameServerConnectionServiceImplementation>());
        const engine::Json own = practice.SignUp();
        token = own["credentials"]["access"].String();
        SetData<AccessToken>(token);
        Ask("/practice/matches/", R"({"speed": 40, "seed": 3})");
        Listener::turns = Listener::nights = Listener::returns = 0;
        Listener::finished = false;
    }
    engine::Json Ask(const std::string& path, const std::string& body) {
        std::optional<engine::HttpAnswer> answer;
        engine::HttpRequest request{.method = "POST", .url = practice.Address() + path, .body = body};
        request.headers = {{"Authorization", "Bearer " + token}};
        http->Send(request, {&world, [&](const engine::HttpAnswer& a) { answer = a; }});
        EXPECT_TRUE(RunUntil([&] { return answer.has_value(); }));
        return engine::Json::TryParse(answer->body).value_or(engine::Json());
    }
    void ConnectFromHome(const std::string& transport) {
        MetaNavigator::NavigateToMeta();
        loop.Run(0.5);
        SetData<GameServerIp>("127.0.0.1");
        SetData<GameServerPort>(practice.MatchPort());
        const engine::Json how{{"force_transport", transport}, {"ws_url", "ws" + practice.Address().substr(4) + "/match"}};
        SetData<GameServerNetworkConfigJson>(engine::Json{{"reconnect", engine::Json{{"enabled", true}}}, {"transport", how}}.Text());
        EXPECT_TRUE(Result(Link().ConnectAsync()));
    }
    void FindMatch() {
        auto socket = engine::SocketIoPort::Make();
        bool joined = false;
        socket->joined.Add(&world, [&](std::string) { joined = true; });
        socket->Connect(practice.Address(), {.headers = {{"authorization", token}}});
        socket->Join("/");
        EXPECT_TRUE(RunUntil([&] { return joined; }));
        auto ticket = Ask("/api/match/type/21/join_matchmaking/?team=player&version=1", "{}")["ticket"];
        socket->Emit("join_match_make_lobby", {engine::Json{{"match_uuid", ticket["lobby_uuid"]}}});
        EXPECT_TRUE(RunUntil([&] { return world.ActiveScene() == kScene; }));
    }
    GameServerConnectionService& Link() { return ServiceLocator::Find<GameServerConnectionService>(); }

    test::PracticeServer practice;
    std::unique_ptr<engine::HttpPort> http = engine::HttpPort::Make();
    std::string token;
};

TEST_F(CutLink, ThePlayerComesBackToTheSameSeatAndPlaysOn) {
    for (std::string transport : {"udp", "ws"}) {
        SCOPED_TRACE(transport);
        ConnectFromHome(transport);
        FindMatch();
        int cuts = 0;
        for (auto* moment : {&Listener::turns, &Listener::nights}) {
            const int before = *moment;
            ASSERT_TRUE(RunUntil([&] { return *moment > before; }, 60));
            const int seat = Listener::seat;
            Link().GetClient().DisconnectFromServer();
            ASSERT_TRUE(RunUntil([&] { return Listener::returns == cuts + 1; }, 60));
            ++cuts;
            EXPECT_EQ(Listener::seat, seat);
        }
        EXPECT_TRUE(RunUntil([&] { return Listener::finished; }, 60));
        Listener::returns = 0;
        Listener::finished = false;
    }
}

}  // namespace
}  // namespace match
