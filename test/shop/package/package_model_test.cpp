/*
 * Checks how packages, items and results are looked up by type. A lookup returns the first
 * attribute that is of the asked type or derives from it, or null. Attributes are reached in
 * place, so a change made through one pointer is seen by later readers. Visual configs are a
 * second such collection kept inside one attribute of the package.
 */
#include <gtest/gtest.h>

#include "shop/package/model/package_attributes.h"
#include "shop/package/model/ports.h"
#include "shop/package/model/visual_configs.h"

namespace shop {
namespace {

using std::make_shared;

TEST(ShopPackageModel, AMissingAttributeIsNull) {
    const DailyShopPackageModel empty;
    EXPECT_EQ(empty.GetAttribute<ShopPackageAttribute>(), nullptr);
    // Null also when the package has no visual configs at all, so a caller has one check to make.
    EXPECT_EQ(GetVisualConfig<TimerTitlesAttribute>(empty), nullptr);

    const DailyShopPackageModel named(ShopPackageNameAttribute{.Name = "fox"});
    EXPECT_TRUE(named.HasAttribute<ShopPackageNameAttribute>());
    EXPECT_FALSE(named.HasAttribute<ShopPackageIdAttribute>());
}

TEST(ShopPackageModel, TheFirstMatchWinsEvenIfItOnlyDerivesFromWhatIsAsked) {
    // Adds nothing but a type of its own, to see whether a derived attribute answers for its base.
    struct TaggedId : ShopPackageIdAttribute {};
    CurrencyShopPackageModel package(ShopPackageSkuAttribute{.Sku = "coins_1"});
    package.Add(TaggedId()).Id = 1;
    package.Add(ShopPackageIdAttribute{.Id = 2});

    EXPECT_EQ(package.GetAttribute<ShopPackageIdAttribute>()->Id, 1);
    // Every attribute matches the common base, so the first one comes back: the SKU given to the
    // constructor.
    EXPECT_EQ(package.GetAttribute<ShopPackageAttribute>(), package.GetAttribute<ShopPackageSkuAttribute>());
}

TEST(ShopPackageModel, VisualConfigsAddedLaterAreSeenThroughThePackage) {
    LimitedShopPackageModel package;
    // The reference is kept over the hundred additions below, so a growing package must not move
    // the attributes it already holds.
    auto& configs = package.Add(VisualConfigsAttribute());
    for (int id = 0; id < 100; ++id)
        package.Add(ShopPackageIdAttribute{.Id = id});
    // The configs exist but are still empty, which gives null just as well.
    EXPECT_EQ(GetVisualConfig<PackageBackgroundImageVisualAttribute>(package), nullptr);

    configs.Add(PurchaseButtonBackgroundImageVisualAttribute{.BackgroundImageUrl = "button"});
    configs.Add(PackageBackgroundImageVisualAttribute{.BackgroundImageUrl = "first"});
    configs.Add(PackageBackgroundImageVisualAttribute{.BackgroundImageUrl = "second"});
    // The button's image has a field of the same name but another type, so it is passed over. Of
    // the two matching ones the earlier wins.
    EXPECT_EQ(GetVisualConfig<PackageBackgroundImageVisualAttribute>(package)->BackgroundImageUrl, "first");
}

TEST(ShopPackageModel, AChangeInPlaceReachesEveryReaderButNotTheAmountBeforeTheBonus) {
    const auto coins = make_shared<NormalCurrency<VirtualCurrency>>("coin", 120);
    // An object of its own with the amount before the bonus. If both lists shared one currency,
    // the change below would alter this amount too.
    const auto beforeBonus = make_shared<NormalCurrency<VirtualCurrency>>("coin", 100);
    const PackagePtr package = make_shared<LimitedShopPackageModel>(
        ShopPackageWithBonusItemsAttribute{.Items = {ShopPackageItem(beforeBonus)}},
        ShopPackageItemsAttribute{.Items = {ShopPackageItem(coins)}},
        RemainingOfferCountAttribute{.RemainingCount = 3});

    // The package shares this object, so 120 turns into 150 for its readers without touching the
    // package.
    coins->Amount = 150;
    --package->GetAttribute<RemainingOfferCountAttribute>()->RemainingCount;

    // The const view has to return the same attributes as the one used for the change, not copies
    // with the old values.
    const ShopPackageModel& reader = *package;
    EXPECT_EQ(reader.GetAttribute<ShopPackageItemsAttribute>()->Items[0].Item->As<Currency>()->Amount, 150);
    EXPECT_EQ(reader.GetAttribute<ShopPackageWithBonusItemsAttribute>()->Items[0].Item->As<Currency>()->Amount, 100);
    EXPECT_EQ(reader.GetAttribute<RemainingOfferCountAttribute>()->RemainingCount, 2);
}

TEST(ShopPackageModel, AnItemHasItsKindAndItsOwnAttributes) {
    const ShopPackageItem lent(make_shared<NormalAsset<Avatar>>("fox", ItemVisualSlugAttribute{.Slug = "12"},
                                                                LoanItemAttribute{.Duration = std::chrono::hours(2)}));
    EXPECT_TRUE(lent.Item->Is<Asset>());
    EXPECT_TRUE(lent.Item->Is<NormalAsset<Avatar>>());
    // The kind is part of the type: two assets of different kinds share `Asset` but don't match
    // each other.
    EXPECT_FALSE(lent.Item->Is<NormalAsset<Sticker>>());
    EXPECT_FALSE(lent.Item->Is<Currency>());
    EXPECT_EQ(lent.Item->Identifier, "fox");
    EXPECT_EQ(lent.Item->GetAttribute<ItemVisualSlugAttribute>()->Slug, "12");
    EXPECT_EQ(lent.Item->GetAttribute<LoanItemAttribute>()->Duration, std::chrono::hours(2));
    // A slug does not stand in for a URL, although both describe how the item looks.
    EXPECT_FALSE(lent.Item->HasAttribute<ItemVisualURLAttribute>());
}

TEST(ShopPackageModel, APriceInMoneyIsToldFromOneInCoins) {
    const auto toman = make_shared<NormalCurrency<RealCurrency>>("toman", 9000);
    const CurrencyShopPackageModel package(ShopPackageDiscountedCostAttribute{.Cost = make_shared<FreeCost>()},
                                           ShopPackagePurchaseButtonAttribute{.Cost = make_shared<NormalCost>(toman)});
    // The free discounted cost comes first in the package but has its own attribute type, so it
    // can't be taken for the button's cost. `As` gives null for another kind of cost, hence the
    // assertion before the pointer is used.
    const auto* cost = package.GetAttribute<ShopPackagePurchaseButtonAttribute>()->Cost->As<NormalCost>();
    ASSERT_NE(cost, nullptr);
    EXPECT_TRUE(cost->Currency->Is<NormalCurrency<RealCurrency>>());
    EXPECT_FALSE(cost->Currency->Is<NormalCurrency<VirtualCurrency>>());
}

TEST(ShopPurchaseResult, ARefusalIsBothItsOwnKindAndAFailure) {
    // Held through the base pointer, so `Is` has to go by the object's real type. It matches that
    // type and its parents, not its siblings.
    const PurchaseResultPtr refusal = make_shared<InsufficientGemPurchaseFailureResult>();
    EXPECT_TRUE(refusal->Is<InsufficientGemPurchaseFailureResult>());
    EXPECT_TRUE(refusal->Is<PurchaseFailedResult>());
    EXPECT_FALSE(refusal->Is<InsufficientCoinPurchaseFailureResult>());
    EXPECT_FALSE(PurchaseSuccessResult().Is<PurchaseFailedResult>());
}

}  // namespace
}  // namespace shop
