#include "practice/features.h"
#include "practice/growth/routes.h"
#include "practice/server.h"

namespace practice {
namespace {

/// One record for each currency whose amount has changed since the player last asked.
Json SinksAndSources(Call& call) {
    const Json wallet = call.store.Get(call.player, "wallet");
    Json reported = call.store.Get(call.player, "reported wallet");
    if (reported.IsNull()) reported = call.server.Data("new_player.json")["wallet"];
    Json records = Json::Array();
    for (const auto& [currency, total] : wallet.Members()) {
        const std::int64_t change = total.Int() - reported.Get<std::int64_t>(currency, 0);
        if (change == 0) continue;
        records.Add({{"currency", currency},
                     {"amount", change},
                     {"resourceZone", change > 0 ? "source" : "sink"},
                     {"createdAt", call.server.Now() / 1000},
                     {"sessionNumber", call.players.Profile(call.player)["session_number"]},
                     {"totalAmount", total}});
    }
    call.store.Set(call.player, "reported wallet", wallet);
    return records;
}

}  // namespace

void Growth(Server& on) {
    on.Get("/api/player/flurry/", SinksAndSources);
    ServeEcosystem(on);
    ServePartnerAds(on);
}

}  // namespace practice
