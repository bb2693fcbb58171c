#include "engine/link/socket_io.h"
#include "test/practice/link/link.h"

using namespace engine;
using namespace std::chrono_literals;

namespace {
struct SocketIo : test::Link {
    SocketIo() {
        using Member = practice::SocketIoServer::Member;
        auto& main = sockets.spaces["/"];
        main.events["echo"] = [](Member&, const Json::List& list) { return Json(list); };
        main.events["silent"] = [](Member& member, const Json::List&) {
            member.Kick();
            return Json();
        };
        main.events["drop"] = [this](Member&, const Json::List&) {
            sockets.DropAll();
            return Json();
        };
        main.events["ask"] = [](Member& member, const Json::List&) {
            member.Emit("question", {6, "?"}, [&member](const Json& answer) { member.Emit("answered", {answer}); });
            return Json();
        };
        auto& game = sockets.spaces["/game"];
        game.events = main.events;
        game.refuse = [this](Member& member) -> std::optional<Json> {
            tokens.push_back(member.auth.Get("token", "") + member.request.Query("token"));
            if (member.auth.Get("token", "").starts_with("good")) return {};
            return Json{{"message", "NOT AUTHORIZED"}, {"data", {{"code", 7}}}};
        };
        port->received.Add(&Root(), [this](const SocketIoPort::Message& m) {
            log.push_back(m.space + " " + m.event + Json(m.arguments).Text());
            if (m.answer) {
                m.answer({42});
                m.answer({43});
            }
        });
        port->joined.Add(&Root(), [this](std::string space) { log.push_back("joined " + space); });
        port->left.Add(&Root(),
                       [this](std::string space, std::string why) { log.push_back("left " + space + ": " + why); });
        port->refused.Add(&Root(),
                          [this](std::string space, Json why) { log.push_back("refused " + space + why.Text()); });
        port->gaveUp.Add(&Root(), [this] { log.push_back("gave up"); });
    }
    bool Log(std::vector<std::string> wanted) {
        bool came = RunUntil([&] { return log.size() >= wanted.size(); });
        loop.Run(0.1);
        EXPECT_EQ(log, wanted);
        log.clear();
        return came;
    }
    SocketIoPort::Ack Keep(std::string name) {
        return {&Root(), [this, name](bool inTime, const Json& arguments) {
                    log.push_back(name + (inTime ? "" : " late") + arguments.Text());
                }};
    }
    std::unique_ptr<SocketIoPort> port = SocketIoPort::Make();
    std::vector<std::string> log, tokens;
};
}  // namespace

TEST_F(SocketIo, EventsAndAcknowledgementsGoBothWays) {
    port->Connect(Url(), {});
    port->Join();
    port->EmitAck("echo", {"سلام", Json{{"a", nullptr}}, 1.5}, Keep("first"));  // waits for the namespace
    Log({"joined /", R"(first["سلام",{"a":null},1.5])"});
    port->Emit("ask", {});
    Log({R"(/ question[6,"?"])", "/ answered[[42]]"});
    port->EmitAck("unknown", {}, Keep("unknown"));
    Log({"unknown[]"});
    port->EmitAck("echo", {}, Keep("stranger"), 5, "/game");  // never joined
    Log({"stranger late[]"});
    EXPECT_THROW(port->Emit("disconnect", {}), std::invalid_argument);
    port->Disconnect();
    Log({"left /: io client disconnect"});
}

TEST_F(SocketIo, RefusedAndKickedNamespacesLeaveTheOthersAlone) {
    std::string token = "bad";
    port->Connect(Url(), {.auth = [&] { return Json{{"token", token}}; }, .firstWait = 0.02});
    port->Join("/");
    port->Join("/game");
    port->Join("/game");
    port->Join("/none");
    Log({"joined /", R"(refused /game{"message":"NOT AUTHORIZED","data":{"code":7}})",
         R"(refused /none{"message":"Invalid namespace"})"});
    token = "good";
    port->Join("/game");
    Log({"joined /game"});
    port->EmitAck("silent", {}, Keep("silent"));
    Log({"silent late[]", "left /: io server disconnect"});
    EXPECT_TRUE(port->Joined("/game"));
    EXPECT_FALSE(port->Joined("/"));
    port->Leave("/game");  // the last one: the connection ends too
    Log({"left /game: io client disconnect"});
    port->Join("/");
    Log({"joined /"});
}

TEST_F(SocketIo, AfterALostConnectionAllIsJoinedAgainWithFreshCredentials) {
    int asked = 0;
    port->Connect(Url(), {.auth = [&] { return Json{{"token", "good" + std::to_string(++asked)}}; },
                          .renew = [&](auto& options) { options.query = {{"token", "&" + std::to_string(asked)}}; },
                          .firstWait = 0.02});
    port->Join("/game");
    Log({"joined /game"});
    OnServer([&] { sockets.spaces["/game"].members[0]->Kick(); });
    Log({"left /game: io server disconnect"});
    port->Join("/game");
    Log({"joined /game"});
    port->reconnecting.Add(&Root(), [&](int attempt) {
        EXPECT_EQ(attempt, 1);
        port->EmitAck("new", {}, Keep("new"), 5, "/game");
    });
    port->EmitAck("drop", {}, Keep("old"), 5, "/game");
    Log({"old late[]", "left /game: transport close", "joined /game", "new[]"});
    EXPECT_EQ(tokens, (std::vector<std::string>{"good1&0", "good2&1", "good3&2"}));
}

TEST_F(SocketIo, ABusyGameStillAnswersTheHeartbeatAndASilentServerCountsAsLost) {
    OnServer([&] {
        sockets.pingInterval = 0.05;
        sockets.pingTimeout = 2;
    });
    port->Connect(Url(), {.reconnect = false});
    port->Join();
    Log({"joined /"});
    port->EmitAck("echo", {1}, Keep("alive"), 2);
    Loop::Post([] { std::this_thread::sleep_for(2500ms); });
    Log({"alive[1]"});
    OnServer([&] { sockets.pingInterval = 100; });
    Log({"left /: ping timeout", "gave up"});
}

TEST_F(SocketIo, AttemptsComeToAnEnd) {
    int failures = 0;
    port->failed.Add(&Root(), [&](std::string cause) {
        EXPECT_EQ(cause, "Connection refused");
        ++failures;
    });
    port->Connect("http://127.0.0.1:" + std::to_string(test::FreePort()), {.firstWait = 0.01, .attempts = 2});
    port->Join();
    port->EmitAck("lost", {}, Keep("lost"));
    Log({"lost late[]", "gave up"});
    EXPECT_EQ(failures, 3);
}
