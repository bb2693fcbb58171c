/*
 * Accepts clients on a UDP and a WebSocket server and puts the packets of both into one queue,
 * from which Next takes the oldest. SendRaw and DropAll reach the clients of both kinds. UDP is
 * served from the engine loop, so nothing moves there unless the test runs frames, while work on
 * the sockets is posted to the web server.
 */
#pragma once
#include <mutex>

#include "match/transport/packet/packet.h"
#include "practice/udp_server.h"
#include "practice/web_server.h"
#include "test/support/net_test.h"

namespace match {

/// A game server that a test speaks for, over WebSocket and UDP at once.
class GameServerPeer {
public:
    GameServerPeer() {
        foundation::SetData<foundation::LiteNetLibConnectionTimeout>(600'000);  // it answers only while frames run
        udp_.joined = [this](int client) { clients_.push_back(client); };
        udp_.received = [this](int client, std::string packet) {
            // A refused client has already joined; it is closed when its first packet arrives, and
            // that packet is not kept.
            refusesUdp ? udp_.Close(client) : Take(std::move(packet));
        };
        // Registered under server_, which is declared last and so is destroyed before udp_.
        engine::Loop::Get().update.Add(server_.get(), [this](double) { udp_.Serve(); });
        web_.Start(
            {.call = [](const practice::WebRequest&) { return practice::WebResponse{.status = 404}; },
             .connect =
                 [this](const practice::WebRequest& request, const std::shared_ptr<practice::WebSocket>& socket) {
                     std::lock_guard lock(lock_);
                     authorization = request.Header("authorization");
                     socket->received = [this](std::string packet, bool) { Take(std::move(packet)); };
                     sockets_.push_back(socket);
                     // 101 accepts the upgrade to a WebSocket, while plain requests get 404.
                     return 101;
                 }});
    }
    // The callbacks hold this, so the server stops before the members go.
    ~GameServerPeer() { web_.Stop(); }

    int UdpPort() const { return udp_.Port(); }
    std::string WsUrl() const { return fmt::format("ws://127.0.0.1:{}/", web_.Port()); }

    /// To every client.
    void SendRaw(const std::string& packet) {
        for (int client : clients_)
            udp_.Send(client, packet);
        // The packet is captured by value because the posted work may run after this call has
        // returned.
        web_.Post([this, packet] {
            for (auto& socket : sockets_)
                socket->Send(packet, true);
        });
    }
    void Send(const Message& message) { SendRaw(RpcProtocolV2_0::PackMessage(message)); }
    void DropAll() {
        // Exchanging empties the list first, so a second drop closes just the clients that joined
        // since.
        for (int client : std::exchange(clients_, {}))
            udp_.Close(client);
        web_.Post([this] {
            for (auto& socket : std::exchange(sockets_, {}))
                socket->Close(1001);
        });
    }
    /// The next message that came, or an empty one.
    Message Next() {
        std::lock_guard lock(lock_);
        // An empty message tests as false, which lets callers loop until the queue is drained.
        if (packets_.empty()) return {};
        Message message = RpcProtocolV2_0::UnpackMessage(packets_.front());
        packets_.erase(packets_.begin());
        return message;
    }
    // Taken from the latest WebSocket upgrade; a UDP client leaves it unchanged.
    std::string authorization;
    bool refusesUdp = false;

private:
    void Take(std::string packet) {
        std::lock_guard lock(lock_);
        packets_.push_back(std::move(packet));
    }

    practice::UdpServer udp_;
    practice::WebServer web_{0};
    std::vector<int> clients_;
    std::vector<std::shared_ptr<practice::WebSocket>> sockets_;
    std::mutex lock_;
    std::vector<std::string> packets_;
    engine::Own<engine::Object> server_ = engine::Make<engine::Object>();
};

}  // namespace match
