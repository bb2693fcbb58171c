/*
 * Stores which items a player has in use and works out what shows. The constructor takes a
 * snapshot of the holdings and drops the selections whose item is no longer among them. Select and
 * Deselect edit the list and save it, while ItemsOf and Worn read it and leave out covered
 * selections. Two selections may share a place and day, an own item under a lent one, and the
 * higher id is the one that shows.
 */
#include "practice/wardrobe/selections.h"

#include "practice/server.h"

namespace practice {
namespace {

constexpr auto kSelectionsKey = "selections";
constexpr auto kTablePlace = "table";

}  // namespace

Selections::Selections(Server& server, std::int64_t player)
    : server_(server), player_(player), held_(Holdings(server, player).ListedWithDefaults()) {
    const Json stored = server.store.Get(player, kSelectionsKey);
    if (stored.IsNull()) return;
    lastId_ = stored.Get("last_id", 0);
    selections_ = engine::FromJson<std::vector<Selection>>(stored["list"]);
    // This is how a selection ends with its loan. The stored list keeps it until the next Save.
    std::erase_if(selections_, [this](auto& selection) { return CurrencyOf(selection.Item).IsNull(); });
}

// The reference points into held_, or to the static null, so it stays good only while held_ is
// unchanged.
const Json& Selections::CurrencyOf(int item) const {
    static const Json none;
    for (auto& entry : held_.Items())
        if (entry["id"] == Json(item)) return entry["currency"];
    return none;
}

bool Selections::IsCovered(const Selection& selection) const {
    // Ids only grow, so a higher one at the same place and day was chosen later.
    const auto newer = std::ranges::find_if(
        selections_, [&](auto& other) { return other.Id > selection.Id && other.IsAtPlaceOf(selection); });
    return newer != selections_.end();
}

Json Selections::SelectionsOf(const Json& currency) const {
    Json list = Json::Array();
    for (auto& selection : selections_) {
        if (Json(selection.Item) != currency["id"] || IsCovered(selection)) continue;
        const Json config = selection.Day ? Json{{"priority", selection.Day}} : Json::Object();
        list.Add({{"selection_id", selection.Id}, {"selection_config", config}});
    }
    // A default item with nothing selected at its place gets an entry with a null id, as no stored
    // selection stands behind it.
    const bool placeIsFree = !std::ranges::count(selections_, currency.Get("secondary_type_id", ""), &Selection::Place);
    if (currency.Get("is_default", false) && placeIsFree) list.Add({{"selection_id", nullptr}});
    return list;
}

Json Selections::ItemsOf(HoldingKind kind) const {
    Json items = Json::Array();
    for (Json entry : held_.Items()) {
        if (KindOfCurrency(entry["currency"]) != kind) continue;
        entry.Set("selections", SelectionsOf(entry["currency"]));
        items.Add(std::move(entry));
    }
    // The defaults were appended after the held items, so sorting by id puts them in their places.
    std::ranges::stable_sort(items.MutableItems(), {}, [](auto& item) { return item["id"].Int(); });
    return items;
}

void Selections::Select(HoldingKind kind, const Json& entry) {
    const int item = entry.Get("wallet_item_id", 0);
    const Json& currency = CurrencyOf(item);
    if (KindOfCurrency(currency) != kind) throw Refusal(404, "wallet_item_not_found", "این آیتم را نداری");
    Selection chosen{++lastId_, item, currency.Get("secondary_type_id", kTablePlace)};
    if (kind == HoldingKind::TableItem) {
        // A missing priority reads as 0 and is refused. With a maximum of 7, days 1 to 7 pass.
        chosen.Day = entry["selection_config"].Get("priority", 0);
        const int days = server_.Data("inventory.json")["config"].Get("max_match_days_count", 0);
        if (chosen.Day < 1 || chosen.Day > days) throw Refusal(400, "invalid_priority", "چنین روزی نیست");
    }
    const Holdings holdings(server_, player_);
    // Say own chair A is selected, then lent B: A stays beneath B. Lent C then removes B but keeps
    // A, which shows again when C's loan ends. Choosing an own chair removes whatever was there.
    const auto isOwn = [&](int id) {
        const Json& known = CurrencyOf(id);
        return known.Get("is_default", false) || holdings.Owns(known.Get("name", ""));
    };
    // Under a lent item stays the player's own, for when the loan ends.
    std::erase_if(selections_,
                  [&](auto& other) { return other.IsAtPlaceOf(chosen) && (isOwn(chosen.Item) || !isOwn(other.Item)); });
    selections_.push_back(chosen);
    // Worn lists the table pictures in this order, so they come out by day.
    std::ranges::stable_sort(selections_, {}, &Selection::Day);
    Save();
}

void Selections::Deselect(const Json& entry) {
    const auto found =
        std::ranges::find_if(selections_, [&](auto& selection) { return Json(selection.Id) == entry["selection_id"]; });
    if (found == selections_.end()) return;
    // Everything at the place goes, also an own item under a lent one. The lambda holds a copy
    // because erasing moves the elements that `found` points to.
    std::erase_if(selections_, [place = *found](auto& selection) { return selection.IsAtPlaceOf(place); });
    Save();
}

void Selections::Save() {
    // The last id is stored too, so that the id of a removed selection isn't given out again.
    server_.store.Set(player_, kSelectionsKey, {{"last_id", lastId_}, {"list", engine::ToJson(selections_)}});
}

Json Selections::Worn() const {
    Json worn = Json::Object();
    Json table = Json::Array();
    for (auto& selection : selections_) {
        const Json& currency = CurrencyOf(selection.Item);
        // Without this an own item could show in place of the lent one above it.
        if (IsCovered(selection)) continue;
        if (selection.Place == kTablePlace)
            table.Add(currency["picture"]);
        else if (!currency.Get("is_default", false))
            worn.Set(selection.Place, currency[selection.Place == "hand" ? "name" : "picture"]);
    }
    worn.Set(kTablePlace, table);
    return worn;
}

}  // namespace practice
