/*
 * Speaks the server's half of Engine.IO and Socket.IO on a WebSocket. Connect checks the request,
 * ties a client object to the socket and starts the pings; from then on each frame goes through
 * HandleFrame, which joins namespaces, runs event handlers or delivers acknowledgements. A member
 * is listed both in its client and in its namespace, and whichever way it goes, Leave ends it. The
 * socket's callbacks own the client, while the client, its members and the timers refer back only
 * weakly.
 */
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
// Null becomes [], a list stays as it is, and any other value such as 5 becomes [5].
Json AsArguments(Json value) {
    return value.IsList() ? value : value.IsNull() ? Json::Array() : Json::Array({std::move(value)});
}
}  // namespace

/// One connection with all its namespaces.
struct SocketIoClient : std::enable_shared_from_this<SocketIoClient> {
    SocketIoServer& server;
    std::weak_ptr<WebSocket> socket;
    WebRequest request;
    std::map<std::string, SocketIoServer::MemberPtr> members;
    unsigned pingsSent = 0, pingsAnswered = 0;
    bool closed = false;

    SocketIoClient(SocketIoServer& server, std::weak_ptr<WebSocket> socket, WebRequest request)
        : server(server), socket(std::move(socket)), request(std::move(request)) {}

    void Send(const std::string& text) {
        if (auto s = socket.lock()) s->Send(text);
    }

    // One round of the heartbeat; the next is scheduled only when the answer arrives. The timers
    // hold weak pointers so that they don't keep a finished connection alive.
    void SchedulePing() {
        server.web_.After(server.pingInterval, [weak = weak_from_this()] {
            auto client = weak.lock();
            if (!client || client->closed) return;
            client->Send("2");
            // The number of this ping is fixed here, so a late timer compares with its own ping
            // and not with a newer one.
            client->server.web_.After(client->server.pingTimeout, [weak, ping = ++client->pingsSent] {
                if (auto client = weak.lock(); client && client->pingsAnswered < ping)
                    client->CloseSocket("ping timeout");
            });
        });
    }

    void CloseSocket(const std::string& cause) {
        if (auto s = socket.lock()) s->Close();
        OnClosed(cause);
    }
    // Runs once, whether the socket or this server ends the connection first. The members are
    // moved out before the callbacks run, so these can't disturb the loop.
    void OnClosed(const std::string& cause) {
        if (std::exchange(closed, true)) return;
        for (auto& [name, member] : std::exchange(members, {}))
            Leave(member, cause);
    }
    void Leave(const SocketIoServer::MemberPtr& member, const std::string& cause) {
        auto& space = server.spaces[member->space];
        // The caller has already taken the member out of the client's map and holds a pointer to
        // it, so it outlives this removal.
        std::erase(space.members, member);
        // Callers still waiting get null. The map is emptied first because a callback may emit
        // again.
        for (auto& [id, onAck] : std::exchange(member->pendingAcks_, {}))
            onAck(Json());
        if (space.left) space.left(*member, cause);
    }

    void HandleFrame(const std::string& message, bool binary) {
        if (closed) return;
        if (message.starts_with('3')) {
            // With 3 pings sent and 2 answered, a pong sets 3 and schedules the next ping. A
            // second pong finds 3 and 3 and does nothing, so extra pongs can't start more timers.
            if (std::exchange(pingsAnswered, pingsSent) < pingsSent) SchedulePing();
            return;
        }
        auto packet = binary ? std::nullopt : Packet::Read(message);
        if (!packet) return CloseSocket("parse error");
        auto found = members.find(packet->space);
        if (packet->type == Packet::Connect && found == members.end()) return Join(*packet);
        // Connecting twice to a namespace, or sending to one not joined, costs the whole
        // connection.
        if (packet->type == Packet::Connect || found == members.end()) return CloseSocket("forced close");
        // A copy of the pointer, since the handler may kick the member while it runs.
        auto member = found->second;
        switch (packet->type) {
        case Packet::Disconnect: members.erase(found); return Leave(member, "client namespace disconnect");
        case Packet::Ack:
            // Extracting the callback makes a repeated acknowledgement, or one with an unknown id,
            // do nothing.
            if (auto onAck = member->pendingAcks_.extract(*packet->id)) onAck.mapped()(packet->data);
            return;
        case Packet::Event: return HandleEvent(*member, *packet);
        default: return CloseSocket("parse error");
        }
    }

    void Join(const Packet& packet) {
        auto member = std::make_shared<SocketIoServer::Member>();
        member->id = NewId();
        member->space = packet.space;
        member->request = request;
        member->auth = packet.data;
        member->client_ = weak_from_this();
        auto space = server.spaces.find(packet.space);
        std::optional<Json> reason;
        if (space == server.spaces.end())
            reason = Json{{"message", "Invalid namespace"}};
        else if (space->second.refuse)
            reason = space->second.refuse(*member);
        // A refusal ends only this attempt: the member was not yet listed anywhere, and the
        // connection stays open for other namespaces.
        if (reason) return Send(Packet{Packet::Refused, packet.space, {}, *reason}.Text());
        members[packet.space] = member;
        space->second.members.push_back(member);
        // Sent before the callback, so that events emitted there reach the client after its
        // connect packet.
        Send(Packet{Packet::Connect, packet.space, {}, Json{{"sid", member->id}}}.Text());
        if (space->second.joined) space->second.joined(*member);
    }

    void HandleEvent(SocketIoServer::Member& member, const Packet& packet) {
        auto& events = server.spaces[packet.space].events;
        auto handler = events.find(packet.data[0].IsString() ? packet.data[0].String() : packet.data[0].Text());
        Json result;
        if (handler != events.end() && server.admits(member))
            result = handler->second(member, {packet.data.Items().begin() + 1, packet.data.Items().end()});
        // An unknown or unadmitted event is still acknowledged when the client asks, with no
        // arguments.
        if (packet.id) Send(Packet{Packet::Ack, packet.space, packet.id, AsArguments(std::move(result))}.Text());
    }
};

void SocketIoServer::Member::Emit(const std::string& event, Json::List arguments,
                                  std::function<void(const Json&)> onAck) {
    // On a closed connection the callback gets its null at once, before Emit returns.
    auto client = client_.lock();
    if (!client || client->closed) {
        if (onAck) onAck(Json());
        return;
    }
    arguments.insert(arguments.begin(), event);
    Packet packet{Packet::Event, space, {}, std::move(arguments)};
    if (onAck) {
        // Ids count separately for each member, and the callback is stored before the packet
        // leaves.
        packet.id = nextAckId_++;
        pendingAcks_[*packet.id] = std::move(onAck);
    }
    client->Send(packet.Text());
}

void SocketIoServer::Member::Kick() {
    auto client = client_.lock();
    // An empty handle stands for a client that is gone or a member that has already left, so
    // kicking twice is harmless. The connection and its other namespaces remain.
    auto member = client ? client->members.extract(space) : decltype(client->members.extract(space))();
    if (!member) return;
    client->Send(Packet{Packet::Disconnect, space}.Text());
    client->Leave(member.mapped(), "server namespace disconnect");
}

void SocketIoServer::DropAll() {
    for (auto& weak : std::exchange(clients_, {}))
        if (auto client = weak.lock()) client->CloseSocket("transport close");
}

int SocketIoServer::Connect(const WebRequest& request, const std::shared_ptr<WebSocket>& socket) {
    // Only a direct WebSocket connection is taken; a sid would mean an upgrade from polling.
    if (request.Query("EIO") != "4" || request.Query("transport") != "websocket" || !request.Query("sid").empty())
        return 400;
    auto client = std::make_shared<SocketIoClient>(*this, socket, request);
    std::erase_if(clients_, [](auto& old) { return old.expired(); });
    clients_.push_back(client);
    socket->received = [client](const std::string& message, bool binary) { client->HandleFrame(message, binary); };
    socket->closed = [client] { client->OnClosed("transport close"); };
    // The opening packet gives times in milliseconds, so 25 seconds is sent as 25000.
    client->Send("0" + Json{{"sid", NewId()},
                            {"upgrades", Json::Array()},
                            {"pingInterval", int(pingInterval * 1000)},
                            {"pingTimeout", int(pingTimeout * 1000)},
                            {"maxPayload", 1000000}}
                           .Text());
    client->SchedulePing();
    return 101;
}

}  // namespace practice
