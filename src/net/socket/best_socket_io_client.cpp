#include "net/socket/best_socket_io_client.h"

#include "engine/kernel/strings.h"
#include "foundation/util/log.h"

namespace net {

std::function<std::unique_ptr<engine::SocketIoPort>()> new_socket_io = engine::SocketIoPort::Make;

SocketIOAddress SocketIOAddress::Parse(const std::string& serverUrl, const std::string& explicitNamespace) {
    std::size_t scheme = serverUrl.find("://");
    if (scheme == std::string::npos || scheme == 0)
        throw std::invalid_argument("'" + serverUrl + "' is no server address");
    std::size_t end = std::min(serverUrl.find_first_of("?#"), serverUrl.size()),
                path = std::min(serverUrl.find('/', scheme + 3), end);
    bool given = !engine::IsBlank(explicitNamespace);
    return {serverUrl.substr(0, path), Normalize(given ? explicitNamespace : serverUrl.substr(path, end - path))};
}

std::string SocketIOAddress::Normalize(std::string name) {
    while (name.ends_with('/') || name.ends_with(' '))
        name.pop_back();
    return name.starts_with('/') ? name : "/" + name;
}

BestSocketIOClient::BestSocketIOClient(const std::string& serverUrl, BestSocketIOOptions options)
    : options_(std::move(options)) {
    if (engine::IsBlank(serverUrl)) throw std::invalid_argument("Server url is required.");
    address_ = SocketIOAddress::Parse(serverUrl, options_.Namespace);
    port_->joined.Add(this, [this](const std::string&) {
        Settle(true);
        Connected.Raise();
    });
    port_->left.Add(this, [this](const std::string&, const std::string&) {
        Settle(false);
        Disconnected.Raise("transport closed");
    });
    port_->refused.Add(this, [this](const std::string&, const engine::Json& reason) {
        Fail(reason.Get("message", "unknown socket.io error"));
    });
    port_->failed.Add(this, &BestSocketIOClient::Fail);
    port_->received.Add(this, &BestSocketIOClient::Receive);
}

engine::Task<bool> BestSocketIOClient::ConnectAsync() {
    engine::Completion<bool> connected;
    if (IsConnected())
        connected.Set(true);
    else if (connecting_)
        connected = *connecting_;
    else {
        connecting_ = connected;
        auto renew = [headers = options_.HeaderProvider,
                      query = options_.QueryProvider](engine::SocketIoPort::Options& options) {
            auto take = [](auto& provider, auto& into, bool empty_too) {
                if (!provider) return;
                for (auto& [name, value] : provider()) {
                    if (name.empty() || (value.empty() && !empty_too)) continue;
                    std::erase_if(into, [&](auto& old) { return old.first == name; });
                    into.emplace_back(name, value);
                }
            };
            take(headers, options.headers, false);
            take(query, options.query, true);
        };
        port_->Connect(address_.ServerRoot, {.auth = options_.AuthProvider,
                                             .renew = renew,
                                             .reconnect = options_.Reconnection,
                                             .first_wait = options_.ReconnectionDelay,
                                             .longest_wait = options_.ReconnectionDelayMax,
                                             .attempts = options_.ReconnectionAttempts,
                                             .connect_timeout = options_.Timeout});
        port_->Join(address_.Namespace);
    }
    return [](engine::Task<bool> result, double timeout) -> engine::Task<bool> {
        auto late = engine::RealSeconds(timeout);
        if (co_await engine::WhenAny(result, late) == 1) co_return false;
        co_return co_await result;
    }(connected.Result(), options_.Timeout);
}

void BestSocketIOClient::DisconnectAsync() {
    port_->Disconnect();
    Settle(false);
}

void BestSocketIOClient::Settle(bool connected) {
    if (auto waiting = std::exchange(connecting_, std::nullopt)) waiting->Set(connected);
}

void BestSocketIOClient::Fail(const std::string& message) {
    Settle(false);
    Error.Raise(message);
}

void BestSocketIOClient::EmitAsync(const std::string& eventName, std::optional<engine::Json> data) {
    if (engine::IsBlank(eventName)) throw std::invalid_argument("Event name is required.");
    if (!IsConnected()) throw std::logic_error("Cannot emit '" + eventName + "': socket is not connected.");
    engine::Json::List arguments;
    if (data) arguments.push_back(std::move(*data));
    port_->Emit(eventName, std::move(arguments), address_.Namespace);
}

void BestSocketIOClient::Receive(const engine::SocketIoPort::Message& message) {
    if (message.answer) {
        message.answer({});
        foundation::LogInfo("[SocketIO][ACK] sent for event '" + message.event + "'.");
    }
    auto handlers = handlers_.find(message.event);
    if (handlers != handlers_.end())
        handlers->second.Raise(message.arguments.empty() ? engine::Json() : message.arguments[0]);
}

}  // namespace net
