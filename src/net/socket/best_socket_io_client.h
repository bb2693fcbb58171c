#pragma once
#include <optional>

#include "engine/kernel/task.h"
#include "engine/link/socket_io.h"
#include "net/http/http_request.h"

namespace net {

/// Makes the Socket.IO connections of the game; tests put their own here.
extern std::function<std::unique_ptr<engine::SocketIoPort>()> new_socket_io;

/// "https://a.example:9001/chat/" is the namespace "/chat" of the server "https://a.example:9001".
struct SocketIOAddress {
    std::string ServerRoot, Namespace;
    /// A namespace that is given explicitly replaces the address's path. Throws for what is no address.
    static SocketIOAddress Parse(const std::string& serverUrl, const std::string& explicitNamespace = "");
    static std::string Normalize(std::string name);
};

/// The providers are asked at each connect and reconnect, so that a fresh token is sent.
struct BestSocketIOOptions {
    std::string Namespace;  // empty: the address's path
    bool Reconnection = false;
    double ReconnectionDelay = 1, ReconnectionDelayMax = 10, Timeout = 20;  // seconds
    int ReconnectionAttempts = -1;                                          // -1: for ever
    std::function<TextMap()> HeaderProvider, QueryProvider;
    std::function<engine::Json()> AuthProvider;
};

/// A connection to one namespace. Everything happens on the main thread.
class BestSocketIOClient final : public engine::Object {
public:
    explicit BestSocketIOClient(const std::string& serverUrl, BestSocketIOOptions options = {});

    bool IsConnected() const { return port_->Joined(address_.Namespace); }
    /// True once the namespace is connected; false when that fails, is broken off or takes longer than the time-out.
    engine::Task<bool> ConnectAsync();
    void DisconnectAsync();
    /// Throws when there is no connection.
    void EmitAsync(const std::string& eventName, std::optional<engine::Json> data = {});
    /// The handler gets the event's first argument, or null. A server that asks for an acknowledgement has it before.
    void On(const std::string& eventName, engine::Callback<void(const engine::Json&)> handler) {
        handlers_[eventName].Add(std::move(handler));
    }
    void Off(const std::string& eventName) { handlers_.erase(eventName); }

    engine::Event<> Connected;
    engine::Event<std::string> Disconnected;  // and the reason
    engine::Event<std::string> Error;

private:
    void OnRetire() override { Settle(false); }
    void Settle(bool connected);
    void Fail(const std::string& message);
    void Receive(const engine::SocketIoPort::Message& message);

    SocketIOAddress address_;
    BestSocketIOOptions options_;
    std::unique_ptr<engine::SocketIoPort> port_ = new_socket_io();
    std::optional<engine::Completion<bool>> connecting_;
    std::map<std::string, engine::Event<const engine::Json&>> handlers_;
};

}  // namespace net
