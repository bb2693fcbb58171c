/*
 * Turns the server's JSON into sorted lists of ShopPackage. Response types derived from the public
 * ones read the server's field names and the extra values that are needed only while reading;
 * AddPackage then filters, adjusts and copies the public part. Both readers share AddPackage, and
 * the list it is told to fill decides how a missing unit, the stock and the times are treated.
 */
#include "shop/pages/older/shop_package.h"

#include "engine/kernel/strings.h"
#include "foundation/util/log.h"
#include "shop/pages/older/older_shop_tools.h"

namespace shop::older {

using engine::Json;

namespace {

constexpr std::string_view kCurrencyImagePrefix = "shopitem_";

struct ItemResponse : ShopItem {
    // An item without a unit counts as priced in gems. AddPackage takes this back for limited
    // offers.
    std::string unit = "Gem";
    bool hasUnit = false;
    FIELDS(kSnakeCase, kLenient, amount, displayAmount, (itemImage, "currency.image.id"), (itemName, "currency.name"),
           (unit, "unit.name"))
    void AfterRead(const Json& from) {
        // Asked of the document itself, because the default in unit hides that nothing was sent.
        hasUnit = !from["unit"].IsNull();
        if (unit == "Gem") currencyType = CurrencyType::Gem;
        if (unit == "Coin") currencyType = CurrencyType::Coin;
    }
};

struct PackageResponse : ShopPackage {
    std::vector<int> market;
    std::vector<ItemResponse> sentItems;
    double exactPrice = 0;
    // Kept apart from count, so that a package of the normal shop list keeps its count of -1.
    int stock = 0;
    std::int64_t startTime = 0, expiredAt = 0;
    FIELDS(kSnakeCase, kLenient, id, priority, (badgeName, "badge.name"), (exactPrice, "price"), (imageId, "image.id"),
           sku, (packageType, "type_display_value"), adjustEventId, (packageName, "name"), support_type, market,
           (sentItems, "items"), (stock, "count"), startTime, expiredAt)
};

enum class PackageList { Shop, Limited };

void AddPackage(ShopPackages& packages, const Json& document, PackageList list) {
    if (!document.IsMap()) return;
    auto sent = engine::FromJson<PackageResponse>(document);
    if (!IsSoldHere(sent.market)) return;
    foundation::LogInfo("normal has supporter of type: {}", sent.support_type);

    // Copies only the ShopPackage part. Its items are still empty, since the reply's "items" went
    // into sentItems. The price is clamped before the cast, as a double outside the range of int
    // can't be converted: 12.9 becomes 12 and -5 becomes 0.
    ShopPackage package = sent;
    package.price = int(std::clamp<double>(sent.exactPrice, 0, std::numeric_limits<int>::max()));
    for (auto& item : sent.sentItems) {
        if (list == PackageList::Limited && !item.hasUnit) item.currencyType = CurrencyType::Other;
        // The page looks imageId up in the inventories, so it must be the cosmetic's own image.
        // With several cosmetics the last one wins.
        if (item.Kind() == ItemKind::Sticker || item.Kind() == ItemKind::Avatar) package.imageId = item.itemImage;
        package.items.push_back(item);
    }
    if (package.Kind() == ItemKind::Other) return;
    const bool isCurrency = package.Kind() == ItemKind::Coin || package.Kind() == ItemKind::Gem;
    // "gem_3" becomes "shopitem_gem_3"; an id that already holds the prefix stays unchanged.
    if (isCurrency && package.imageId.find(kCurrencyImagePrefix) == std::string::npos)
        package.imageId.insert(0, kCurrencyImagePrefix);
    if (list == PackageList::Limited) {
        package.count = sent.stock;
        package.offerStartTime = sent.startTime;
        package.offerEndTime = sent.expiredAt;
    }
    packages.push_back(std::move(package));
}

// A missing or differently shaped part of the reply becomes an empty list, so the loops below
// simply skip it.
Json::List ItemsOrNone(const Json& list) { return list.IsList() ? list.Items() : Json::List(); }

}  // namespace

// Coin and gem must match the whole name, so "coins" is Other. Sticker and avatar may be part of a
// name, and sticker wins where both occur.
ItemKind KindOfItem(const std::string& itemName) {
    if (engine::EqualsIgnoringCase(itemName, "coin")) return ItemKind::Coin;
    if (engine::EqualsIgnoringCase(itemName, "gem")) return ItemKind::Gem;
    if (NameContains(itemName, "sticker")) return ItemKind::Sticker;
    return NameContains(itemName, "avatar") ? ItemKind::Avatar : ItemKind::Other;
}

bool ShopPackage::IsPackageDiscounted() const {
    return std::ranges::any_of(items, [](const ShopItem& item) { return item.amount > item.displayAmount; });
}

ShopPackages ReadShopPackages(const Json& response) {
    ShopPackages packages;
    for (auto& package : ItemsOrNone(response["shop"]))
        AddPackage(packages, package, PackageList::Shop);
    for (auto* kind : {"avatar", "sticker"})
        for (auto* state : {"selected", "purchased"})
            for (auto& entry : ItemsOrNone(response["rotation"][kind][state]))
                AddPackage(packages, entry["package"], PackageList::Shop);
    // As texts, "10" comes before "2". Equal priorities keep the order in which they were added.
    std::ranges::stable_sort(packages, {}, &ShopPackage::priority);
    return packages;
}

ShopPackages ReadLimitedOffers(const Json& response) {
    ShopPackages packages;
    for (auto& package : ItemsOrNone(response))
        AddPackage(packages, package, PackageList::Limited);
    std::ranges::stable_sort(packages, {}, &ShopPackage::priority);
    return packages;
}

}  // namespace shop::older
