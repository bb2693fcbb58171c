#pragma once
#include <map>
#include <memory>
#include <string>
#include <typeindex>
#include <vector>

#include "engine/kernel/task.h"
#include "shop/util/attribute_bag.h"
#include "shop/util/polymorphic.h"

/// A package as the payment code sees it. Many names here are also those of the shop's own model: qualify them, as in
/// `payment::FreeCost`, and don't open this namespace with `using`.
namespace shop::payment {

// Goods and currencies

struct Item : Polymorphic {};
struct Asset : Item {};
struct Currency : Item {};
struct Cash : Currency {};
struct Coin : Currency {};
struct Gem : Currency {};

struct ShopPackageItem {
    virtual ~ShopPackageItem() = default;
    virtual const Item& GetContentItem() const = 0;
    virtual int GetPrice() const = 0;
    virtual int GetQuantity() const = 0;
};

// Costs. The exact class of a cost chooses the purchase handler.

struct Cost : Polymorphic {
    const int Amount;

protected:
    explicit Cost(int amount) : Amount(amount) {}
};

struct CostWithInGameCurrency : Cost {
    CostWithInGameCurrency(int amount, std::shared_ptr<const payment::Currency> currency)
        : Cost(amount), Currency(std::move(currency)) {}
    std::shared_ptr<const payment::Currency> Currency;  // a Coin or a Gem
};

struct CostWithRealCash : Cost {
    explicit CostWithRealCash(int toman) : Cost(toman) {}
};

struct FreeCost : Cost {
    FreeCost() : Cost(0) {}
};

struct WatchAdCost : Cost {
    explicit WatchAdCost(int amount) : Cost(amount) {}
};

// Attributes. The payment code reads only the id, the cost, the discounted price, the product id, the goods, the
// delivery and the package's type.

struct ShopPackageAttribute {};

struct ShopPackageIdAttribute : ShopPackageAttribute {
    int Id = 0;
};
struct ShopPackageCostAttribute : ShopPackageAttribute {
    std::shared_ptr<const payment::Cost> Cost;
};
/// The store's product id.
struct ShopPackageSkuAttribute : ShopPackageAttribute {
    std::string Sku;
};
/// What the buyer gets, by the names in the wallet. A lost answer is found out by it.
struct ShopPackageGoodsAttribute : ShopPackageAttribute {
    std::map<std::string, int> amounts;
};
/// What the server takes when that is less than the cost.
struct ShopPackageDiscountedPriceAttribute : ShopPackageAttribute {
    int Amount = 0;
};
/// For goods that the wallet doesn't show.
struct ShopPackageDeliveryAttribute : ShopPackageAttribute {
    /// Whether the player has them. Nothing when the server stays silent for long.
    engine::Callback<engine::Task<std::optional<bool>>()> IsDelivered;
};
struct ShopPackageBadgeAttribute : ShopPackageAttribute {
    std::string BadgeText;
};
struct ShopPackageDiscountAttribute : ShopPackageAttribute {
    float Percentage = 0;
};
struct ShopPackageItemsAttribute : ShopPackageAttribute {
    std::vector<std::shared_ptr<const ShopPackageItem>> Items;
};
struct ShopPackageSupporterAttribute : ShopPackageAttribute {
    std::string SupporterType;
};

/// Chooses the server's endpoint and the verification request. Key tables by `Type()`: `typeid` of an attribute in a
/// bag gives the bag's entry class.
struct ShopPackageType : ShopPackageAttribute, Polymorphic {
    virtual std::type_index Type() const = 0;
};
template <class Self> struct PackageTypeOf : ShopPackageType {
    std::type_index Type() const override { return typeid(Self); }
};

struct CurrencyPackageType : PackageTypeOf<CurrencyPackageType> {};  // also special offers and the season pass
struct DailyPackageType : PackageTypeOf<DailyPackageType> {};
struct LimitedOfferPackageType : PackageTypeOf<LimitedOfferPackageType> {};
struct StarterOfferPackageType : PackageTypeOf<StarterOfferPackageType> {};
struct CurrencyGiftPackageType : PackageTypeOf<CurrencyGiftPackageType> {};
struct DailyGiftPackageType : PackageTypeOf<DailyGiftPackageType> {};
struct LimitedOfferGiftPackageType : PackageTypeOf<LimitedOfferGiftPackageType> {};
struct StarterOfferGiftPackageType : PackageTypeOf<StarterOfferGiftPackageType> {};

/// Built for one purchase, from an id, a cost, a type and, if there is one, a product id.
struct ShopPackageModel : AttributeBag<ShopPackageAttribute> {
    using AttributeBag::AttributeBag;
};
using PackagePtr = std::shared_ptr<const ShopPackageModel>;

}  // namespace shop::payment
