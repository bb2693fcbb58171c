#pragma once
#include <memory>

#include "shop/util/attribute_bag.h"
#include "shop/util/polymorphic.h"

namespace shop {

struct ShopPackageAttribute {};

/// One offer of the shop. Its exact class chooses its card and its presenters; its attributes say what they show.
/// Any attribute may be missing.
struct ShopPackageModel : Polymorphic, AttributeBag<ShopPackageAttribute> {
    using AttributeBag::AttributeBag;
    ~ShopPackageModel() override = 0;
};
inline ShopPackageModel::~ShopPackageModel() = default;

/// A card, its preview and their events share one model, so each sees what another changes.
using PackagePtr = std::shared_ptr<ShopPackageModel>;

/// Coins or gems, also those for a rewarded video.
struct CurrencyShopPackageModel : ShopPackageModel {
    using ShopPackageModel::ShopPackageModel;
};

/// A package of the day's rotation.
struct DailyShopPackageModel : ShopPackageModel {
    using ShopPackageModel::ShopPackageModel;
};

/// An offer that is limited in time and in number.
struct LimitedShopPackageModel : ShopPackageModel {
    using ShopPackageModel::ShopPackageModel;
};

}  // namespace shop
