/*
 * Turns a player's inventory into picture addresses grouped by cosmetic kind. Each item is judged
 * twice, once for its kind and once for its pictures, and is kept only when both succeed.
 */
#include "match/seats/table/equipped_items.h"

namespace match {
namespace {

std::optional<CosmeticItemsType> CosmeticKindOf(const CurrencyData& item) {
    using enum CosmeticItemsType;
    static const std::map<std::string, CosmeticItemsType> kSlots{{"speaker", SpeakerItem},
                                                                 {"frame", AvatarFrameItem},
                                                                 {"chair", ChairItem},
                                                                 {"hand", HandItem},
                                                                 {"grave", GraveItem}};
    // Table items are told by their type alone; the slot name matters just for worn items.
    if (item.Type == CurrencyData::kItemOnTable) return TableItem;
    const auto slot = kSlots.find(item.SecondaryTypeId);
    if (item.Type != CurrencyData::kWornItem || slot == kSlots.end()) return {};
    return slot->second;
}

/// One for each side of the table, or one for all. Empty when one is missing.
std::map<Direction, std::string> UrlsByDirection(const CurrencyData& item) {
    using enum Direction;
    // A worn item with four entries, such as a chair, must have North, South, West and East. Other
    // items need an entry named None, and further entries in their Config are ignored.
    const bool sided = item.Type == CurrencyData::kWornItem && item.Config.size() == 4;
    std::map<Direction, std::string> urls;
    for (Direction side : sided ? std::vector{North, South, West, East} : std::vector{None}) {
        const auto url = item.Config.find(engine::EnumName(side));
        // One missing side drops the whole item, so no partly filled map is returned.
        if (url == item.Config.end()) return {};
        urls[side] = url->second;
    }
    return urls;
}

}  // namespace

decltype(PlayerVisualAttributes::DecorativeItems) ConvertInventoryToCosmetics(const std::vector<InventoryItem>& items) {
    decltype(PlayerVisualAttributes::DecorativeItems) cosmetics;
    for (auto& item : items) {
        const auto kind = CosmeticKindOf(item.Item.Currency);
        auto urls = UrlsByDirection(item.Item.Currency);
        // Several items of one kind are all kept, in the order of the inventory.
        if (kind && !urls.empty()) cosmetics[*kind].push_back(std::move(urls));
    }
    return cosmetics;
}

}  // namespace match
