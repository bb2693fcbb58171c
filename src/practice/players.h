#pragma once

namespace practice {

using engine::Json;
class Server;
struct Client;

/// The players as all features see them: those with an account, and the simulated players of
/// resources/practice/players.json.
class Players {
public:
    explicit Players(Server& server) : server_(server) {}

    /// A new account; `account` holds those of "device", "mobile" and "email" that are known.
    std::int64_t New(const Json& account);
    /// By "username", "device", "mobile" or "email", the newest first.
    std::vector<std::int64_t> With(const std::string& column, const std::string& value);
    /// By the ID that players give each other, "ZUV-00101", in any case. 0 when it is nobody's.
    std::int64_t WithZolvaneId(const std::string& zolvaneId);
    void Link(std::int64_t player, const std::string& column, const std::string& value);
    bool Exists(std::int64_t player);

    /// The profile record: "profile_name", "avatar", "cup" and so on. Changes are merged into it.
    Json Profile(std::int64_t player);
    void Change(std::int64_t player, const Json& changes);
    /// The public part of a profile.
    Json Card(std::int64_t player);
    /// The player's own object, with the device's tokens and the wallet.
    Json Own(const Client& client);

    /// 0 offline, 1 online, 2 in a match. Simulated players change their state by the clock.
    int State(std::int64_t player);
    /// Whether a person is at a match's table; each kind of match adds its answer.
    std::vector<std::function<bool(std::int64_t player)>> isPlaying;
    bool IsPlaying(std::int64_t player) const;
    /// Whether somebody, who may be simulated, has a seat at a table or in a lobby; each kind of match adds its answer.
    std::vector<std::function<bool(std::int64_t player)>> hasSeat;
    bool IsSeated(std::int64_t player) const;
    /// Called when a player looks at the own friends.
    std::vector<std::function<void(std::int64_t player)>> friendListListeners;
    std::vector<std::int64_t> People();  // the ids of the simulated players
    /// The same in a random order, and those who have a seat already last: nobody is in two places at once, as long as
    /// there are enough people.
    std::vector<std::int64_t> PeopleToSeat();
    bool IsPracticePerson(std::int64_t player);  // one of these

    // The wallet: amounts by the names in resources/practice/currencies.json.
    Json Wallet(std::int64_t player);  // as the client reads it
    std::int64_t Amount(std::int64_t player, const std::string& currency);
    void Give(std::int64_t player, const std::string& currency, std::int64_t amount);
    /// Throws a Refusal when the player has too little.
    void Take(std::int64_t player, const std::string& currency, std::int64_t amount);
    /// All "items" of a reward: [{"amount": 5, "currency": {"name": "coin"}}]
    void Reward(std::int64_t player, const Json& package);

    /// The level that belongs to a player's maturity, with the next one.
    Json Level(std::int64_t maturity);

private:
    Server& server_;
};

}  // namespace practice
