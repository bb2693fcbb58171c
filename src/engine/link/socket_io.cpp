/*
 * Keeps one WebSocket for several Socket.IO namespaces. Open makes the link, whose frames pass
 * through HandleFrame to the handshake or to HandlePacket, which raises the port's events. A
 * failed or lost connection goes through OnConnectionLost, which drops the link and either
 * schedules a retry for CheckTimeouts, run at every frame, or gives up. State belongs to the main
 * thread; PongFor alone runs on the network thread. A callback may destroy the port, so methods
 * with work left after one ask a LifeMark first.
 */
#include "engine/link/socket_io.h"

#include <chrono>

#include "engine/kernel/chance.h"
#include "engine/kernel/loop.h"
#include "engine/kernel/url.h"
#include "engine/link/simulated_network.h"
#include "engine/link/socket_io_packet.h"
#include "engine/link/web_socket.h"

namespace engine {
namespace {

using Packet = SocketIoPacket;
using Clock = std::chrono::steady_clock;
using Time = Clock::time_point;

// The first character of an Engine.IO frame.
constexpr char kOpenFrame = '0', kCloseFrame = '1', kPingFrame = '2', kPongFrame = '3', kMessageFrame = '4';

Clock::duration Duration(double seconds) {
    return std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(seconds));
}
Time Now() { return SimulatedNetwork::Current() ? Time(Duration(Loop::Get().real.now)) : Clock::now(); }
Time Deadline(double seconds) { return Now() + Duration(seconds); }

/// The server's heartbeat is answered on the network thread: a busy main thread must not cost the connection.
std::string PongFor(std::string_view message) {
    // What follows the type is echoed, so "2abc" gives "3abc"; an empty result sends nothing. The
    // ping still reaches HandleFrame, where it merely extends the silence deadline.
    return message.starts_with(kPingFrame) ? kPongFrame + std::string(message.substr(1)) : "";
}

class SocketIo final : public SocketIoPort, public Object {
public:
    SocketIo() {
        Loop::Get().update.Add(this, [this](double) { CheckTimeouts(); });
    }
    ~SocketIo() override {
        // Comes first, so that acknowledgers still held by the application find the life over.
        // Destruction raises no `left` and answers no pending acknowledgement.
        Retire();
        LeaveAllAndClose();
    }

    void Connect(const std::string& url, Options options) override {
        // Disconnect empties spaces_, so the namespaces of a live link are not carried over. Those
        // requested while there was no link stay and are joined by Open below.
        if (link_) Disconnect();
        url_ = url;
        while (url_.ends_with('/'))
            url_.pop_back();
        options_ = std::move(options);
        attempts_ = 0;
        retryAt_ = {};
        Open();
    }
    void Disconnect() override {
        LeaveAllAndClose();
        // Without an address Open returns at once, so a later Join is just remembered until the
        // next Connect.
        url_.clear();
        retryAt_ = {};
        // spaces_ is emptied before the callbacks run, so a Join made in one of them is kept.
        ReportLeft("io client disconnect", std::exchange(spaces_, {}));
    }

    void Join(const std::string& space) override {
        if (!spaces_.try_emplace(space).second) return;  // a second connect would cost the whole connection
        // If the link is still opening, HandleHandshake sends the connect; if a retry is
        // scheduled, that retry leads there too. Only with neither is a connection opened here.
        if (open_)
            SendConnect(space);
        else if (!link_ && retryAt_ == Time())
            Open();
    }
    void Leave(const std::string& space) override {
        if (Joined(space)) link_->Send(Packet{Packet::Disconnect, space}.Text());
        EndNamespace(space, "io client disconnect");
    }
    bool Joined(const std::string& space) const override {
        auto found = spaces_.find(space);
        return found != spaces_.end() && found->second.joined;
    }

    void Emit(const std::string& event, Json::List arguments, const std::string& space) override {
        SendEvent(space, event, std::move(arguments), {});
    }
    void EmitAck(const std::string& event, Json::List arguments, Ack answer, double seconds,
                 const std::string& space) override {
        std::uint64_t id = ++lastAck_;
        // Goes before the entry in acks_, because it may throw and must then leave no pending
        // answer behind.
        SendEvent(space, event, std::move(arguments), id);
        // For a namespace that was never requested the event is dropped. Its deadline has then
        // already passed, so the next CheckTimeouts answers with inTime false.
        acks_[id] = {std::move(answer), space, spaces_.contains(space) ? Deadline(seconds) : Time()};
    }

private:
    struct Namespace {
        // True only while link_ exists; the senders rely on this and don't test link_ themselves.
        bool joined = false;
        // Differs for each join, which tells an acknowledger whether its event came from the
        // present one.
        unsigned session = 0;
        // Events emitted before the server confirmed the join, in order. They outlast a failed
        // connection attempt as long as retries go on.
        std::vector<Packet> buffered;
    };
    struct PendingAck {
        Ack answer;
        std::string space;
        Time due;
    };
    using Namespaces = std::map<std::string, Namespace>;

    void Open() {
        if (url_.empty() || spaces_.empty()) return;
        // Must precede the address, which is built from the query that this may change.
        if (options_.renew) options_.renew(options_);
        std::string address = url_ + options_.path + "?EIO=4&transport=websocket";
        for (auto& [name, value] : options_.query)
            address += "&" + Escaped(name) + "=" + Escaped(value);
        link_ = WsLink::Make();
        link_->received.Add(this, [this](std::string message, bool binary) { HandleFrame(message, binary); });
        link_->closed.Add(this, [this](const WsLink::End& end) { OnConnectionLost("transport close", end.reason); });
        // Also covers the time between the WebSocket's upgrade and the server's open frame, which
        // the link's own timeout doesn't.
        silenceDeadline_ = Deadline(options_.connectTimeout);
        link_->Open(address, {.headers = options_.headers,
                              .connectTimeout = options_.connectTimeout,
                              .verify = options_.verify,
                              .reflex = PongFor});
    }

    void HandleFrame(const std::string& message, bool binary) {
        silenceDeadline_ = Deadline(silenceTimeout_);
        // After a header that announces one attachment, the next binary frame lowers the count
        // from 1 to 0. A further one was not announced and ends the connection.
        if (binary && attachmentsToSkip_ > 0)
            --attachmentsToSkip_;
        else if (binary || message.empty())
            OnConnectionLost("parse error");
        else if (message[0] == kOpenFrame)
            HandleHandshake(std::string_view(message).substr(1));
        else if (message[0] == kCloseFrame)
            OnConnectionLost("transport close");
        else if (message[0] == kMessageFrame)
            HandleMessage(message);
    }

    void HandleHandshake(std::string_view text) {
        auto handshake = Json::TryParse(text);
        // A second handshake on an open connection counts as a protocol error as well.
        if (!handshake || open_) return OnConnectionLost("parse error");
        // The server gives milliseconds. The defaults make (25000 + 20000) / 1000 = 45 seconds.
        silenceTimeout_ = (handshake->Get("pingInterval", 25000.0) + handshake->Get("pingTimeout", 20000.0)) / 1000;
        // Set again, because HandleFrame has just used the timeout that was valid before this
        // handshake.
        silenceDeadline_ = Deadline(silenceTimeout_);
        open_ = true;
        attempts_ = 0;
        for (auto& [name, space] : spaces_)
            SendConnect(name);
    }

    void HandleMessage(const std::string& message) {
        // Asked first, since Read refuses the binary types and the connection would be closed for
        // them.
        if (auto count = Packet::AttachmentCount(message))
            attachmentsToSkip_ = *count;
        else if (auto packet = Packet::Read(message))
            HandlePacket(*packet);
        else
            OnConnectionLost("parse error");
    }

    void SendConnect(const std::string& name) {
        // A connect packet carries a map or nothing, so any other value is left out.
        Json auth = options_.auth ? options_.auth() : Json();
        link_->Send(Packet{Packet::Connect, name, {}, auth.IsMap() ? std::move(auth) : Json()}.Text());
    }

    void HandlePacket(Packet& packet) {
        auto found = spaces_.find(packet.space);
        if (found == spaces_.end()) return;  // left meanwhile
        auto& [name, space] = *found;
        switch (packet.type) {
        case Packet::Connect:
            space.joined = true;
            space.session = ++lastSession_;
            // Sent before `joined` is raised, so these events precede whatever its callback emits.
            for (auto& buffered : std::exchange(space.buffered, {}))
                link_->Send(buffered.Text());
            // Nothing may use `space` after this: a callback can leave the namespace and so
            // destroy the entry.
            return joined.Raise(name);
        case Packet::Refused: {
            // The reason may be a bare string: "full" becomes {"message": "full"}, so listeners
            // always get a map.
            Json reason = packet.data.IsMap() ? std::move(packet.data) : Json{{"message", packet.data}};
            return EndNamespace(name, "", &reason);
        }
        case Packet::Disconnect: return EndNamespace(name, "io server disconnect");
        // Read lets no acknowledgement pass without an id, nor below an event without a first
        // element.
        case Packet::Ack: return CompleteAck(*packet.id, true, packet.data);
        case Packet::Event: {
            Message message{.space = name};
            auto& list = packet.data.MutableItems();
            // For ["move", 3, 4] the event is "move" with the arguments 3 and 4. A numeric name
            // such as 7 becomes "7".
            message.event = list[0].IsString() ? list[0].String() : list[0].Text();
            message.arguments.assign(std::make_move_iterator(list.begin() + 1), std::make_move_iterator(list.end()));
            if (packet.id) message.answer = MakeAcknowledger(name, space, *packet.id);
            return received.Raise(message);
        }
        }
    }

    /// The acknowledgement is sent once, and never on a later connection.
    std::function<void(Json::List)> MakeAcknowledger(const std::string& name, const Namespace& space,
                                                     std::uint64_t id) {
        return [this, life = Life(), name, id, session = space.session, given = false](Json::List arguments) mutable {
            if (!life.Alive() || std::exchange(given, true)) return;
            // Looked up anew, because the namespace may have been left, or left and joined again,
            // since the event came. In the latter case the session differs and nothing is sent.
            auto now = spaces_.find(name);
            if (now != spaces_.end() && now->second.joined && now->second.session == session)
                link_->Send(Packet{Packet::Ack, name, id, std::move(arguments)}.Text());
        };
    }

    void SendEvent(const std::string& space, const std::string& event, Json::List arguments,
                   std::optional<std::uint64_t> ack) {
        // Checked before anything else, so a bad event throws even when its namespace would drop
        // it. The limit doesn't count the name, which is inserted afterwards.
        if (Packet::Reserved(event) || arguments.size() > 100)
            throw std::invalid_argument("Socket.IO can't send the event '" + event + "'");
        arguments.insert(arguments.begin(), event);
        Packet packet{Packet::Event, space, ack, std::move(arguments)};
        auto found = spaces_.find(space);
        if (found == spaces_.end()) return;
        if (found->second.joined)
            link_->Send(packet.Text());
        else
            found->second.buffered.push_back(std::move(packet));
    }

    void CompleteAck(std::uint64_t id, bool inTime, const Json& arguments) {
        // The entry is taken out before its callback runs, so a late or repeated answer finds
        // nothing, and the callback may change acks_.
        if (auto pending = acks_.extract(id)) pending.mapped().answer(inTime, arguments);
    }

    /// Ends one namespace; the others stay connected.
    void EndNamespace(const std::string& space, const std::string& cause, const Json* refusal = nullptr) {
        Namespaces ended;
        if (auto entry = spaces_.extract(space)) ended.insert(std::move(entry));
        // Precedes the callbacks: a Join made in one then finds no link and opens a new one.
        if (spaces_.empty()) CloseLink();
        LifeMark life = Life();
        // `space` may be the key of the entry that was moved to `ended`. ReportLeft destroys that,
        // so `refused` needs a copy.
        std::string name = space;
        ReportLeft(cause, std::move(ended));
        if (refusal && life.Alive()) refused.Raise(name, *refusal);
    }

    /// Schedules a reconnect, unless that is off or no attempt is left.
    void OnConnectionLost(const std::string& why, const std::string& cause = "") {
        bool wasOpen = open_;
        CloseLink();
        Namespaces lost;
        for (auto& [name, space] : spaces_)
            if (space.joined) lost[name] = std::exchange(space, {});
        // With attempts = 3, retries are scheduled while attempts_ is 0, 1 or 2; the next failure
        // gives up.
        bool again = options_.reconnect && (options_.attempts < 0 || attempts_ < options_.attempts);
        if (again) {
            // With the default options the waits are 1, 2, 4, 5, 5 seconds. Jitter comes after the
            // cap, so a wait of 5 becomes 2.5 to 7.5. The exponent stops at 16 to bound the power.
            double delay = std::min(options_.firstWait * std::pow(2, std::min(attempts_++, 16)), options_.longestWait);
            retryAt_ =
                Deadline(delay * std::uniform_real_distribution(1 - options_.jitter, 1 + options_.jitter)(Chance()));
        } else {
            // Namespaces not yet joined are given up too, so that their acknowledgements fail.
            // try_emplace keeps the entries already in `lost`, which still say that they were
            // joined.
            for (auto& [name, space] : std::exchange(spaces_, {}))
                lost.try_emplace(name, std::move(space));
        }
        LifeMark life = Life();
        ReportLeft(why, std::move(lost));
        if (!wasOpen && life.Alive()) failed.Raise(cause.empty() ? why : cause);
        if (!again && life.Alive()) gaveUp.Raise();
    }

    /// Raises `left` for these namespaces and fails their pending acknowledgements.
    void ReportLeft(const std::string& cause, Namespaces spaces) {
        LifeMark life = Life();
        // Collected first, because the callbacks may add or remove entries of acks_.
        std::vector<std::uint64_t> unanswered;
        for (auto& [id, pending] : acks_)
            if (spaces.contains(pending.space)) unanswered.push_back(id);
        for (auto id : unanswered)
            if (life.Alive()) CompleteAck(id, false, Json::Array());
        for (auto& [name, space] : spaces)
            if (life.Alive() && space.joined) left.Raise(name, cause);
    }

    void LeaveAllAndClose() {
        for (auto& [name, space] : spaces_)
            if (space.joined) link_->Send(Packet{Packet::Disconnect, name}.Text());
        CloseLink();
    }
    // The skip count and open_ describe one connection, so they must not outlive it.
    void CloseLink() {
        link_ = nullptr;
        attachmentsToSkip_ = 0;
        open_ = false;
    }

    /// Compares with the time of the previous frame, so that what arrived during a long frame is handled first.
    void CheckTimeouts() {
        // With frames at 10 s and 13 s, the second compares with 10. An answer due at 11 that
        // arrived in between can still be handled before the next check.
        Time now = std::exchange(lastFrame_, Now());
        std::vector<std::uint64_t> late;
        for (auto& [id, pending] : acks_)
            if (pending.due <= now) late.push_back(id);
        LifeMark life = Life();
        for (auto id : late) {
            if (!life.Alive()) return;
            auto found = acks_.find(id);
            // The callback of an earlier id may already have ended this one.
            if (found == acks_.end()) continue;
            // An event still waiting for its join is withdrawn, or it would go out after its
            // sender was told that it had failed.
            if (auto space = spaces_.find(found->second.space); space != spaces_.end())
                std::erase_if(space->second.buffered, [&](auto& packet) { return packet.id == id; });
            CompleteAck(id, false, Json::Array());
        }
        if (!life.Alive()) return;
        if (link_ && silenceDeadline_ <= now) return OnConnectionLost(open_ ? "ping timeout" : "timeout");
        if (retryAt_ != Time() && retryAt_ <= now) {
            // Cleared first, or the next frame would open yet another connection.
            retryAt_ = {};
            // Already counted when the retry was scheduled, so the first one reports 1.
            int attempt = attempts_;
            Open();
            reconnecting.Raise(attempt);
        }
    }

    std::string url_;
    Options options_;
    std::unique_ptr<WsLink> link_;
    bool open_ = false;
    int attempts_ = 0;                   // since it was open last
    std::size_t attachmentsToSkip_ = 0;  // binary frames of a skipped event
    unsigned lastSession_ = 0;
    double silenceTimeout_ = 45;  // seconds of silence until the server counts as lost
    // retryAt_ at its default value means that no retry is scheduled.
    Time silenceDeadline_, retryAt_, lastFrame_ = Now();
    Namespaces spaces_;  // joined, or to be joined
    std::map<std::uint64_t, PendingAck> acks_;
    // Continues across connections, so a late answer can't match a newer request.
    std::uint64_t lastAck_ = 0;
};

}  // namespace

std::unique_ptr<SocketIoPort> SocketIoPort::Make() { return std::make_unique<SocketIo>(); }

}  // namespace engine
