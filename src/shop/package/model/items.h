#pragma once
#include <string>

#include "foundation/util/date_time.h"
#include "shop/util/attribute_bag.h"
#include "shop/util/polymorphic.h"

namespace shop {

struct ItemAttribute {};

struct ItemVisualURLAttribute : ItemAttribute {
    std::string URL;
};
/// The name of a picture or animation that the game has locally.
struct ItemVisualSlugAttribute : ItemAttribute {
    std::string Slug;
};
struct ItemFrameVisualURLAttribute : ItemAttribute {
    std::string URL;
};
/// The item is lent for this long, not owned.
struct LoanItemAttribute : ItemAttribute {
    foundation::TimeSpan Duration{};
};
/// The picture behind the amount of a framed item.
struct ItemFrameAmountBackgroundConfig : ItemAttribute {
    std::string ImageUrl;
};

/// Whether an item is drawn as a still picture or as an animation.
enum class PresentationType { ImagePresentation, AnimationPresentation };
/// Overrides the presentation that a card would choose for the item.
struct ItemPresentationTypeAttribute : ItemAttribute {
    shop::PresentationType PresentationType{};
};

/// One of the goods in a package, or a price. Its class is its kind: `item.Is<NormalAsset<Avatar>>()`.
struct Item : Polymorphic, AttributeBag<ItemAttribute> {
    std::string Identifier;  // the currency's name or the asset's slug, as the server gives it

protected:
    template <class... A>
    explicit Item(std::string identifier, A... attributes)
        : AttributeBag(std::move(attributes)...), Identifier(std::move(identifier)) {}
};

struct CurrencyType {};
struct RealCurrency : CurrencyType {};     // money, in toman
struct VirtualCurrency : CurrencyType {};  // coins and gems
struct CouponCurrency : CurrencyType {};

struct Currency : Item {
    int Amount;

protected:
    template <class... A>
    Currency(std::string identifier, int amount, A... attributes)
        : Item(std::move(identifier), std::move(attributes)...), Amount(amount) {}
};

template <std::derived_from<CurrencyType> Kind> struct NormalCurrency : Currency {
    template <std::derived_from<ItemAttribute>... A>
    NormalCurrency(std::string identifier, int amount, A... attributes)
        : Currency(std::move(identifier), amount, std::move(attributes)...) {}
};

struct AssetType {};
struct Avatar : AssetType {};
struct Sticker : AssetType {};
struct DecorativeChair : AssetType {};
struct TableItem : AssetType {};

struct Asset : Item {
protected:
    template <class... A>
    explicit Asset(std::string identifier, A... attributes) : Item(std::move(identifier), std::move(attributes)...) {}
};

template <std::derived_from<AssetType> Kind> struct NormalAsset : Asset {
    template <std::derived_from<ItemAttribute>... A>
    explicit NormalAsset(std::string identifier, A... attributes)
        : Asset(std::move(identifier), std::move(attributes)...) {}
};

/// An entry in a list of goods.
struct PackageItem {
    explicit PackageItem(std::shared_ptr<shop::Item> item) : Item(std::move(item)) {}
    std::shared_ptr<shop::Item> Item;
};
struct ShopPackageItem : PackageItem {
    using PackageItem::PackageItem;
};
struct RewardPackageItem : PackageItem {
    using PackageItem::PackageItem;
};

}  // namespace shop
