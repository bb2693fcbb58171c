#pragma once
#include <thread>

#include "engine/link/http.h"
#include "practice/server.h"
#include "test/support/game_test.h"

namespace test {

/// The game's servers within a test: `test::PracticeServer server;`. Their time is the test's.
class PracticeServer : public practice::Server {
public:
    explicit PracticeServer(practice::ServerOptions options = {}) : Server(std::move(options)) {
        SetTime(engine::UnixMillis());
        engine::Loop::Get().update.Add(follower_.get(), [this](double) {
            Do([this] {
                SetTime(engine::UnixMillis());
            });  // on its thread: on a busy machine the test's time waits for the server
        });
    }
    /// A new guest's own object, with "id" and "credentials".
    engine::Json SignUp(const std::string& device = "device") {
        return Do([&] { return players.Own(players.New({{"device", device}})); });
    }

private:
    engine::Own<engine::Object> follower_ = engine::Make<engine::Object>();
};

/// A test that talks to the server itself.
class PracticeTest : public GameTest {
protected:
    struct Reply {
        int status;
        engine::Json json;
        engine::HttpAnswer whole;
    };
    /// Ask("GET /api/player/wallet/")
    Reply Ask(const std::string& call, const engine::Json& body = {}, const std::string& token = "") {
        auto space = call.find(' ');
        engine::HttpRequest request{.method = call.substr(0, space), .url = server.Address() + call.substr(space + 1)};
        if (!body.IsNull()) request.body = body.Text();
        if (!token.empty()) request.headers = {{"Authorization", "Bearer " + token}};
        std::optional<engine::HttpAnswer> answer;
        http->Send(request, {&Root(), [&](const engine::HttpAnswer& a) { answer = a; }});
        EXPECT_TRUE(Await([&] { return answer.has_value(); })) << call;
        if (!answer) return {};
        return {answer->status, engine::Json::TryParse(answer->body).value_or(engine::Json()), *answer};
    }

    /// Waits for what is on its way, while the clock stands still.
    bool Await(const std::function<bool()>& done) {
        for (int rounds = 0; rounds < 30'000 && !done(); ++rounds) {
            loop.Frame(0);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return done();
    }

    PracticeServer server;
    std::unique_ptr<engine::HttpPort> http = engine::HttpPort::Make();
};

}  // namespace test
