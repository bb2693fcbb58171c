/*
 * Rewards both sides when a newcomer redeems another player's code, with the amounts that
 * friends.json gives. The state is two records in the store: the newcomer's "referred by", and the
 * inviter's "referred players" in order of arrival. Redeeming writes both, and the list of steps
 * reads the second.
 */
#include "practice/social/friends.h"
#include "practice/wardrobe/holdings.h"

namespace practice {
namespace {

/// A reward of friends.json, {"coin": 100}, as the client reads it.
Json ReferralPackage(Server& server, const Json& amounts) {
    Json items = Json::Array();
    for (const auto& [name, amount] : amounts.Members())
        items.Add({{"amount", amount}, {"currency", CurrencyNamed(server, name)}});
    return {{"items", items}};
}

// The n-th step goes with the n-th player invited: with three steps and one player invited, the
// first step has that player's card and the others have null.
Json ListReferralSteps(Call& call) {
    const Json invited = call.store.Get(call.player, "referred players");
    Json steps = Json::Array();
    for (const Json& reward : call.server.Data("friends.json")["referral_steps"].Items()) {
        const std::size_t step = steps.Size();
        steps.Add({{"reward", ReferralPackage(call.server, reward)},
                   {"invited", step < invited.Size() ? call.players.Card(invited[step].Int()) : Json()}});
    }
    return steps;
}

}  // namespace

Json RedeemReferral(Server& server, std::int64_t newcomer, std::int64_t inviter) {
    if (!inviter) throw Refusal(404, "not_found", "چنین کد دعوتی نیست");
    // Two players can't invite each other, nor can one invite themselves.
    if (inviter == newcomer || server.store.Get(inviter, "referred by") == Json(newcomer))
        throw Refusal(400, "invalid_referral", "این کد دعوت برای تو نیست");
    if (!server.store.Get(newcomer, "referred by").IsNull())
        throw Refusal(409, "referral_already_used", "هدیهٔ دعوت را گرفته‌ای");
    server.store.Set(newcomer, "referred by", inviter);

    const Json& rules = server.Data("friends.json");
    Json invited = server.store.Get(inviter, "referred players");
    // The length before the newcomer is added picks the step, so the first newcomer earns step 0.
    // Beyond the last step the inviter earns nothing more, but the list still grows.
    if (invited.Size() < rules["referral_steps"].Size())
        server.players.Reward(inviter, ReferralPackage(server, rules["referral_steps"][invited.Size()]));
    invited.Add(newcomer);
    server.store.Set(inviter, "referred players", invited);

    const Json welcome = ReferralPackage(server, rules["referral_welcome"]);
    server.players.Reward(newcomer, welcome);
    return welcome;
}

void ReferralRoutes(Server& on) {
    on.Get("/api/player/referral/rewards/", ListReferralSteps);
    on.Post("/api/player/referral/use/", [](Call& call) {
        const std::int64_t inviter = call.players.WithZolvaneId(call.Text("referral_code"));
        return Json{{"package", {{"package", RedeemReferral(call.server, call.player, inviter)}}}};
    });
}

}  // namespace practice
