#pragma once

struct _ENetHost;
struct _ENetPeer;

namespace practice {

/// A reliable message server over UDP on 127.0.0.1, for matches and voice. As engine::UdpPort expects, it greets each
/// client with an empty message, and replies to its first with another unless `received` closes it. Must be served
/// every few milliseconds, on one thread.
class UdpServer {
public:
    /// Port 0 takes any free one. Throws when the port is taken.
    explicit UdpServer(int port = 0, int mostClients = 64);
    ~UdpServer();
    int Port() const;
    void Serve();

    void Send(int client, const std::string& message, bool reliable = true);
    void Close(int client);  // once the queued messages are sent
    std::function<void(int client)> joined, left;
    std::function<void(int client, std::string message)> received;

    /// For tests: a client in the same process, without a socket.
    struct LocalClient {
        std::function<void(const std::string&)> send;
        std::function<void()> close;
    };
    int AddLocalClient(LocalClient client);
    void HandleMessage(int client, std::string message);
    void HandleDisconnect(int client);

private:
    void HandleConnect(int client);

    _ENetHost* host_;
    std::map<int, _ENetPeer*> clients_;
    std::map<int, LocalClient> localClients_;
    std::set<int> awaitingFirstMessage_;
    int lastId_ = 0;
};

}  // namespace practice
