/*
 * Carries packets to and from the game server over UDP or a web socket, behind one shared
 * connection state. ConnectAsync calls the transport's Open, and the link's callbacks then reach
 * OnConnected or OnDisconnected, which complete the waiting tasks. Closing sets a flag first, so
 * callbacks that arrive late are told apart from a real loss. Each object serves a single
 * connection, as its flags and completions are not reset.
 */
#include "match/transport/link/game_transport.h"

#include "engine/kernel/enums.h"
#include "engine/link/udp.h"
#include "engine/link/web_socket.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "match/transport/flowlog/flow_logger.h"
#include "match/transport/link/client_event_dispatcher.h"
#include "net/http/access_token_refresher.h"

namespace match {

using Steps = FlowLogger::StepsName;

constexpr double kCloseTimeoutSeconds = 2;
constexpr int kMinPingMs = 500;
constexpr int kDefaultTickMs = 15;
constexpr int kUnauthorized = 401;

engine::Task<bool> ConnectionManager::ConnectAsync(GameServerEndpoint endpoint, std::string authToken,
                                                   std::string authPacket, int timeoutMs) {
    // Kind() and ServerEndpoint() answer from this copy. Before this call Kind() gives Udp, the
    // enum's zero value.
    endpoint_ = endpoint;
    try {
        // Milliseconds become seconds, so 10000 is passed as 10.0. No timer runs here: the link
        // has to report the timeout through its closed callback.
        Open(authToken, authPacket, timeoutMs / 1000.0);
    } catch (const std::exception&) {
        // No callback will follow an Open that threw, so this keeps a later DisconnectAsync from
        // waiting out its full time limit.
        ending_.Set();
        throw;
    }
    const bool connected = co_await opening_.Result();
    if (connected) foundation::LogInfo("Successfully connected to {}", ServerEndpoint());
    co_return connected;
}

engine::Task<> ConnectionManager::DisconnectAsync() {
    // Cleared before closing, so that OnDisconnected finds it false and raises no Disconnected
    // event.
    reportClose_ = false;
    auto ended = ending_.Result();
    DisconnectFromServer();
    co_await engine::WhenAny(ended, engine::RealSeconds(kCloseTimeoutSeconds));  // a server may never answer
}

void ConnectionManager::DisconnectFromServer() {
    // Set before Close, so IsConnected() is already false and Send already throws while the link
    // is still closing.
    closing_ = true;
    Close();
}

void ConnectionManager::OnConnected() {
    // The opening task stays unanswered here; OnDisconnected completes it with false.
    if (closing_) return;  // closed before this callback arrived
    // From here on an end counts as the loss of an open connection and not as a failed attempt.
    reportClose_ = true;
    opening_.Set(true);
}

void ConnectionManager::OnDisconnected(DisconnectedReason reason, const std::string& detail) {
    foundation::LogInfo("[ConnectionManager] Called Disconnect Reason:{} - isDisposed:{}", engine::EnumName(reason),
                        closing_ ? "True" : "False");
    if (!reportClose_ && !closing_) foundation::LogWarning("Connection failed: {}", detail);
    // Gives a ConnectAsync that is still waiting its false. Both tasks are completed before the
    // event below is raised.
    opening_.Set(false);
    ending_.Set();
    // The flag is cleared before the handlers run, so a second call, even from within one of them,
    // raises nothing.
    if (std::exchange(reportClose_, false)) Disconnected.Raise(reason, detail);
}

namespace {

struct ClientDisconnectReasonMapper {
    // TimedOut and HostNotFound leave the switch and become ConnectionFailed. Lost, which has a
    // value of its own, becomes Timeout.
    static DisconnectedReason MapFromLiteNet(engine::UdpPort::End end) {
        using enum engine::UdpPort::End;
        switch (end) {
        case Closed: return DisconnectedReason::UserRequested;
        case ClosedByServer: return DisconnectedReason::ServerShutdown;
        case Refused: return DisconnectedReason::Kicked;
        case Lost: return DisconnectedReason::Timeout;
        case TimedOut:
        case HostNotFound: break;
        }
        return DisconnectedReason::ConnectionFailed;
    }
};

class LiteNetLibTransport final : public ConnectionManager {
public:
    LiteNetLibTransport(int ping, int silence) : ping_(ping / 1000.0), silence_(silence / 1000.0) {
        port_->opened.Add(this, &LiteNetLibTransport::OnPeerConnected);
        port_->received.Add(this, [this](std::string packet) {
            // The dispatcher gets a view into the packet, so it must run before the next line
            // moves the string away.
            dispatcher_.NotifyMessageReceived(packet);
            PacketReceived.Raise(std::move(packet));
        });
        port_->closed.Add(this, &LiteNetLibTransport::OnPeerDisconnected);
    }
    void Send(const std::string& packet) override {
        if (!IsConnected()) throw GameServerNotConnected(" (UDP)");
        port_->Send(packet);
    }

    ClientEventDispatcher* EventDispatcher() override { return &dispatcher_; }

private:
    void OnPeerConnected() {
        wasOpen_ = true;
        FlowLogger::AddLogToState(Steps::GameServerSocketConnection,
                                  "[Success] connected to server: " + ServerEndpoint());
        foundation::LogInfo("LiteNetLib connected to {}", ServerEndpoint());
        // Subscribers hear of the connection before OnConnected completes the task that
        // ConnectAsync waits on.
        dispatcher_.NotifyConnected(ServerEndpoint());
        OnConnected();
    }
    void OnPeerDisconnected(engine::UdpPort::End end) {
        const std::string cause = engine::EnumName(end);
        const DisconnectedReason reason = ClientDisconnectReasonMapper::MapFromLiteNet(end);
        // Only TimedOut and HostNotFound get here. A refusal maps to Kicked and is not logged as a
        // network error.
        if (reason == DisconnectedReason::ConnectionFailed) {
            FlowLogger::AddLogToState(Steps::GameServerError, "[Failed] socketError:" + cause);
            foundation::LogWarning("LiteNetLib Network error from {}: {}", ServerEndpoint(), cause);
        }
        // Tells a lost connection from an attempt that never opened. Unlike the Disconnected
        // event, this notice does not depend on who closed the link.
        if (wasOpen_)
            dispatcher_.NotifyDisconnected(reason);
        else
            dispatcher_.NotifyConnectionFailed("Disconnected: " + engine::EnumName(reason));
        OnDisconnected(reason, cause);
    }
    bool IsOpen() const override { return port_->IsOpen(); }
    // UDP has no headers, so the packed token goes along as the hello and the plain one is
    // ignored. A bad address throws before the port is touched, and ConnectAsync passes that on.
    void Open(const std::string&, const std::string& authPacket, double timeout) override {
        if (endpoint_.Host.empty()) throw std::invalid_argument("Host cannot be null or empty");
        if (endpoint_.Port < 1 || endpoint_.Port > 65535) throw std::out_of_range("Port must be between 1 and 65535");
        const int tick = foundation::Data<foundation::LiteNetLibNetworkTick>();
        port_->Open(endpoint_.Host, endpoint_.Port,
                    {.hello = authPacket,
                     .connectTimeout = timeout,
                     .silenceTimeout = silence_,
                     .pingInterval = ping_,
                     .tick = (tick < 1 ? kDefaultTickMs : tick) / 1000.0});
    }
    void Close() override { port_->Close(); }

    double ping_, silence_;
    bool wasOpen_ = false;
    ClientEventDispatcher dispatcher_;
    // Declared last and so destroyed first, while the dispatcher that its callbacks use still
    // exists.
    std::unique_ptr<engine::UdpPort> port_ = engine::UdpPort::Make();
};

class WebSocketTransport final : public ConnectionManager {
public:
    WebSocketTransport(int ping, int silence) {
        // Silence must last at least two pings, or one late answer could end a healthy link. With
        // ping 200 and silence 300, ping is raised to 500 ms and silence to 1000 ms, stored as 0.5
        // and 1.0 s.
        ping = std::max(kMinPingMs, ping);
        options_.pingInterval = ping / 1000.0;
        options_.silenceTimeout = std::max(2.0 * ping, double(silence)) / 1000;
        link_->opened.Add(this, [this] { OnConnected(); });
        link_->received.Add(this, [this](std::string packet, bool binary) {
            // The protocol's packets are binary; text frames are dropped.
            if (binary) PacketReceived.Raise(std::move(packet));
        });
        link_->closed.Add(this, [this](const engine::WsLink::End& end) {
            foundation::LogInfo("[WebSocketTransport] {} finished: {}", ServerEndpoint(), end.reason);
            // Names the token this link was opened with, which may no longer be the current one.
            if (end.status == kUnauthorized) net::AccessTokenRefresher::Get().MarkRefused(token_);
            // A close code means the other end said goodbye: code 1001 with reason "bye" gives
            // ServerShutdown and "closed 1001 bye". Code 0 means the link ended without one.
            if (end.code)
                OnDisconnected(DisconnectedReason::ServerShutdown, fmt::format("closed {} {}", end.code, end.reason));
            else
                OnDisconnected(DisconnectedReason::ConnectionLost, end.reason);
        });
    }
    void Send(const std::string& packet) override {
        if (!IsConnected()) throw GameServerNotConnected(" (WebSocket)");
        link_->Send(packet, true);
    }

private:
    bool IsOpen() const override { return link_->IsOpen(); }
    // The token travels in the handshake's header, so the packed form is not needed.
    void Open(const std::string& authToken, const std::string&, double timeout) override {
        foundation::LogInfo("[WebSocketTransport] connecting to {}", endpoint_.Url);
        token_ = authToken;
        options_.headers = {{"Authorization", "Bearer " + authToken}};
        options_.connectTimeout = timeout;
        link_->Open(endpoint_.Url, options_);
    }
    void Close() override { link_->Close(); }

    std::string token_;
    engine::WsLink::Options options_;
    std::unique_ptr<engine::WsLink> link_ = engine::WsLink::Make();
};

}  // namespace

// Plain and secure web sockets share one class; the endpoint's Url tells them apart.
engine::Own<IGameTransport> IGameTransport::Make(GameTransportKind kind, int ping, int silence) {
    if (kind == GameTransportKind::Udp) return engine::Make<LiteNetLibTransport>(ping, silence);
    return engine::Make<WebSocketTransport>(ping, silence);
}

}  // namespace match
