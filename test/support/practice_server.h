#pragma once
#include "practice/server.h"
#include "test/support/game_test.h"
#include "test/support/local_network.h"

namespace test {

/// What both servers of tests share: the test's time, and the same chance in every run.
class TestServer : public practice::Server {
public:
    /// A new guest's own object, with "id" and "credentials".
    engine::Json SignUp(const std::string& device = "device");
    /// Changes one value in a file of resources/practice: Change("match.json", "rules.speed", 4). A step of the path
    /// into a list is an index, or the "name" of an item; a missing item is added.
    void Change(const std::string& file, const std::string& path, engine::Json value);

protected:
    explicit TestServer(practice::ServerOptions options);

private:
    engine::Own<engine::Object> follower_ = engine::Make<engine::Object>();
};

/// The game's servers within a test: `test::PracticeServer server;`. It runs in the test's thread, a step in each
/// frame, and the game reaches it without sockets. So it is quick, and every run takes the same course.
class PracticeServer : public TestServer {
public:
    explicit PracticeServer(practice::ServerOptions options = {});
    LocalNetwork network{Web(), {&Matches(), &Voices()}};
};

/// The same on its own thread and on real sockets. Wait for it with kHoldClock.
class ListeningServer : public TestServer {
public:
    explicit ListeningServer(practice::ServerOptions options = {}) : TestServer(std::move(options)) {}
};

/// A test that talks to the server itself, over real sockets. Its waits hold the clock.
class PracticeTest : public GameTest {
protected:
    PracticeTest() { patience = kHoldClock; }

    struct Reply {
        int status;
        engine::Json json;
        engine::HttpResponse whole;
    };
    /// Ask("GET /api/player/wallet/")
    Reply Ask(const std::string& call, const engine::Json& body = {}, const std::string& token = "");

    ListeningServer server;
    std::unique_ptr<engine::HttpPort> http = engine::HttpPort::Make();
};

}  // namespace test
