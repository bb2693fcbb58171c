/*
 * Writes the result of a finished match to the players' wallets, records and histories. PayOut
 * does it for the whole table in one transaction; PayLate follows for a single player who was left
 * unpaid. Both go through RecordMatch, which replaces an earlier entry of the same match, and Pay,
 * which tells the game master from the seated players. The isPaid flag of a participant links the
 * two: it decides who gets anything, and what the history shows.
 */
#include "practice/match/payout.h"

#include "engine/kernel/enums.h"
#include "practice/match/entry_fees.h"

namespace practice {
namespace {

using Participant = MatchOutcome::Participant;

constexpr std::size_t kHistoryLength = 20;  // matches kept for each player

// Three roles have names of their own in the history; the others lose the ending "RoleType".
// Without its exception DoctorLecterRoleType would come out as "DoctorLecter". A name shorter than
// the ending stays whole, as the length wraps round to a huge count.
std::string RoleNameInHistory(RoleType role) {
    if (role == RoleType::CitizenRoleType) return "SimpleCity";
    if (role == RoleType::NormalVavuzRoleType) return "SimpleVavuz";
    if (role == RoleType::DoctorLecterRoleType) return "Lecter";
    const std::string name = engine::EnumName(role);
    return name.substr(0, name.size() - std::string_view("RoleType").size());
}

/// A game master counts as a winner.
Json HistoryEntry(Server& server, const MatchOutcome& outcome) {
    Json players = Json::Object();
    const auto add = [&](const Participant& who, const std::string& role, bool won) {
        const Json card = server.players.Card(who.player);
        // A person who hasn't been paid is shown with zeros until PayLate writes the entry again.
        // The seats without a person show their rewards, though nobody pays them.
        const match::MatchRewards paid = who.isPerson && !who.isPaid ? match::MatchRewards() : who.rewards;
        // Nobody loses more cups than they have: with 10 cups, a loss of 25 is shown as -10. This
        // reads the present card, so the entry must be built before the player's cups change.
        players.Set(card["uuid"].String(), {{"won", won},
                                            {"profile_name", card["profile_name"]},
                                            {"cup", std::max(paid.cups, -card.Get("cup", 0))},
                                            {"coin", paid.coin},
                                            {"avatar", card["avatar"]},
                                            {"role", role}});
    };
    for (auto& seat : outcome.seats)
        add(seat, RoleNameInHistory(seat.role), SideOf(seat.role) == outcome.winner);
    if (outcome.master) add(*outcome.master, "God", true);
    const Json match{{"uuid", outcome.id},
                     {"start_time", foundation::FormatDateTime(outcome.start)},
                     {"end_time", Timestamp(server.Now())}};
    return {{"result", {{"players", players}, {"match", match}}}};
}

void RateMaster(Server& server, const Participant& master, int score) {
    // Holds the number of matches and the sum of the scores, so an average needs a division by the
    // reader.
    const Json before = server.store.Get(master.player, "master_rating");
    server.store.Set(master.player, "master_rating",
                     {{"matches", before.Get("matches", 0) + 1}, {"score", before.Get("score", 0) + score}});
}

// A game master gets coins, maturity and season pass tokens, but no cups, stars or entry among
// wins and losses.
void PayMaster(Server& server, const std::string& type, const Participant& master) {
    server.players.Give(master.player, "coin", master.rewards.coin);
    const int maturity = server.players.Profile(master.player).Get("maturity", 0);
    server.players.Change(master.player, {{"maturity", maturity + master.rewards.xpLevel}});
    for (auto& listener : server.matchListeners)
        listener({.player = master.player,
                  .type = type,
                  .coins = master.rewards.coin,
                  .seasonPassToken = master.rewards.seasonPassToken});
}

/// In place of what was recorded of this match before.
void RecordMatch(Server& server, const MatchOutcome& outcome, std::int64_t player, const Json& entry) {
    Json history = server.store.Get(player, "match_history");
    if (history.IsNull()) history = Json::Array();
    // Without this, one who is paid late would have the match twice, first with zeros and then
    // with the reward.
    std::erase_if(history.MutableItems(),
                  [&](const Json& match) { return match["result"]["match"].Get("uuid", "") == outcome.id; });
    history.MutableItems().insert(history.MutableItems().begin(), entry);
    // The newest is in front, so the cut takes the oldest: a full list of 20 grows to 21 and loses
    // its last. The minimum keeps a short list from being filled up.
    history.MutableItems().resize(std::min<std::size_t>(history.Size(), kHistoryLength));
    server.store.Set(player, "match_history", history);

    // Replaces the list of the match before, so it holds the latest table alone, with the game
    // master and the seats that no person had.
    Json playmates = Json::Array();
    for (auto& other : outcome.seats)
        if (other.player != player) playmates.Add(other.player);
    if (outcome.master) playmates.Add(outcome.master->player);
    server.store.Set(player, "playmates", playmates);
}

void PayPlayer(Server& server, const MatchOutcome& outcome, const Participant& seat) {
    const bool won = SideOf(seat.role) == outcome.winner;
    server.players.Give(seat.player, "coin", seat.rewards.coin);
    server.players.Give(seat.player, "star", seat.rewards.star);
    const Json profile = server.players.Profile(seat.player);
    // Makes one of four keys, such as "vavuz_wins" or "city_loses".
    const std::string record = (IsVavuz(seat.role) ? "vavuz" : "city") + std::string(won ? "_wins" : "_loses");
    // Change gets final values rather than differences, which is why the profile is read first.
    // Cups stop at zero: 10 with a reward of -25 gives 0.
    server.players.Change(seat.player, {{"cup", std::max(0, profile.Get("cup", 0) + seat.rewards.cups)},
                                        {"maturity", profile.Get("maturity", 0) + seat.rewards.xpLevel},
                                        {record, profile.Get(record, 0) + 1}});
    // The listeners hear the cups as rewarded, without the stop at zero.
    for (auto& listener : server.matchListeners)
        listener({.player = seat.player,
                  .type = outcome.type,
                  .won = won,
                  .asVavuz = IsVavuz(seat.role),
                  .cups = seat.rewards.cups,
                  .coins = seat.rewards.coin,
                  .stars = seat.rewards.star,
                  .seasonPassToken = seat.rewards.seasonPassToken});
}

void Pay(Server& server, const MatchOutcome& outcome, const Participant& who) {
    if (outcome.master && who.player == outcome.master->player)
        PayMaster(server, outcome.type, who);
    else
        PayPlayer(server, outcome, who);
}

}  // namespace

// The pointer leads into the outcome itself, so that PayLate can mark the player as paid. It holds
// as long as the seats and the master stay in place, and is null for one who didn't take part.
Participant* MatchOutcome::Find(std::int64_t player) {
    if (master && master->player == player) return &*master;
    const auto seat = std::ranges::find(seats, player, &Participant::player);
    return seat == seats.end() ? nullptr : &*seat;
}

void PayOut(Server& server, const MatchOutcome& outcome) {
    // Built once for everybody, and before any payment, since the cup losses in it are limited by
    // what the cards show now.
    const Json entry = HistoryEntry(server, outcome);
    std::vector<Participant> all = outcome.seats;
    if (outcome.master) all.push_back(*outcome.master);
    server.store.InTransaction([&] {
        EntryFees::Settle(server, outcome.id);
        if (outcome.master) RateMaster(server, *outcome.master, outcome.masterScore);
        for (auto& who : all) {
            if (!who.isPerson) continue;
            server.store.Set(who.player, "finished " + outcome.id, server.Now());  // they may give feedback
            RecordMatch(server, outcome, who.player, entry);
            // The unpaid have their history entry and may give feedback, but their wallet waits
            // for PayLate.
            if (who.isPaid) Pay(server, outcome, who);
        }
    });
}

void PayLate(Server& server, MatchOutcome& outcome, std::int64_t player) {
    Participant* who = outcome.Find(player);
    // The flag is set before the history entry is built, so that the entry shows the real reward.
    // It stays in the caller's outcome, which must therefore be the same object at each call for a
    // second one to do nothing.
    if (!who || std::exchange(who->isPaid, true)) return;
    server.store.InTransaction([&] {
        // Goes before Pay, as the entry needs the cups from before the payment. Just this player's
        // history changes; fees and the master's rating were dealt with in PayOut.
        RecordMatch(server, outcome, player, HistoryEntry(server, outcome));
        Pay(server, outcome, *who);
    });
}

}  // namespace practice
