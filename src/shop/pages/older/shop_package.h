#pragma once
#include "engine/kernel/record.h"

namespace shop::older {

enum class CurrencyType { Coin, Gem, Other, HardCurrency };
enum class ItemKind { Coin, Gem, Sticker, Avatar, Other };

/// By a currency's name, whatever its case.
ItemKind KindOfItem(const std::string& itemName);

struct ShopItem {
    float amount = 0;
    float displayAmount = 0;  // without the bonus
    std::string itemImage, itemName;
    CurrencyType currencyType = CurrencyType::Other;  // of the price
    FIELDS(amount, displayAmount, itemImage, itemName, currencyType)

    ItemKind Kind() const { return KindOfItem(itemName); }
};

/// Its fields are also the form in which it is cached.
struct ShopPackage {
    int id = 0;
    std::string priority;  // compared as a text
    std::string badgeName, badgeImageId;
    int price = 0;
    std::string imageId, sku, packageType, adjustEventId;
    std::vector<ShopItem> items;  // the first decides the package's kind
    int count = -1;
    std::int64_t offerStartTime = 0, offerEndTime = 0;
    std::string packageName, support_type;
    FIELDS(id, priority, badgeName, badgeImageId, price, imageId, sku, packageType, adjustEventId, items, count,
           offerStartTime, offerEndTime, packageName, support_type)

    ItemKind Kind() const { return items.empty() ? ItemKind::Other : items.front().Kind(); }
    bool IsPackageDiscounted() const;
};
using ShopPackages = std::vector<ShopPackage>;

// The two lists of the server, sorted. Packages of other markets, of other kinds and unreadable ones are left out.
ShopPackages ReadShopPackages(const engine::Json& response);
ShopPackages ReadLimitedOffers(const engine::Json& response);

}  // namespace shop::older
