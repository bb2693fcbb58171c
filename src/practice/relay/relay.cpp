// The relay's sockets and frames. relay_rooms.cpp has who comes, goes and hosts.
#include "practice/relay/relay.h"

#include "engine/device/cipher.h"
#include "engine/kernel/strings.h"
#include "practice/relay/relay_guests.h"
#include "practice/voice.h"

namespace practice {

namespace wire = hosted::relay;
using hosted::OpCode;
using hosted::SeatIds;

namespace {

constexpr std::size_t kLongestChatMessage = 4096, kChatHistoryLength = 200;
constexpr std::size_t kLongestSealedCommand = 2 * hosted::kMaxCommandLength;
constexpr std::size_t kLongestHistory = 8 << 20;  // a client takes 16 MB at once

/// 32 characters, made at the first start and kept.
std::string StoredKey(Server& server, const std::string& name) {
    constexpr std::size_t kRandomBytes = 24;
    if (server.store.Get(0, name).IsNull())
        server.store.Set(0, name, engine::ToBase64(engine::RandomBytes(kRandomBytes)));
    return server.store.Get(0, name).String();
}

std::string StateFrame(int opCode, const std::string& data, int sender) {
    return Json{{"op", opCode}, {"data", data}, {"from", sender}}.Text();
}

double CostOf(const std::string& call, const RelayRoom* room) {
    constexpr double kMostForHistory = 100, kHistoryBytes = 20'000;
    if (call == "join") return cost::kJoin;
    if (call == "history" && room) return std::min(kMostForHistory, 1 + double(room->historyBytes) / kHistoryBytes);
    return cost::kRequest;
}

bool IsAddressed(const RelayMember& member, const SeatIds& to) {
    return to.empty() || hosted::Contains(to, member.seat);
}

}  // namespace

Relay::Relay(Server& server)
    : server_(server),
      serverKey_(StoredKey(server, "relay_server_key")),
      matchKey_(StoredKey(server, "relay_match_key")) {
    server.Socket("/relay", [this](const WebRequest& request, const std::shared_ptr<WebSocket>& socket) {
        return Accept(request, socket);
    });
    OnCall("get_utc_time", [this](std::int64_t, const Json&) { return Json{{"raw_time", server_.Now() / 1000}}; });
    AddControlRoutes();
    CloseAbandonedRooms();
    QuestionHosts();
}

int Relay::Accept(const WebRequest& request, const std::shared_ptr<WebSocket>& socket) {
    const auto [player, device] = server_.ClientOf(request.Header("authorization"));
    if (!player || request.Header(wire::kServerKeyHeader) != serverKey_) return 401;
    for (auto& [older, connection] : std::map(connections_)) {
        if (connection.player != player) continue;
        connection.socket->Send(StateFrame(wire::kPlaysElsewhere, "", wire::kFromRelay));
        Disconnect(older);
    }
    const int id = ++lastConnection_;
    connections_[id] = {player, device, socket};
    socket->received = [this, id](const std::string& text, bool) {
        engine::Guarded("relay", [&] { Receive(id, text); });
    };
    socket->closed = [this, id] { Disconnect(id); };
    return 101;
}

bool Relay::IsUsedElsewhere(const Client& client) {
    return std::ranges::any_of(connections_, [&](auto& entry) {
        const Connection& other = entry.second;
        if (other.player != client.player || IsSameDevice(other.device, client.device)) return false;
        RelayRoom* room = Find(other.room);
        const RelayMember* member = room ? room->Find(client.player) : nullptr;
        return !member || (room->stage != RelayRoom::Stage::Finished && !member->IsSpectator());
    });
}

void Relay::Disconnect(int connection) {
    if (!connections_.contains(connection)) return;
    Depart(connection, /*forGood=*/false);
    const Connection gone = connections_.extract(connection).mapped();
    gone.socket->Close();
    for (auto& listener : disconnectListeners)
        listener(gone.player);
}

void Relay::Receive(int connection, const std::string& text) {
    if (!connections_.contains(connection)) return;
    const Connection from = connections_.at(connection);
    const Json frame = Json::TryParse(text).value_or(Json());
    if (frame["call"].IsString()) {
        Json answer{{"id", frame["id"]}};
        try {
            answer.Set("result", RunCall(connection, frame["call"].String(), frame["args"]));
        } catch (const Refusal& refusal) {
            answer.Set("error", refusal.code);
        } catch (const engine::JsonError&) {
            answer.Set("error", "Bad arguments");
        }
        return from.socket->Send(answer.Text());
    }
    RelayRoom* room = Find(from.room);
    RelayMember* sender = room ? room->Find(from.player) : nullptr;
    if (sender && sender->seat == room->host) room->unansweredQuestions = 0;
    if (sender && frame["op"].IsInt()) HandleState(*room, *sender, frame);
}

Json Relay::RunCall(int connection, const std::string& name, const Json& args) {
    RelayRoom* room = Find(connections_.at(connection).room);
    const std::int64_t player = connections_.at(connection).player;
    if (!server_.Spend(player, CostOf(name, room))) throw Refusal(429, "Too many requests");
    if (name == "join") return Join(connection, args);
    if (name == "history") return room ? engine::ToJson(room->history) : Json();
    if (name == "leave") {
        if (room && room == Find(args.Get("id", ""))) Depart(connection, /*forGood=*/true);
        return Json::Object();
    }
    const auto procedure = procedures_.find(name);
    if (procedure == procedures_.end()) throw Refusal(404, "Unknown call");
    return procedure->second(player, args);
}

/// Only commands and the host's acknowledgement are passed on: no client can speak in the relay's name.
void Relay::HandleState(RelayRoom& room, RelayMember& sender, const Json& frame) {
    const int opCode = frame.Get("op", 0);
    const std::string data = frame.Get("data", "");
    const bool isHosting = sender.seat == room.host && opCode < wire::kFirstLobbyState;
    if (!isHosting && !server_.Spend(sender.player, cost::kToTable)) return;
    if (opCode == wire::kSeated) return HandleSeated(room, sender);
    if (opCode >= wire::kFirstChatState) return HandleChat(room, sender, opCode, data);
    if (opCode >= wire::kFirstLobbyState) {
        if (const auto handler = room.onLobbyState) handler(room, sender.player, opCode, data);
        return;
    }
    const bool isCommand = opCode >= 0 && opCode <= wire::kLastCommand;
    if (isCommand && !MayPass(sender, data)) return;
    if (!(isCommand || opCode == wire::kAcknowledge) || sender.IsSpectator() ||
        sender.state != RelayMember::State::Here)
        return;
    SeatIds to;
    if (frame["to"].IsList())
        for (auto& seat : frame["to"].Items())
            to.push_back(seat.Or(hosted::kNobody));
    Forward(room, sender.seat, opCode, data, to);
}

/// The host passes on most of what a seat asks of it, and who comes back gets all of that at once. So no seat may ask
/// without end.
bool Relay::MayPass(RelayMember& sender, const std::string& sealed) const {
    constexpr int kMostMessages = 1000;
    if (sealed.size() > kLongestSealedCommand) return false;
    const Json command = Decipher(sealed);
    if (command["opCode"] == Json(int(OpCode::MessageCommand)) && ++sender.messages > kMostMessages) return false;
    return hosted::HasFittingSize(command);
}

void Relay::Forward(RelayRoom& room, int sender, int opCode, const std::string& data, const SeatIds& to) {
    using State = RelayMember::State;
    const bool isSnapshot = sender == room.host && opCode == int(OpCode::SendGameData);
    const std::string frame = StateFrame(opCode, data, sender);
    // Who catches up gets nothing before the snapshot, which holds it all.
    for (auto& member : room.members)
        if (IsAddressed(member, to) &&
            (member.state == State::Here || (isSnapshot && member.state == State::CatchingUp)))
            SendTo(member, frame);
    if (to.empty()) Record(room, sender, opCode, data);
    if (sender == room.host) HandleHostCommand(room, opCode, to);
}

/// The history names no senders, so it takes only the host's commands. Practice players hear reactions, too, which
/// leave nothing to come back to. Nor does what follows the end, which itself is kept however long the match was.
void Relay::Record(RelayRoom& room, int sender, int opCode, const std::string& data) {
    const bool isReaction = opCode == int(OpCode::SendReact);
    if (!(sender == room.host || isReaction) || opCode > wire::kLastCommand || !room.guests) return;
    const Json command = Decipher(data);
    if (command["opCode"] != Json(opCode)) return;
    const bool isEnd = opCode == int(OpCode::FinishGame) || opCode == int(OpCode::GodModeFinishGame);
    if (!isReaction && room.stage != RelayRoom::Stage::Finished &&
        (isEnd || room.historyBytes + data.size() <= kLongestHistory)) {
        room.historyBytes += data.size();
        room.history.push_back(data);
    }
    room.guests->Hear(command);
}

void Relay::Send(RelayRoom& room, int opCode, const std::string& data, const SeatIds& to) {
    const std::string frame = StateFrame(opCode, data, wire::kFromRelay);
    for (auto& member : room.members)
        if (IsAddressed(member, to)) SendTo(member, frame);
}

void Relay::SendTo(const RelayMember& member, const std::string& frame) {
    if (auto connection = connections_.find(member.connection); connection != connections_.end())
        connection->second.socket->Send(frame);
}

void Relay::Push(std::int64_t player, const Json& frame) {
    for (auto& [id, connection] : connections_)
        if (connection.player == player) connection.socket->Send(frame.Text());
}

void Relay::SendPresence(RelayRoom& room) {
    wire::PresenceTable table{.host = room.host};
    for (auto& member : room.members) {
        // During a match a player counts as back only when their table stands.
        const bool away = member.state == RelayMember::State::Away ||
                          (member.state == RelayMember::State::Arriving && room.stage >= RelayRoom::Stage::Playing);
        (member.IsSpectator() ? table.spectators : table.players)
            .push_back({member.seat, std::to_string(member.player), member.uuid, away ? wire::kAway : wire::kHere});
    }
    const std::string frame = Json{{"presence", engine::ToJson(table)}}.Text();
    for (auto& member : room.members)
        SendTo(member, frame);
}

void Relay::HandleChat(RelayRoom& room, const RelayMember& sender, int opCode, const std::string& data) {
    if (opCode == wire::kAskChatHistory || opCode == wire::kAskLobbyChatHistory) {
        const Json::List& history = opCode == wire::kAskChatHistory ? room.matchChat : room.lobbyChat;
        return Send(room, wire::kChatHistory, history.empty() ? "{}" : Json(history).Text(), {sender.seat});
    }
    if (opCode != wire::kSendChat || data.size() > kLongestChatMessage || sender.IsSpectator()) return;
    Json message = Json::TryParse(data).value_or(Json());
    Json author = message["sd"];
    if (!message["m"].IsString() || !author.IsMap()) return;
    // Nobody writes under another's name.
    author.Set("pn", server_.players.Card(sender.player).Get("profile_name", ""));
    author.Set("lg", sender.seat);
    author.Set("ru", sender.uuid);
    message.Set("sd", author);
    Chat(room, message);
}

void Relay::Chat(RelayRoom& room, const Json& message) {
    Json::List& history = room.stage == RelayRoom::Stage::Lobby ? room.lobbyChat : room.matchChat;
    if (history.size() == kChatHistoryLength) history.erase(history.begin());
    history.push_back(message);
    Send(room, wire::kChatMessage, message.Text());
}

std::string Relay::Encipher(const Json& command) const {
    return engine::ToBase64(engine::Encrypt(matchKey_, command.Text()));
}

Json Relay::Decipher(const std::string& text) const {
    const auto sealed = engine::FromBase64(text);
    const auto plain = sealed ? engine::Decrypt(matchKey_, *sealed) : std::nullopt;
    return plain ? Json::TryParse(*plain).value_or(Json()) : Json();
}

Json Relay::Servers() const {
    const std::string address = server_.Address();
    const Json key{{"name", "nakama2_client_key"}, {"config", {{"key", serverKey_}, {"scheme", "http"}}}};
    const Json relay{{"type", {{"name", "nakama2"}}},
                     {"ip", "127.0.0.1"},
                     {"port", std::stoi(address.substr(address.rfind(':') + 1))},
                     {"config", Json::Array({key})}};
    return {{"servers", Json::Array({relay, VoiceServerEntry(server_)})}};
}

double Relay::Seconds(const std::string& name) const {
    const Json& settings = server_.Data("relay.json");
    return settings["seconds"][name].Number() / settings.Get("speed", 1.0);
}

/// For tests and tools: the rooms, and cutting the connection of {"player": 7}, or all.
void Relay::AddControlRoutes() {
    const auto list = [this](Call&) {
        Json rooms = Json::Array();
        for (auto& [id, room] : rooms_)
            rooms.Add({{"id", id},
                       {"type", room.type},
                       {"stage", int(room.stage)},
                       {"host", room.host},
                       {"commands", room.history.size()}});
        return rooms;
    };
    const auto cut = [this](Call& call) {
        for (auto& [id, connection] : std::map(connections_))
            if (call.body.Get("player", connection.player) == connection.player) Disconnect(id);
        return Json::Object();
    };
    server_.Get("/practice/relay/", list, Access::Anyone);
    server_.Post("/practice/relay/cut/", cut, Access::Anyone);
}

}  // namespace practice
