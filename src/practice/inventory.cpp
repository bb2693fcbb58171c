#include "engine/kernel/strings.h"
#include "practice/boards/boards.h"
#include "practice/features.h"
#include "practice/server.h"
#include "practice/wardrobe/selections.h"

namespace practice {
namespace {

constexpr auto kInventoryFile = "inventory.json";

Json StickerItems(Call& call) {
    const Json priorities = call.store.Get(call.player, "sticker order");
    Json items = Selections(call.server, call.player).ItemsOf(HoldingKind::Sticker);
    for (Json& item : items.MutableItems())
        item.Set("priority", priorities.Get(item["id"].Text(), 0));
    return items;
}

Json SectionItems(Call& call, const std::string& slug) {
    if (slug == "sticker") return StickerItems(call);
    for (auto& section : call.server.Data(kInventoryFile)["sections"].Items())
        if (section["slug"] == Json(slug))
            return Selections(call.server, call.player).ItemsOf(HoldingKind(section["item_type"].Int()));
    return Json::Array();
}

Json Section(Call& call, const std::string& slug) {
    Json section{{"section_slug", slug}, {"section_config", call.store.Get(call.player, "section " + slug)}};
    if (call.Query("only_config") != "true") section.Set("items", SectionItems(call, slug));
    return section;
}

Json::List EntriesOf(const Call& call) { return call.body["data"].IsList() ? call.body["data"].Items() : Json::List(); }

Json SelectItems(Call& call, HoldingKind kind) {
    Selections selections(call.server, call.player);
    for (auto& entry : EntriesOf(call))
        selections.Select(kind, entry);
    return Json::Object();
}

Json DeselectItems(Call& call) {
    Selections selections(call.server, call.player);
    for (auto& entry : EntriesOf(call))
        selections.Deselect(entry);
    return Json::Object();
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
    for (auto& entry : EntriesOf(call)) {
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
    on.Get("/api/player/wallet/", [](Call& call) {
        PayBoardPrizes(call);
        return call.players.Wallet(call.player);
    });

    on.Get("/api/player/inventory/", [](Call& call) {
        Json sections = Json::Array();
        for (auto& slug : engine::Split(call.Query("sections", "coupon,sticker,decorative,table-item"), ','))
            sections.Add(Section(call, slug));
        return sections;
    });

    for (std::string slug : {"coupon", "sticker"})
        on.Post("/api/player/inventory/section/" + slug + "/update/",
                [slug](Call& call) { return UpdateConfig(call, slug); });
    on.Post("/api/player/inventory/section/sticker/prioritize-items/", PrioritizeStickers);
    on.Post("/api/player/inventory/section/decorative/select-items/",
            [](Call& call) { return SelectItems(call, HoldingKind::Decorative); });
    on.Post("/api/player/inventory/section/table-item/select-items/",
            [](Call& call) { return SelectItems(call, HoldingKind::TableItem); });
    on.Post("/api/player/inventory/section/table-item/deselect-items/", DeselectItems);

    on.Get("/api/inventory-section/", [](Call& call) { return call.server.Data(kInventoryFile)["sections"]; });
    on.Get("/api/inventory-section/decorative/secondary-type/",
           [](Call& call) { return call.server.Data(kInventoryFile)["secondary_types"]; });
    on.Get("/api/inventory-config/", [](Call& call) { return call.server.Data(kInventoryFile)["config"]; });
}

}  // namespace practice
