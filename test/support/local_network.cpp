/*
 * Connects the game's HTTP, WebSocket and UDP clients to practice servers in the same process,
 * without real sockets. Both kinds of socket client share a Connection with the server, and
 * whatever either side sends, closing included, is posted to the loop and arrives in a later frame
 * in the order it was sent. HTTP requests take the same way through Send, Serve and Respond. Going
 * offline closes the connections, while a sleeping device's traffic is held until it wakes up.
 */
#include "test/support/local_network.h"

#include "engine/kernel/log.h"
#include "engine/link/udp.h"
#include "engine/link/web_socket.h"
#include "test/support/frame_meter.h"

namespace test {

using engine::HttpResponse;
using Fault = HttpResponse::Fault;

namespace {

constexpr int kSwitchingProtocols = 101;
// The first is no code that a server sends: SetOnline closes with it, and the UDP client turns it
// into End::Lost.
constexpr int kLost = 0, kNormalClosure = 1000;

/// Runs in the next frame, after all that was sent before, unless the owner is gone by then.
void Later(engine::Object& owner, std::function<void()> call) {
    engine::Loop::Post([life = owner.Life(), call = std::move(call)] {
        if (life.Alive()) call();
    });
}

}  // namespace

/// A socket, as the server holds it. Both kinds of client use it.
class LocalNetwork::Connection final : public practice::WebSocket, public std::enable_shared_from_this<Connection> {
public:
    explicit Connection(LocalNetwork& network, std::string authorization = "")
        : authorization(std::move(authorization)), network_(&network) {}

    const std::string authorization;

    engine::Callback<void(std::string, bool)> clientReceived;
    engine::Callback<void(int)> clientClosed;

    void Send(std::string message, bool binary) override {
        Carry([=, this] { clientReceived(message, binary); });
    }
    void SendToServer(std::string message, bool binary) {
        Carry([=, this] {
            // Keeps the server's share out of the frame times that FrameMeter takes.
            const FrameMeter::ServerAtWork working;
            if (received) received(message, binary);
        });
    }
    void Close(int code) override {
        // Closing queues behind earlier messages, so those still arrive. Once it has run, `over_`
        // drops whatever was queued after it, a second Close included.
        Carry([=, this] {
            over_ = true;
            received = nullptr;
            // The callback is moved out before the call, so the server hears of the end once and
            // may let go of its socket meanwhile.
            if (auto tell = std::exchange(closed, nullptr)) tell();
            clientClosed(code);
        });
    }
    bool IsOver() const { return over_; }
    void CarryHeld() {
        // The list is emptied first because Carry may put entries back: CarryHeld also runs for
        // connections whose device still sleeps.
        for (auto& arrive : std::exchange(held_, {}))
            Carry(std::move(arrive));
    }

private:
    void Carry(std::function<void()> arrive) {
        if (!network_) return;
        if (network_->asleep_.contains(authorization)) return held_.push_back(std::move(arrive));
        // Holding `self` keeps the connection alive until the message arrives, even if both sides
        // have let go of it.
        Later(*network_, [self = shared_from_this(), arrive = std::move(arrive)] {
            if (!self->over_) arrive();
        });
    }

    engine::Ref<LocalNetwork> network_;
    std::vector<std::function<void()>> held_;  // until the device wakes up
    bool over_ = false;
};

class LocalNetwork::WebSocketClient final : public engine::WsLink, public engine::Object {
public:
    explicit WebSocketClient(LocalNetwork& network) : network_(&network) {}
    ~WebSocketClient() override {
        // Retiring comes first, so nothing calls back into this object, while the closing still
        // travels to the server.
        Retire();
        Close(kNormalClosure, "");
    }

    void Open(const std::string& url, Options options) override {
        Close(kNormalClosure, "");
        Retire();  // the old connection is no longer heard
        Revive();
        open_ = false;
        reflex_ = options.reflex;
        auto request = network_ ? network_->RequestTo(url, options.headers) : std::nullopt;
        // Failure is reported a frame later like any other end, so the caller never hears `closed`
        // from within Open.
        if (!request) return Later(*this, [this] { Finish({.reason = "Connection refused"}); });

        connection_ = network_->NewConnection(request->Header("authorization"));
        connection_->clientReceived = {this, [this](std::string message, bool binary) { Receive(message, binary); }};
        connection_->clientClosed = {this, [this](int code) { Finish({.code = code}); }};
        // The handshake is queued before the server's handler runs, as that may send at once. The
        // status isn't known yet at that point, so it is shared and filled in below, before the
        // next frame reads it.
        auto status = std::make_shared<int>();
        Later(*this, [this, status] { FinishHandshake(*status); });  // before the server's first message
        *status = network_->web_.GetHandlers().connect(*request, connection_);
    }
    void Send(std::string message, bool binary) override {
        if (connection_) connection_->SendToServer(std::move(message), binary);
    }
    void Close(int code, const std::string&) override {
        if (connection_) connection_->Close(code);
    }
    bool IsOpen() const override { return open_; }

private:
    void FinishHandshake(int status) {
        if (status != kSwitchingProtocols) {
            // A refused connection has its end reported here. If the server closes it too,
            // `closed` must not be raised a second time.
            connection_->clientClosed = {};
            return Finish({.status = status, .reason = "refused"});
        }
        open_ = true;
        opened.Raise();
    }
    void Receive(const std::string& message, bool binary) {
        // The reflex answers before the listeners see the message, and an empty reply means that
        // nothing is sent.
        if (const std::string reply = reflex_ ? reflex_(message) : ""; !reply.empty()) Send(reply, false);
        received.Raise(message, binary);
    }
    void Finish(const End& end) {
        // The state is reset before the listeners are told, so one that opens the link again
        // doesn't have its new connection wiped.
        open_ = false;
        connection_ = nullptr;
        closed.Raise(end);
    }

    engine::Ref<LocalNetwork> network_;
    std::shared_ptr<Connection> connection_;
    decltype(Options::reflex) reflex_ = nullptr;
    bool open_ = false;
};

class LocalNetwork::UdpClient final : public engine::UdpPort, public engine::Object {
public:
    explicit UdpClient(LocalNetwork& network) : network_(&network) {}
    ~UdpClient() override {
        Retire();
        Close();
    }

    void Open(const std::string& host, int port, Options options) override {
        Close();
        Retire();  // the old connection is no longer heard
        Revive();
        // Must follow Close, which sets `closing_`. If it stayed set, each end of the new
        // connection would be reported as End::Closed.
        open_ = closing_ = false;
        hello_ = options.hello;
        held_.clear();
        auto* found = network_ ? network_->UdpServerAt(host, port) : nullptr;
        if (!found) return Later(*this, [this] { Finish(End::TimedOut); });

        connection_ = network_->NewConnection();
        connection_->clientReceived = {this, [this](std::string message, bool) { Receive(message); }};
        connection_->clientClosed = {this, [this](int code) {
                                         // An end before the link was open counts as a refusal, a
                                         // later one as closed by the server.
                                         const End closed = open_ ? End::ClosedByServer : End::Refused;
                                         Finish(code == kLost ? End::Lost : closed);
                                     }};
        practice::UdpServer& server = *found;
        // The server's callbacks share ownership of the connection, so it can still send and close
        // after the client has dropped its own pointer.
        const int id = server.AddLocalClient({.send = [to = connection_](auto& message) { to->Send(message, true); },
                                              .close = [to = connection_] { to->Close(kNormalClosure); }});
        connection_->received = [&server, id](std::string message, bool) { server.HandleMessage(id, message); };
        connection_->closed = [&server, id] { server.HandleDisconnect(id); };
    }
    void Send(std::string message, bool) override {
        if (open_)
            connection_->SendToServer(std::move(message), true);
        else
            held_.push_back(std::move(message));
    }
    void Close() override {
        closing_ = true;
        if (connection_) connection_->Close(kNormalClosure);
    }
    bool IsOpen() const override { return open_; }
    double RoundTrip() const override { return 0; }

private:
    void Receive(const std::string& message) {
        // The server's first message is only the cue for the hello and isn't passed on. The next
        // one opens the link. Without a hello the first message opens it.
        if (!hello_.empty()) return connection_->SendToServer(std::exchange(hello_, {}), true);
        // A listener of `opened` may destroy this client, so its life is checked before `received`
        // is touched.
        const auto life = Life();
        if (!std::exchange(open_, true)) {
            // `open_` is already true here, so Send passes the held messages on instead of holding
            // them again, and they go ahead of what listeners send.
            for (auto& held : std::exchange(held_, {}))
                Send(held, true);
            opened.Raise();
        }
        // An empty message can open the link but is not handed to the game.
        if (life.Alive() && !message.empty()) received.Raise(message);
    }
    void Finish(End end) {
        open_ = false;
        connection_ = nullptr;
        // If the game asked for the end itself, that outweighs whatever reason came with it.
        closed.Raise(closing_ ? End::Closed : end);
    }

    engine::Ref<LocalNetwork> network_;
    std::shared_ptr<Connection> connection_;
    std::string hello_;              // until it is sent
    std::vector<std::string> held_;  // until the link is open
    bool open_ = false, closing_ = false;
};

LocalNetwork::LocalNetwork(practice::WebServer& web, std::vector<practice::UdpServer*> udp)
    : web_(web), udp_(std::move(udp)) {
    Use(this);
}

LocalNetwork::~LocalNetwork() {
    Use(nullptr);
    Retire();
    for (auto& connection : connections_) {  // the server's callbacks may own their socket
        connection->received = nullptr;
        connection->closed = nullptr;
    }
}

void LocalNetwork::SetOnline(bool online) {
    online_ = online;
    if (online) return;
    // The closings arrive a frame later, and for a sleeping device only after it wakes up. New
    // connections and requests fail at once because the lookups check `online_`.
    for (auto& connection : connections_)
        connection->Close(kLost);
}

void LocalNetwork::SetAsleep(const std::string& authorization, bool asleep) {
    if (asleep) {
        asleep_.insert(authorization);
        return;
    }
    asleep_.erase(authorization);
    for (auto& connection : std::vector(connections_))
        connection->CarryHeld();
}

std::unique_ptr<engine::WsLink> LocalNetwork::MakeWebSocket() { return std::make_unique<WebSocketClient>(*this); }
std::unique_ptr<engine::UdpPort> LocalNetwork::MakeUdpPort() { return std::make_unique<UdpClient>(*this); }

std::shared_ptr<LocalNetwork::Connection> LocalNetwork::NewConnection(const std::string& authorization) {
    // Ended connections are cleared out whenever a new one is made, so the list doesn't grow with
    // every reconnect.
    std::erase_if(connections_, [](auto& connection) { return connection->IsOver(); });
    return connections_.emplace_back(std::make_shared<Connection>(*this, authorization));
}

std::optional<practice::WebRequest> LocalNetwork::RequestTo(const std::string& url, const Headers& headers) const {
    const std::string authority = "://127.0.0.1:" + std::to_string(web_.Port());
    const auto at = url.find("://");
    if (!online_ || at == url.npos || url.compare(at, authority.size(), authority) != 0) return {};
    practice::WebRequest request{.method = "GET"};
    request.SetTarget(std::string_view(url).substr(at + authority.size()));
    for (auto& [name, value] : headers)
        request.SetHeader(name, value);
    return request;
}

practice::UdpServer* LocalNetwork::UdpServerAt(const std::string& host, int port) const {
    const auto server = std::ranges::find(udp_, port, &practice::UdpServer::Port);
    return online_ && host == "127.0.0.1" && server != udp_.end() ? *server : nullptr;
}

int LocalNetwork::Send(engine::HttpRequest request, Answer answer, engine::Callback<void(double)>) {
    waiting_.emplace(++lastId_, std::move(answer));
    Later(*this, [this, id = lastId_, request = std::move(request)] { Serve(id, request); });
    return lastId_;
}

void LocalNetwork::Serve(int id, const engine::HttpRequest& request) {
    auto received = RequestTo(request.url, request.headers);
    // The right network with a wrong address gives Refused, being offline gives Unreachable. Both
    // go out without a delay.
    if (!received) return Respond(id, 0, {.fault = online_ ? Fault::Refused : Fault::Unreachable});
    received->method = request.method;
    received->body = request.body;
    practice::WebResponse sent;
    {
        const FrameMeter::ServerAtWork working;
        sent = web_.GetHandlers().call(*received);
    }
    // The handler has run by now, so the server keeps its changes even if the game hears of a
    // failure. With a timeout of 5 and a delay of 8 the game gets TimedOut after 5 seconds,
    // whatever else the response says.
    if (request.timeout > 0 && sent.delay > request.timeout)
        return Respond(id, request.timeout, {.fault = Fault::TimedOut});
    if (sent.drop) return Respond(id, sent.delay, {.fault = Fault::Dropped});
    if (sent.body.size() > request.mostBytes) return Respond(id, sent.delay, {.fault = Fault::TooLarge});
    Respond(id, sent.delay,
            {.status = sent.status, .headers = {{"Content-Type", sent.type}}, .body = std::move(sent.body)});
}

void LocalNetwork::Respond(int id, double delay, HttpResponse response) {
    auto deliver = [this, id, response = std::move(response)] {
        // Taking the entry out first means each request is answered at most once, and the callback
        // may send another request.
        if (auto entry = waiting_.extract(id)) entry.mapped()(response);
    };
    // The delay runs on the web server's schedule, and the answer then takes one more trip through
    // the loop, as socket messages do.
    web_.After(delay, [this, deliver = std::move(deliver)] { Later(*this, deliver); });
}

}  // namespace test
