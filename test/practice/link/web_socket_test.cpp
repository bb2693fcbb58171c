#include "engine/link/web_socket.h"
#include "test/practice/link/link.h"

using namespace engine;
using namespace std::chrono_literals;
using WebSocket = test::Link;

TEST_F(WebSocket, KeepsOrderAndSaysHowItEnded) {
    auto link = WsLink::Make();
    std::vector<std::string> heard;
    std::vector<std::pair<int, std::string>> ends;
    link->opened.Add(&Root(), [&] { heard.push_back("open"); });
    link->received.Add(&Root(),
                       [&](std::string message, bool binary) { heard.push_back(message + (binary ? "b" : "")); });
    link->closed.Add(&Root(), [&](int code, std::string reason) { ends.emplace_back(code, reason); });
    auto ended = [&] { return !ends.empty(); };

    link->Open(Url("/ws"), {.headers = {{"Authorization", "Bearer t"}}});
    link->Send("early");
    link->Send("2", true);
    EXPECT_TRUE(RunUntil([&] { return heard.size() == 3; }));
    EXPECT_EQ(heard, (std::vector<std::string>{"open", "early", "2b"}));
    EXPECT_TRUE(link->IsOpen());
    link->Send("end");
    EXPECT_TRUE(RunUntil(ended));
    EXPECT_EQ(ends.back().first, 4001);
    EXPECT_FALSE(link->IsOpen());

    std::pair<std::string, std::string> failures[] = {
        {Url("/ws"), "the server answered 401"},
        {"ws://127.0.0.1:" + std::to_string(test::FreePort()), "Connection refused"},
        {"ws://" + test::noHost, "Host not found (authoritative)"},
        {"somewhere", "not a WebSocket address"}};
    for (auto& [url, reason] : failures) {
        ends.clear();
        link->Open(url, {});
        EXPECT_TRUE(RunUntil(ended)) << url;
        EXPECT_EQ(ends.back(), std::pair(0, reason));
    }

    ends.clear();
    link->Open(Url("/ws"), {.headers = {{"Authorization", "Bearer t"}}});
    EXPECT_TRUE(RunUntil([&] { return link->IsOpen(); }));
    link = nullptr;
    loop.Run(1);
    EXPECT_TRUE(ends.empty());
}
