/*
 * Plays a scripted server against a real SocketIoPort and checks which events and joined states
 * come out. The fixture is itself the network: it hands the port a Link that swallows whatever is
 * sent, then raises frames on that Link by hand. Each test starts already joined.
 */
#include "engine/link/socket_io.h"

#include "engine/link/simulated_network.h"
#include "engine/link/udp.h"
#include "engine/link/web_socket.h"
#include "test/support/game_test.h"

namespace engine {
namespace {

/// The test plays the server frame by frame, on the fake clock.
struct SocketIoFrames : test::GameTest, SimulatedNetwork {
    struct Link : WsLink {
        void Open(const std::string&, Options) override {}
        void Send(std::string, bool) override {}
        void Close(int, const std::string&) override {}
        bool IsOpen() const override { return true; }
    };
    std::unique_ptr<WsLink> MakeWebSocket() override {
        ++connections;
        auto made = std::make_unique<Link>();
        link = made.get();
        return made;
    }
    std::unique_ptr<UdpPort> MakeUdpPort() override { return nullptr; }

    SocketIoFrames() {
        port->received.Add(&Root(), [this](const SocketIoPort::Message& message) { events.push_back(message.event); });
        port->Connect("http://server.example", {});
        port->Join();
        Accept();
    }
    void PushText(const std::string& text) { link->received.Raise(text, false); }
    void PushBinary(const std::string& bytes) { link->received.Raise(bytes, true); }
    void Accept() {
        PushText("0{}");
        PushText("40");
    }

    std::unique_ptr<SocketIoPort> port = SocketIoPort::Make();
    // Not owned, and replaced on each connection, so frames pushed after a reconnect reach the new
    // socket.
    Link* link;
    int connections = 0;
    std::vector<std::string> events;
};

TEST_F(SocketIoFrames, ConnectDuringARetryWaitCancelsTheRetry) {
    link->closed.Raise({.reason = "lost"});
    port->Connect("http://server.example", {});
    Accept();
    loop.Run(10);
    EXPECT_TRUE(port->Joined());
    // One from the constructor and one from the second Connect; a retry that still fired within
    // the ten seconds would make three.
    EXPECT_EQ(connections, 2);
}

TEST_F(SocketIoFrames, ABinaryEventIsSkippedWithItsAttachments) {
    // The 2 in "452-" announces two attachments, so the next two binary frames are swallowed, even
    // one that reads like an event.
    PushText(R"(452-["file",{"_placeholder":true,"num":0},{"_placeholder":true,"num":1}])");
    PushBinary(R"(42["forged"])");
    PushBinary("");
    PushText(R"(461-7[{"_placeholder":true,"num":0}])");
    PushBinary("1");
    PushText(R"(42["chat"])");
    EXPECT_EQ(events, std::vector<std::string>{"chat"});
    ASSERT_TRUE(port->Joined());

    // With no attachment outstanding, a binary frame costs the port its joined state.
    PushBinary("nobody announced this");
    EXPECT_FALSE(port->Joined());
}

}  // namespace
}  // namespace engine
