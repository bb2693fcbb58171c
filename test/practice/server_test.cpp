#include <csignal>
#include <filesystem>

#include "engine/kernel/url.h"
#include "engine/link/socket_io.h"
#include "engine/link/web_socket.h"
#include "test/support/practice_server.h"

using namespace engine;
using practice::Call;
using practice::Fault;
using Practice = test::PracticeTest;

TEST_F(Practice, AGuestBelongsToADeviceAndTokensEnd) {
    auto guest = Ask("POST /api/player/signup/guest/", {{"device_id", "d1"}});
    EXPECT_EQ(guest.status, 200);
    EXPECT_EQ(Ask("POST /api/player/signup/guest/", {{"device_id", "d1"}}).json["id"], guest.json["id"]);
    EXPECT_NE(Ask("POST /api/player/signup/guest/", {{"device_id", "d2"}}).json["id"], guest.json["id"]);
    EXPECT_EQ(Ask("POST /api/player/signup/guest/", Json::Object()).status, 400);

    const Json& tokens = guest.json["credentials"];
    auto access = tokens["access"].String();
    EXPECT_EQ(Ask("GET /api/player/wallet/", {}, access).json[0]["amount"].Int(), 500);
    EXPECT_EQ(Ask("GET /api/player/wallet/").status, 401);
    EXPECT_EQ(Ask("GET /api/player/wallet/", {}, tokens["refresh"].String()).status, 401);
    EXPECT_EQ(Ask("GET /api/player/wallet/", {}, access.substr(0, access.size() - 2) + "xx").status, 401);
    loop.Frame(3601);
    Json stale = Ask("GET /api/player/wallet/", {}, access).json;
    EXPECT_EQ(stale["code"], Json("token_not_valid"));
    EXPECT_EQ(stale["messages"][0]["token_type"], Json("access"));
    EXPECT_EQ(Ask("GET /api/common/configuration/time", {}, access).status, 200);

    Json refresh{{"refresh", tokens["refresh"]}, {"device_id", "d1"}};
    EXPECT_EQ(
        Ask("GET /api/player/wallet/", {}, Ask("POST /api/player/token/refresh/", refresh).json["access"].String())
            .status,
        200);
    loop.Frame(31 * 86400);
    auto late = Ask("POST /api/player/token/refresh/", refresh);
    EXPECT_EQ(late.status, 401);
    EXPECT_EQ(late.json, (Json{{"detail", "Token is invalid or expired"}}));
    Json name{{"username", guest.json["username"]}, {"password", tokens["token"]}};
    EXPECT_EQ(Ask("POST /api/player/signin/username/", name).json["id"], guest.json["id"]);
    const Json device{{"device_id", "d1"}, {"password", tokens["token"]}};
    EXPECT_EQ(Ask("POST /api/player/signin/guest/", device).json["id"], guest.json["id"]);
    name.Set("password", "wrong");
    EXPECT_EQ(Ask("POST /api/player/signin/username/", name).status, 401);
}

TEST_F(Practice, AShareLinkLeadsIntoTheGameAndNowhereElse) {
    const std::string link = "gloamtide://game?join_lobby?id!12";
    for (const std::string& query : {link, Escaped(link), link + "&utm_source=chat"}) {
        const auto page = Ask("GET /api/dl/?" + query);
        EXPECT_EQ(page.status, 200) << query;
        EXPECT_NE(page.whole.body.find("href=\"" + link + "\""), std::string::npos) << query;
    }
    for (auto query : {"", "https://other.example/", "javascript:alert(1)", "gloamtide://game?%22%3E%3Cscript%3E",
                       "gloamtide://game?a=%27%3Brm"})
        EXPECT_EQ(Ask(std::string("GET /api/dl/?") + query).status, 404) << query;
    EXPECT_NE(Ask("GET /tutorial/").whole.body.find("<!doctype html>"), std::string::npos);
}

TEST_F(Practice, ANumberIsLinkedByACodeAndOpensTheAccountElsewhere) {
    auto token = server.SignUp("first")["credentials"]["access"].String();
    auto other = server.SignUp("second")["credentials"]["access"].String();
    auto code = [&] { return server.Do([&] { return server.store.Get(0, "code 0912")["code"]; }); };
    Json number{{"mobile_number", "0912"}, {"otp_mode", "sms"}};
    auto withCode = [&](Json otp) { return Json{{"mobile_number", "0912"}, {"otp", std::move(otp)}}; };

    EXPECT_EQ(Ask("POST /api/player/sync-mobile-number/", number, token).status, 200);
    auto wrong = Ask("POST /api/player/sync-mobile-number-verify/", withCode("1"), token);
    EXPECT_EQ(wrong.status, 403);
    EXPECT_FALSE(wrong.json.Has("code"));
    loop.Frame(121);
    EXPECT_EQ(Ask("POST /api/player/sync-mobile-number-verify/", withCode(code()), token).json["code"],
              Json("otp_expired"));
    Ask("POST /api/player/sync-mobile-number/", number, token);
    auto linked = Ask("POST /api/player/sync-mobile-number-verify/", withCode(code()), token);
    EXPECT_EQ(linked.json["mobile_number"], Json("0912"));

    EXPECT_EQ(Ask("POST /api/player/sync-mobile-number/", number, other).status, 409);
    EXPECT_EQ(Ask("GET /api/player/exists/mobile/?mobile_number=0912").json, (Json{{"detail", true}}));
    EXPECT_EQ(Ask("GET /api/player/exists/device_id/?device_id=none").json, (Json{{"detail", false}}));
    Ask("POST /api/player/resend/mobile/", number);
    Json once = withCode(code());
    EXPECT_EQ(Ask("POST /api/player/signup/mobile/verify/", once).json["id"], linked.json["id"]);
    EXPECT_EQ(Ask("POST /api/player/signup/mobile/verify/", once).status, 403);
}

TEST_F(Practice, OnlyFewCodesCanBeGuessedForANumber) {
    constexpr auto kSend = "POST /api/player/signup/mobile/", kEnter = "POST /api/player/signup/mobile/verify/";
    const auto enter = [&](const std::string& number, const std::string& code) {
        return Ask(kEnter, {{"mobile_number", number}, {"otp", code}}).status;
    };
    const auto sent = [&](const std::string& number) {
        return server.Do([&] { return server.store.Get(0, "code " + number).Get("code", ""); });
    };
    const std::string number = "09121112233", other = "09121112244";
    std::string lastCode;
    int judged = 0;
    for (int guess = 0; guess < 60; ++guess, loop.Frame(1)) {
        // A new code forgets no guess.
        if (guess % 3 == 0 && Ask(kSend, {{"mobile_number", number}}).status == 200) lastCode = sent(number);
        judged += enter(number, "1") == 403;
    }
    EXPECT_EQ(judged, 5);
    EXPECT_EQ(enter(number, lastCode), 429);
    const Json owner{{"mobile_number", number}, {"device_id", "the owner's"}, {"otp", lastCode}};
    EXPECT_EQ(Ask(kEnter, owner).status, 200) << "a stranger's guesses don't lock out another device";

    Ask(kSend, {{"mobile_number", other}});
    EXPECT_EQ(enter(other, sent(other)), 200);
    loop.Frame(120);
    Ask(kSend, {{"mobile_number", number}});
    EXPECT_EQ(enter(number, "1"), 403);
    EXPECT_EQ(enter(number, sent(number)), 200);
}

/// A browser sends them for whatever page the player has open, also for one whose name was made to lead here.
TEST_F(Practice, NoWebPageReachesTheServerButItsOwn) {
    const std::string address = server.Address(), port = address.substr(address.rfind(':'));
    const struct {
        std::string header, value;
        bool welcome;
    } cases[] = {{"Origin", "https://page.example", false},
                 {"Origin", "null", false},
                 {"Origin", "http://127.0.0.1:1", false},
                 {"Origin", "http://127.0.0.1.page.example" + port, false},
                 {"Origin", address, true},
                 {"Host", "page.example" + port, false},
                 {"Host", "127.0.0.1.page.example" + port, false},
                 {"Host", "localhost" + port, true},
                 {"Host", "127.0.0.1", true},
                 {"Host", "[::1]" + port, true}};
    for (auto& [header, value, welcome] : cases) {
        SCOPED_TRACE(header + ": " + value);
        const auto before = server.Now();
        std::optional<int> status;
        http->Send({.method = "POST",
                    .url = address + "/practice/clock/",
                    .headers = {{header, value}, {"Content-Type", "text/plain"}},
                    .body = R"({"hours": 24})"},
                   {&Root(), [&](const HttpResponse& answer) { status = answer.status; }});
        EXPECT_TRUE(RunUntil([&] { return status.has_value(); }));
        EXPECT_EQ(status, welcome ? 200 : 403);
        EXPECT_EQ(server.Now() - before >= 86'400'000, welcome);
    }

    auto socket = WsLink::Make();
    std::optional<WsLink::End> end;
    socket->closed.Add(&Root(), [&](const WsLink::End& how) { end = how; });
    const std::string token = server.SignUp()["credentials"]["access"].String();
    socket->Open("ws" + address.substr(4) + "/match",
                 {.headers = {{"Authorization", "Bearer " + token}, {"Origin", "https://page.example"}}});
    EXPECT_TRUE(RunUntil([&] { return end.has_value(); }));
    EXPECT_EQ(end->status, 403);
}

TEST_F(Practice, ANumberIsOneInAnySpellingAndOnlyTheFirstEarnsTheReward) {
    const Json me = server.SignUp();
    const auto token = me["credentials"]["access"].String();
    auto gems = [&] { return server.Do([&] { return server.players.Amount(me["id"].Int(), "gem"); }); };
    const auto before = gems();
    for (std::string number : {"09121112233", "09354445566"}) {
        constexpr auto kVerify = "POST /api/player/sync-mobile-number-verify/";
        Ask("POST /api/player/sync-mobile-number/", {{"mobile_number", "+98 " + number.substr(1)}}, token);
        const Json code = server.Do([&] { return server.store.Get(0, "code " + number)["code"]; });
        EXPECT_EQ(Ask(kVerify, {{"mobile_number", number}, {"otp", code}}, token).status, 200);
        EXPECT_EQ(gems(), before + 300);
    }
    EXPECT_EQ(Ask("POST /api/player/resend/mobile/", {{"mobile_number", "09121112233"}}).status, 404);
    EXPECT_EQ(Ask("GET /api/player/999999/", {}, token).json["code"], Json("not_found"))
        << "user_not_found would tell the game that its own account is gone";
}

TEST_F(Practice, AProfileChangesForItsOwnerAloneAndHidesWhatIsPrivate) {
    Json me = server.SignUp();
    auto token = me["credentials"]["access"].String(), id = std::to_string(me["id"].Int());
    Json wish{{"profile_name", "یلدا"}, {"avatar", {{"current", "7"}}}, {"cup", 9000}};
    auto changed = Ask("POST /api/player/" + id + "/update/", wish, token);
    EXPECT_EQ(changed.json["profile_name"], Json("یلدا"));
    EXPECT_EQ(changed.json["avatar"]["current"], Json("7"));
    EXPECT_EQ(changed.json["cup"], Json(0));
    EXPECT_EQ(Ask("POST /api/player/101/update/", {{"profile_name", "x"}}, token).status, 403);
    auto seen = Ask("GET /api/player/" + id + "/", {}, server.SignUp("other")["credentials"]["access"].String()).json;
    EXPECT_EQ(seen["profile_name"], Json("یلدا"));
    for (auto name : {"credentials", "wallet", "mobile_number", "email", "age_range"})
        EXPECT_FALSE(seen.Has(name)) << name;
    auto renamed = Ask("POST /api/player/" + id + "/change/profile_name/", {{"profile_name", "دلارام"}}, token);
    EXPECT_EQ(renamed.json["code"], Json("not_enough_credits"));
}

TEST_F(Practice, OthersLoadOnlyShortIdsAndWhatThePlayerHolds) {
    const Json me = server.SignUp();
    const std::string token = me["credentials"]["access"].String(), id = std::to_string(me["id"].Int());
    const std::string endless(20'000, '7');
    const auto update = [&](const Json& changes) { return Ask("POST /api/player/" + id + "/update/", changes, token); };
    for (const Json& changes :
         {Json{{"avatar", {{"current", endless}}}}, Json{{"frame", endless}}, Json{{"nameplate", {{"a", endless}}}}})
        EXPECT_EQ(update(changes).status, 400) << changes.Text().substr(0, 20);
    EXPECT_EQ(update({{"avatar", {{"current", "3"}, {"more", endless}}}, {"age_range", endless}}).status, 200);
    EXPECT_LT(Ask("GET /api/player/" + id + "/", {}, token).whole.body.size(), 10'000u);

    EXPECT_EQ(update({{"nameplate", "gold"}}).status, 403);
    EXPECT_EQ(update({{"frame", "frame_gold"}}).status, 403);
    server.Do([&] { server.players.Give(me["id"].Int(), "decorative_frame_gold", 1); });
    EXPECT_EQ(update({{"frame", "frame_gold"}}).json["frame"], Json("frame_gold"));
    EXPECT_EQ(update({{"frame", ""}}).status, 200);

    const Json chat = Ask("POST /api/chat/conversations/", {{"player_id", 101}}, token).json;
    const std::string messages = "POST /api/chat/conversations/" + chat["id"].Text() + "/messages/";
    Json message{{"client_msg_id", endless}, {"message_type", "text"}, {"body", "سلام"}};
    EXPECT_EQ(Ask(messages, message, token).status, 400);
    message.Set("client_msg_id", "m1");
    EXPECT_EQ(Ask(messages, message, token).status, 200);
}

TEST_F(Practice, ARefusedCallLeavesNothingBehind) {
    server.Do([&] {
        server.Post(
            "/test/{place}/",
            [](Call& call) -> practice::Answer {
                call.server.store.Set(7, call.path["place"], call.body);
                if (call.body["fail"].Or(false)) throw practice::Refusal(418, "no", "because");
                return call.server.store.Get(7, call.path["place"]);
            },
            practice::Access::Anyone);
    });
    EXPECT_EQ(Ask("POST /test/a/", {{"n", 1}}).json, (Json{{"n", 1}}));
    auto refused = Ask("POST /test/a/", {{"fail", true}});
    EXPECT_EQ(refused.status, 418);
    EXPECT_EQ(refused.json, (Json{{"code", "no"}, {"detail", "because"}}));
    EXPECT_EQ(server.Do([&] { return server.store.Get(7, "a"); }), (Json{{"n", 1}}));
}

TEST_F(Practice, CallsGoWrongOnPurpose) {
    const std::string time = "GET /api/common/configuration/time";
    server.Fail(time, Fault::Parse("503 maintenance_mode x2"));
    EXPECT_EQ(Ask(time).json["code"], Json("maintenance_mode"));
    EXPECT_EQ(Ask(time).status, 503);
    EXPECT_EQ(Ask(time).status, 200);
    server.Fail("GET /api/player/{id}/", Fault::Parse("401 token_not_valid refresh"));
    EXPECT_EQ(Ask("GET /api/player/5/").json["messages"][0]["token_type"], Json("refresh"));
    EXPECT_EQ(Ask(time).status, 200);
    server.Fail("*", {.drop = true});
    EXPECT_EQ(Ask(time).whole.fault, HttpResponse::Fault::Dropped);
    Ask("POST /practice/fail/", {{"call", "*"}});
    server.Fail(time, Fault::Parse("garbage"));
    EXPECT_TRUE(Ask(time).json.IsNull());
    Ask("POST /practice/fail/", {{"call", time}, {"fault", "late 0.1"}});
    auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(Ask(time).status, 200);
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(100));
    EXPECT_THROW(Fault::Parse("sometimes"), std::invalid_argument);
    auto calls = server.Calls("GET /api/player/{id}/");
    EXPECT_EQ(calls.size(), 1u);
    EXPECT_EQ(calls.at(0).request.path, "/api/player/5/");

    const std::string market =
        "POST /api/player/set_market/";  // what changes something is sent once, whatever becomes of it
    server.Fail(market, {.drop = true});
    EXPECT_EQ(Ask(market).whole.fault, HttpResponse::Fault::Dropped);
    EXPECT_EQ(Ask(market, {{"market", "x"}}).whole.fault, HttpResponse::Fault::Dropped);
    EXPECT_EQ(server.Calls(market).size(), 2u);
}

TEST_F(Practice, ANewcomerFindsAWorldThatLives) {
    auto token = server.SignUp()["credentials"]["access"].String();
    for (auto path : {"common/feature-version/", "common/configuration/", "social/friendship/",
                      "social/friendship/request/", "player/recently_playmate/", "social/group/",
                      "match/result/history/?limit=10", "reward/package/list_with_item/?type=21"}) {
        auto answer = Ask(std::string("GET /api/") + path, {}, token);
        EXPECT_EQ(answer.status, 200) << path;
        EXPECT_TRUE(answer.json.IsList()) << path;
    }
    std::set<std::vector<int>> moments;
    for (int i = 0; i < 5; ++i, loop.Frame(600)) {
        std::vector<int> states;
        Json friends = Ask("GET /api/social/friendship/", {}, token).json;
        for (auto& entry : friends.Items())
            states.push_back(int(entry["status"].Int()));
        moments.insert(states);
    }
    EXPECT_GT(moments.size(), 2u);

    auto claim = "POST /api/advanced-inbox/direct/2/claim/", link = "GET /api/media_link/1/reward";
    token = Ask("POST /api/player/signup/guest/", {{"device_id", "device"}}).json["credentials"]["access"].String();
    EXPECT_EQ(Ask(claim, {}, token).status, 200);
    EXPECT_EQ(Ask(claim, {}, token).json["code"], Json("already_claimed"));
    EXPECT_EQ(Ask(link, {}, token).status, 200);
    EXPECT_EQ(Ask(link, {}, token).status, 409);
    EXPECT_EQ(Ask("GET /api/player/wallet/", {}, token).json[0]["amount"].Int(), 650);
}

TEST_F(Practice, TheSocialSocketKnowsItsPlayer) {
    Json me = server.SignUp();
    std::vector<std::string> log;
    auto socket = SocketIoPort::Make();
    socket->received.Add(&Root(),
                         [&](const SocketIoPort::Message& m) { log.push_back(m.event + Json(m.arguments).Text()); });
    socket->refused.Add(&Root(), [&](std::string, Json reason) { log.push_back(reason.Text()); });
    auto last = [&](const std::string& line) { return RunUntil([&] { return !log.empty() && log.back() == line; }); };
    socket->Connect(server.Address(), {.query = {{"token", "stale"}}});
    socket->Join("/social");
    EXPECT_TRUE(last(R"({"message":"NOT AUTHORIZED"})"));
    socket->Connect(server.Address(), {.query = {{"token", me["credentials"]["access"].String()}}});
    socket->Join("/social");
    EXPECT_TRUE(last(R"(connected[{"data":")" + std::to_string(me["id"].Int()) + "\"}]"));
    server.Do([&] { server.Push(me["id"].Int(), "friend_request_received", {{"message", "سلام"}}); });
    EXPECT_TRUE(last(R"(friend_request_received[{"message":"سلام"}])"));
    EXPECT_TRUE(server.Do([&] { return server.IsOnline(me["id"].Int()); }));
}

TEST_F(Practice, PlainSocketsHaveAddressesOfTheirOwn) {
    server.Do([&] {
        server.Socket("/voice",
                      [&](const practice::WebRequest& request, const std::shared_ptr<practice::WebSocket>& socket) {
                          socket->Send("player " + std::to_string(server.PlayerOf(request.Query("token"))));
                          return 101;
                      });
    });
    std::string heard;
    int status = 0;
    auto link = WsLink::Make();
    link->received.Add(&Root(), [&](std::string message, bool) { heard = message; });
    link->closed.Add(&Root(), [&](const WsLink::End& end) { status = end.status; });
    link->Open(server.Address() + "/voice?token=" + server.SignUp()["credentials"]["access"].String(), {});
    EXPECT_TRUE(RunUntil([&] { return !heard.empty(); }));
    EXPECT_EQ(heard, "player 1001");
    link->Open(server.Address() + "/nowhere", {});
    EXPECT_TRUE(RunUntil([&] { return status == 404; }));
}

TEST(PracticeStore, AKillLeavesWhatWasDoneAndNothingHalfDone) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");  // the child starts afresh and finds the folder in its environment
    if (!std::getenv("STORE_FOLDER")) {
        std::string name = (std::filesystem::temp_directory_path() / "store_XXXXXX").string();
        setenv("STORE_FOLDER", mkdtemp(name.data()), 1);
    }
    std::filesystem::path folder = std::getenv("STORE_FOLDER");
    EXPECT_EXIT(
        {
            practice::Store store(folder);
            store.Set(1, "done", "before");
            store.InTransaction([&] {
                store.Set(1, "done", "half");
                std::raise(SIGKILL);
            });
        },
        testing::KilledBySignal(SIGKILL), "");
    EXPECT_EQ(practice::Store(folder).Get(1, "done"), Json("before"));
    using enum std::filesystem::perms;
    EXPECT_EQ(std::filesystem::status(folder / "practice.db").permissions(), owner_read | owner_write);
    std::filesystem::remove_all(folder);
    unsetenv("STORE_FOLDER");
}

TEST_F(Practice, ADeeplyNestedBodyIsRefusedAndSpoilsNoRecord) {
    auto token = server.SignUp("first")["credentials"]["access"].String();
    const Json report{{"reported", server.SignUp("second")["id"]}, {"reason", Json::Array({1})}};
    Json deep = report;
    deep.Set("a", Json::Parse(std::string(500, '[') + std::string(500, ']')));
    EXPECT_EQ(Ask("POST /api/report/", deep, token).status, 400);
    EXPECT_EQ(Ask("POST /api/report/", report, token).status, 200);
}

TEST_F(Practice, WhoSendsWithoutEndFillsNoMemory) {
    constexpr std::size_t kMegabyte = 1 << 20;
    const Json me = server.SignUp("me"), flooder = server.SignUp("flooder");  // who pays for the work that it makes
    const auto write = [&](const Json& player, const std::string& text) {
        const auto token = player["credentials"]["access"].String();
        return Ask("POST /api/player/feedback/", {{"description", text}}, token).status;
    };
    for (int i = 0; i < 20; ++i)
        EXPECT_NE(write(flooder, std::string(kMegabyte, 'x')), 200);
    std::size_t bytes = 0;
    for (auto& call : server.Calls())
        bytes += call.request.body.size();
    EXPECT_GT(bytes, kMegabyte);
    EXPECT_LE(bytes, 16 * kMegabyte);

    for (int i = 0; i < 60; ++i)
        EXPECT_EQ(write(me, std::to_string(i)), 200);
    const Json kept = server.Do([&] { return server.store.Get(me["id"].Int(), "messages to the studio"); });
    EXPECT_EQ(kept.Size(), 50u);
    EXPECT_EQ(kept.Items().back().String(), "59");
}
