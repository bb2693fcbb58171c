#pragma once
#include <string>
#include <vector>

#include "shop/package/model/costs.h"
#include "shop/package/model/shop_package_model.h"

/// What a package may carry. Only the fields that say so change after the package is built.
namespace shop {

// What the package is

struct ShopPackageIdAttribute : ShopPackageAttribute {
    int Id = 0;
};
/// The store's product id; only on packages that cost real money.
struct ShopPackageSkuAttribute : ShopPackageAttribute {
    std::string Sku;
};
struct ShopPackageNameAttribute : ShopPackageAttribute {
    std::string Name;
};
/// The key of the badge that marks an unseen package: "shop:7".
struct ShopPackageNotificationAttribute : ShopPackageAttribute {
    std::string NotificationIdentifier;
};
/// The supporter tier that the package sells, as the server names it.
struct ShopPackageSupporterAttribute : ShopPackageAttribute {
    std::string SupporterType;
};
/// The badge in the card's corner.
struct ShopPackageBadgeAttribute : ShopPackageAttribute {
    std::string BadgeIdentifier;
    std::string BadgeText;
    std::string BadgeImageUrl;
};
/// The texts of the info popup.
struct ShopPackageInfoAttribute : ShopPackageAttribute {
    std::string PackageInfoHeader;
    std::string PackageInfoDescription;
};
struct OfferInfoAttribute : ShopPackageAttribute {
    std::string Title;
    std::string Description;
};
struct GiftibiltyShopPackageAttribute : ShopPackageAttribute {
    bool IsGiftable = false;  // may change
};

// Its price and its goods

/// The list price, which is also what the payment service is given.
struct ShopPackagePurchaseButtonAttribute : ShopPackageAttribute {
    std::shared_ptr<shop::Cost> Cost;
};
/// The price after a discount, shown beside the list price.
struct ShopPackageDiscountedCostAttribute : ShopPackageAttribute {
    std::shared_ptr<shop::Cost> Cost;
};
/// The goods, in the server's order.
struct ShopPackageItemsAttribute : ShopPackageAttribute {
    std::vector<ShopPackageItem> Items;
};
/// The same goods with their amounts before the bonus; only on packages that give one.
struct ShopPackageWithBonusItemsAttribute : ShopPackageAttribute {
    std::vector<ShopPackageItem> Items;
};

// Limited offers

/// When the offer is on sale.
struct OfferTimeWindowAttribute : ShopPackageAttribute {
    foundation::DateTime StartTime{};
    foundation::DateTime EndTime{};
};
/// When the next turn of a rotating offer starts.
struct NextOfferStartTimeAttribute : ShopPackageAttribute {
    foundation::DateTime NextOfferStartTime{};
};
struct OfferTurnAttribute : ShopPackageAttribute {
    int CurrentTurn = 0;  // may change
    int TotalTurn = 0;
};
/// Whether the turn counter is shown.
struct IterationVisibilityAttribute : ShopPackageAttribute {
    bool IsTimerAndIterationVisible = false;  // may change
};
/// Whether the timer is shown.
struct TimerVisibilityAttribute : ShopPackageAttribute {
    bool IsTimerAndIterationVisible = false;  // may change
};
/// Both count the purchases that are left, not those that were made.
struct PlayerPurchasesAttribute : ShopPackageAttribute {
    int TotalPurchaseLimitCount = 0;    // for all players together
    int PlayerPurchasedLimitCount = 0;  // for this player
};
/// The purchases that the current turn still allows.
struct RemainingOfferCountAttribute : ShopPackageAttribute {
    int RemainingCount = 0;  // may change
};

}  // namespace shop
