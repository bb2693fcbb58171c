// The part of MatchRooms that serves spectators: the lists of live matches, joining one, and making one VIP.
#include "match/transport/contract/spectators.h"
#include "practice/match/match_rooms.h"

namespace practice {

using namespace match;

namespace {

// Ids are counted up from here, one for each join of a room.
constexpr int kFirstSpectatorId = 1000;  // no seat has such an id
constexpr int kAudienceOfSpecialMatch = 12;

// Only the response type has to be named; the reason's type is deduced, so the same helper answers
// both for joining and for the VIP tag.
template <class R, class Reason> Message RefusalFor(const Guid& matchId, Reason reason) {
    R response{.reason = reason};
    response.MatchId = matchId;
    return GeneralResponseModel<R>{response};
}

/// Nobody can watch a match that they play in.
std::vector<LiveMatch> WithoutOwn(std::int64_t player, std::vector<LiveMatch> matches) {
    std::erase_if(matches, [player](const LiveMatch& match) {
        return match.master == player || std::ranges::count(match.players, player) > 0;
    });
    return matches;
}

}  // namespace

// A player's own matches are removed before a page is built. The first list holds LiveMatches
// alone; the four under tv/ append hostedMatches as well.
void MatchRooms::AddLiveMatchRoutes() {
    server_.Get("/api/match/",
                [this](Call& call) { return LiveMatchesPage(call, WithoutOwn(call.player, LiveMatches())); });
    auto addOlderList = [this](const std::string& path, OlderListKind kind, OlderListOrder order) {
        // Kind and order are copied into the handler, because it runs long after addOlderList has
        // returned and references to its parameters would dangle.
        server_.Get("/api/match/tv/" + path, [=, this](Call& call) {
            std::vector<LiveMatch> matches = LiveMatches();
            // The callback may be unset, so it is tested before the call.
            if (hostedMatches) std::ranges::move(hostedMatches(), std::back_inserter(matches));
            return OlderLiveMatchesPage(call, WithoutOwn(call.player, std::move(matches)), kind, order);
        });
    };
    addOlderList("top_games/", OlderListKind::Random, OlderListOrder::Top);
    addOlderList("most_recent/", OlderListKind::Random, OlderListOrder::Recent);
    addOlderList("group/top_games/", OlderListKind::Group, OlderListOrder::Top);
    addOlderList("group/most_recent/", OlderListKind::Group, OlderListOrder::Recent);
}

// A match type that says nothing about "tv_available" is not public.
bool MatchRooms::IsPublic(const Room& room) const {
    return MatchTypeNamed(server_, room.type).Get("tv_available", false);
}

/// People's matches first.
std::vector<LiveMatch> MatchRooms::LiveMatches() {
    std::vector<LiveMatch> matches;
    // Exhibitions are listed by the second loop, also while they have a room, so a room without
    // people is passed over here.
    for (auto& [id, room] : rooms_) {
        if (room.people.empty() || !room.table->Begun() || room.table->Finished() || !IsPublic(room)) continue;
        // The spectators shown are the room's made-up audience plus the connected watchers: 12 and
        // 3 give 15. The master is 0 when the room has no entry at that index.
        matches.push_back({.id = id,
                           .start = room.start,
                           .players = room.all,
                           .master = room.all.size() > kMaster ? room.all[kMaster] : 0,
                           .special = room.special,
                           .spectators = room.audience + PresentWatchers(room)});
    }
    // The listed number already includes the exhibition's audience, and WakeExhibition copies the
    // same number into the room. So only connected watchers are added; adding room->audience too
    // would count it twice.
    for (LiveMatch& match : exhibitions_.Listed()) {
        if (const Room* room = RoomOf(match.id)) match.spectators += PresentWatchers(*room);
        matches.push_back(std::move(match));
    }
    return matches;
}

// An exhibition needs no room yet to be watchable, since Watch makes one. A room is asked first,
// so a finished one says no even if the exhibition can still be found. Whether the player sits in
// the match is left to Watch.
bool MatchRooms::CanBeWatched(const std::string& id) {
    const Guid guid = Guid::Parse(id).value_or(Guid());
    if (const Room* room = RoomOf(guid)) return !room->table->Finished() && IsPublic(*room);
    return exhibitions_.Find(guid) != nullptr;
}

/// Plays an exhibition up to the present. `Advance` drops its room again as soon as nobody watches.
MatchRooms::Room* MatchRooms::WakeExhibition(const Guid& id) {
    // Null tells Watch that there is nothing to join, which it answers like a finished match.
    const LiveMatch* match = exhibitions_.Find(id);
    if (!match) return nullptr;
    const std::string type = match->master ? "server_authoritative_god" : "server_authoritative";
    Make(id, type, {}, match->players, match->master, match->seed);
    // Make must have filed the room under this id, as the result is used without a check.
    Room& room = *RoomOf(id);
    room.start = match->start;
    room.special = match->special;
    room.audience = match->spectators;
    room.table->Advance(room.start);
    // The present is read once, so the time spent catching up does not move the goal. With a start
    // at 100, steps due at 105, 112 and 130 and a present of 120, the table advances at 100, 105
    // and 112, and 130 stays pending. The match may end on the way, so callers must check
    // Finished.
    for (const DateTime now = Now(); room.table->Due() <= now && !room.table->Finished();)
        room.table->Advance(room.table->Due());
    return &room;
}

void MatchRooms::Watch(Connection& connection, const JoinSpectatorToRoomRequest& join) {
    using enum CannotJoinAsSpectatorReason;
    auto refuse = [&](auto reason) {
        connection.Send(RefusalFor<CannotJoinAsSpectatorResponse>(join.matchId, reason));
    };
    Room* room = RoomOf(join.matchId);
    if (!room) room = WakeExhibition(join.matchId);
    if (!room || room->table->Finished()) return refuse(MatchFinished);
    if (!IsPublic(*room)) return refuse(FeatureDisabled);
    // People are compared by player, not by connection, so a second device of a seated player is
    // refused too.
    if (std::ranges::count(room->people, connection.player, &Person::player)) return refuse(CannotSpectateOwnMatch);

    // This comes after the last refusal, so a refused request leaves the connection's room and
    // seat as they were.
    Leave(connection);
    connection.room = room;
    connection.seat = Referee::kWatchers;
    // The recap brings the newcomer up to date. Its start message is replaced by a copy that
    // carries this spectator's own id: the first to join gets 1000, the third 1002, because the
    // counter rises only after the loop.
    for (auto& message : room->table->Recap(Referee::kWatchers)) {
        if (auto* snapshot = message.Body<SpectatorStartGameResponse>()) {
            GeneralResponseModel<SpectatorStartGameResponse> own{*snapshot};
            own.response.spectatorId = kFirstSpectatorId + room->watchers;
            message = own;
        }
        connection.Send(message);
    }
    // Room and seat are set by now, so the broadcast counts the newcomer among those present.
    ++room->watchers;
    CountWatchers(*room);
}

// Counted afresh from the connections, so there is no second number to keep in step when somebody
// leaves. A player's connection to the room has another seat and doesn't count.
int MatchRooms::PresentWatchers(const Room& room) const {
    return int(std::ranges::count_if(connections_, [&](auto& connection) {
        return connection.second.room == &room && connection.second.seat == Referee::kWatchers;
    }));
}

// Both numbers include the audience. With an audience of 12, five joins and three watchers still
// connected, 15 are present and the total is 17.
void MatchRooms::CountWatchers(Room& room) {
    room.table->Broadcast(SpectatorPresenceResponse{.presentSpectatorCount = room.audience + PresentWatchers(room),
                                                    .totalSpectatorCount = room.audience + room.watchers});
}

void MatchRooms::MakeSpecial(Connection& connection, const MakeMatchVipRequest& request) {
    using enum CannotTagMatchAsVipReason;
    auto refuse = [&](auto reason) {
        connection.Send(RefusalFor<CannotTagMatchAsVipResponse>(request.matchId, reason));
    };
    Room* room = connection.room;
    if (!room || connection.seat == Referee::kWatchers || room->table->Id() != request.matchId)
        return refuse(PlayerNotInMatch);
    // Checked before the payment, so a match that is special already costs nobody anything.
    if (room->special) return refuse(AlreadyVip);
    if (!IsPublic(*room) || room->table->Finished()) return refuse(FeatureDisabled);

    // The cost names its currency by id while Take wants a name, hence the search through the
    // currencies. Take throws before it changes the wallet, so a player who can't pay keeps
    // everything and the room stays ordinary.
    const Json cost = MatchTypeNamed(server_, room->type)["tag_as_special_cost"];
    try {
        for (auto& currency : server_.Data("currencies.json").Items())
            if (currency["id"] == cost["currency"])
                server_.players.Take(connection.player, currency["name"].String(), cost["amount"].Int());
    } catch (const Refusal&) {
        return refuse(InsufficientWallet);
    }
    room->special = true;
    // Set before CountWatchers, so that its broadcast shows the new audience: 14 when two people
    // watch.
    room->audience = kAudienceOfSpecialMatch;
    room->table->Broadcast(MatchTaggedAsVipResponse{.taggedByPlayerId = connection.seat});
    CountWatchers(*room);
}

}  // namespace practice
