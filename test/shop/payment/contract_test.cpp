#include <gtest/gtest.h>

#include "shop/package/model/package_attributes.h"  // the two sides' names must not clash
#include "shop/package/model/ports.h"
#include "shop/payment/contract/purchase_service.h"
#include "shop/payment/handlers/virtual_money_purchase_handler.h"

namespace shop::payment {
namespace {

TEST(PaymentContract, APackageKeepsItsAttributesInOrder) {
    EXPECT_TRUE(ShopPackageModel().GetAllAttributes().empty());

    const auto cost = std::make_shared<CostWithInGameCurrency>(40, std::make_shared<Gem>());
    const ShopPackageModel package(ShopPackageIdAttribute{.Id = 7}, ShopPackageCostAttribute{.Cost = cost},
                                   ShopPackageIdAttribute{.Id = 8});
    const auto all = package.GetAllAttributes();
    ASSERT_EQ(all.size(), 3u);
    EXPECT_EQ(all[1], package.GetAttribute<ShopPackageCostAttribute>());
    EXPECT_EQ(package.GetAttribute<ShopPackageIdAttribute>()->Id, 7);
    EXPECT_EQ(package.GetAttribute<ShopPackageSkuAttribute>(), nullptr);
}

template <class First> void ExpectFirstTypeWins() {
    const ShopPackageModel package(ShopPackageIdAttribute{.Id = 1}, First{}, DailyPackageType{});
    const auto* type = package.GetAttribute<ShopPackageType>();
    ASSERT_NE(type, nullptr);
    EXPECT_TRUE(type->Is<First>()) << typeid(First).name();
    EXPECT_EQ(type->Type(), typeid(First));
}

TEST(PaymentContract, TheFirstTypeMarkerIsFoundWithItsExactClass) {
    ExpectFirstTypeWins<CurrencyPackageType>();
    ExpectFirstTypeWins<DailyPackageType>();
    ExpectFirstTypeWins<LimitedOfferPackageType>();
    ExpectFirstTypeWins<StarterOfferPackageType>();
    ExpectFirstTypeWins<CurrencyGiftPackageType>();
    ExpectFirstTypeWins<DailyGiftPackageType>();
    ExpectFirstTypeWins<LimitedOfferGiftPackageType>();
    ExpectFirstTypeWins<StarterOfferGiftPackageType>();
}

TEST(PaymentContract, EachOfTheServersRefusalsHasItsOwnResultAndMessage) {
    const auto messages = PurchaseErrorMessages::GetAllMappings();
    std::set<std::type_index> results{typeid(PurchaseFailedResult)};
    for (auto& code : PurchaseErrorCodes::GetAllCodes()) {
        const PurchaseResultPtr made = PurchaseResultFactory::CreateFailedResult(code, messages.at(code));
        const PurchaseResult& result = *made;
        EXPECT_TRUE(results.insert(typeid(result)).second) << code;
    }
    EXPECT_EQ(results.size(), 7u);
}

}  // namespace
}  // namespace shop::payment
