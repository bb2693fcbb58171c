#include "practice/match/entry_fees.h"
#include "practice/match/match_discounts.h"
#include "practice/match/payout.h"
#include "practice/relay/relay.h"
#include "practice/relay/relay_guests.h"

namespace practice {
namespace {

constexpr int kHostedMasterCoins = 50, kHostedMasterXp = 40;

RelayRoom& RoomOfCaller(Call& call, Relay& relay) {
    RelayRoom* room = relay.Find(call.path["id"]);
    if (!room || !room->Find(call.player)) throw Refusal(404, "match_finished", "این بازی تمام شده است");
    return *room;
}

int SumOfScores(const hosted::MatchStatsData& stats) {
    if (!stats.god) return 0;
    int sum = 0;
    for (auto& [seat, score] : stats.god->scores)
        sum += score;
    return sum;
}

/// Who sat where is the relay's own knowledge; roles, lives and the winner are the host's report.
MatchOutcome OutcomeOf(const RelayRoom& room, const hosted::MatchStatsData& stats) {
    const WinnerSide winner = stats.winner_side == 1 ? WinnerSide::Vavuz : WinnerSide::Citizen;
    MatchOutcome outcome{
        .id = room.id, .type = room.type, .start = DateTime(std::chrono::milliseconds(room.start)), .winner = winner};
    for (auto& member : room.members) {
        const bool isPerson = !member.isGuest;
        if (member.seat == hosted::kGodSeat) {
            outcome.master = {member.player,
                              {},
                              {.coin = kHostedMasterCoins, .xpLevel = kHostedMasterXp},
                              isPerson,
                              isPerson && !member.quit && !member.forfeited};
            outcome.masterScore = SumOfScores(stats);
        }
        if (member.seat >= hosted::kGodSeat) continue;
        const auto row = std::ranges::find(stats.players, member.seat, &hosted::PlayerStatsData::seat);
        const RoleType role = row == stats.players.end() ? RoleType::None : hosted::ToRoleType(row->role);
        if (role == RoleType::None) throw Refusal(400, "invalid_result");
        outcome.seats.push_back(
            {member.player, role, RewardFor(role, winner, row->is_alive), isPerson, isPerson && !member.forfeited});
    }
    if (room.type == kFriendlyTypeName)  // friends could agree on the winner
        for (auto& seat : outcome.seats)
            seat.isPaid = false;
    return outcome;
}

/// A second report is answered like the first, and pays nothing.
Json FinishHostedMatch(Call& call, Relay& relay) {
    RelayRoom& room = RoomOfCaller(call, relay);
    if (room.paid) return Json::Object();
    const int seat = room.Find(call.player)->seat;
    if (seat != room.host && seat != room.lastHost) throw Refusal(403, "not_the_host");
    if (room.stage != RelayRoom::Stage::Finished) throw Refusal(409, "match_not_finished");
    const auto stats = engine::FromJson<hosted::MatchStatsData>(call.body);
    if (stats.winner_side != 0 && stats.winner_side != 1) {
        room.paid = true;
        EntryFees::Return(call.server, room.id);
        return Json::Object();
    }
    MatchOutcome outcome = OutcomeOf(room, stats);  // throws on an invalid report, and a valid one may follow
    room.paid = true;
    PayOut(call.server, outcome);
    if (room.type == kFriendlyTypeName) return Json::Object();
    room.payLate = [&server = call.server, outcome = std::move(outcome)](std::int64_t player) mutable {
        PayLate(server, outcome, player);
    };
    return Json::Object();
}

}  // namespace

void PayForsakenMatch(Server& server, RelayRoom& room) {
    const auto stats = room.guests->PlayOut();
    if (!stats || std::exchange(room.paid, true)) return;
    PayOut(server, OutcomeOf(room, *stats));
}

void RelayResults(Server& on, Relay& relay) {
    on.Get("/api/match/configuration/", [&relay](Call& call) {
        return Json{{"match_key", relay.MatchKey()},
                    {"discount_window_banner_theme", DiscountBannerTheme(call.server)}};
    });
    on.Get("/api/match/{id}/players/", [&relay](Call& call) { return relay.RoomData(RoomOfCaller(call, relay)); });
    on.Post("/api/match/{id}/finish/", [&relay](Call& call) { return FinishHostedMatch(call, relay); });
}

}  // namespace practice
