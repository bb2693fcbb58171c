#include "net/socket/best_socket_io_client.h"

#include "engine/kernel/strings.h"
#include "foundation/util/log.h"

namespace net {
namespace {

using Pairs = std::vector<std::pair<std::string, std::string>>;

void SetPair(Pairs& pairs, const std::string& name, const std::string& value) {
    if (name.empty()) return;
    std::erase_if(pairs, [&](auto& old) { return old.first == name; });
    pairs.emplace_back(name, value);
}

void RefreshHeadersAndQuery(const BestSocketIOOptions& from, engine::SocketIoPort::Options& to) {
    for (auto& [name, value] : from.HeaderProvider ? from.HeaderProvider() : TextMap())
        if (!value.empty()) SetPair(to.headers, name, value);
    for (auto& [name, value] : from.QueryProvider ? from.QueryProvider() : TextMap())
        SetPair(to.query, name, value);
}

engine::Task<bool> FalseAfterTimeout(engine::Task<bool> connected, double seconds) {
    auto timeout = engine::RealSeconds(seconds);
    if (co_await engine::WhenAny(connected, timeout) == 1) co_return false;
    co_return co_await connected;
}

engine::Task<bool> FalseWhenCancelled(engine::Task<bool> connected) {
    try {
        co_return co_await connected;
    } catch (const engine::Cancelled&) {
        co_return false;
    }
}

}  // namespace

std::function<std::unique_ptr<engine::SocketIoPort>()> newSocketIo = engine::SocketIoPort::Make;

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
        CompleteConnect(true);
        Connected.Raise();
    });
    port_->left.Add(this, [this](const std::string&, const std::string&) {
        CompleteConnect(false);
        Disconnected.Raise("transport closed");
    });
    port_->refused.Add(this, [this](const std::string&, const engine::Json& reason) {
        RaiseError(reason.Get("message", "unknown socket.io error"));
    });
    port_->failed.Add(this, &BestSocketIOClient::RaiseError);
    port_->received.Add(this, &BestSocketIOClient::HandleEvent);
}

engine::Task<bool> BestSocketIOClient::ConnectAsync() {
    engine::Completion<bool> connected;
    if (IsConnected()) {
        connected.Set(true);
    } else if (connecting_) {
        connected = *connecting_;
    } else {
        connecting_ = connected;
        OpenTransport();
    }
    return FalseAfterTimeout(connected.Result(), options_.Timeout);
}

engine::Task<bool> BestSocketIOClient::ConnectAsync(engine::Lifetime& token) {
    auto connected = ConnectAsync();
    connected.StopWith(token);
    return FalseWhenCancelled(connected);
}

void BestSocketIOClient::OpenTransport() {
    port_->Connect(address_.ServerRoot, {.auth = options_.AuthProvider,
                                         .renew = [from = options_](auto& to) { RefreshHeadersAndQuery(from, to); },
                                         .reconnect = options_.Reconnection,
                                         .firstWait = options_.ReconnectionDelay,
                                         .longestWait = options_.ReconnectionDelayMax,
                                         .jitter = options_.RandomizationFactor,
                                         .attempts = options_.ReconnectionAttempts,
                                         .connectTimeout = options_.Timeout});
    port_->Join(address_.Namespace);
}

void BestSocketIOClient::DisconnectAsync() {
    port_->Disconnect();
    CompleteConnect(false);
}

void BestSocketIOClient::CompleteConnect(bool connected) {
    if (auto waiting = std::exchange(connecting_, std::nullopt)) waiting->Set(connected);
}

void BestSocketIOClient::RaiseError(const std::string& message) {
    CompleteConnect(false);
    Error.Raise(message);
}

void BestSocketIOClient::EmitAsync(const std::string& eventName, std::optional<engine::Json> data) {
    if (engine::IsBlank(eventName)) throw std::invalid_argument("Event name is required.");
    if (!IsConnected()) throw std::logic_error("Cannot emit '" + eventName + "': socket is not connected.");
    engine::Json::List arguments;
    if (data) arguments.push_back(std::move(*data));
    port_->Emit(eventName, std::move(arguments), address_.Namespace);
}

void BestSocketIOClient::HandleEvent(const engine::SocketIoPort::Message& message) {
    const auto found = handlers_.find(message.event);
    if (found == handlers_.end()) return;
    std::erase_if(found->second, [](auto& handler) { return !handler.Alive(); });
    const auto handlers = found->second;  // a copy: a handler may call On or Off
    if (handlers.empty()) return;

    if (message.answer) {
        message.answer({});
        foundation::LogInfo("[SocketIO][ACK] sent for event '{}'.", message.event);
    } else {
        foundation::LogInfo("[SocketIO][ACK] skipped for event '{}' (packet has no ACK id).", message.event);
    }
    const engine::Json payload = message.arguments.empty() ? engine::Json() : message.arguments[0];
    for (auto& handler : handlers)
        engine::Guarded("socket event handler", [&] { handler(payload); });
}

}  // namespace net
