#include "engine/kernel/strings.h"
#include "practice/features.h"
#include "practice/server.h"

namespace practice {
namespace {

constexpr int kStickerType = 2;

/// The stickers that the player holds. A wallet item has the id of its currency.
Json StickerItems(Call& call) {
    const Json priorities = call.store.Get(call.player, "sticker order");
    const Json wallet = call.players.Wallet(call.player);
    Json items = Json::Array();
    for (Json holding : wallet.Items()) {
        const Json currency = holding["currency"];
        if (currency.Get("type", 0) != kStickerType) continue;
        holding.Set("id", currency["id"]);
        holding.Set("priority", priorities.Get(currency["id"].Text(), 0));
        items.Add(holding);
    }
    return items;
}

Json Section(Call& call, const std::string& slug) {
    Json section{{"section_slug", slug}, {"section_config", call.store.Get(call.player, "section " + slug)}};
    if (call.Query("only_config") != "true")
        section.Set("items", slug == "sticker" ? StickerItems(call) : Json::Array());
    return section;
}

Json UpdateConfig(Call& call, const std::string& slug) {
    const std::string member = slug + "_priorities";
    const Json given = call.body["config"][member];
    const Json priorities = given.IsNull() ? Json::Object() : given;
    const auto isNumber = [](auto& entry) { return entry.second.IsInt(); };
    if (!priorities.IsMap() || !std::ranges::all_of(priorities.Members(), isNumber))
        throw Refusal(400, "invalid", "ترتیب درست نیست");
    call.store.Set(call.player, "section " + slug, Json{{member, priorities}});
    return Json::Object();
}

Json PrioritizeStickers(Call& call) {
    const Json owned = StickerItems(call);
    Json priorities = call.store.Get(call.player, "sticker order");
    const Json entries = call.body["data"].IsList() ? call.body["data"] : Json::Array();
    for (auto& entry : entries.Items()) {
        const Json& id = entry["wallet_item_id"];
        if (std::ranges::none_of(owned.Items(), [&](auto& item) { return item["id"] == id; }))
            throw Refusal(404, "wallet_item_not_found", "این استیکر را نداری");
        priorities.Set(id.Text(), entry.Get("priority", 0));
    }
    call.store.Set(call.player, "sticker order", priorities);
    return Json::Object();
}

}  // namespace

void Inventory(Server& on) {
    on.Get("/api/player/wallet/", [](Call& call) { return call.players.Wallet(call.player); });

    on.Get("/api/player/inventory/", [](Call& call) {
        Json sections = Json::Array();
        for (auto& slug : engine::Split(call.Query("sections", "coupon,sticker"), ','))
            sections.Add(Section(call, slug));
        return sections;
    });

    for (std::string slug : {"coupon", "sticker"})
        on.Post("/api/player/inventory/section/" + slug + "/update/",
                [slug](Call& call) { return UpdateConfig(call, slug); });
    on.Post("/api/player/inventory/section/sticker/prioritize-items/", PrioritizeStickers);
}

}  // namespace practice
