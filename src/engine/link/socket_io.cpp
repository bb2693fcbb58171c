#include "engine/link/socket_io.h"

#include <chrono>
#include <random>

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

Clock::duration Duration(double seconds) {
    return std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(seconds));
}
Time Now() { return SimulatedNetwork::Current() ? Time(Duration(Loop::Get().real.now)) : Clock::now(); }
Time In(double seconds) { return Now() + Duration(seconds); }

/// The server's heartbeat is answered on the network thread: a busy main thread must not cost the connection.
std::string Heartbeat(std::string_view message) {
    return message.starts_with('2') ? "3" + std::string(message.substr(1)) : "";
}

class SocketIo final : public SocketIoPort, public Object {
public:
    SocketIo() {
        Loop::Get().update.Add(this, [this](double) { Watch(); });
    }
    ~SocketIo() override {
        Retire();
        Goodbye();
    }

    void Connect(const std::string& url, Options options) override {
        if (link_) Disconnect();
        url_ = url;
        while (url_.ends_with('/'))
            url_.pop_back();
        options_ = std::move(options);
        tries_ = 0;
        Open();
    }
    void Disconnect() override {
        Goodbye();
        url_.clear();
        retry_ = {};
        Lost("io client disconnect", std::exchange(spaces_, {}));
    }

    void Join(const std::string& space) override {
        if (!spaces_.try_emplace(space).second) return;  // a second connect would cost the whole connection
        if (open_)
            Ask(space);
        else if (!link_ && retry_ == Time())
            Open();
    }
    void Leave(const std::string& space) override {
        if (Joined(space)) link_->Send(Packet{Packet::Disconnect, space}.Text());
        End(space, "io client disconnect");
    }
    bool Joined(const std::string& space) const override {
        auto found = spaces_.find(space);
        return found != spaces_.end() && found->second.joined;
    }

    void Emit(const std::string& event, Json::List arguments, const std::string& space) override {
        Put(space, event, std::move(arguments), {});
    }
    void EmitAck(const std::string& event, Json::List arguments, Ack answer, double seconds,
                 const std::string& space) override {
        std::uint64_t id = ++lastAck_;
        Put(space, event, std::move(arguments), id);
        acks_[id] = {std::move(answer), space, spaces_.contains(space) ? In(seconds) : Time()};
    }

private:
    struct Space {
        bool joined = false;
        unsigned turn = 0;
        std::vector<Packet> waiting;
    };
    struct Awaited {
        Ack answer;
        std::string space;
        Time due;
    };
    using Spaces = std::map<std::string, Space>;

    void Open() {
        if (url_.empty() || spaces_.empty()) return;
        if (options_.renew) options_.renew(options_);
        std::string address = url_ + options_.path + "?EIO=4&transport=websocket";
        for (auto& [name, value] : options_.query)
            address += "&" + Escaped(name) + "=" + Escaped(value);
        link_ = WsLink::Make();
        link_->received.Add(this, [this](std::string message, bool binary) { Receive(message, binary); });
        link_->closed.Add(this, [this](int, std::string cause) { Drop("transport close", cause); });
        silence_ = In(options_.connect_timeout);
        link_->Open(address, {.headers = options_.headers,
                              .connect_timeout = options_.connect_timeout,
                              .verify = options_.verify,
                              .reflex = Heartbeat});
    }

    void Receive(const std::string& message, bool binary) {
        if (binary || message.empty()) return Drop("parse error");
        silence_ = In(patience_);
        if (message[0] == '0') {
            auto hello = Json::TryParse(std::string_view(message).substr(1));
            if (!hello || open_) return Drop("parse error");
            patience_ = (hello->Get("pingInterval", 25000) + hello->Get("pingTimeout", 20000)) / 1000.0;
            silence_ = In(patience_);
            open_ = true;
            tries_ = 0;
            for (auto& [name, space] : spaces_)
                Ask(name);
        } else if (message[0] == '1') {
            Drop("transport close");
        } else if (message[0] == '4') {
            if (auto packet = Packet::Read(message))
                Take(*packet);
            else
                Drop("parse error");
        }
    }

    void Ask(const std::string& name) {
        Json auth = options_.auth ? options_.auth() : Json();
        link_->Send(Packet{Packet::Connect, name, {}, auth.IsMap() ? std::move(auth) : Json()}.Text());
    }

    void Take(Packet& packet) {
        auto found = spaces_.find(packet.space);
        if (found == spaces_.end()) return;  // left meanwhile
        auto& [name, space] = *found;
        switch (packet.type) {
        case Packet::Connect:
            space.joined = true;
            space.turn = ++lastTurn_;
            for (auto& waiting : std::exchange(space.waiting, {}))
                link_->Send(waiting.Text());
            return joined.Raise(name);
        case Packet::Refused: {
            Json reason = packet.data.IsMap() ? std::move(packet.data) : Json{{"message", packet.data}};
            return End(name, "", &reason);
        }
        case Packet::Disconnect: return End(name, "io server disconnect");
        case Packet::Ack: return Answer(*packet.id, true, packet.data);
        case Packet::Event: {
            Message message{.space = name};
            auto& list = packet.data.MutableItems();
            message.event = list[0].IsString() ? list[0].String() : list[0].Text();
            message.arguments.assign(std::make_move_iterator(list.begin() + 1), std::make_move_iterator(list.end()));
            if (packet.id) message.answer = Answerer(name, space, *packet.id);
            return received.Raise(message);
        }
        }
    }

    /// Answers once, and never on a later connection.
    std::function<void(Json::List)> Answerer(const std::string& name, const Space& space, std::uint64_t id) {
        return [this, life = Life(), name, id, turn = space.turn, given = false](Json::List arguments) mutable {
            if (!life.Alive() || std::exchange(given, true)) return;
            auto now = spaces_.find(name);
            if (now != spaces_.end() && now->second.joined && now->second.turn == turn)
                link_->Send(Packet{Packet::Ack, name, id, std::move(arguments)}.Text());
        };
    }

    void Put(const std::string& space, const std::string& event, Json::List arguments,
             std::optional<std::uint64_t> ack) {
        if (Packet::Reserved(event) || arguments.size() > 100)
            throw std::invalid_argument("Socket.IO can't send the event '" + event + "'");
        arguments.insert(arguments.begin(), event);
        Packet packet{Packet::Event, space, ack, std::move(arguments)};
        auto found = spaces_.find(space);
        if (found == spaces_.end()) return;
        if (found->second.joined)
            link_->Send(packet.Text());
        else
            found->second.waiting.push_back(std::move(packet));
    }

    void Answer(std::uint64_t id, bool in_time, const Json& arguments) {
        if (auto awaited = acks_.extract(id)) awaited.mapped().answer(in_time, arguments);
    }

    /// One namespace is over; the others live on.
    void End(const std::string& space, const std::string& cause, const Json* refusal = nullptr) {
        Spaces ended;
        if (auto entry = spaces_.extract(space)) ended.insert(std::move(entry));
        if (spaces_.empty()) Hang();
        LifeMark life = Life();
        std::string name = space;
        Lost(cause, std::move(ended));
        if (refusal && life.Alive()) refused.Raise(name, *refusal);
    }

    /// The connection is over; unless that was for good it is opened again after a while.
    void Drop(const std::string& why, const std::string& cause = "") {
        bool was_open = open_;
        Hang();
        Spaces lost;
        for (auto& [name, space] : spaces_)
            if (space.joined) lost[name] = std::exchange(space, {});
        bool again = options_.reconnect && (options_.attempts < 0 || tries_ < options_.attempts);
        if (again) {
            static std::minstd_rand random(std::random_device{}());
            double delay = std::min(options_.first_wait * std::pow(2, std::min(tries_++, 16)), options_.longest_wait);
            retry_ = In(delay * std::uniform_real_distribution(0.5, 1.5)(random));
        } else {
            for (auto& [name, space] : std::exchange(spaces_, {}))
                lost.try_emplace(name, std::move(space));
        }
        LifeMark life = Life();
        Lost(why, std::move(lost));
        if (!was_open && life.Alive()) failed.Raise(cause.empty() ? why : cause);
        if (!again && life.Alive()) gave_up.Raise();
    }

    /// Tells of namespaces that are no longer joined; what was asked in them stays unanswered.
    void Lost(const std::string& cause, Spaces spaces) {
        LifeMark life = Life();
        std::vector<std::uint64_t> unanswered;
        for (auto& [id, awaited] : acks_)
            if (spaces.contains(awaited.space)) unanswered.push_back(id);
        for (auto id : unanswered)
            if (life.Alive()) Answer(id, false, Json::Array());
        for (auto& [name, space] : spaces)
            if (life.Alive() && space.joined) left.Raise(name, cause);
    }

    void Goodbye() {
        for (auto& [name, space] : spaces_)
            if (space.joined) link_->Send(Packet{Packet::Disconnect, name}.Text());
        Hang();
    }
    void Hang() {
        link_ = nullptr;
        open_ = false;
    }

    /// Time limits. They follow the real clock, as the server does, but as it stood one frame ago: what arrived during
    /// a long frame has been heard by now.
    void Watch() {
        Time now = std::exchange(lastFrame_, Now());
        std::vector<std::uint64_t> late;
        for (auto& [id, awaited] : acks_)
            if (awaited.due <= now) late.push_back(id);
        LifeMark life = Life();
        for (auto id : late) {
            if (!life.Alive()) return;
            auto found = acks_.find(id);
            if (found == acks_.end()) continue;
            if (auto space = spaces_.find(found->second.space); space != spaces_.end())
                std::erase_if(space->second.waiting, [&](auto& packet) { return packet.id == id; });
            Answer(id, false, Json::Array());
        }
        if (!life.Alive()) return;
        if (link_ && silence_ <= now) return Drop(open_ ? "ping timeout" : "timeout");
        if (retry_ != Time() && retry_ <= now) {
            retry_ = {};
            int attempt = tries_;
            Open();
            reconnecting.Raise(attempt);
        }
    }

    std::string url_;
    Options options_;
    std::unique_ptr<WsLink> link_;
    bool open_ = false;
    int tries_ = 0;  // since it was open last
    unsigned lastTurn_ = 0;
    double patience_ = 45;  // seconds of silence until the server counts as lost
    Time silence_, retry_, lastFrame_ = Now();
    Spaces spaces_;  // those that are wanted
    std::map<std::uint64_t, Awaited> acks_;
    std::uint64_t lastAck_ = 0;
};

}  // namespace

std::unique_ptr<SocketIoPort> SocketIoPort::Make() { return std::make_unique<SocketIo>(); }

}  // namespace engine
