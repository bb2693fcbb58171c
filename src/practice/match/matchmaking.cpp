#include "practice/features.h"
#include "practice/match/entry_fees.h"
#include "practice/match/match_discounts.h"
#include "practice/match/match_rooms.h"
#include "practice/relay/relay.h"
#include "practice/voice.h"

namespace practice {
namespace {

/// Where people wait until ten are found. It has the id of the match to come.
struct Lobby {
    match::Guid id = match::Guid::New();
    std::string type;
    std::vector<Client> people;  // on the devices that they search with
    std::vector<std::int64_t> others;
    std::vector<std::string> places;             // of the match-making sockets, by their ids
    std::map<std::int64_t, std::int64_t> costs;  // what each of the people was told
    std::int64_t master = 0;                     // the one of the people who leads the match
    bool filling = false;
    bool waitedForCompany = false;

    bool IsLed() const { return type.ends_with("_god"); }
    bool HasFreeSeat() const { return people.size() + others.size() - (master ? 1 : 0) < kSeats; }
    bool HasSeatForPerson() const { return HasFreeSeat() || !others.empty(); }
};

class MatchMaker {
public:
    MatchMaker(Server& server, Relay& relay) : server_(server), relay_(relay), rooms_(server) {
        rooms_.hostedMatches = [&relay] { return relay.LiveMatches(); };
        server.players.isPlaying = {[this](auto player) { return rooms_.IsPlaying(player); },
                                    [&relay](auto player) { return relay.IsPlaying(player); }};
        server.players.hasSeat.push_back([this, &relay](auto player) {
            const auto isOther = [&](const Lobby& lobby) { return std::ranges::count(lobby.others, player) > 0; };
            return rooms_.IsSeated(player) || relay.IsSeated(player) || std::ranges::any_of(lobbies_, isOther);
        });
        auto& space = server.Space("/");
        space.refuse = [this](Member& member) -> std::optional<Json> {
            const Client client = server_.ClientOf(member.request.Header("authorization"));
            member.player = client.player;
            member.device = client.device;
            return member.player ? std::nullopt : std::optional(Json{{"message", "NOT AUTHORIZED"}});
        };
        space.events["join_match_make_lobby"] = [this](Member& member, const Json::List& arguments) {
            for (auto& lobby : lobbies_)
                if (!arguments.empty() && arguments[0]["match_uuid"] == Json(lobby.id.Text()) &&
                    IsWaiting(lobby, member.player)) {
                    lobby.places.push_back(member.id);
                    member.Emit("joined_match", {LobbyJson(lobby)});
                    if (!std::exchange(lobby.filling, true)) Fill(lobby.id);
                }
            return Json();
        };
        space.left = [this](Member& member, const std::string&) {
            for (auto& lobby : lobbies_)
                if (std::erase(lobby.places, member.id)) return Leave(member.player);
        };
        AddRoutes();
        EntryFees::ReturnAll(server_);
    }

private:
    static bool IsWaiting(const Lobby& lobby, std::int64_t player) {
        return std::ranges::find(lobby.people, player, &Client::player) != lobby.people.end();
    }

    Json LobbyJson(const Lobby& lobby) const {
        Json all = Json::Array();
        for (auto& person : lobby.people)
            if (person.player != lobby.master) all.Add(std::to_string(person.player));
        for (auto player : lobby.others)
            all.Add(std::to_string(player));
        return {{"players", all}, {"player", all}, {"match_uuid", lobby.id.Text()}};
    }
    void EmitToLobby(const Lobby& lobby, const char* event) {
        for (auto& member : std::vector(server_.Space("/").members))
            if (std::ranges::find(lobby.places, member->id) != lobby.places.end())
                member->Emit(event, {LobbyJson(lobby)});
    }

    /// Whether a person is online who is neither in this lobby nor in a match.
    bool MayGetCompany(const Lobby& lobby) {
        return std::ranges::any_of(server_.Space("/social").members, [&](auto& member) {
            return member->player && !IsWaiting(lobby, member->player) && !rooms_.RunningFor(member->player);
        });
    }

    /// One after another comes in, until the table is full.
    void Fill(const match::Guid& id, double extraSeconds = 0) {
        auto rules = rooms_.Rules();
        double wait = std::uniform_real_distribution<>(0.4, 1.6)(server_.random) * rules.filling / kSeats / rules.speed;
        server_.After(wait + extraSeconds / rules.speed, [this, id] {
            auto lobby = std::ranges::find(lobbies_, id, &Lobby::id);
            if (lobby == lobbies_.end()) return;
            const bool lastSeat = lobby->people.size() == 1 && lobby->others.size() == kSeats - 2;
            if (lastSeat && MayGetCompany(*lobby) && !std::exchange(lobby->waitedForCompany, true))
                return Fill(id, rooms_.Rules().company);
            if (lobby->HasFreeSeat()) {
                lobby->others.push_back(PickPracticePerson(*lobby));
                EmitToLobby(*lobby, "user_joined_lobby");
                return Fill(id);
            }
            Lobby full = std::move(*lobby);
            lobbies_.erase(lobby);
            for (auto& person : full.people)
                EntryFees::Take(server_, full.id.Text(), person.player, full.costs[person.player]);
            if (full.IsLed() && !full.master) full.master = PickPracticePerson(full);
            rooms_.Make(full.id, full.type, full.people, full.others, full.master);
            EmitToLobby(full, "match_made");
        });
    }

    std::int64_t PickPracticePerson(const Lobby& lobby) {
        const auto people = server_.players.PeopleToSeat();
        return *std::ranges::find_if(people, [&](auto player) { return !std::ranges::count(lobby.others, player); });
    }

    static void CheckEntry(Call& call, const Json& type, bool asMaster) {
        if (!type["is_active"].Or(false)) throw Refusal(403, "server_not_available");
        if (asMaster && call.players.Profile(call.player).Get("cup", 0) < type.Get("god_minimum_cup", 0))
            throw Refusal(403, "not_enough_cups", "برای گرداننده‌شدن جام کافی نداری");
        if (call.players.Amount(call.player, "coin") < EntryCost(call.server, type, asMaster))
            throw Refusal(403, "not_enough_credits", "سکهٔ کافی نداری");
    }

    /// On another device, which is still connected. Until it is gone, only its word counts.
    bool SearchesElsewhere(const Call& call) {
        const auto isThere = [&](const Client& person) {
            return std::ranges::any_of(server_.Space("/").members, [&](auto& member) {
                return member->player == person.player && IsSameDevice(member->device, person.device);
            });
        };
        return std::ranges::any_of(lobbies_, [&](const Lobby& lobby) {
            const auto person = std::ranges::find(lobby.people, call.player, &Client::player);
            return person != lobby.people.end() && !IsSameDevice(person->device, call.device) && isThere(*person);
        });
    }

    void Leave(std::int64_t player) {
        for (auto& lobby : lobbies_)
            if (lobby.master == player) lobby.master = 0;
        for (auto& lobby : lobbies_)
            if (std::erase_if(lobby.people, [&](auto& person) { return person.player == player; }))
                EmitToLobby(lobby, "user_left_lobby");
        std::erase_if(lobbies_, [](auto& lobby) { return lobby.people.empty(); });
    }

    const Json& Type(const std::string& key, const Json& value) const {
        for (auto& type : server_.Data("match_types.json").Items())
            if (type[key] == value) return type;
        throw Refusal(404, "not_found", "چنین بازی‌ای نیست");
    }

    void AddRoutes() {
        AddTypeRoutes();
        AddQueueRoutes();
        AddRunningMatchRoutes();
        AddToolRoutes();
    }

    void AddTypeRoutes() {
        server_.Get("/api/match/type/", [](Call& call) { return MatchTypesWithDiscounts(call.server); });
        server_.Get("/v1/api/match/type/{name}/", [this](Call& call) {
            return Json{{"id", Type("name", call.path["name"])["id"]}, {"json_config", Json::Array()}};
        });
        server_.Get("/api/match/type/match_make_info/", [this](Call&) { return ListWaiting(); });
        server_.Get("/api/match/type/{id}/can_join/", [this](Call& call) { return CanJoin(call, false); });
        server_.Get("/api/match/type/{id}/can_join_god/", [this](Call& call) { return CanJoin(call, true); });
    }

    Json ListWaiting() const {
        Json waiting = Json::Array();
        for (auto& lobby : lobbies_)
            for (auto& person : lobby.people)
                waiting.Add(std::to_string(person.player));
        return {{"matchmaking_info", {{"player", waiting}}}};
    }

    Json CanJoin(Call& call, bool asMaster) {
        const Json& type = Type("id", call.Id());
        // Where this server runs the match, the queue refuses, and the client then offers the way back.
        if (type.Get("hosted", false) && call.players.IsPlaying(call.player)) throw Refusal(403, "ALREADY_IN_GAME");
        // Players and masters pay differently for a match with a master, and only the queue is told who asks.
        const bool isCheckedByQueue = !asMaster && type["name"] == Json("server_authoritative_god");
        if (!isCheckedByQueue) CheckEntry(call, type, asMaster);
        return type.Get("hosted", false) ? RelayServers(call) : Servers();
    }

    /// For a hosted match, unless that would put another device of the player out.
    Json RelayServers(const Call& call) {
        if (relay_.IsUsedElsewhere({call.player, call.device})) throw Refusal(403, "ALREADY_IN_GAME");
        return relay_.Servers();
    }

    /// For a match that this server runs.
    Json Servers() { return {{"servers", Json::Array({VoiceServerEntry(server_)})}}; }

    void AddQueueRoutes() {
        server_.Post("/api/match/type/{id}/join_matchmaking/", [this](Call& call) { return JoinQueue(call); });
        server_.Post("/api/match/type/{id}/leave_matchmaking/", [this](Call& call) {
            if (!SearchesElsewhere(call)) Leave(call.player);
            Answer nothing("", "application/json");
            nothing.status = 204;
            return nothing;
        });
    }

    Answer JoinQueue(Call& call) {
        const Json& type = Type("id", call.Id());
        if (SearchesElsewhere(call) || call.players.IsPlaying(call.player) || rooms_.HoldsBack(call.player))
            return {Json{{"code", "ALREADY_IN_GAME"}}, 208};
        const bool master = call.Query("team", "player") == "god";
        if (master && !type["name"].String().ends_with("_god")) throw Refusal(400, "no_game_master");
        CheckEntry(call, type, master);
        rooms_.GiveUpSeat(call.player);
        Leave(call.player);

        Lobby& lobby = OpenLobby(type["name"].String(), master);
        if (!master && !lobby.HasFreeSeat()) lobby.others.pop_back();  // a practice player gives way
        lobby.people.push_back({call.player, call.device});
        lobby.costs[call.player] = EntryCost(call.server, type, master);
        if (master) lobby.master = call.player;

        Json ticket = LobbyJson(lobby);
        ticket.Set("lobby_uuid", lobby.id.Text());
        ticket.Set("user_id", std::to_string(call.player));
        ticket.Set("user_label", master ? "god" : "player");
        return {Json{{"ticket", ticket}}, 202};
    }

    /// A lobby with a place for one more, a new one if need be.
    Lobby& OpenLobby(const std::string& type, bool forMaster) {
        auto open = std::ranges::find_if(lobbies_, [&](auto& lobby) {
            return lobby.type == type && (forMaster ? !lobby.master : lobby.HasSeatForPerson());
        });
        return open == lobbies_.end() ? lobbies_.emplace_back(Lobby{.type = type}) : *open;
    }

    void AddRunningMatchRoutes() {
        server_.Post("/api/match/{id}/re_join/", [this](Call& call) {
            if (relay_.CanRejoin(call.path["id"], call.player)) return relay_.Servers();
            auto* table = rooms_.Find(call.path["id"]);
            if (!table || rooms_.RunningFor(call.player) != table)
                throw Refusal(404, "match_finished", "این بازی تمام شده است");
            return Servers();
        });
        server_.Post("/api/match/{id}/can_spectate/", [this](Call& call) {
            if (relay_.CanBeWatched(call.path["id"])) return RelayServers(call);
            if (!rooms_.CanBeWatched(call.path["id"])) throw Refusal(404, "match_finished", "این بازی تمام شده است");
            return Servers();
        });
    }

    /// For tests and tools: what is being played, and how the next matches are to be, as in {"speed": 50}.
    void AddToolRoutes() {
        server_.Get("/practice/matches/", [this](Call&) { return rooms_.List(); }, Access::Anyone);
        server_.Post(
            "/practice/matches/",
            [this](Call& call) {
                rooms_.ChangeRules(call.body);
                return Json::Object();
            },
            Access::Anyone);
        server_.Post(
            "/practice/matches/cut/",
            [this](Call&) {
                rooms_.CloseConnections();
                return Json::Object();
            },
            Access::Anyone);
    }

    Server& server_;
    Relay& relay_;
    MatchRooms rooms_;
    VoiceRooms voice_{server_, rooms_, relay_};
    std::vector<Lobby> lobbies_;
};

}  // namespace

void MatchMaking(Server& on) { on.Keep(std::make_shared<MatchMaker>(on, Hosted(on))); }

}  // namespace practice
