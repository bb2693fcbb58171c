#include "practice/match/match_rooms.h"

#include "engine/kernel/enums.h"
#include "engine/kernel/log.h"
#include "match/transport/contract/cancel_reasons.h"
#include "match/transport/contract/spectators.h"
#include "practice/match_items.h"
#include "practice/tokens.h"
#include "practice/wardrobe/selections.h"

namespace practice {

using namespace match;

namespace {
constexpr double kTickSeconds = 0.01;
constexpr std::chrono::seconds kMaxLag{5};
constexpr int kMaxCatchUpSteps = 1000;

/// Matches know stickers by their pictures.
bool OwnsSticker(Server& server, std::int64_t player, const std::string& picture) {
    const Json held = Holdings(server, player).Listed();
    return std::ranges::any_of(held.Items(), [&](const Json& entry) {
        const Json& currency = entry["currency"];
        return KindOfCurrency(currency) == HoldingKind::Sticker && currency["image"]["id"] == Json(picture);
    });
}

std::string BearerOf(const WebRequest& request) {
    const std::string value = request.Header("authorization"), scheme = "Bearer ";
    return value.starts_with(scheme) ? value.substr(scheme.size()) : value;
}

/// Whose token for matches it is, or whose access token, which a game without the other shows.
Client ClientOf(Server& server, const std::string& token) {
    const Client client = Tokens(server).Read(token, "game");
    return client.player ? client : server.ClientOf(token);
}

}  // namespace

MatchRooms::MatchRooms(Server& server) : server_(server) {
    auto& udp = server.Matches();
    udp.joined = [this, &udp](int client) {
        connections_[client].send = [&udp, client](const std::string& packet) { udp.Send(client, packet); };
        connections_[client].close = [&udp, client] { udp.Close(client); };
    };
    udp.received = [this](int client, const std::string& packet) { Receive(client, packet); };
    auto gone = [this](int client) {
        auto connection = connections_.find(client);
        if (connection == connections_.end()) return;
        Leave(connection->second);
        connections_.erase(connection);
    };
    udp.left = gone;
    server.Socket("/match", [this, gone](const WebRequest& request, const std::shared_ptr<WebSocket>& socket) {
        const Client from = ClientOf(server_, BearerOf(request));
        if (!from.player) return 401;
        int client = --sockets_;
        auto& connection = connections_[client];
        connection.send = [socket](const std::string& packet) { socket->Send(packet, true); };
        connection.close = [socket] { socket->Close(); };
        socket->received = [this, client](const std::string& packet, bool) { Receive(client, packet); };
        socket->closed = [client, gone] { gone(client); };
        Authenticate(connection, from);
        return 101;
    });
    AddLiveMatchRoutes();
    Tick();
}

void MatchRooms::Tick() {
    server_.After(kTickSeconds, [this] { Tick(); });
    Advance();
}

void MatchRooms::CloseConnections() {
    for (auto& [client, connection] : connections_)
        connection.close();
}

void MatchRooms::Advance() {
    for (auto it = rooms_.begin(); it != rooms_.end();) {
        auto& [id, room] = *it;
        engine::Guarded("practice match", [&] { CatchUp(room); });
        if (!room.table->Closed() && (!room.people.empty() || PresentWatchers(room) > 0)) {
            ++it;
            continue;
        }
        for (auto& [client, connection] : connections_)
            if (connection.room == &room) connection.room = nullptr;
        PayWhatIsOwed(room);
        it = rooms_.erase(it);
    }
}

/// Runs each due step at its own time, which matters at high speed. After a long stall the lost time is skipped.
void MatchRooms::CatchUp(Room& room) {
    const DateTime now = Now(), asleep = now - kMaxLag;
    for (int steps = 0; steps < kMaxCatchUpSteps && room.table->Due() <= now; ++steps)
        room.table->Advance(std::max(room.table->Due(), asleep));
    room.table->Advance(now);
    if (room.table->Finished() && !room.people.empty() && !room.outcome) Reward(room);
}

MatchRules MatchRooms::Rules() const {
    Json json = server_.Data("match.json")["rules"];
    for (auto& [name, value] : changes_.Members())
        json.Set(name, value);
    return engine::FromJson<MatchRules>(json);
}

void MatchRooms::ChangeRules(const Json& changes) {
    engine::FromJson<MatchRules>(changes);  // throws for what is no rule's value
    for (auto& [name, value] : changes.Members())
        changes_.Set(name, value);
}

/// What a card says under "wears": pictures by their slot, a list of them for the table, and a hand by its id.
static std::vector<InventoryItem> ItemsWorn(const Json& wears, const std::string& server) {
    std::vector<InventoryItem> items;
    auto add = [&](const std::string& slot, const Json& picture) {
        CurrencyData& item = items.emplace_back().Item.Currency;
        item.Type = slot == "table" ? CurrencyData::kItemOnTable : CurrencyData::kWornItem;
        item.SecondaryTypeId = slot;
        for (auto side : slot == "chair" ? std::vector{"North", "South", "West", "East"} : std::vector{"None"})
            item.Config[side] = slot == "hand" ? picture.String() : server + "/pictures/" + picture.String() + ".png";
    };
    if (!wears.IsMap()) return items;
    for (auto& [slot, worn] : wears.Members()) {
        if (worn.IsList())
            for (auto& picture : worn.Items())
                add(slot, picture);
        else
            add(slot, worn);
    }
    return items;
}

Profile MatchRooms::ProfileOf(std::int64_t player) const {
    Json card = server_.players.Card(player);
    return {.name = card.Get("profile_name", ""),
            .avatarId = card["avatar"].Get("current", "1"),
            .sId = int(player),
            .serverUuid = card.Get("uuid", ""),
            .clan = {.Tag = card["clan"].Get("tag", ""),
                     .Role = card["clan"].Get("role", ""),
                     .Id = card["clan"].Get("id", 0)},
            .inventoryItems = ItemsWorn(card.Has("wears") ? card["wears"] : WornBy(server_, player), server_.Address()),
            .profileTheme = card.Get("visible_name_theme", true) ? card.Get("profile_theme", "") : ""};
}

void MatchRooms::Make(const Guid& id, const std::string& type, const std::vector<Client>& people,
                      const std::vector<std::int64_t>& others, std::int64_t master, std::uint64_t seed) {
    const MatchRules rules = Rules();
    std::mt19937_64 random(seed ? seed : rules.seed ? std::uint64_t(rules.seed) : server_.random());
    Room& room = rooms_[id];
    room.type = type;
    room.start = Now();
    for (auto& person : people)
        room.all.push_back(person.player);
    room.all.insert(room.all.end(), others.begin(), others.end());
    if (master) std::erase(room.all, master);
    room.all.resize(kSeats);
    std::ranges::shuffle(room.all, random);
    if (master) room.all.push_back(master);

    std::vector<Table::Guest> guests;
    std::vector<Person> seated;  // the room's people once it has a table
    for (int seat = 0; seat < int(room.all.size()); ++seat) {
        auto player = room.all[std::size_t(seat)];
        const auto found = std::ranges::find(people, player, &Client::player);
        const bool person = found != people.end();
        const bool isNew = person && server_.store.Get(player, "match_history").IsNull();
        guests.push_back({ProfileOf(player), person, isNew});
        if (person) seated.push_back({player, found->device, Guid::New(), seat});
    }
    room.table = std::make_unique<Table>(
        rules, id, random(), std::move(guests), engine::FromJson<Lines>(server_.Data("match.json")["lines"]),
        [this, &room](int seat, const Message& message) { Deliver(room, seat, message); });
    room.people = std::move(seated);
    room.table->SetWallets(WalletsOf(room));
    for (auto& person : room.people)
        for (auto& [client, connection] : connections_)
            if (connection.HasSearchedFor(person))
                connection.Send(ClientMatchToken{.matchId = id, .token = person.token});
    server_.Say(fmt::format("match {} for {}", id.Text(), people.size()));
}

Wallets MatchRooms::WalletsOf(const Room& room) {
    const auto ofPerson = [&room](auto amount) {
        return [&room, amount](int seat) -> std::optional<int> {
            const auto person = std::ranges::find(room.people, seat, &Person::seat);
            if (person == room.people.end()) return std::nullopt;
            return int(amount(person->player));
        };
    };
    auto coins = ofPerson([this](std::int64_t player) { return server_.players.Amount(player, "coin"); });
    auto cups = ofPerson([this](std::int64_t player) { return server_.players.Profile(player).Get("cup", 0); });
    auto add = [this, &room](int seat, int amount) {
        server_.players.Give(room.all[std::size_t(seat)], "coin", amount);
    };
    return {coins, add, cups};
}

bool MatchRooms::IsSeated(std::int64_t player) const {
    return std::ranges::any_of(rooms_, [&](auto& entry) {
        const Room& room = entry.second;
        return !room.people.empty() && !room.table->Finished() && std::ranges::count(room.all, player);
    });
}

bool MatchRooms::IsPlaying(std::int64_t player) const {
    return std::ranges::any_of(rooms_, [&](auto& entry) {
        const Room& room = entry.second;
        const auto person = std::ranges::find(room.people, player, &Person::player);
        return person != room.people.end() && !person->quit && !room.table->Finished() &&
               room.table->Here(person->seat);
    });
}

const Table* MatchRooms::RunningFor(std::int64_t player) const {
    const Table* finished = nullptr;
    for (auto& [id, room] : rooms_)
        for (auto& person : room.people) {
            if (person.player != player || person.quit) continue;
            if (!room.table->Finished()) return room.table.get();
            if (room.outcome && !person.hasSeenResult) finished = room.table.get();
        }
    return finished;
}

bool MatchRooms::HoldsBack(std::int64_t player) const {
    const Table* table = RunningFor(player);
    if (!table || table->Finished()) return false;
    const auto& people = rooms_.at(table->Id()).people;
    return !table->Begun() || table->Here(std::ranges::find(people, player, &Person::player)->seat);
}

void MatchRooms::GiveUpSeat(std::int64_t player) {
    const Table* table = RunningFor(player);
    if (!table) return;
    Room& room = rooms_.at(table->Id());
    Quit(room, *std::ranges::find(room.people, player, &Person::player));
}

void MatchRooms::Quit(const Room& room, Person& person) {
    if (room.table->Finished()) return;
    person.quit = true;
    person.forfeited = person.seat == kMaster || room.table->GetReferee().AllSeats()[std::size_t(person.seat)].lives;
}

const Table* MatchRooms::Find(const std::string& id) const {
    auto guid = Guid::Parse(id);
    auto room = guid ? rooms_.find(*guid) : rooms_.end();
    return room == rooms_.end() ? nullptr : room->second.table.get();
}

std::optional<int> MatchRooms::SeatOf(const std::string& id, std::int64_t player) const {
    const Table* table = Find(id);
    if (!table) return std::nullopt;
    const Room& room = rooms_.at(table->Id());
    for (auto& person : room.people)
        if (person.player == player && !person.quit) return person.seat;
    for (auto& [client, connection] : connections_)
        if (connection.room == &room && connection.player == player) return connection.seat;
    return std::nullopt;
}

void MatchRooms::HearSpeech(const std::string& id, int seat) {
    const auto guid = Guid::Parse(id);
    if (Room* room = guid ? RoomOf(*guid) : nullptr) room->table->HearSpeech(seat);
}

std::vector<int> MatchRooms::PracticeSeats(const std::string& id) const {
    const Table* table = Find(id);
    if (!table) return {};
    const auto& people = rooms_.at(table->Id()).people;
    std::vector<int> seats;
    for (int seat = 0; seat < table->Size(); ++seat)
        if (std::ranges::find(people, seat, &Person::seat) == people.end()) seats.push_back(seat);
    return seats;
}

MatchRooms::Room* MatchRooms::RoomOf(const Guid& id) {
    auto room = rooms_.find(id);
    return room == rooms_.end() ? nullptr : &room->second;
}

Json MatchRooms::List() const {
    Json list = Json::Array();
    for (auto& [id, room] : rooms_) {
        auto& referee = room.table->GetReferee();
        Json seats = Json::Array();
        for (int i = 0; i < kSeats; ++i) {
            auto& seat = referee.AllSeats()[std::size_t(i)];
            seats.Add({{"player", room.all[std::size_t(i)]},
                       {"role", engine::EnumName(seat.role)},
                       {"lives", seat.lives},
                       {"here", room.table->Here(i)}});
        }
        list.Add({{"id", id.Text()},
                  {"type", room.type},
                  {"day", referee.Day()},
                  {"seats", seats},
                  {"winner", referee.Winner() ? Json(engine::EnumName(*referee.Winner())) : Json()}});
    }
    return list;
}

void MatchRooms::Deliver(const Room& room, int seat, const Message& message) {
    std::string packet;
    for (auto& [client, connection] : connections_)
        if (connection.room == &room && connection.seat == seat) {
            if (packet.empty()) packet = RpcProtocolV2_0::PackMessage(message);
            connection.send(packet);
        }
}

void MatchRooms::Receive(int client, const std::string& packet) {
    auto connection = connections_.find(client);
    if (connection == connections_.end()) return;
    try {
        const Message message = RpcProtocolV2_0::UnpackMessage(packet);
        if (!message) return;
        const bool joins = message.Body<JoinToRoomRequest>() || message.Body<JoinSpectatorToRoomRequest>();
        const std::int64_t player = connection->second.player;
        if (!player || server_.Spend(player, joins ? cost::kJoin : cost::kToTable)) Handle(connection->second, message);
    } catch (const engine::JsonError& error) {
        server_.Say("a packet that can't be read: " + std::string(error.what()));
    }
}

void MatchRooms::Authenticate(Connection& connection, const Client& client) {
    connection.player = client.player;
    connection.device = client.device;
    for (auto& [id, room] : rooms_)  // a match was made while the connection was away
        for (auto& person : room.people)
            if (connection.HasSearchedFor(person) && !room.table->Begun() && !room.table->Here(person.seat))
                connection.Send(ClientMatchToken{.matchId = id, .token = person.token});
}

void MatchRooms::Handle(Connection& connection, const Message& message) {
    if (auto* auth = message.Body<AuthInfo>()) Authenticate(connection, ClientOf(server_, auth->authToken));
    if (!connection.player) return connection.close();
    if (auto* ping = message.Body<Ping>()) {
        Pong pong;
        pong.MatchId = ping->MatchId;
        return connection.Send(pong);
    }
    if (auto* query = message.Body<QueryForRunningMatches>()) {
        RunningMatchesResponse answer{.clientId = query->clientId};
        const Table* table = RunningFor(connection.player);
        if (!table) return connection.Send(answer);
        auto& room = rooms_.at(table->Id());
        Person& person = *std::ranges::find(room.people, connection.player, &Person::player);
        // A seat has one device at a time, and the one that searched may still be on its way to it.
        const bool isTaken = table->Here(person.seat) || (!table->Begun() && !connection.HasSearchedFor(person));
        if (query->clientId != person.token && isTaken) return connection.Send(answer);
        if (!person.Holds(query->clientId)) answer.clientId = person.otherDevices.emplace_back(Guid::New());
        answer.runningMatches.push_back({.matchType = room.type,
                                         .matchGuid = table->Id(),
                                         .matchState = table->Finished() ? Shared::MatchState::Finished
                                                       : table->Begun()  ? Shared::MatchState::Started
                                                                         : Shared::MatchState::WaitingForStart,
                                         .startTime = room.start});
        return connection.Send(answer);
    }
    if (auto* forced = message.Body<FakeJoinedMatchMaking>())
        return ClientOf(server_, forced->id).player == connection.player ? MakeForced(connection) : connection.close();
    if (auto* join = message.Body<JoinToRoomRequest>()) return Join(connection, *join);
    if (auto* join = message.Body<JoinSpectatorToRoomRequest>()) return Watch(connection, *join);
    if (message.Body<LeaveSpectatorFromRoomRequest>()) return Leave(connection);
    if (auto* request = message.Body<MakeMatchVipRequest>()) return MakeSpecial(connection, *request);

    if (!connection.room || connection.seat == Referee::kWatchers) return;
    if (message.Body<ExitGameRequestModel>()) {
        for (auto& person : connection.room->people)
            if (person.player == connection.player) Quit(*connection.room, person);
        return Leave(connection);
    }
    CatchUp(*connection.room);
    if (message.Body<PlayerEmoteRequest>()) return ThrowEmote(connection, message);
    auto* sticker = message.Body<PlayerStickerRequest>();
    if (sticker && !OwnsSticker(server_, connection.player, sticker->StickerId)) return;
    connection.room->table->HandleRequest(connection.seat, message);
}

/// A match for a test, at once and free: the player and nine practice people.
void MatchRooms::MakeForced(const Connection& connection) {
    if (HoldsBack(connection.player)) return;
    GiveUpSeat(connection.player);
    auto others = server_.players.PeopleToSeat();
    others.resize(kSeats - 1);
    const Guid id = Guid::New();
    FakeMatchMade made{.matchType = "server_authoritative", .matchId = id.Text()};
    for (auto other : others)
        made.serverIds.push_back(std::to_string(other));
    connection.Send(made);
    Make(id, made.matchType, {{connection.player, connection.device}}, others);
}

/// People pay for an emote when the referee lets it fly.
void MatchRooms::ThrowEmote(Connection& connection, const Message& request) {
    Table& table = *connection.room->table;
    MatchItemAccount account(server_, connection.player, table.Id().Text());
    const auto price = account.PriceOfEmote(request.Body<PlayerEmoteRequest>()->EmoteName);
    if (price && table.HandleRequest(connection.seat, request)) account.Charge(*price);
}

void MatchRooms::Join(Connection& connection, const JoinToRoomRequest& join) {
    const CancelGameNotification playsElsewhere{.MatchId = join.matchId,
                                                .CancelReason = cancel_reasons::kPlaysElsewhere};
    Room* room = RoomOf(join.matchId);
    Person* person = nullptr;
    if (room)
        for (auto& each : room->people)
            if (each.player == connection.player && each.Holds(join.jointClient)) person = &each;
    if (!person)
        return connection.Send(
            CancelGameNotification{.MatchId = join.matchId, .CancelReason = "این بازی تمام شده است."});

    if (person->token != join.jointClient) {
        if (room->table->Here(person->seat)) return connection.Send(playsElsewhere);
        std::ranges::replace(person->otherDevices, join.jointClient, person->token);
        person->token = join.jointClient;
    }
    for (auto& [client, other] : connections_) {
        if (&other == &connection || other.room != room || other.seat != person->seat) continue;
        // The device is back before its old connection has ended, or two are known by no id of their own.
        other.room = nullptr;
        other.Send(playsElsewhere);
    }
    connection.room = room;
    connection.seat = person->seat;
    CatchUp(*room);
    person->quit = false;
    person->hasSeenResult = room->table->Finished();
    if (!room->table->Finished())
        person->forfeited = false;
    else if (Owes(*room, *person))
        PayLate(server_, *room->outcome, person->player);
    room->table->Join(person->seat, join.VoiceChatId);
}

void MatchRooms::Leave(Connection& connection) {
    Room* room = std::exchange(connection.room, nullptr);
    if (!room) return;
    if (connection.seat == Referee::kWatchers)
        CountWatchers(*room);
    else
        room->table->Leave(connection.seat);
}

/// Who lost the connection and wasn't back at the end is paid on coming back to the result, or when the room closes.
/// Who gave the match up isn't.
bool MatchRooms::Owes(const Room& room, const Person& person) {
    if (!room.outcome || person.forfeited) return false;
    const bool isMaster = person.seat == kMaster;
    return !(isMaster ? *room.outcome->master : room.outcome->seats[std::size_t(person.seat)]).isPaid;
}

void MatchRooms::PayWhatIsOwed(Room& room) {
    for (auto& person : room.people)
        if (Owes(room, person)) PayLate(server_, *room.outcome, person.player);
}

/// The game master's ratings are kept, and one who stayed to the end is paid by them.
/// Who gave up a match while still in it gets nothing of it.
void MatchRooms::Reward(Room& room) {
    auto& referee = room.table->GetReferee();
    MatchOutcome outcome{
        .id = room.table->Id().Text(), .type = room.type, .start = room.start, .winner = referee.Winner()};
    for (int seat = 0; seat < kSeats; ++seat)
        outcome.seats.push_back(
            {room.all[std::size_t(seat)], referee.AllSeats()[std::size_t(seat)].role, referee.RewardOf(seat)});
    if (room.table->Size() > kMaster) {
        outcome.master = {.player = room.all[kMaster], .rewards = referee.MasterReward()};
        outcome.masterScore = referee.MasterScore();
    }
    for (auto& person : room.people) {
        person.hasSeenResult = room.table->Here(person.seat);
        const bool isMaster = person.seat == kMaster;
        auto& seat = isMaster ? *outcome.master : outcome.seats[std::size_t(person.seat)];
        seat.isPerson = true;
        seat.isPaid = !person.forfeited && !room.table->Abandoned(person.seat);
    }
    room.outcome = std::move(outcome);
    PayOut(server_, *room.outcome);
}

}  // namespace practice
