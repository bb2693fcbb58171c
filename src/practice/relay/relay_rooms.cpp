// The part of Relay that keeps the rooms: who comes, who goes, who hosts, and how a late comer catches up.
#include "practice/match/entry_fees.h"
#include "practice/relay/relay.h"
#include "practice/relay/relay_guests.h"

namespace practice {

namespace wire = hosted::relay;
using hosted::kGodSeat;
using hosted::kNobody;
using hosted::OpCode;
using MemberState = RelayMember::State;
using RoomStage = RelayRoom::Stage;

namespace {

constexpr double kSweepSeconds = 5;
constexpr double kSecondsPerQuestion = 2;
constexpr int kQuestionsWithoutAnswer = 3;

bool CanHost(const RelayRoom& room, const RelayMember& member) {
    if (member.isGuest || member.IsSpectator()) return false;
    return member.state == MemberState::Here ||
           (member.state == MemberState::Arriving && room.stage < RoomStage::Playing);
}

/// Whether somebody else could lead, or waits for the host's snapshot.
bool IsHostMissed(const RelayRoom& room) {
    return std::ranges::any_of(room.members, [&](auto& member) {
        return member.seat != room.host && (CanHost(room, member) || member.state == MemberState::CatchingUp);
    });
}

int SpectatorCount(const RelayRoom& room) {
    return int(std::ranges::count_if(room.members, &RelayMember::IsSpectator));
}

}  // namespace

RelayMember* RelayRoom::Find(std::int64_t player) {
    const auto member = std::ranges::find(members, player, &RelayMember::player);
    return member == members.end() ? nullptr : &*member;
}

RelayMember* RelayRoom::AtSeat(int seat) {
    const auto member = std::ranges::find(members, seat, &RelayMember::seat);
    return member == members.end() ? nullptr : &*member;
}

RelayRoom& Relay::Open(const std::string& type) {
    const std::string id = match::Guid::New().Text();
    return rooms_[id] = {.id = id, .type = type, .lastHosted = server_.Now()};
}

RelayRoom* Relay::Find(const std::string& id) {
    const auto room = rooms_.find(wire::WithoutNode(id));
    return room == rooms_.end() ? nullptr : &room->second;
}

/// Who plays to the end and isn't paid gets the fee back. Who abandons a match doesn't.
void Relay::Close(RelayRoom& room) {
    const auto closed = rooms_.extract(std::string(room.id));
    if (closed.mapped().stage == RoomStage::Finished)
        EntryFees::Return(server_, closed.key());
    else
        EntryFees::Settle(server_, closed.key());
    closed.mapped().onOver();
}

bool Relay::Seat(RelayRoom& room, std::int64_t player, bool isGuest, int seat) {
    if (room.Find(player)) return true;
    for (int free = 0; seat == kNobody && free < kGodSeat; ++free)
        if (!room.AtSeat(free)) seat = free;
    if (seat == kNobody || room.AtSeat(seat)) return false;
    room.members.push_back({.player = player,
                            .uuid = server_.players.Card(player).Get("uuid", ""),
                            .seat = seat,
                            .isGuest = isGuest,
                            .state = isGuest ? MemberState::Here : MemberState::Away});
    std::ranges::sort(room.members, {}, &RelayMember::seat);
    SendPresence(room);
    return true;
}

void Relay::Unseat(RelayRoom& room, std::int64_t player) {
    const RelayMember* member = room.Find(player);
    if (!member) return;
    if (auto connection = connections_.find(member->connection); connection != connections_.end())
        connection->second.room.clear();
    std::erase_if(room.members, [&](auto& other) { return other.player == player; });
    ChooseHost(room);
    SendPresence(room);
}

void Relay::BeginMatch(RelayRoom& room) {
    if (room.stage != RoomStage::Lobby) return;
    int next = 0;
    const RelayMember* host = room.AtSeat(room.host);
    for (auto& member : room.members)
        if (member.seat < kGodSeat) member.seat = next++;
    if (host) room.host = host->seat;
    room.stage = RoomStage::Seating;
    room.start = server_.Now();
    room.guests = std::make_shared<RelayGuests>(server_, *this, room);
    SendPresence(room);
    Send(room, wire::kRoomData, Json(RoomData(room).Text()).Text());
    server_.After(server_.Data("relay.json")["seconds"].Get("patience", 0.0), [this, id = room.id] {
        if (RelayRoom* waiting = Find(id)) StartWhenSeated(*waiting, /*outOfPatience=*/true);
    });
}

Json Relay::RoomData(const RelayRoom& room) const {
    Json players = Json::Array();
    for (auto& member : room.members) {
        if (member.IsSpectator()) continue;
        const Json card = server_.players.Card(member.player);
        players.Add({{"id", member.player},
                     {"uuid", member.uuid},
                     {"profile_name", card["profile_name"]},
                     {"avatar", card["avatar"]}});
    }
    return {{"players", players}, {"dead_players", Json::Array()}};
}

Json Relay::Join(int connection, const Json& args) {
    const std::string id = args.Get("id", "");
    if (Find(id) != Find(connections_.at(connection).room)) Depart(connection, /*forGood=*/false);
    RelayRoom* room = Find(id);
    if (!room) throw Refusal(404, wire::kMatchNotFound);
    const bool resumes = args.Get("resumes", false);
    const std::int64_t player = connections_.at(connection).player;
    if (room->stage == RoomStage::Finished && !room->Find(player)) throw Refusal(404, wire::kMatchNotFound);

    RelayMember& member = Admit(*room, player);
    member.connection = connection;
    if (std::exchange(member.forfeited, false)) room->payLate(player);
    member.state = MemberState::Arriving;
    connections_.at(connection).room = room->id;
    ChooseHost(*room);
    SendPresence(*room);
    if (room->stage == RoomStage::Seating) {
        Send(*room, wire::kRoomData, Json(RoomData(*room).Text()).Text(), {member.seat});
        if (room->AtSeat(kGodSeat)) Send(*room, wire::kMatchedWithId, room->RawId(), {member.seat});
    }
    if (resumes) HandleSeated(*room, member);
    return {{"id", room->RawId()}};
}

RelayMember& Relay::Admit(RelayRoom& room, std::int64_t player) {
    if (RelayMember* known = room.Find(player)) {
        if (known->quit) throw Refusal(403, wire::kJoinRejected);
        return *known;
    }
    const bool seated = room.stage == RoomStage::Lobby
                            ? (!room.admits || room.admits(room, player)) && Seat(room, player, /*isGuest=*/false)
                            : CanBeWatched(room.id) && Seat(room, player, /*isGuest=*/false, room.nextSpectatorSeat++);
    if (!seated) throw Refusal(403, wire::kJoinRejected);
    return *room.Find(player);
}

void Relay::Depart(int connection, bool forGood) {
    const std::int64_t player = connections_.at(connection).player;
    RelayRoom* room = Find(std::exchange(connections_.at(connection).room, ""));
    RelayMember* member = room ? room->Find(player) : nullptr;
    if (!member) return;
    if (room->stage == RoomStage::Lobby) {
        if (forGood || room->secondsToReturn == 0)
            LeaveLobby(*room, player);
        else
            KeepSeat(*room, *member);
    } else if (member->IsSpectator()) {
        Unseat(*room, player);
        Send(*room, wire::kSpectatorCount, std::to_string(SpectatorCount(*room)));
    } else {
        member->state = MemberState::Away;
        member->connection = 0;
        member->quit = forGood && room->IsRunning();
        member->forfeited = room->IsRunning() && room->guests->IsInGame(member->seat);
        ChooseHost(*room);
        SendPresence(*room);
        RestoreHost(*room);
        if (room->host != kNobody) ResumeUnderNewHost(*room);
        StartWhenSeated(*room, /*outOfPatience=*/false);
    }
}

void Relay::LeaveLobby(RelayRoom& room, std::int64_t player) {
    Unseat(room, player);
    if (const auto onLeft = room.onLeft) onLeft(room, player);
}

void Relay::KeepSeat(RelayRoom& room, RelayMember& member) {
    member.state = MemberState::Away;
    member.connection = 0;
    member.awaySince = server_.Now();
    SendPresence(room);
    server_.After(room.secondsToReturn, [this, id = room.id, player = member.player, since = member.awaySince] {
        RelayRoom* lobby = Find(id);
        const RelayMember* away = lobby && lobby->stage == RoomStage::Lobby ? lobby->Find(player) : nullptr;
        if (away && away->state == MemberState::Away && away->awaySince == since) LeaveLobby(*lobby, player);
    });
    room.onAway(room);
}

/// The host of a match stays as long as it can; then it is the person on the lowest seat. Until the match begins it
/// always is, so that an owner who was away deals the roles all the same.
void Relay::ChooseHost(RelayRoom& room) {
    const RelayMember* host = room.AtSeat(room.host);
    if (room.stage >= RoomStage::Playing && host && CanHost(room, *host)) return;
    const auto next = std::ranges::find_if(room.members, [&](auto& member) { return CanHost(room, member); });
    room.host = next == room.members.end() ? kNobody : next->seat;
    room.hostIsNew = room.host != kNobody;
    room.unansweredQuestions = 0;
}

/// What the old host didn't answer is asked again, once the new one knows that it is.
void Relay::ResumeUnderNewHost(RelayRoom& room) {
    if (!std::exchange(room.hostIsNew, false) || room.stage != RoomStage::Playing) return;
    for (auto& member : room.members)
        if (member.state == MemberState::CatchingUp)
            Send(room, wire::kSpectatorJoined, std::to_string(member.seat), {room.host});
    room.guests->AnswerAgain();
}

/// Nobody is there who could send the table to those who catch up. The first of them works it out from the history, and
/// hosts.
void Relay::RestoreHost(RelayRoom& room) {
    if (room.stage != RoomStage::Playing || room.host != kNobody) return;
    const auto next = std::ranges::find_if(
        room.members, [](auto& member) { return member.state == MemberState::CatchingUp && !member.IsSpectator(); });
    if (next == room.members.end()) return;
    next->state = MemberState::Here;
    SendHistory(room, next->seat);
    ChooseHost(room);
    SendPresence(room);
}

void Relay::SendHistory(RelayRoom& room, int seat) {
    Send(room, wire::kHistory, engine::ToJson(room.history).Text(), {seat});
}

/// A device that falls silent, as one that sleeps, doesn't close its connection. So each host is asked again and again,
/// and one who is missed is cut off: another leads on, and the silent one comes back like anybody else.
void Relay::QuestionHosts() {
    server_.After(kSecondsPerQuestion, [this] { QuestionHosts(); });
    std::vector<int> silent;
    for (auto& [id, room] : rooms_) {
        if (room.stage != RoomStage::Playing || room.host == kNobody) continue;
        if (room.unansweredQuestions >= kQuestionsWithoutAnswer && IsHostMissed(room))
            silent.push_back(room.AtSeat(room.host)->connection);
        ++room.unansweredQuestions;
        Send(room, wire::kAskHost, "", {room.host});
    }
    for (int connection : silent)
        Disconnect(connection);
}

void Relay::HandleSeated(RelayRoom& room, RelayMember& member) {
    if (member.state != MemberState::Arriving || room.stage == RoomStage::Lobby) return;
    member.state = room.stage == RoomStage::Playing ? MemberState::CatchingUp : MemberState::Here;
    if (room.stage == RoomStage::Finished) SendHistory(room, member.seat);
    RestoreHost(room);
    ChooseHost(room);
    SendPresence(room);
    if (member.IsSpectator()) Send(room, wire::kSpectatorCount, std::to_string(SpectatorCount(room)));
    if (member.state == MemberState::CatchingUp)
        Send(room, member.IsSpectator() ? wire::kSpectatorJoined : wire::kPlayerRejoined, std::to_string(member.seat),
             {room.host});
    ResumeUnderNewHost(room);
    StartWhenSeated(room, /*outOfPatience=*/false);
}

void Relay::StartWhenSeated(RelayRoom& room, bool outOfPatience) {
    if (room.stage != RoomStage::Seating) return;
    room.outOfPatience |= outOfPatience;
    const auto isSeated = [](const RelayMember& member) { return member.state == MemberState::Here; };
    const bool anybody =
        std::ranges::any_of(room.members, [&](auto& member) { return !member.isGuest && isSeated(member); });
    const bool everybody =
        std::ranges::all_of(room.members, [&](auto& member) { return member.quit || isSeated(member); });
    if (!anybody || !(everybody || room.outOfPatience)) return;
    room.stage = RoomStage::Playing;
    ChooseHost(room);
    room.hostIsNew = false;
    SendPresence(room);
    for (auto& member : room.members)
        if (isSeated(member)) Send(room, wire::kAllSeated, "", {member.seat});
}

void Relay::HandleHostCommand(RelayRoom& room, int opCode, const hosted::SeatIds& to) {
    const auto command = OpCode(opCode);
    room.lastHost = room.host;
    if (command == OpCode::SendGameData) {
        for (auto& member : room.members)
            if (member.state == MemberState::CatchingUp && hosted::Contains(to, member.seat))
                member.state = MemberState::Here;
    } else if (to.empty() && (command == OpCode::FinishGame || command == OpCode::GodModeFinishGame)) {
        room.stage = RoomStage::Finished;
        // No snapshot will come any more. The history has the end, too.
        for (auto& member : room.members)
            if (member.state == MemberState::CatchingUp) {
                member.state = MemberState::Here;
                SendHistory(room, member.seat);
            }
        room.onOver();
    }
}

void Relay::CloseAbandonedRooms() {
    server_.After(kSweepSeconds, [this] { CloseAbandonedRooms(); });
    for (auto next = rooms_.begin(); next != rooms_.end();) {
        RelayRoom& room = (next++)->second;
        const auto isPresent = [](const RelayMember& member) { return member.connection && !member.IsSpectator(); };
        const auto mayReturn = [](const RelayMember& member) {
            return !member.isGuest && !member.IsSpectator() && !member.quit;
        };
        if (std::ranges::any_of(room.members, isPresent)) room.lastHosted = server_.Now();
        const bool givenUp = room.IsRunning() && std::ranges::none_of(room.members, mayReturn);
        if (!givenUp && double(server_.Now() - room.lastHosted) / 1000 < Seconds("abandoned")) continue;
        if (givenUp && room.stage == RoomStage::Playing) PayForsakenMatch(server_, room);
        Send(room, wire::kStartRefused, "");
        Close(room);
    }
}

void Relay::HearSpeech(const std::string& id, int seat) {
    if (const RelayRoom* room = Find(id); room && room->guests) room->guests->HearSpeech(seat);
}

std::optional<int> Relay::SeatOf(const std::string& id, std::int64_t player) {
    RelayRoom* room = Find(id);
    const RelayMember* member = room ? room->Find(player) : nullptr;
    return member && !member->quit ? std::optional(member->seat) : std::nullopt;
}

std::vector<int> Relay::PracticeSeats(const std::string& id) {
    std::vector<int> seats;
    if (const RelayRoom* room = Find(id))
        for (auto& member : room->members)
            if (member.isGuest) seats.push_back(member.seat);
    return seats;
}

/// A match that is over is returned to for its result.
bool Relay::CanRejoin(const std::string& id, std::int64_t player) {
    const auto seat = SeatOf(id, player);
    if (!seat || *seat > kGodSeat) return false;
    RelayRoom& room = *Find(id);
    return room.IsRunning() || room.Find(player)->forfeited || (room.stage == RoomStage::Finished && !room.paid);
}

bool Relay::IsPublic(const RelayRoom& room) const {
    return room.group || MatchTypeNamed(server_, room.type).Get("tv_available", false);
}

bool Relay::IsPlaying(std::int64_t player) const {
    return std::ranges::any_of(rooms_, [&](auto& entry) {
        const RelayRoom& room = entry.second;
        return room.IsRunning() && std::ranges::any_of(room.members, [&](const RelayMember& member) {
                   return member.player == player && member.seat <= kGodSeat && !member.quit &&
                          member.state != RelayMember::State::Away;
               });
    });
}

bool Relay::IsSeated(std::int64_t player) const {
    return std::ranges::any_of(rooms_, [&](auto& entry) {
        return entry.second.stage != RoomStage::Finished &&
               std::ranges::any_of(entry.second.members, [&](const RelayMember& member) {
                   return member.player == player && !member.IsSpectator() && !member.quit;
               });
    });
}

bool Relay::CanBeWatched(const RelayRoom& room) { return room.stage == RoomStage::Playing && room.host != kNobody; }

bool Relay::CanBeWatched(const std::string& id) { return Find(id) && CanBeWatched(*Find(id)); }

std::vector<LiveMatch> Relay::LiveMatches() const {
    std::vector<LiveMatch> matches;
    for (auto& [id, room] : rooms_) {
        if (!CanBeWatched(room) || !IsPublic(room)) continue;
        LiveMatch& match =
            matches.emplace_back(LiveMatch{.id = *match::Guid::Parse(id),
                                           .start = match::DateTime(std::chrono::milliseconds(room.start)),
                                           .spectators = SpectatorCount(room),
                                           .group = room.group});
        for (auto& member : room.members) {
            if (member.seat < kGodSeat) match.players.push_back(member.player);
            if (member.seat == kGodSeat) match.master = member.player;
        }
    }
    return matches;
}

}  // namespace practice
