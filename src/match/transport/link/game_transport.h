#pragma once
#include "engine/kernel/task.h"

namespace match {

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
    std::string Text() const {
        return Kind == GameTransportKind::Udp ? "udp://" + Host + ":" + std::to_string(Port) : Url;
    }
    bool operator==(const GameServerEndpoint&) const = default;
};

struct GameServerNotConnected : std::runtime_error {
    explicit GameServerNotConnected(const std::string& over = "")
        : runtime_error("Game server is not connected" + over) {}
};

/// A link to the game server over which packets travel whole and in order. Made for one connection; everything happens
/// on the main thread.
class IGameTransport : public engine::Object {
public:
    /// `ping` and `silence`: how often the link is tried, and after how long a silence it counts as lost, in
    /// milliseconds.
    static engine::Own<IGameTransport> Make(GameTransportKind kind, int ping, int silence);

    GameTransportKind Kind() const { return endpoint_.Kind; }
    bool IsConnected() const { return !closing_ && IsOpen(); }
    std::string ServerEndpoint() const { return endpoint_.Text(); }
    engine::Event<std::string> PacketReceived;
    /// Once, when a link that stood is lost, or was closed with DisconnectFromServer.
    engine::Event<DisconnectedReason, std::string> Disconnected;

    /// False when it can't be brought up in time. The token is for the server to know the player; `authPacket` is the
    /// same, packed. Throws for an address that can't be one.
    engine::Task<bool> ConnectAsync(GameServerEndpoint endpoint, std::string authToken, std::string authPacket,
                                    int timeoutMs);
    /// Closes the link and waits for its end, of which nobody else is told.
    engine::Task<> DisconnectAsync();
    void DisconnectFromServer();
    virtual void Send(const std::string& packet) = 0;  // throws GameServerNotConnected

protected:
    virtual bool IsOpen() const = 0;
    virtual void Open(const std::string& authToken, const std::string& authPacket, double timeout) = 0;
    virtual void Close() = 0;
    void Opened();
    void Ended(DisconnectedReason reason, const std::string& detail);
    GameServerEndpoint endpoint_;

private:
    engine::Completion<bool> opening_;
    engine::Completion<> ending_;
    bool closing_ = false;
    bool tell_ = false;  // of the end
};

}  // namespace match
