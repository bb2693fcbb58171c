#include "practice/socket_io_server.h"

#include <random>

#include "engine/link/socket_io_packet.h"

namespace practice {

using Packet = engine::SocketIoPacket;

namespace {
std::string NewId() {
    static constexpr std::string_view letters = "0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ-_";
    static std::random_device random;
    std::string id(20, ' ');
    for (char& c : id)
        c = letters[random() % letters.size()];
    return id;
}
Json List(Json value) {
    return value.IsList() ? value : value.IsNull() ? Json::Array() : Json::Array({std::move(value)});
}
}  // namespace

/// One connection with all its namespaces.
struct SocketIoClient : std::enable_shared_from_this<SocketIoClient> {
    SocketIoServer& server;
    std::weak_ptr<WebSocket> socket;
    WebRequest request;
    std::map<std::string, SocketIoServer::Place> places;
    unsigned beats = 0, answered = 0;
    bool over = false;

    SocketIoClient(SocketIoServer& server, std::weak_ptr<WebSocket> socket, WebRequest request)
        : server(server), socket(std::move(socket)), request(std::move(request)) {}

    void Send(const std::string& text) {
        if (auto s = socket.lock()) s->Send(text);
    }

    void Ping() {
        server.web_.After(server.ping_interval, [weak = weak_from_this()] {
            auto client = weak.lock();
            if (!client || client->over) return;
            client->Send("2");
            client->server.web_.After(client->server.ping_timeout, [weak, beat = ++client->beats] {
                if (auto client = weak.lock(); client && client->answered < beat) client->Cut("ping timeout");
            });
        });
    }

    void Cut(const std::string& cause) {
        if (auto s = socket.lock()) s->Close();
        End(cause);
    }
    void End(const std::string& cause) {
        if (std::exchange(over, true)) return;
        for (auto& [name, place] : std::exchange(places, {}))
            Leave(place, cause);
    }
    void Leave(const SocketIoServer::Place& place, const std::string& cause) {
        auto& space = server.spaces[place->space];
        std::erase(space.members, place);
        for (auto& [id, answer] : std::exchange(place->answers_, {}))
            answer(Json());
        if (space.left) space.left(*place, cause);
    }

    void Take(const std::string& message, bool binary) {
        if (over) return;
        if (message.starts_with('3')) {
            answered = beats;
            return Ping();
        }
        auto packet = binary ? std::nullopt : Packet::Read(message);
        if (!packet) return Cut("parse error");
        auto found = places.find(packet->space);
        if (packet->type == Packet::Connect && found == places.end()) return Join(*packet);
        if (packet->type == Packet::Connect || found == places.end()) return Cut("forced close");
        auto place = found->second;
        switch (packet->type) {
        case Packet::Disconnect: places.erase(found); return Leave(place, "client namespace disconnect");
        case Packet::Ack:
            if (auto answer = place->answers_.extract(*packet->id)) answer.mapped()(packet->data);
            return;
        case Packet::Event: return Handle(*place, *packet);
        default: return Cut("parse error");
        }
    }

    void Join(const Packet& packet) {
        auto place = std::make_shared<SocketIoServer::Member>();
        place->id = NewId();
        place->space = packet.space;
        place->request = request;
        place->auth = packet.data;
        place->client_ = weak_from_this();
        auto space = server.spaces.find(packet.space);
        std::optional<Json> reason;
        if (space == server.spaces.end())
            reason = Json{{"message", "Invalid namespace"}};
        else if (space->second.refuse)
            reason = space->second.refuse(*place);
        if (reason) return Send(Packet{Packet::Refused, packet.space, {}, *reason}.Text());
        places[packet.space] = place;
        space->second.members.push_back(place);
        Send(Packet{Packet::Connect, packet.space, {}, Json{{"sid", place->id}}}.Text());
        if (space->second.joined) space->second.joined(*place);
    }

    void Handle(SocketIoServer::Member& member, const Packet& packet) {
        auto& events = server.spaces[packet.space].events;
        auto handler = events.find(packet.data[0].IsString() ? packet.data[0].String() : packet.data[0].Text());
        Json answer;
        if (handler != events.end())
            answer = handler->second(member, {packet.data.Items().begin() + 1, packet.data.Items().end()});
        if (packet.id) Send(Packet{Packet::Ack, packet.space, packet.id, List(std::move(answer))}.Text());
    }
};

void SocketIoServer::Member::Emit(const std::string& event, Json::List arguments,
                                  std::function<void(const Json&)> answer) {
    auto client = client_.lock();
    if (!client || client->over) {
        if (answer) answer(Json());
        return;
    }
    arguments.insert(arguments.begin(), event);
    Packet packet{Packet::Event, space, {}, std::move(arguments)};
    if (answer) {
        packet.id = last_++;
        answers_[*packet.id] = std::move(answer);
    }
    client->Send(packet.Text());
}

void SocketIoServer::Member::Kick() {
    auto client = client_.lock();
    auto place = client ? client->places.extract(space) : decltype(client->places.extract(space))();
    if (!place) return;
    client->Send(Packet{Packet::Disconnect, space}.Text());
    client->Leave(place.mapped(), "server namespace disconnect");
}

void SocketIoServer::DropAll() {
    for (auto& weak : std::exchange(clients_, {}))
        if (auto client = weak.lock()) client->Cut("transport close");
}

int SocketIoServer::Connect(const WebRequest& request, const std::shared_ptr<WebSocket>& socket) {
    if (request.Query("EIO") != "4" || request.Query("transport") != "websocket" || !request.Query("sid").empty())
        return 400;
    auto client = std::make_shared<SocketIoClient>(*this, socket, request);
    std::erase_if(clients_, [](auto& old) { return old.expired(); });
    clients_.push_back(client);
    socket->received = [client](const std::string& message, bool binary) { client->Take(message, binary); };
    socket->closed = [client] { client->End("transport close"); };
    client->Send("0" + Json{{"sid", NewId()},
                            {"upgrades", Json::Array()},
                            {"pingInterval", int(ping_interval * 1000)},
                            {"pingTimeout", int(ping_timeout * 1000)},
                            {"maxPayload", 1000000}}
                           .Text());
    client->Ping();
    return 101;
}

}  // namespace practice
