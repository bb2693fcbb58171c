#include "practice/lobbies/lobby_book.h"

#include "engine/device/cipher.h"
#include "hosted/wire/lobby_wire.h"
#include "practice/match/entry_fees.h"
#include "practice/social/groups.h"

namespace practice {

namespace wire = hosted::relay;

namespace {

/// Who knows the number may sit down, so nobody shall guess it.
std::int64_t NewLobbyId() {
    constexpr std::uint32_t kFirst = 100'000'000, kCount = 900'000'000;  // of nine digits
    std::uint64_t number = 0;
    std::memcpy(&number, engine::RandomBytes(sizeof number).data(), sizeof number);
    return kFirst + std::int64_t(number % kCount);
}

bool IsAway(const RelayMember& member) { return member.state == RelayMember::State::Away; }

bool IsReady(const FriendlyLobby& lobby, const RelayMember& member) {
    return lobby.ready.contains(member.player) && !IsAway(member);
}

bool IsEverybodyReady(const FriendlyLobby& lobby, const RelayRoom& room) {
    return std::ssize(room.members) == wire::kLobbySeats && std::ranges::all_of(room.members, [&](auto& member) {
               return member.player == lobby.owner ? !IsAway(member) : IsReady(lobby, member);
           });
}

}  // namespace

LobbyBook::LobbyBook(Server& server, Relay& relay) : server_(server), relay_(relay) {
    for (auto& group : groups::AllGroups(server))
        if (group.activeMatches > 0 || group.hasLobby)
            UpdateGroupStatus(int(group.id));  // they ended with the server's last run
    relay.OnCall("create_room", [this](std::int64_t player, const Json&) {
        if (FriendlyLobby* older = OwnedBy(player)) Close(*older);
        FriendlyLobby& lobby = Add(player);
        lobby.admitted.insert(player);
        return Json{{"match_id", OpenRoom(lobby).RawId()}};
    });
    // An owner who looks at the own friends is about to invite some.
    server.players.friendListListeners.push_back([this](std::int64_t player) {
        if (FriendlyLobby* own = OwnedBy(player); own && own->isListed) FillAfter(*own);
    });
    server.players.hasSeat.push_back([this](std::int64_t player) { return OwnedBy(player) != nullptr; });
}

FriendlyLobby& LobbyBook::Add(std::int64_t owner) {
    std::erase_if(lobbies_, [&](auto& entry) { return entry.second.hasStarted && !relay_.Find(entry.second.room); });
    const std::int64_t id = NewLobbyId();
    return lobbies_[id] = {.id = id, .owner = owner, .created = server_.Now()};
}

FriendlyLobby* LobbyBook::Find(std::int64_t id) {
    const auto lobby = lobbies_.find(id);
    return lobby == lobbies_.end() || lobby->second.hasStarted ? nullptr : &lobby->second;
}

FriendlyLobby* LobbyBook::OfRoom(const std::string& room) {
    for (auto& [id, lobby] : lobbies_)
        if (!lobby.hasStarted && lobby.room == wire::WithoutNode(room)) return &lobby;
    return nullptr;
}

FriendlyLobby* LobbyBook::OwnedBy(std::int64_t player) {
    for (auto& [id, lobby] : lobbies_)
        if (!lobby.hasStarted && lobby.owner == player) return &lobby;
    return nullptr;
}

std::vector<FriendlyLobby*> LobbyBook::OfGroup(int group, bool started) {
    std::vector<FriendlyLobby*> found;
    for (auto& [id, lobby] : lobbies_) {
        const RelayRoom* room = relay_.Find(lobby.room);
        const bool isCurrent = lobby.hasStarted ? room && room->IsRunning() : lobby.isListed;
        if (lobby.group == group && lobby.hasStarted == started && isCurrent) found.push_back(&lobby);
    }
    std::ranges::stable_sort(found, {}, &FriendlyLobby::created);
    return found;
}

RelayRoom& LobbyBook::OpenRoom(FriendlyLobby& lobby) {
    RelayRoom& room = relay_.Open(kFriendlyTypeName);
    lobby.room = room.id;
    lobby.ready.clear();
    room.admits = [this](RelayRoom& in, std::int64_t player) {
        FriendlyLobby* open = OfRoom(in.id);
        return open && MakeRoomFor(*open, in, player);
    };
    room.secondsToReturn = Rules()["seconds"].Get("return", 0.0);
    room.onLobbyState = [this](RelayRoom& in, std::int64_t player, int opCode, const std::string& data) {
        if (FriendlyLobby* open = OfRoom(in.id))
            HandleState(*open, in, player, opCode, data);
        else if (opCode == wire::kLobbyJoined)  // the match has begun while the player had no connection
            relay_.Send(in, wire::kLobbyStarted, "", {in.Find(player)->seat});
    };
    room.onLeft = [this](RelayRoom& in, std::int64_t player) {
        if (FriendlyLobby* open = OfRoom(in.id)) HandleLeft(*open, in, player);
    };
    room.onAway = [this](RelayRoom& in) {
        FriendlyLobby* open = OfRoom(in.id);
        if (!open) return;
        SendPlayers(*open, in);
        FillAfter(*open);
    };
    Later(lobby, "life", [this](FriendlyLobby& old, RelayRoom& in) {
        relay_.Send(in, wire::kLobbyTimeOver, "");
        Close(old);
    });
    return room;
}

void LobbyBook::List(FriendlyLobby& lobby) {
    lobby.isListed = true;
    UpdateGroupStatus(lobby.group);
    TellGroup(lobby, "group_game_lobby_created");
    FillAfter(lobby);
}

FriendlyLobby& LobbyBook::OpenForPracticePlayer(std::int64_t owner, int group, bool shared) {
    FriendlyLobby& lobby = Add(owner);
    lobby.group = group;
    lobby.shared = shared;
    lobby.isListed = true;
    UpdateGroupStatus(group);
    CloseOnceDeserted(lobby.id);
    return lobby;
}

/// Practice players are needed elsewhere, too. They wait for visitors until another of them may open a lobby.
void LobbyBook::CloseOnceDeserted(std::int64_t id) {
    const double untilNext = 60 * Rules()["practice_hosts"].Get("every_minutes", 0.0);
    server_.After(std::max(untilNext, Rules()["seconds"].Get("life", 0.0)), [this, id] {
        FriendlyLobby* lobby = Find(id);
        if (!lobby) return;
        if (relay_.Find(lobby->room)) return CloseOnceDeserted(id);
        Close(*lobby);
    });
}

void LobbyBook::Admit(FriendlyLobby& lobby, std::int64_t player) {
    lobby.admitted.insert(player);
    if (!relay_.Find(lobby.room) && server_.players.IsPracticePerson(lobby.owner))
        relay_.Seat(OpenRoom(lobby), lobby.owner, /*isGuest=*/true);
}

/// In a full room a practice player makes way: a stranger rather than an invited friend, who leaves only for a person.
bool LobbyBook::MakeRoomFor(FriendlyLobby& lobby, RelayRoom& room, std::int64_t player) {
    if (!lobby.admitted.contains(player)) return false;
    if (std::ssize(room.members) < wire::kLobbySeats) return true;
    std::vector<std::int64_t> strangers, friends;
    for (auto& member : room.members)
        if (member.isGuest && member.player != lobby.owner)
            (lobby.admitted.contains(member.player) ? friends : strangers).push_back(member.player);
    const bool isPerson = !server_.players.IsPracticePerson(player);
    const auto& from = strangers.empty() && isPerson ? friends : strangers;
    if (from.empty()) return false;
    const std::int64_t leaver = from.back();
    lobby.ready.erase(leaver);
    relay_.Unseat(room, leaver);
    return true;
}

void LobbyBook::HandleState(FriendlyLobby& lobby, RelayRoom& room, std::int64_t player, int opCode,
                            const std::string& data) {
    if (opCode == wire::kLobbyJoined) {
        SendPlayers(lobby, room);
        if (server_.players.IsPracticePerson(lobby.owner)) Fill(lobby, room);
    } else if (opCode == wire::kLobbyReady) {
        if (Json::TryParse(data).value_or(Json()).Get("is_ready", false))
            lobby.ready.insert(player);
        else
            lobby.ready.erase(player);
        SendPlayers(lobby, room);
    } else if (opCode == wire::kLobbyLeft) {
        relay_.Unseat(room, player);
        HandleLeft(lobby, room, player);
    } else if (opCode == wire::kLobbyStart && player == lobby.owner && lobby.startIsAllowed) {
        Start(lobby, room);
    }
}

void LobbyBook::HandleLeft(FriendlyLobby& lobby, RelayRoom& room, std::int64_t player) {
    if (player == lobby.owner) return Close(lobby);
    lobby.ready.erase(player);
    SendPlayers(lobby, room);
    FillAfter(lobby);
}

/// Those who are still there get a list without the owner.
void LobbyBook::Close(FriendlyLobby& lobby) {
    if (RelayRoom* room = relay_.Find(lobby.room)) {
        relay_.Unseat(*room, lobby.owner);
        SendPlayers(lobby, *room);
        relay_.Close(*room);
    }
    if (lobby.isListed) TellGroup(lobby, "group_game_lobby_deleted");
    const int group = lobby.group;
    lobbies_.erase(std::int64_t(lobby.id));
    UpdateGroupStatus(group);
}

/// A practice player who owns the lobby starts as soon as all are ready.
void LobbyBook::SendPlayers(FriendlyLobby& lobby, RelayRoom& room) {
    Json players = Json::Array();
    for (auto& member : room.members) {
        const Json card = server_.players.Card(member.player);
        players.Add({{"id", member.player},
                     {"uuid", member.uuid},
                     {"player_name", card.Get("profile_name", "")},
                     {"avatar_id", card["avatar"].Get("current", "")},
                     {"is_host", member.player == lobby.owner},
                     {"is_ready", IsReady(lobby, member)}});
    }
    relay_.Send(room, wire::kLobbyPlayers, players.Text());
    if (!server_.players.IsPracticePerson(lobby.owner) || !IsEverybodyReady(lobby, room)) return;
    Later(lobby, "answer", [this](FriendlyLobby& open, RelayRoom& in) {
        const bool hasPerson = !std::ranges::all_of(in.members, &RelayMember::isGuest);
        if (hasPerson && IsEverybodyReady(open, in)) Start(open, in);
    });
}

void LobbyBook::Summon(FriendlyLobby& lobby, std::int64_t guest) {
    lobby.admitted.insert(guest);
    Later(lobby, "answer", [this, guest](FriendlyLobby& open, RelayRoom& room) {
        if (room.Find(guest)) return;
        if (FriendlyLobby* own = OwnedBy(guest); own && !relay_.Find(own->room)) Close(*own);  // nobody came to it
        if (server_.players.IsSeated(guest)) return Summon(open, guest);
        if (MakeRoomFor(open, room, guest)) SeatGuest(open, room, guest);
    });
}

void LobbyBook::SeatGuest(FriendlyLobby& lobby, RelayRoom& room, std::int64_t guest) {
    if (room.Find(guest) || !relay_.Seat(room, guest, /*isGuest=*/true)) return;
    SendPlayers(lobby, room);
    Later(lobby, "answer", [this, guest](FriendlyLobby& open, RelayRoom& in) {
        if (!in.Find(guest)) return;
        open.ready.insert(guest);
        SendPlayers(open, in);
    });
}

/// Each new wait outdates the older one.
void LobbyBook::FillAfter(FriendlyLobby& lobby, const char* delay) {
    Later(lobby, delay, [this, wait = ++lobby.wait](FriendlyLobby& open, RelayRoom& room) {
        if (open.wait == wait) Fill(open, room);
    });
}

/// One after another takes a free seat, or that of a guest who is away; the group's own members first.
void LobbyBook::Fill(FriendlyLobby& lobby, RelayRoom& room) {
    const auto away = std::ranges::find_if(
        room.members, [&](auto& member) { return member.player != lobby.owner && IsAway(member); });
    const bool isFull = std::ssize(room.members) >= wire::kLobbySeats;
    if (isFull && away == room.members.end()) return;
    std::vector<std::int64_t> people = server_.players.PeopleToSeat();
    std::erase_if(people, [&](auto player) { return room.Find(player) || server_.players.IsSeated(player); });
    if (people.empty()) return FillAfter(lobby);
    for (auto& group : lobby.group ? groups::AllGroups(server_) : std::vector<groups::Group>())
        if (group.id == lobby.group) std::ranges::partition(people, [&](auto player) { return group.Find(player); });
    if (isFull) {  // who comes back finds a place again, since a stranger makes way
        lobby.ready.erase(away->player);
        relay_.Unseat(room, std::int64_t(away->player));
    }
    SeatGuest(lobby, room, people.front());
    FillAfter(lobby, "arrival");
}

std::int64_t LobbyBook::CostFor(const FriendlyLobby& lobby, std::int64_t player) const {
    if (lobby.shared) return Rules().Get("share", 0) - Rules().Get("share", 0) * lobby.discountPercent / 100;
    return player == lobby.owner ? Rules().Get("whole_price", 0) : 0;
}

void LobbyBook::CheckStart(FriendlyLobby& lobby) {
    const RelayRoom* room = relay_.Find(lobby.room);
    if (!room || !IsEverybodyReady(lobby, *room)) throw Refusal(403, "not_ready", "هنوز همه آماده نیستند");
    for (auto& member : room->members)
        if (!member.isGuest && server_.players.Amount(member.player, "coin") < CostFor(lobby, member.player))
            throw Refusal(403, "not_enough_credits", "یکی از بازیکنان سکهٔ کافی ندارد");
}

void LobbyBook::Start(FriendlyLobby& lobby, RelayRoom& room) {
    try {
        CheckStart(lobby);
    } catch (const Refusal&) {
        return;  // somebody has changed their mind since; the owner may try again
    }
    for (auto& member : room.members)
        if (!member.isGuest) EntryFees::Take(server_, room.id, member.player, CostFor(lobby, member.player));
    lobby.hasStarted = true;
    room.group = lobby.group;
    room.onOver = [this, group = lobby.group] { UpdateGroupStatus(group); };
    relay_.BeginMatch(room);
    relay_.Send(room, wire::kLobbyStarted, "");
    UpdateGroupStatus(lobby.group);
    TellGroup(lobby, "group_game_started");
}

void LobbyBook::UpdateGroupStatus(int id) {
    if (id == 0) return;
    const int running = int(OfGroup(id, /*started=*/true).size());
    const bool hasLobby = !OfGroup(id, /*started=*/false).empty();
    for (auto& group : groups::AllGroups(server_)) {
        if (group.id != id || (group.activeMatches == running && group.hasLobby == hasLobby)) continue;
        group.activeMatches = running;
        group.hasLobby = hasLobby;
        groups::SaveGroup(server_, group);
    }
}

void LobbyBook::TellGroup(const FriendlyLobby& lobby, const std::string& event) {
    if (!lobby.group) return;
    const Json news = event == "group_game_lobby_deleted"
                          ? Json{{"group", lobby.group}, {"lobby", lobby.id}}
                          : Json{{"group", {{"id", lobby.group}}}, {"lobby", Describe(lobby)}};
    for (auto& group : groups::AllGroups(server_))
        if (group.id == lobby.group)
            for (auto& member : group.members)
                server_.Push(member.id, event, news);
}

Json LobbyBook::Describe(const FriendlyLobby& lobby) const {
    return {{"id", lobby.id},
            {"uuid", lobby.room},
            {"name", lobby.room + wire::kNodeSuffix},
            {"link", lobby.link},
            {"owner", lobby.group ? server_.players.Card(lobby.owner) : Json(lobby.owner)},
            {"group", lobby.group},
            {"shared", lobby.shared},
            {"is_active", true},
            {"match_type", wire::kFriendlyMatchType},
            {"created_at", Timestamp(lobby.created)}};
}

void LobbyBook::Later(const FriendlyLobby& lobby, const char* delay,
                      std::function<void(FriendlyLobby&, RelayRoom&)> act) {
    const double seconds = Rules()["seconds"].Get(delay, 0.0);
    const double spread = std::uniform_real_distribution<>(0, std::min(seconds, 1.0))(server_.random);
    server_.After(seconds + spread, [this, id = lobby.room, act] {
        FriendlyLobby* waiting = OfRoom(id);
        RelayRoom* room = relay_.Find(id);
        if (waiting && room) act(*waiting, *room);
    });
}

}  // namespace practice
