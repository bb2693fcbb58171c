#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>

#include "engine/link/web_socket.h"
#include "test/practice/link/link.h"

using namespace engine;
using namespace std::chrono_literals;
using WebSocket = test::Link;

TEST_F(WebSocket, KeepsOrderAndSaysHowItEnded) {
    auto link = WsLink::Make();
    std::vector<std::string> heard;
    std::vector<WsLink::End> ends;
    link->opened.Add(&Root(), [&] { heard.push_back("open"); });
    link->received.Add(&Root(),
                       [&](std::string message, bool binary) { heard.push_back(message + (binary ? "b" : "")); });
    link->closed.Add(&Root(), [&](const WsLink::End& end) { ends.push_back(end); });
    auto ended = [&] { return !ends.empty(); };

    link->Open(Url("/ws"), {.headers = {{"Authorization", "Bearer t"}}});
    link->Send("early");
    link->Send("2", true);
    EXPECT_TRUE(RunUntil([&] { return heard.size() == 3; }));
    EXPECT_EQ(heard, (std::vector<std::string>{"open", "early", "2b"}));
    EXPECT_TRUE(link->IsOpen());
    link->Send("end");
    EXPECT_TRUE(RunUntil(ended));
    EXPECT_EQ(ends.back().code, 4001);
    EXPECT_FALSE(link->IsOpen());

    struct Failure {
        std::string url;
        int status;
        std::string reason;
    } failures[] = {{Url("/ws"), 401, "the server answered 401"},
                    {"ws://127.0.0.1:" + std::to_string(test::FreePort()), 0, "Connection refused"},
                    {"ws://" + test::noHost, 0, "Host not found (authoritative)"},
                    {"somewhere", 0, "not a WebSocket address"}};
    for (auto& [url, status, reason] : failures) {
        ends.clear();
        link->Open(url, {});
        EXPECT_TRUE(RunUntil(ended)) << url;
        EXPECT_EQ(ends.back().code, 0);
        EXPECT_EQ(ends.back().status, status);
        EXPECT_EQ(ends.back().reason, reason);
    }

    ends.clear();
    link->Open(Url("/ws"), {.headers = {{"Authorization", "Bearer t"}}});
    EXPECT_TRUE(RunUntil([&] { return link->IsOpen(); }));
    link = nullptr;
    loop.Run(1);
    EXPECT_TRUE(ends.empty());
}

TEST_F(WebSocket, AClientThatReadsNothingIsCutOff) {
    std::atomic<bool> closed = false;
    practice::WebServer server(0);
    server.Start({.connect = [&](auto&, const std::shared_ptr<practice::WebSocket>& socket) {
        socket->closed = [&] { closed = true; };
        for (int megabytes = 0; megabytes < 100; ++megabytes)
            socket->Send(std::string(1 << 20, 'x'));
        return 101;
    }});
    boost::asio::io_context context;
    boost::asio::ip::tcp::socket client(context);
    client.connect({boost::asio::ip::address_v4::loopback(), std::uint16_t(server.Port())});
    const std::string hello =
        "GET /ws HTTP/1.1\r\nHost: localhost\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
        "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n";
    boost::asio::write(client, boost::asio::buffer(hello));
    EXPECT_TRUE(RunUntil([&] { return closed.load(); }));
    server.Stop();
}
