#include "engine/link/udp.h"
#include "practice/udp_server.h"
#include "test/practice/link/link.h"

using namespace engine;
using namespace std::chrono_literals;

namespace {
struct Udp : test::GameTest {
    Udp() {
        patience = test::kHoldClock;
        link->opened.Add(&Root(), [this] { log.push_back("open"); });
        link->received.Add(&Root(), [this](std::string message) { log.push_back(message); });
        link->closed.Add(&Root(), [this](UdpPort::End end) { log.push_back(EnumName(end)); });
        server.received = [this](int client, std::string message) {
            if (message == "end")
                server.Close(client);
            else
                server.Send(client, message + "!");
        };
    }
    bool Log(std::vector<std::string> wanted) {
        bool came = RunUntil([&] {
            server.Serve();
            return log.size() >= wanted.size();
        });
        EXPECT_EQ(log, wanted);
        log.clear();
        return came;
    }
    practice::UdpServer server;
    std::unique_ptr<UdpPort> link = UdpPort::Make();
    std::vector<std::string> log;
};
}  // namespace

TEST_F(Udp, MessagesKeepTheirOrderFromTheHelloToTheEnd) {
    link->Open("127.0.0.1", server.Port(), {.hello = "hello"});
    link->Send("1");
    link->Send(std::string(100'000, 'x'));
    link->Send("3");
    Log({"open", "hello!", "1!", std::string(100'000, 'x') + "!", "3!"});
    EXPECT_TRUE(link->IsOpen());
    EXPECT_GT(link->RoundTrip(), 0);
    link->Send("end");
    Log({"ClosedByServer"});
    EXPECT_FALSE(link->IsOpen());

    link->Open("127.0.0.1", server.Port(), {});
    Log({"open"});
    std::vector<std::string> last;
    server.received = [&](int, std::string message) { last.push_back(message); };
    link->Send("bye");
    link->Close();
    Log({"Closed"});
    EXPECT_EQ(last, std::vector<std::string>{"bye"});
}

TEST_F(Udp, AServerThatNeverSpeaksOrFallsSilentIsGivenUp) {
    int port = server.Port();
    link->Open("127.0.0.1", port, {.connectTimeout = 0.05});
    EXPECT_TRUE(RunUntil([&] { return !log.empty(); }));
    EXPECT_EQ(log, std::vector<std::string>{"TimedOut"});
    log.clear();
    link->Open(test::noHost, port, {});
    Log({"HostNotFound"});
    link->Open("127.0.0.1", port, {.silenceTimeout = 1, .pingInterval = 0.02});
    Log({"open"});
    EXPECT_TRUE(RunUntil([&] { return !log.empty(); }));
    EXPECT_EQ(log, std::vector<std::string>{"Lost"});
    link->Open("127.0.0.1", port, {});
    link = nullptr;
}
