/*
 * Gives the other features one view of players, whether they have an account or are simulated. A
 * profile is built in layers: the defaults for new players, then the simulated person, then the
 * stored changes. Card adds derived ids, level and state and strips private fields; Own adds
 * contacts, tokens and the wallet. Amounts go through Holdings, which also tells whether a lent
 * avatar may still be shown. The kinds of match plug in callbacks, from which State and
 * PeopleToSeat learn who is busy.
 */
#include "practice/players.h"

#include <random>

#include <charconv>

#include "engine/kernel/strings.h"
#include "practice/boards/crowd.h"
#include "practice/clans/clan_book.h"
#include "practice/server.h"
#include "practice/tokens.h"
#include "practice/wardrobe/holdings.h"

namespace practice {
namespace {

// Works on the top level only: a nested object is replaced whole. Changes that are no map, such as
// null, leave the target alone.
void Merge(Json& target, const Json& changes) {
    if (changes.IsMap())
        for (auto& [name, value] : changes.Members())
            target.Set(name, value);
}

Json SimulatedPlayer(const Server& server, std::int64_t player) {
    for (auto& person : server.Data("players.json").Items())
        if (person["id"] == Json(player)) return person;
    // People without an entry in the file are left to Crowd. Exists and State take a null result
    // to mean that the player isn't simulated.
    return Crowd::Profile(server, player);
}

/// Stable for a player, and different for each.
std::string Uuid(std::int64_t player) {
    // The generator's sequence is fixed by the C++ standard, so an id gives the same text after
    // every restart and nothing has to be stored. The literal 4 and a in the format are the
    // version and variant digits of a random UUID.
    std::mt19937_64 random(std::uint64_t(player) * 7919);
    auto a = random(), b = random();
    return fmt::format("{:08x}-{:04x}-4{:03x}-a{:03x}-{:012x}", a >> 32, a >> 16 & 0xffff, a & 0xfff, b >> 48 & 0xfff,
                       b & 0xffffffffffff);
}

/// The currency that an avatar is sold as; empty for one that everybody may choose.
std::string CurrencyOfAvatar(const Server& server, const Json& avatar) {
    const std::string currency = "avatar_" + avatar.Get("current", "");
    return CurrencyNamed(server, currency).IsNull() ? "" : currency;
}

/// "3 12:00:00" is three and a half days, "00:30:00" half an hour. Anything else is no loan.
std::int64_t LoanSeconds(const Json& duration) {
    constexpr std::int64_t kUnits[] = {1, 60, 3600, 86400};
    std::string text = duration.Or(std::string());
    // With one separator left, the parts are read from the right, seconds first: "3 12:00:00"
    // becomes 3:12:00:00, which is 12 * 3600 + 3 * 86400 = 302400.
    std::ranges::replace_if(text, [](char c) { return c == ' ' || c == '.'; }, ':');
    const auto parts = engine::Split(text, ':');
    if (parts.size() > std::size(kUnits) || !std::ranges::all_of(parts, engine::IsDigits)) return 0;
    std::int64_t seconds = 0;
    for (std::size_t i = 0; i < parts.size(); ++i)
        seconds += std::stoll(parts[parts.size() - 1 - i]) * kUnits[i];
    return seconds;
}

// Card removes these. Own lays the card over the full profile, so the player still receives them.
constexpr const char* kPrivateFields[] = {"age_range", "mode",   "session_number", "ads_count", "live_logging",
                                          "cohort",    "market", "highest_cup",    "own_avatar"};

}  // namespace

std::int64_t Players::New(const Json& account) {
    auto& store = server_.store;
    store.Run("INSERT INTO accounts (device, mobile, email) VALUES (?, ?, ?)",
              {account["device"], account["mobile"], account["email"]});
    // Must directly follow the insert, since another insert on the connection would change the
    // answer. The username is built from this id, "g57" for 57, and so needs a second statement.
    std::int64_t player = store.Run("SELECT last_insert_rowid()")[0][0].Int();
    store.Run("UPDATE accounts SET username = ? WHERE id = ?", {"g" + std::to_string(player), player});
    store.Set(player, "wallet", server_.Data("new_player.json")["wallet"]);
    // The clock gives milliseconds, the profile keeps seconds.
    Change(player, {{"created_time", server_.Now() / 1000}});
    return player;
}

std::vector<std::int64_t> Players::With(const std::string& column, const std::string& value) {
    std::vector<std::int64_t> players;
    // A column name can't be bound as a parameter and becomes part of the statement, so it has to
    // equal one of these. For another name the result is empty.
    for (auto known : {"username", "device", "mobile", "email"}) {
        if (column != known) continue;
        auto rows = server_.store.Run("SELECT id FROM accounts WHERE " + column + " = ? ORDER BY id DESC", {value});
        for (auto& row : rows)
            players.push_back(row[0].Int());
    }
    return players;
}

void Players::Link(std::int64_t player, const std::string& column, const std::string& value) {
    // As in With, the name becomes part of the statement; here an unexpected one throws.
    if (column != "mobile" && column != "email") throw std::invalid_argument(column);
    server_.store.Run("UPDATE accounts SET " + column + " = ? WHERE id = ?", {value, player});
}

bool Players::Exists(std::int64_t player) {
    return !SimulatedPlayer(server_, player).IsNull() ||
           !server_.store.Run("SELECT id FROM accounts WHERE id = ?", {player}).empty();
}

Json Players::Profile(std::int64_t player) {
    Json profile = server_.Data("new_player.json")["profile"];
    Merge(profile, SimulatedPlayer(server_, player));
    Json chosen = server_.store.Get(player, "profile");
    // Nobody can choose an avatar that is for sale without holding it, so one that isn't held now was lent.
    const std::string avatar = CurrencyOfAvatar(server_, chosen["avatar"]);
    // Only the returned copy falls back to the player's own avatar. The stored choice stays, so it
    // shows again once the player holds it again. Without an own avatar, the one from the lower
    // layers appears.
    if (!avatar.empty() && Holdings(server_, player).Amount(avatar) == 0) {
        const Json own = chosen["own_avatar"];
        chosen.Remove("avatar");
        if (!own.IsNull()) chosen.Set("avatar", own);
    }
    Merge(profile, chosen);
    return profile;
}

void Players::Change(std::int64_t player, const Json& changes) {
    Json profile = server_.store.Get(player, "profile");
    if (changes.Has("avatar")) {  // under a lent one stays the player's own, for when the loan ends
        const std::string before = CurrencyOfAvatar(server_, profile["avatar"]);
        // Only a free or owned avatar is remembered. After a free one, then a lent one, then a
        // second lent one, the free one is still kept. This must happen before Merge overwrites
        // the old avatar.
        if (before.empty() || Holdings(server_, player).Owns(before)) profile.Set("own_avatar", profile["avatar"]);
    }
    // Taken before the merge, with the old cup included, so a first drop from 500 to 480 still
    // records 500 as the highest.
    const int highest = std::max(profile.Get("highest_cup", 0), profile.Get("cup", 0));
    Merge(profile, changes);
    if (changes.Has("cup")) profile.Set("highest_cup", std::max(highest, profile.Get("cup", 0)));
    server_.store.Set(player, "profile", profile);
}

std::int64_t Players::WithZolvaneId(const std::string& zolvaneId) {
    // Without a hyphen, find gives npos, and adding 1 wraps it to 0, so the whole text is parsed.
    const std::string digits = zolvaneId.substr(zolvaneId.find('-') + 1);
    std::int64_t player = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), player);
    // Parsing alone is too lenient, so the text is compared with the card's. "zuv-00101" finds
    // player 101, "ZUV-101" finds nobody. An unparsable number stays 0.
    return Exists(player) && engine::EqualsIgnoringCase(Card(player)["zolvane_id"].String(), zolvaneId) ? player : 0;
}

Json Players::Card(std::int64_t player) {
    Json card = Profile(player);
    // Padded to at least five digits: 101 becomes 00101, and longer ids stay whole.
    const std::string number = fmt::format("{:05}", player);
    card.Set("id", player);
    card.Set("uuid", Uuid(player));
    card.Set("username", "g" + std::to_string(player));
    card.Set("zolvane_id", "ZUV-" + number);
    card.Set("app_id", "GLM-" + number);  // what the studio's other games link to
    card.Set("maturity_level", Level(card.Get("maturity", 0)));
    // Reads the level object set just before, so the two lines can't change places.
    card.Set("level", card["maturity_level"].Get("index", 1));
    card.Set("xp", card.Get("maturity", 0));
    card.Set("status", State(player));
    if (Json badge = ClanBook(server_).BadgeOf(player); !badge.IsNull()) card.Set("clan", std::move(badge));
    for (auto name : kPrivateFields)
        card.Remove(name);
    return card;
}

Json Players::Own(const Client& client) {
    const std::int64_t player = client.player;
    Json own = Profile(player);
    // Where both have a field, the card's derived value wins.
    Merge(own, Card(player));
    auto account = server_.store.Run("SELECT mobile, email FROM accounts WHERE id = ?", {player});
    // A simulated player without an account row ends here, though Profile and Card work for one.
    if (account.empty()) throw Refusal(404, "user_not_found", "there is no such player");
    auto text = [&](std::size_t column) { return account[0][column].Or(std::string()); };
    Tokens tokens(server_);
    own.Set("mobile_number", text(0));
    own.Set("email", text(1));
    own.Set("credentials", {{"access", tokens.Make(client, "access", Tokens::accessSeconds)},
                            {"refresh", tokens.Make(client, "refresh", Tokens::refreshSeconds)},
                            {"jwt", tokens.Make(client, "game", Tokens::refreshSeconds)},
                            {"token", tokens.Password(client)}});
    own.Set("wallet", Wallet(player));
    const auto membership = ClanBook(server_).MembershipOf(player);
    // The card has a "clan" already if there is a badge; otherwise a member gets at least the id
    // and role.
    if (membership && !own.Has("clan")) own.Set("clan", {{"id", membership->clan}, {"role", membership->Role()}});
    // For example, "city_wins" is repeated as "first_party_wins" and "vavuz_loses" as
    // "second_party_loses", with 0 for a missing count.
    for (const std::string outcome : {"_wins", "_loses"}) {  // by side, and once more by party
        own.Set("first_party" + outcome, own.Get("city" + outcome, 0));
        own.Set("second_party" + outcome, own.Get("vavuz" + outcome, 0));
    }
    return own;
}

int Players::State(std::int64_t player) {
    if (SimulatedPlayer(server_, player).IsNull()) {
        if (IsPlaying(player)) return 2;
        return server_.IsOnline(player) ? 1 : 0;
    }
    // For simulated players a seat in a lobby counts too, and it overrides the clock.
    if (IsSeated(player)) return 2;
    // The number of the current period, which lasts 240 to 600 seconds. For player 101, 101 % 7 is
    // 3, which makes 420 seconds.
    auto turn = std::uint64_t(server_.Now()) / 1000 /
                std::uint64_t(240 + player % 7 * 60);  // a period of some minutes for each
    // Seeded by period and player, so the state holds for the whole period without being stored.
    // Of ten values, four mean offline, four online and two in a match.
    auto mood = std::mt19937_64(turn * 1000 + std::uint64_t(player))() % 10;
    return mood < 4 ? 0 : mood < 8 ? 1 : 2;
}

std::vector<std::int64_t> Players::People() {
    std::vector<std::int64_t> people;
    for (auto& person : server_.Data("players.json").Items())
        people.push_back(person["id"].Int());
    return people;
}

bool Players::IsPlaying(std::int64_t player) const {
    return std::ranges::any_of(isPlaying, [&](auto& plays) { return plays(player); });
}

bool Players::IsSeated(std::int64_t player) const {
    return std::ranges::any_of(hasSeat, [&](auto& has) { return has(player); });
}

std::vector<std::int64_t> Players::PeopleToSeat() {
    std::vector<std::int64_t> people = People();
    std::ranges::shuffle(people, server_.random);
    // Follows the shuffle, which would otherwise mix seated people in again; the stable version
    // keeps the random order within both groups.
    std::ranges::stable_partition(people, [this](auto player) { return !IsSeated(player); });
    return people;
}

// Covers those listed in players.json, not the ones that Crowd makes up.
bool Players::IsPracticePerson(std::int64_t player) { return std::ranges::count(People(), player) > 0; }

Json Players::Wallet(std::int64_t player) { return Holdings(server_, player).Listed(); }

std::int64_t Players::Amount(std::int64_t player, const std::string& currency) {
    return Holdings(server_, player).Amount(currency);
}

void Players::Give(std::int64_t player, const std::string& currency, std::int64_t amount) {
    Holdings(server_, player).Add(currency, amount);
}

void Players::Take(std::int64_t player, const std::string& currency, std::int64_t amount) {
    // Throws before anything is taken, which callers rely on. Having exactly the amount is enough.
    if (Amount(player, currency) < amount) throw Refusal(400, "not_enough_credits", "موجودی کافی نیست");
    Give(player, currency, -amount);
}

void Players::Reward(std::int64_t player, const Json& package) {
    Holdings holdings(server_, player);
    for (auto& item : package["items"].Items()) {
        const std::string& currency = item["currency"]["name"].String();
        // An item with a readable duration is lent for that time; with 0 it is given for good.
        if (const auto seconds = LoanSeconds(item["possession_duration"]); seconds > 0)
            holdings.Lend(currency, item["amount"].Int(), seconds);
        else
            holdings.Add(currency, item["amount"].Int());
    }
}

Json Players::Level(std::int64_t maturity) {
    auto& starts = server_.Data("progress.json")["levels"].Items();
    auto level = [&](std::size_t index) {
        return Json{{"id", index}, {"index", index}, {"start_maturity", starts[index - 1]}};
    };
    std::size_t index = 1;
    // Level n starts at starts[n - 1], so starts[index] belongs to the level after the current
    // one. With starts of 0, 100 and 250, a maturity of 100 or 120 is level 2 and the next starts
    // at 250. At 300 it is level 3, the last, and "next_level" is left out.
    while (index < starts.size() && starts[index].Int() <= maturity)
        ++index;
    Json found = level(index);
    if (index < starts.size()) found.Set("next_level", level(index + 1));
    return found;
}

}  // namespace practice
