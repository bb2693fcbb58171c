#include "practice/match/payout.h"

#include "engine/kernel/enums.h"
#include "practice/match/entry_fees.h"

namespace practice {
namespace {

using Participant = MatchOutcome::Participant;

constexpr std::size_t kHistoryLength = 20;  // matches kept for each player

std::string RoleNameInHistory(RoleType role) {
    if (role == RoleType::CitizenRoleType) return "SimpleCity";
    if (role == RoleType::NormalVavuzRoleType) return "SimpleVavuz";
    if (role == RoleType::DoctorLecterRoleType) return "Lecter";
    const std::string name = engine::EnumName(role);
    return name.substr(0, name.size() - std::string_view("RoleType").size());
}

Json HistoryEntry(Server& server, const MatchOutcome& outcome) {
    Json players = Json::Object();
    for (auto& seat : outcome.seats) {
        const Json card = server.players.Card(seat.player);
        players.Set(card["uuid"].String(), {{"won", SideOf(seat.role) == outcome.winner},
                                            {"profile_name", card["profile_name"]},
                                            {"cup", std::max(0, seat.rewards.cups)},
                                            {"coin", seat.rewards.coin},
                                            {"avatar", card["avatar"]},
                                            {"role", RoleNameInHistory(seat.role)}});
    }
    const Json times{{"start_time", foundation::FormatDateTime(outcome.start)}, {"end_time", Timestamp(server.Now())}};
    return {{"result", {{"players", players}, {"match", times}}}};
}

void PayMaster(Server& server, const Participant& master, int score) {
    const Json before = server.store.Get(master.player, "master_rating");
    server.store.Set(master.player, "master_rating",
                     {{"matches", before.Get("matches", 0) + 1}, {"score", before.Get("score", 0) + score}});
    if (!master.isPaid) return;
    server.players.Give(master.player, "coin", master.rewards.coin);
    const int maturity = server.players.Profile(master.player).Get("maturity", 0);
    server.players.Change(master.player, {{"maturity", maturity + master.rewards.xpLevel}});
}

void RecordMatch(Server& server, const MatchOutcome& outcome, std::int64_t player, const Json& entry) {
    Json history = server.store.Get(player, "match_history");
    if (history.IsNull()) history = Json::Array();
    history.MutableItems().insert(history.MutableItems().begin(), entry);
    history.MutableItems().resize(std::min<std::size_t>(history.Size(), kHistoryLength));
    server.store.Set(player, "match_history", history);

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
    const std::string record = (IsVavuz(seat.role) ? "vavuz" : "city") + std::string(won ? "_wins" : "_loses");
    server.players.Change(seat.player, {{"cup", std::max(0, profile.Get("cup", 0) + seat.rewards.cups)},
                                        {"maturity", profile.Get("maturity", 0) + seat.rewards.xpLevel},
                                        {record, profile.Get(record, 0) + 1}});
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

}  // namespace

void PayOut(Server& server, const MatchOutcome& outcome) {
    const Json entry = HistoryEntry(server, outcome);
    const auto allowFeedback = [&](const Participant& who) {
        if (who.isPerson) server.store.Set(who.player, "finished " + outcome.id, server.Now());
    };
    server.store.InTransaction([&] {
        EntryFees::Settle(server, outcome.id);
        if (outcome.master) {
            PayMaster(server, *outcome.master, outcome.masterScore);
            allowFeedback(*outcome.master);
        }
        for (auto& seat : outcome.seats) {
            allowFeedback(seat);
            if (!seat.isPaid) continue;
            RecordMatch(server, outcome, seat.player, entry);
            PayPlayer(server, outcome, seat);
        }
    });
}

void PayLate(Server& server, const MatchOutcome& outcome, std::int64_t player) {
    const auto seat = std::ranges::find(outcome.seats, player, &Participant::player);
    if (seat == outcome.seats.end()) return;
    server.store.InTransaction([&] {
        RecordMatch(server, outcome, player, HistoryEntry(server, outcome));
        PayPlayer(server, outcome, *seat);
    });
}

}  // namespace practice
