#pragma once
#include "engine/kernel/task.h"

namespace match {

class ClientEventDispatcher;

enum class GameTransportKind { Udp, WebSocket, SecureWebSocket };
enum class DisconnectedReason : std::uint8_t {
    UserRequested = 1,
    Timeout = 2,
    ConnectionLost = 4,
    ServerShutdown = 8,
    Kicked = 16,
    ConnectionFailed = 32
};

/// One way to reach the game server.
struct GameServerEndpoint {
    GameTransportKind Kind{};
    std::string Host;  // with the port for UDP, the address for the others
    int Port = 0;
    std::string Url;
    std::string Text() const { return Kind == GameTransportKind::Udp ? fmt::format("udp://{}:{}", Host, Port) : Url; }
    bool operator==(const GameServerEndpoint&) const = default;
};

struct GameServerNotConnected : std::runtime_error {
    explicit GameServerNotConnected(const std::string& over = "")
        : runtime_error("Game server is not connected" + over) {}
};

/// A reliable, ordered packet connection to the game server. Made for one connection; used only on the main thread.
class IGameTransport : public engine::Object {
public:
    /// `ping` is the keep-alive interval and `silence` the idle timeout, in milliseconds.
    static engine::Own<IGameTransport> Make(GameTransportKind kind, int ping, int silence);

    virtual GameTransportKind Kind() const = 0;
    virtual bool IsConnected() const = 0;
    virtual std::string ServerEndpoint() const = 0;
    /// For whoever wants to follow the connection; only UDP has one.
    virtual ClientEventDispatcher* EventDispatcher() { return nullptr; }

    engine::Event<std::string> PacketReceived;
    /// Raised once, when an open connection is lost or closed with DisconnectFromServer.
    engine::Event<DisconnectedReason, std::string> Disconnected;

    /// False on failure or timeout. `authPacket` is the token as a packed message. Throws for an invalid address.
    virtual engine::Task<bool> ConnectAsync(GameServerEndpoint endpoint, std::string authToken, std::string authPacket,
                                            int timeoutMs) = 0;
    /// Closes the connection and awaits that, without raising Disconnected.
    virtual engine::Task<> DisconnectAsync() = 0;
    virtual void DisconnectFromServer() = 0;
    virtual void Send(const std::string& packet) = 0;  // throws GameServerNotConnected
};

/// The state of the one connection, which every kind of transport shares: opening, open, closing, closed.
class ConnectionManager : public IGameTransport {
public:
    GameTransportKind Kind() const override { return endpoint_.Kind; }
    bool IsConnected() const override { return !closing_ && IsOpen(); }
    std::string ServerEndpoint() const override { return endpoint_.Text(); }
    engine::Task<bool> ConnectAsync(GameServerEndpoint endpoint, std::string authToken, std::string authPacket,
                                    int timeoutMs) override;
    engine::Task<> DisconnectAsync() override;
    void DisconnectFromServer() override;

protected:
    virtual bool IsOpen() const = 0;
    virtual void Open(const std::string& authToken, const std::string& authPacket, double timeout) = 0;
    virtual void Close() = 0;
    void OnConnected();
    void OnDisconnected(DisconnectedReason reason, const std::string& detail);
    GameServerEndpoint endpoint_;

private:
    engine::Completion<bool> opening_;
    engine::Completion<> ending_;
    bool closing_ = false;
    bool reportClose_ = false;  // whether to raise Disconnected
};

}  // namespace match
