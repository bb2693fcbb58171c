// Tickets wait in a pool for a few seconds; then practice players take the seats that are left.
#include "practice/match/entry_fees.h"
#include "practice/match/match_discounts.h"
#include "practice/relay/relay.h"

namespace practice {
namespace {

constexpr int kSmallestTable = 4;

class RelayMatchMaker {
public:
    RelayMatchMaker(Server& server, Relay& relay) : server_(server), relay_(relay) {
        relay.OnCall("ticket", [this](std::int64_t player, const Json& ticket) { return AddTicket(player, ticket); });
        relay.OnCall("find_match_with_god_test",
                     [this](std::int64_t player, const Json&) { return AddMaster(player); });
        relay.disconnectListeners.push_back([this](std::int64_t player) { Withdraw(player); });
    }

private:
    struct Pool {
        int number = 0;
        std::string type;
        int size = 0;
        std::optional<int> version;  // none while only a game master waits
        std::vector<std::int64_t> people;
        std::int64_t master = 0;
        std::string mastersRoom;
        bool waitedForCompany = false;
    };

    const Json& TypeOf(const Json& ticket) const {
        if (ticket["matchType"] == Json(hosted::relay::kTestMatchType)) return MatchTypeNamed(server_, "simple");
        const auto& types = server_.Data("match_types.json").Items();
        const auto type = std::ranges::find_if(types, [&](auto& known) { return known["id"] == ticket["matchType"]; });
        if (type == types.end() || (*type)["name"] == Json(kFriendlyTypeName)) throw Refusal(404, "No such match type");
        return *type;
    }

    Json AddTicket(std::int64_t player, const Json& ticket) {
        const Json& type = TypeOf(ticket);
        CheckEntry(player, type, /*asMaster=*/false);
        Withdraw(player);
        const std::string name = type["name"].String();
        const int size = std::clamp(ticket.Get("maxLobbySize", kSeats), kSmallestTable, kSeats);
        const int version = ticket.Get("minVersion", 0);
        Pool& pool = PoolFor(name, size, [&](const Pool& open) {
            return open.version.value_or(version) == version && std::ssize(open.people) < size;
        });
        pool.version = version;
        pool.people.push_back(player);
        return Json::Object();
    }

    Json AddMaster(std::int64_t player) {
        const Json& type = MatchTypeNamed(server_, "simple_god");
        CheckEntry(player, type, /*asMaster=*/true);
        if (server_.players.Profile(player).Get("cup", 0) < type.Get("god_minimum_cup", 0)) return Json();
        Withdraw(player);
        RelayRoom& room = relay_.Open("simple_god");
        room.admits = [player](RelayRoom&, std::int64_t other) { return other == player; };
        room.onLeft = [this](RelayRoom& left, std::int64_t) { relay_.Close(left); };
        Pool& pool = PoolFor("simple_god", kSeats, [](const Pool& open) { return !open.master; });
        pool.master = player;
        pool.mastersRoom = room.RawId();
        return {{"id", room.RawId()}};
    }

    void CheckEntry(std::int64_t player, const Json& type, bool asMaster) {
        if (!type.Get("hosted", false) || !type.Get("is_active", false)) throw Refusal(403, "server_not_available");
        if (server_.players.Amount(player, "coin") < EntryCost(server_, type, asMaster))
            throw Refusal(403, "not_enough_credits");
    }

    Pool& PoolFor(const std::string& type, int size, const std::function<bool(const Pool&)>& hasRoom) {
        for (auto& pool : pools_)
            if (pool.type == type && pool.size == size && hasRoom(pool)) return pool;
        FillAfter(relay_.Seconds("filling"), ++lastPool_);
        return pools_.emplace_back(Pool{.number = lastPool_, .type = type, .size = size});
    }

    void Withdraw(std::int64_t player) {
        for (auto& pool : pools_) {
            std::erase(pool.people, player);
            if (pool.master == player) pool.master = 0;
        }
        std::erase_if(pools_, [](auto& pool) { return pool.people.empty() && !pool.master; });
    }

    /// Whether a person is at home who might search too.
    bool MayGetCompany(const Pool& pool) {
        return std::ranges::any_of(server_.Space("/social").members, [&](auto& member) {
            return member->player && member->player != pool.master && !hosted::Contains(pool.people, member->player);
        });
    }

    void FillAfter(double seconds, int number) {
        server_.After(seconds, [this, number] {
            const auto pool = std::ranges::find(pools_, number, &Pool::number);
            if (pool == pools_.end()) return;
            if (MayGetCompany(*pool) && !std::exchange(pool->waitedForCompany, true))
                return FillAfter(relay_.Seconds("company"), number);
            const Pool full = std::move(*pool);
            pools_.erase(pool);
            MakeMatch(full);
        });
    }

    void MakeMatch(const Pool& pool) {
        const std::vector<std::int64_t> guests = server_.players.PeopleToSeat();
        std::vector<std::int64_t> players = pool.people;
        players.insert(players.end(), guests.begin(), guests.begin() + pool.size - std::ssize(pool.people));
        std::ranges::shuffle(players, server_.random);

        RelayRoom& room = relay_.Open(pool.type);
        for (auto player : players)
            relay_.Seat(room, player, /*isGuest=*/!hosted::Contains(pool.people, player));
        if (pool.type.ends_with("_god"))
            relay_.Seat(room, pool.master ? pool.master : guests[std::size_t(pool.size)], /*isGuest=*/!pool.master,
                        hosted::kGodSeat);
        relay_.BeginMatch(room);

        for (auto person : pool.people) {
            Charge(person, room, /*asMaster=*/false);
            relay_.Push(person, {{"matched", room.RawId()}});
        }
        if (RelayRoom* waiting = pool.master ? relay_.Find(pool.mastersRoom) : nullptr) {
            Charge(pool.master, room, /*asMaster=*/true);
            const Json report{{"previous_match_id", pool.mastersRoom}, {"next_match_id", room.RawId()}};
            relay_.Send(*waiting, hosted::relay::kMatchedForGod, report.Text());
        }
    }

    void Charge(std::int64_t player, const RelayRoom& room, bool asMaster) {
        EntryFees::Take(server_, room.id, player, EntryCost(server_, MatchTypeNamed(server_, room.type), asMaster));
    }

    static constexpr int kSeats = match::rules::kSeats;
    Server& server_;
    Relay& relay_;
    std::vector<Pool> pools_;
    int lastPool_ = 0;
};

}  // namespace

void RelayMatchMaking(Server& on, Relay& relay) { on.Keep(std::make_shared<RelayMatchMaker>(on, relay)); }

}  // namespace practice
