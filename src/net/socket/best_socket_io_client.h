#pragma once
#include <optional>

#include "engine/kernel/task.h"
#include "engine/link/socket_io.h"
#include "net/http/http_request.h"

namespace net {

/// Makes the Socket.IO connections of the game; tests put their own here.
extern std::function<std::unique_ptr<engine::SocketIoPort>()> newSocketIo;

/// "https://a.example:9001/chat/" is the namespace "/chat" of the server "https://a.example:9001".
struct SocketIOAddress {
    std::string ServerRoot, Namespace;
    /// A namespace that is given explicitly replaces the address's path. Throws for what is no address.
    static SocketIOAddress Parse(const std::string& serverUrl, const std::string& explicitNamespace = "");
    static std::string Normalize(std::string name);
};

/// The providers are called at each connect and reconnect, so that a fresh token is sent.
struct BestSocketIOOptions {
    std::string Namespace;  // empty: the address's path
    bool Reconnection = false;
    double ReconnectionDelay = 1, ReconnectionDelayMax = 10, Timeout = 20;  // seconds
    double RandomizationFactor = 0.5;
    int ReconnectionAttempts = -1;  // -1: for ever
    std::function<TextMap()> HeaderProvider, QueryProvider;
    std::function<engine::Json()> AuthProvider;
};

/// A connection to one namespace. Everything happens on the main thread.
class BestSocketIOClient final : public engine::Object {
public:
    using Handler = engine::Callback<void(const engine::Json&)>;

    explicit BestSocketIOClient(const std::string& serverUrl, BestSocketIOOptions options = {});

    bool IsConnected() const { return port_->Joined(address_.Namespace); }
    /// True once the namespace is connected; false when that fails, is cancelled or times out.
    engine::Task<bool> ConnectAsync();
    /// The end of `token` cancels this wait. As after a timeout, the connection attempt goes on.
    engine::Task<bool> ConnectAsync(engine::Lifetime& token);
    void DisconnectAsync();
    /// Throws when there is no connection.
    void EmitAsync(const std::string& eventName, std::optional<engine::Json> data = {});
    /// The handler gets the event's first argument, or null. An event is acknowledged before its handlers
    /// run, and not at all when it has none.
    void On(const std::string& eventName, Handler handler) { handlers_[eventName].push_back(std::move(handler)); }
    void Off(const std::string& eventName) { handlers_.erase(eventName); }

    engine::Event<> Connected;
    engine::Event<std::string> Disconnected;  // and the reason
    engine::Event<std::string> Error;

private:
    void OnRetire() override { CompleteConnect(false); }
    void CompleteConnect(bool connected);
    void OpenTransport();
    void RaiseError(const std::string& message);
    void HandleEvent(const engine::SocketIoPort::Message& message);

    SocketIOAddress address_;
    BestSocketIOOptions options_;
    std::unique_ptr<engine::SocketIoPort> port_ = newSocketIo();
    std::optional<engine::Completion<bool>> connecting_;
    std::map<std::string, std::vector<Handler>> handlers_;
};

}  // namespace net
