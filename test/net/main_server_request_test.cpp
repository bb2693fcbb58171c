#include "net/http/main_server_request.h"

#include "engine/device/device.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/util/log.h"
#include "net/http/refresh_token_request.h"
#include "test/support/net_test.h"

using engine::Json;
using foundation::AccessToken;
using namespace net;

namespace {

/// One request and its test, as an example.
using RefreshToken = test::NetTest;

TEST_F(RefreshToken, TradesTheOldTokenForANewOne) {
    http.On("POST", "/api/player/token/refresh/", {{"access", "access-2"}});
    auto reply = Await(RefreshTokenRequest("refresh-1", "device-1").Send());
    ASSERT_TRUE(reply) << reply.text;
    EXPECT_EQ(reply->access, "access-2");

    auto& sent = http.Last("POST", "/api/player/token/refresh/");
    EXPECT_EQ(sent.Body(), (Json{{"refresh", "refresh-1"}, {"device_id", "device-1"}}));
    EXPECT_EQ(sent.Header("Authorization"), "") << "a refused token must not stand in its own way";
}

struct Friend {
    int id = 0;
    std::string name = "nobody";
    FIELDS(id, name)
};
struct AddFriendRequest : GeneralPurposeMainServerRequest<Friend> {
    explicit AddFriendRequest(int player) : Request(POST, "/api/friend/", {{"player", player}}) {}
};

/// Notes what is called, in order.
struct Requests : test::NetTest {
    struct Screen : engine::Object, foundation::EventListener {
        void Done(Friend who) { calls.push_back("done " + who.name); }
        void Failed(std::string text) { calls.push_back("failed " + text); }
        void OnEvent(const foundation::GameEvent& event, engine::Object*) override {
            if (auto* expired = event.As<AccessTokenExpiredEvent>()) {
                calls.push_back("access expired");
                refused = expired->request;
            }
            if (event.As<RefreshTokenExpiredEvent>()) calls.push_back("sign in");
        }
        std::vector<std::string> calls;
        std::shared_ptr<RefusedRequest> refused;
    };
    Requests() { foundation::ServiceLocator::Find<foundation::EventManager>().Register(screen.get()); }
    ~Requests() override { screen->refused = nullptr; }

    BaseRequest::Handler Note(const std::string& name) {
        return {screen.get(), [this, name](std::string text) { screen->calls.push_back(name + " " + text); }};
    }
    void Send(const AddFriendRequest& request) {
        request.SendRequest({screen.get(), &Screen::Done}, {screen.get(), &Screen::Failed});
        loop.Run(20);
    }
    static Json Expired(const char* token) {
        return {{"code", "token_not_valid"}, {"messages", Json::Array({Json{{"token_type", token}}})}};
    }
    using Calls = std::vector<std::string>;
    Calls TakeCalls() { return std::exchange(screen->calls, {}); }
    engine::Own<Screen> screen = engine::Make<Screen>();
};

TEST_F(Requests, CarryWhatTheServerExpects) {
    http.On("POST", "/api/friend/", {{"id", 3}, {"name", "Sara"}, {"more", true}});
    AddFriendRequest early(3);
    early.AppendHeader("zone", "7");
    connection->SetUrl("https://other.example");
    foundation::SetData<AccessToken>("");
    AddFriendRequest late(4);
    late.Body().Set("message", "salaam");
    Send(late);
    EXPECT_EQ(TakeCalls(), Calls{"done Sara"});
    EXPECT_EQ(http.calls.back().host, "https://other.example");
    EXPECT_EQ(http.calls.back().Header("Authorization"), "") << "nobody is signed in";
    EXPECT_EQ(http.calls.back().Body(), (Json{{"player", 4}, {"message", "salaam"}}));

    foundation::SetData<AccessToken>("access-2");
    Send(early);
    auto& call = http.calls.back();
    EXPECT_EQ(call.host, "https://main.example") << "the address is that of the request's making";
    EXPECT_EQ(call.Header("Authorization"), "Bearer access-2");
    EXPECT_EQ(call.Header("Content-Type"), "application/json");
    EXPECT_EQ(call.Header("Accept-Language"), "fa, en");
    EXPECT_EQ(std::stod(call.Header("time-zone-offset")) * 60, engine::Device::Get().UtcOffsetMinutes());
    EXPECT_EQ(call.Header("zone"), "7");
    EXPECT_EQ(call.request.timeout, 15);
    foundation::SetData<foundation::ServerTimeoutValue>(40);
    Send(early);
    EXPECT_EQ(http.calls.back().request.timeout, 40) << "as the server's configuration has it";

    GeneralPurposeMainServerRequest<NoData> unread(HTTPRequestType::POST, "/api/friend/");
    unread.SendRequest({screen.get(), [&] { screen->calls.push_back("sent"); }});
    loop.Run(1);
    EXPECT_EQ(TakeCalls(), (Calls{"done Sara", "done Sara", "sent"}));

    http.On("GET", "/api/list/", Json::Array({Json{{"id", 1}}, Json{{"id", 2}}}));
    EXPECT_EQ(
        Await(GeneralPurposeMainServerRequest<std::vector<Friend>>(HTTPRequestType::GET, "/api/list/").Send())->size(),
        2u);
    EXPECT_EQ(http.calls.back().request.body, "{}");
}

TEST_F(Requests, EveryFailureIsHeardOnce) {
    Json taken{{"code", "already_friend"}, {"detail", "yes"}}, throttled{{"detail", "slow"}};
    Json gone{{"code", "user_not_found"}}, vague{{"code", "token_not_valid"}}, refresh = Expired("refresh");
    struct Case {
        const char* name;
        test::FakeHttp::Script answer;
        Calls expected;
    };
    using Fault = engine::HttpResponse::Fault;
    for (auto& [name, answer, expected] : std::vector<Case>{
             {"a code with handlers",
              {.status = 409, .body = taken.Text()},
              {"code yes", "status yes", "failed " + taken.Text()}},
             {"the code with another status",
              {.status = 400, .body = taken.Text()},
              {"code yes", "failed " + taken.Text()}},
             {"no code", {.status = 429, .body = throttled.Text()}, {"throttled slow", "failed " + throttled.Text()}},
             {"the refresh token", {.status = 401, .body = refresh.Text()}, {"sign in", "failed " + refresh.Text()}},
             {"no such user", {.status = 404, .body = gone.Text()}, {"sign in", "failed " + gone.Text()}},
             {"a token of no kind", {.status = 401, .body = vague.Text()}, {"failed " + vague.Text()}},
             {"no JSON", {.status = 502, .body = "<html>"}, {"failed <html>"}},
             {"an unreadable success", {.body = "{\"id\":\"x\"}"}, {"failed {\"id\":\"x\"}"}},
             {"silence", {.delay = 16}, {"failed timeout"}},
             {"no such host", {.fault = Fault::NameUnresolved}, {"failed hostUnreachable"}},
             {"refused", {.fault = Fault::Refused}, {"failed "}}}) {
        http.Once("POST", "/api/friend/", answer);
        AddFriendRequest request(3);
        request.AddSpecificError("already_friend", Note("code"));
        request.AddSpecificStatus({409, "already_friend"}, Note("status"));
        request.AddSpecificStatus({429, ""}, Note("throttled"));
        request.AddSpecificCode(208, Note("success"));
        Send(request);
        EXPECT_EQ(TakeCalls(), expected) << name;
    }

    http.Once("POST", "/api/friend/", taken, 409);
    AddFriendRequest request(3);
    request.AddSpecificError("already_friend", Note("code"));
    request.SetHandleError(false);
    Send(request);
    EXPECT_EQ(TakeCalls(), Calls{"failed " + taken.Text()});

    http.On("POST", "/api/friend/", {{"name", "Sara"}}, 208);
    request.AddSpecificCode(208, Note("again"));
    Send(request);
    EXPECT_EQ(TakeCalls(), (Calls{"done Sara", "again {\"name\":\"Sara\"}"}));
}

TEST_F(Requests, ARefusedRefreshFailsInsteadOfWaitingForItself) {
    http.On("POST", "/api/player/token/refresh/", Expired("access"), 401);
    EXPECT_EQ(Await(RefreshTokenRequest("refresh-1", "device-1").Send()).code, "token_not_valid");
    EXPECT_EQ(TakeCalls(), Calls{});
}

TEST_F(Requests, GoOutAgainWithARenewedToken) {
    Json expired = Expired("access");
    http.Once("POST", "/api/friend/", expired, 401);
    http.On("POST", "/api/friend/", {{"name", "Sara"}});
    Send(AddFriendRequest(3));
    EXPECT_EQ(TakeCalls(), Calls{"access expired"}) << "the caller waits";
    foundation::SetData<AccessToken>("access-2");
    std::exchange(screen->refused, nullptr)->RetryRequest();
    loop.Run(1);
    EXPECT_EQ(TakeCalls(), Calls{"done Sara"});
    EXPECT_EQ(http.calls.back().Header("Authorization"), "Bearer access-2");

    // A server that refuses every token is not asked for ever.
    http.On("POST", "/api/friend/", expired, 401);
    Send(AddFriendRequest(3));
    screen->refused->RetryRequest();
    screen->refused->RetryRequest();
    loop.Run(1);
    EXPECT_EQ(TakeCalls(), (Calls{"access expired", "failed " + expired.Text()}));
    EXPECT_EQ(http.Count("POST", "/api/friend/"), 4u);

    // When no new token can be had, the one who waits hears of it.
    auto reply = AddFriendRequest(3).Send();
    loop.Run(1);
    EXPECT_FALSE(reply.Done());
    screen->refused = nullptr;
    EXPECT_EQ(Await(reply).code, "token_not_valid");
}

TEST_F(Requests, TheLastOneIsResentTwiceAtMostWithoutASuccess) {
    http.On("POST", "/api/friend/", Json(), 500);
    http.On("POST", "/api/player/token/refresh/", Json(), 500);
    Send(AddFriendRequest(2));
    Send(AddFriendRequest(3));
    Await(RefreshTokenRequest("refresh-1", "device-1").Send());
    foundation::SetData<AccessToken>("access-2");
    const auto resend = [&] {
        AddFriendRequest::ResendLastRequest();
        loop.Run(1);
        return http.Count("POST", "/api/friend/") - 2;
    };
    for (std::size_t sent : {1u, 2u, 2u, 3u})
        EXPECT_EQ(resend(), sent);
    EXPECT_EQ(http.calls.back().Body(), (Json{{"player", 3}}));
    EXPECT_EQ(http.calls.back().Header("Authorization"), "Bearer access-2");
    EXPECT_EQ(TakeCalls().size(), 5u) << "the callbacks hear of each";

    http.On("POST", "/api/friend/", {{"name", "Sara"}});
    for (std::size_t sent : {4u, 5u, 6u, 7u})
        EXPECT_EQ(resend(), sent) << "a success begins the count anew";
    foundation::EndAccount();
    EXPECT_EQ(resend(), 7u) << "it was another player's";
}

TEST_F(Requests, LeaveNoCredentialsInTheLog) {
    std::string log;
    auto old =
        std::exchange(foundation::logReader, [&](foundation::LogLevel, const std::string& line) { log += line; });
    foundation::SetData<AccessToken>("secret-1");
    http.others = {
        {.body = R"({"player": {"credentials": {"jwt": "secret-2"}}})", .headers = {{"Set-Cookie", "secret-3"}}}};
    auto bodies = {R"({"refresh":"secret-4"})", R"({"otp_mode":1,"otp":"secret-5"})", R"([{"password":"secret-6"}])",
                   R"({"name":"Sara"})"};
    for (auto body : bodies)
        Await(GeneralPurposeMainServerRequest<NoData>(HTTPRequestType::POST, "/api/x/?id=7&token=secret-7",
                                                      Json::Parse(body))
                  .Send());
    http.others = {{.body = R"({"credentials": {"access": "secret-8)"}};  // cut short
    Await(GeneralPurposeMainServerRequest<Json>(HTTPRequestType::GET, "/api/x/").Send());
    foundation::logReader = old;
    EXPECT_EQ(log.find("secret"), std::string::npos) << log;
    EXPECT_NE(log.find("{\"name\":\"Sara\"}"), std::string::npos) << "all else is there to be read";
    EXPECT_NE(log.find("Authorization = <hidden>"), std::string::npos) << log;
}

}  // namespace
