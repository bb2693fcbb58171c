#include "net/http/send_once.h"

#include "practice/web_server.h"
#include "test/support/net_test.h"

using engine::Json;
using namespace net;

namespace {

struct Clan {
    std::string name;
    FIELDS(name)
};
struct RenameRequest : Request<> {
    explicit RenameRequest(const std::string& name) : Request(POST, "/api/clan/name/", {{"name", name}}) {}
};
struct LeaveRequest : Request<> {
    LeaveRequest() : Request(POST, "/api/clan/leave/") {}
};
struct AskRequest : Request<> {
    explicit AskRequest(int player) : Request(POST, "/api/friend/", {{"player_id", player}}) {}
};
struct OwnClanRequest : Request<Clan> {
    OwnClanRequest() : Request(GET, "/api/clan/") {}
};

struct SendOnce : test::NetTest {
    SendOnce() {
        foundation::Listen<OutcomeIsSought>(listener.get(), [this] { ++timesToldToWait; });
        http.On("POST", "/api/clan/name/", Json::Object());
        SetName("old");
    }
    void SetName(const char* name) { http.On("GET", "/api/clan/", {{"name", name}}); }
    static engine::Task<Reply<NoData>> Rename(const char* name) {
        return net::SendOnce(RenameRequest(name), OwnClanRequest(), std::string(name),
                             [](const Clan& own, const std::string& wanted) { return own.name == wanted; });
    }
    std::size_t Sent() const { return http.Count("POST", "/api/clan/name/"); }

    static constexpr auto kDropped = engine::HttpResponse::Fault::Dropped;
    engine::Own<engine::Object> listener = engine::Make<engine::Object>();
    int timesToldToWait = 0;
};

TEST_F(SendOnce, AsksOnlyWhenNobodyKnows) {
    using Script = test::FakeHttp::Script;
    struct Case {
        const char* name;
        Script answer;
        bool isDone;  // by the server, and so by the reply
        bool isAsked;
    };
    using enum engine::HttpResponse::Fault;
    for (const auto& [name, answer, isDone, isAsked] : std::vector<Case>{
             {"done", {.body = "{}"}, true, false},
             {"refused", {.status = 403, .body = R"({"code": "not_owner"})"}, false, false},
             {"too many", {.status = 429}, false, false},
             {"no connection", {.fault = Refused}, false, false},
             {"lost, but done", {.fault = Dropped}, true, true},
             {"lost on the way there", {.fault = Dropped}, false, true},
             {"late", {.body = "{}", .delay = 20}, true, true},
             {"a proxy's error", {.status = 503}, true, true},
         }) {
        SCOPED_TRACE(name);
        SetName(isDone ? "new" : "old");
        http.calls.clear();
        http.Once("POST", "/api/clan/name/", answer);
        EXPECT_EQ(bool(Await(Rename("new"))), isDone);
        EXPECT_EQ(http.Count("GET", "/api/clan/") > 0, isAsked);
        EXPECT_EQ(Sent(), 1u);
    }
    EXPECT_EQ(timesToldToWait, 0);
}

struct SpinRequest : Request<> {
    SpinRequest() : Request(GET, "/api/wheel/spin/") {}
};

TEST_F(SendOnce, ReachesTheServerOnceEvenByGet) {
    std::atomic<int> spins = 0;
    practice::WebServer server(0);
    server.Start({.call = [&](const practice::WebRequest& request) -> practice::WebResponse {
        if (request.path == "/api/clan/") return {.body = R"({"name": "new"})"};
        ++spins;
        return {.drop = true};
    }});
    connection->SetUrl(fmt::format("http://127.0.0.1:{}", server.Port()));
    engine::HttpPort::Use(nullptr);
    EXPECT_TRUE(Await(OwnClanRequest().Send(), test::kHoldClock));  // leaves the connection open
    const auto isDone = [](const Clan&, std::monostate) { return true; };
    EXPECT_TRUE(Await(net::SendOnce(SpinRequest(), OwnClanRequest(), std::monostate(), isDone), test::kHoldClock));
    EXPECT_EQ(spins, 1);
}

TEST_F(SendOnce, DoesNotTakeACallThatArrivesLateForUndone) {
    http.Once("POST", "/api/clan/name/", {.fault = kDropped});
    const auto renamed = Rename("new");
    loop.Run(1);  // the first question is answered by now
    ASSERT_EQ(http.Count("GET", "/api/clan/"), 1u);
    SetName("new");
    EXPECT_TRUE(Await(renamed));
}

TEST_F(SendOnce, KnowsWhatIsNewByAskingBeforeToo) {
    const auto isNew = [](const Clan& now, const Clan& before, std::monostate) { return now.name != before.name; };
    const auto rename = [&] { return net::SendOnce(RenameRequest("x"), OwnClanRequest(), std::monostate(), isNew); };
    http.Once("POST", "/api/clan/name/", {.fault = kDropped});
    EXPECT_FALSE(Await(rename()));
    http.Once("POST", "/api/clan/name/", {.fault = kDropped});
    const auto renamed = rename();
    loop.Run(1);
    SetName("new");
    EXPECT_TRUE(Await(renamed));
    http.On("GET", "/api/clan/", {.fault = kDropped});
    EXPECT_FALSE(Await(rename()));
    EXPECT_EQ(Sent(), 2u) << "it could not be judged afterwards";
}

TEST_F(SendOnce, AsksOnWhenAProxyRefusesTheQuestion) {
    const auto isGone = [](const Reply<Clan>& own, std::monostate) { return !own.data; };
    for (const char* call : {"/api/clan/name/", "/api/clan/leave/"})
        http.Once("POST", call, {.fault = kDropped});
    http.On("GET", "/api/clan/", {.status = 404, .body = "<html>404 Not Found</html>"});
    const auto renamed = Rename("new");
    const auto left = net::SendOnce(LeaveRequest(), OwnClanRequest(), std::monostate(), isGone);
    loop.Run(20);
    EXPECT_FALSE(renamed.Done());
    EXPECT_FALSE(left.Done());
    http.On("GET", "/api/clan/", {{"detail", "you have no clan"}}, 404);
    EXPECT_FALSE(Await(renamed));
    EXPECT_TRUE(Await(left));
}

TEST_F(SendOnce, RepeatsACallUntilItIsAccepted) {
    const auto rename = [] { return RepeatUntilKnown(RenameRequest("new"), "named_so"); };
    for (const auto& [again, isDone] : {std::pair(R"({"code": "named_so"})", true), {R"({"name": ["rude"]})", false}}) {
        http.Once("POST", "/api/clan/name/", {.fault = kDropped});
        http.On("POST", "/api/clan/name/", {.status = 400, .body = again});
        EXPECT_EQ(bool(Await(rename())), isDone) << again;
    }
}

TEST_F(SendOnce, LetsThePlayerGoAndSendsNothingTwice) {
    http.Once("POST", "/api/clan/name/", {.fault = kDropped});
    http.On("GET", "/api/clan/", {.fault = kDropped});
    const auto renamed = Rename("new");
    EXPECT_TRUE(Rename("new").Done()) << "a second tap in the same moment";
    loop.Run(1);
    EXPECT_EQ(timesToldToWait, 0);
    loop.Run(OpenCall::kLongestHold);
    EXPECT_EQ(timesToldToWait, 1);

    const auto other = Rename("other");
    EXPECT_THROW(Await(other), engine::Cancelled);
    EXPECT_EQ(timesToldToWait, 2);
    loop.Run(60);
    EXPECT_FALSE(renamed.Done());
    EXPECT_EQ(Sent(), 1u);

    SetName("new");
    const auto reply = Await(renamed);
    EXPECT_TRUE(reply);
    EXPECT_TRUE(reply.isLate);
    EXPECT_TRUE(Await(Rename("other again")).success) << "the next one is free to go";
}

TEST_F(SendOnce, SeeksTheOutcomeForOnePlayerWhileAnotherIsAsked) {
    http.On("POST", "/api/friend/", {.fault = kDropped});
    const auto ask = [](int player) { return RepeatUntilKnown(AskRequest(player)); };
    const auto first = ask(1);
    loop.Run(1);
    EXPECT_THROW(Await(ask(1)), engine::Cancelled);
    http.On("POST", "/api/friend/", Json::Object());
    EXPECT_TRUE(Await(ask(2)));
}

TEST_F(SendOnce, LetsNobodyGoWhenNobodyWaits) {
    http.Once("POST", "/api/clan/name/", {.fault = kDropped});
    http.On("GET", "/api/clan/", {.fault = kDropped});
    const auto isRenamed = [](const Clan& own, const std::string& wanted) { return own.name == wanted; };
    const auto renamed =
        net::SendOnce(RenameRequest("new"), OwnClanRequest(), std::string("new"), isRenamed, WhoWaits::Nobody);
    loop.Run(20);
    SetName("new");
    EXPECT_FALSE(Await(renamed).isLate);
    EXPECT_EQ(timesToldToWait, 0);
}

TEST_F(SendOnce, EndsWithTheAccount) {
    http.Once("POST", "/api/clan/name/", {.fault = kDropped});
    http.On("GET", "/api/clan/", {.fault = kDropped});
    const auto renamed = Rename("new");
    loop.Run(2);
    foundation::EndAccount();
    const std::size_t asked = http.Count("GET", "/api/clan/");
    loop.Run(30);
    EXPECT_EQ(http.Count("GET", "/api/clan/"), asked);
    EXPECT_THROW(Await(renamed), engine::Cancelled);
}

}  // namespace
