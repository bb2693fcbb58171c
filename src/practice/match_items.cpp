/*
 * Counts how often a player has used each item in a match, and works out and takes the price of
 * the next use. A use can be charged from two sides: Charge pays and leaves a mark, and the
 * client's later Report clears that mark instead of paying again. A report that finds no mark pays
 * first and then clears its own. The counts lie under one store key per player together with the
 * match id, so another match starts from zero.
 */
#include "practice/match_items.h"

#include "engine/kernel/strings.h"

namespace practice {
namespace {

constexpr auto kItemsFile = "match_items.json", kItemCountsKey = "match items";
// Prefixes of the counters' names: item 7 has "uses 7" and "unreported 7".
constexpr auto kUses = "uses ", kUnreported = "unreported ";

bool IsEmote(const Json& item) { return item["type"]["name"] == Json("Emote"); }

/// Null when the item can't be paid with it.
Json CurrencyOf(const Json& item, std::int64_t id) {
    if (item["token_currency"]["id"] == Json(id)) return item["token_currency"];
    for (auto& cost : item["costs"].Items())
        if (cost["currency"]["id"] == Json(id)) return cost["currency"];
    return {};
}

}  // namespace

MatchItemAccount::MatchItemAccount(Server& server, std::int64_t player, const std::string& match)
    : server_(server), player_(player), counts_(server.store.Get(player, kItemCountsKey)) {
    // Counts of another match are dropped in memory only. The store keeps them until the first
    // AddToCount, so asking for a price writes nothing.
    if (counts_["match"] != Json(match)) counts_ = Json{{"match", match}};
}

std::int64_t MatchItemAccount::Count(const std::string& what, std::int64_t item) const {
    return counts_.Get<std::int64_t>(what + std::to_string(item), 0);
}

void MatchItemAccount::AddToCount(const std::string& what, std::int64_t item, int change) {
    counts_.Set(what + std::to_string(item), Count(what, item) + change);
    server_.store.Set(player_, kItemCountsKey, counts_);
}

std::vector<Json> MatchItemAccount::CostsOf(const Json& item) const {
    const auto uses = Count(kUses, item["id"].Int());
    const int limit = item.Get("limit_per_match", 0);
    // A limit of 0 means no limit. With a limit of 3, the fourth use has no way to be paid, not
    // even by coupon.
    if (limit && uses >= limit) return {};
    // Costs are indexed from 1 by use: after one use, those with index 2 apply.
    std::int64_t step = uses + 1;
    if (!limit && IsEmote(item)) {  // always the last step
        step = 0;
        for (auto& cost : item["costs"].Items())
            step = std::max(step, cost["index"].Int());
    }
    std::vector<Json> costs;
    // A coupon pays for one use whatever the step, so it can remain the only way when no cost has
    // the step's index.
    if (item["token_currency"].IsMap()) costs.push_back({{"currency", item["token_currency"]}, {"amount", 1}});
    for (auto& cost : item["costs"].Items())
        if (cost["index"].Int() == step) costs.push_back(cost);
    return costs;
}

std::optional<MatchItemAccount::Price> MatchItemAccount::PriceOfEmote(const std::string& name) const {
    for (auto& item : server_.Data(kItemsFile).Items()) {
        if (!IsEmote(item) || !engine::EqualsIgnoringCase(item["name"].String(), name)) continue;
        for (auto& cost : CostsOf(item)) {
            const Price price{item["id"].Int(), cost["currency"]["name"].String(), cost["amount"].Int()};
            if (server_.players.Amount(player_, price.currency) >= price.amount) return price;
            // Reached when the wallet is too small. A missing coupon leads on to the next cost,
            // but the first ordinary cost is the last one tried: without a coupon, a price of 40
            // is met by 50 coins and not by 30.
            if (cost["currency"] != item["token_currency"]) break;
        }
    }
    return std::nullopt;
}

void MatchItemAccount::Charge(const Price& price) {
    // Take goes first because it throws when the wallet is short, and then no use may be counted.
    server_.players.Take(player_, price.currency, price.amount);
    AddToCount(kUses, price.item, 1);
    AddToCount(kUnreported, price.item, 1);
}

Json MatchItemAccount::Report(std::int64_t itemId, std::int64_t currencyId) {
    auto& items = server_.Data(kItemsFile).Items();
    const auto item = std::ranges::find(items, itemId, [](auto& item) { return item["id"].Int(); });
    if (item == items.end()) throw Refusal(404, "item_not_found", "چنین آیتمی نیست");
    // With no mark left, this use is unpaid and is charged now. Charge sets the mark to 1 and the
    // line after this block brings it back to 0, so both paths end alike.
    if (Count(kUnreported, itemId) == 0) {
        const auto costs = CostsOf(*item);
        const auto cost = std::ranges::find(costs, currencyId, [](auto& cost) { return cost["currency"]["id"].Int(); });
        // Reached for a used up item as well as for a currency that can't pay the next use.
        if (cost == costs.end())
            throw Refusal(400, "not_for_sale", "این آیتم را این‌طور نمی‌شود خرید");
        Charge({itemId, (*cost)["currency"]["name"].String(), (*cost)["amount"].Int()});
    }
    AddToCount(kUnreported, itemId, -1);
    const Json purchase{{"item", *item}, {"purchase_number", Count(kUses, itemId)}};
    Json purchases = Json::Array();
    purchases.Add(purchase);
    const Json currency = CurrencyOf(*item, currencyId);
    // Read after the payment, so this is the balance that remains.
    const Json cost{{"wallet_amount", server_.players.Amount(player_, currency.Get("name", ""))},
                    {"currency", currency}};
    return {{"items", purchases}, {"purchase_cost", cost}};
}

void MatchItems(Server& on) {
    on.Get("/v1/api/match/items", [](Call& call) { return call.server.Data(kItemsFile); });

    on.Post("/v1/api/match/{match}/purchase/item/", [](Call& call) {
        MatchItemAccount account(call.server, call.player, call.path.at("match"));
        return account.Report(call.body.Get("match_item_id", -1), call.body.Get("currency_id", -1));
    });
}

}  // namespace practice
