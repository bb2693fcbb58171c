#pragma once
#include "inventory/screen/model/expiration.h"

// What the inventory's tabs hold. The records of loans are stored on the device under these member names.
namespace inventory {

/// The server's number for the items of a section, and for the type of their currency.
enum class ItemKind { Sticker = 2, Coupon = 3, Decorative = 4, TableItem = 5 };

inline constexpr int kNoSelection = -1;

struct InventoryItem {
    int Id = 0;  // of the player's entry
    int Type = 0;
    std::string Slug;  // finds its picture
    Expiration Expiry;
    std::string ImageUrl;  // empty for what the build has a picture of
    FIELDS(Id, Type, Slug, Expiry, ImageUrl)
};

/// Each one pays for one use of the emote that its slug names. One that the player doesn't hold has the id 0.
struct Coupon : InventoryItem {
    static constexpr ItemKind kKind = ItemKind::Coupon;
    static constexpr auto kName = "Coupon";
    int Priority = 0;
    int Quantity = 0;
    DERIVED_FIELDS(InventoryItem, Priority, Quantity)
};

struct Sticker : InventoryItem {
    static constexpr ItemKind kKind = ItemKind::Sticker;
    static constexpr auto kName = "Sticker";
    int CurrencyId = 0;
    std::string CurrencyName;
    int Priority = 0;
    DERIVED_FIELDS(InventoryItem, CurrencyId, CurrencyName, Priority)
};

/// Worn at the table: a chair, frame, hand, speaker or grave.
struct Decorative : InventoryItem {
    static constexpr ItemKind kKind = ItemKind::Decorative;
    static constexpr auto kName = "Decorative";
    std::string SubType;
    bool IsSelected = false;
    int SelectionId = kNoSelection;
    DERIVED_FIELDS(InventoryItem, SubType, IsSelected, SelectionId)
};

/// Stands on the table on the days of a match that `Indexes` names, from 1.
struct TableItem : InventoryItem {
    static constexpr ItemKind kKind = ItemKind::TableItem;
    static constexpr auto kName = "TableItem";
    std::vector<int> Indexes{kNoSelection};
    std::vector<int> SelectionIds{kNoSelection};  // one for each index
    DERIVED_FIELDS(InventoryItem, Indexes, SelectionIds)
};

struct Tab {
    ItemKind Kind = ItemKind::Sticker;
    int Id = 0;
    std::string DisplayName;
    int Priority = 0;
    std::string Slug;       // of its icon
    bool Selected = false;  // the panel opens on it
};

/// One sort of decorative items.
struct SubTab {
    std::string Slug;
    int Priority = 0;
    std::string DisplayName;
};

}  // namespace inventory
