/*
 * Tests the adapters between the shop and its surroundings without drawing a card. A gift has to
 * be allowed by the server before it is paid, a shop package is turned into a payment package that
 * tells its effect on the wallet, and the real wallet decides what counts as owned. Server answers
 * are scripted, and payments end in the same fake the cards use.
 */
#include "foundation/data/data_manager.h"
#include "shop/payment/handlers/sale_without_cash.h"
#include "test/shop/package/cards_test.h"
#include "test/support/net_test.h"

namespace shop {
namespace {

using engine::Json;
using ShopAdapters = test::NetTest;

TEST_F(ShopAdapters, AGiftIsPaidOnlyWhenTheServerAllowsIt) {
    const auto fake = engine::Make<FakeShop>();
    const auto handler = engine::Make<GiftingPurchaseHandlerImplementation>(*fake);
    handler->SetPurchaseService(*fake);
    // Contains "&" and "=", which would split the query if they were not escaped; the last line
    // expects them as %26 and %3D.
    foundation::SetData<foundation::GiftedPlayerZolvaneId>("ZUV-1&x=2");
    const auto package = std::make_shared<DailyShopPackageModel>(
        ShopPackageIdAttribute{.Id = 7}, ShopPackagePurchaseButtonAttribute{.Cost = std::make_shared<FreeCost>()});
    const std::string path = "/api/player/gift-purchase/can-gift/";
    auto give = [&](test::FakeHttp::Script response) {
        // Scripts the answer before the purchase asks for it, so each call of `give` meets its own
        // response.
        http.On("GET", path, std::move(response));
        return Await(handler->PurchaseAsync(package));
    };

    EXPECT_TRUE(give({.status = 400, .body = R"({"code":"owned"})"})->Is<GiftedPlayerAlreadyHaveItem>());
    // A plain no and an error with the code "owned" lead to the same result.
    EXPECT_TRUE(give({.body = R"({"can_gift":false})"})->Is<GiftedPlayerAlreadyHaveItem>());
    // A timeout and status 429 are no verdict on the gift, so the player is told that the server
    // can't be reached, not that the friend has the item.
    for (test::FakeHttp::Script trouble :
         {test::FakeHttp::Script{.fault = engine::HttpResponse::Fault::TimedOut}, {.status = 429}}) {
        const auto unanswered = give(trouble);
        ASSERT_TRUE(unanswered->Is<ExplainedPurchaseFailureResult>());
        EXPECT_EQ(unanswered->As<ExplainedPurchaseFailureResult>()->title, "سرور در دسترس نیست");
    }
    // Covers all four attempts so far: none was paid, and none left the overlay up.
    EXPECT_TRUE(fake->paid.empty());
    EXPECT_FALSE(fake->loading);

    EXPECT_TRUE(give({.body = R"({"can_gift":true})"})->Is<PurchaseSuccessResult>());
    EXPECT_TRUE(fake->paid.at(0)->HasAttribute<payment::DailyGiftPackageType>());
    EXPECT_EQ(http.Last("GET", path).query, "zolvane_id=ZUV-1%26x%3D2&package_id=7");
}

TEST_F(ShopAdapters, APaymentKnowsWhatItChangesInTheWallet) {
    const auto coins = [](int amount) {
        return std::make_shared<NormalCost>(std::make_shared<NormalCurrency<VirtualCurrency>>("Coin", amount));
    };
    // A coupon counts with its amount and an avatar counts as one. The lent avatar is absent from
    // the changes expected below.
    const std::vector<ShopPackageItem> goods{
        ShopPackageItem(std::make_shared<NormalCurrency<CouponCurrency>>("soda_coupon", 5)),
        ShopPackageItem(std::make_shared<NormalAsset<Avatar>>("avatar_4")),
        ShopPackageItem(std::make_shared<NormalAsset<Avatar>>("avatar_5", LoanItemAttribute()))};
    const auto package = std::make_shared<DailyShopPackageModel>(
        ShopPackageIdAttribute{.Id = 7}, ShopPackagePurchaseButtonAttribute{.Cost = coins(100)},
        ShopPackageDiscountedCostAttribute{.Cost = coins(80)}, ShopPackageItemsAttribute{.Items = goods});
    const auto fake = engine::Make<FakeShop>();
    const auto handler = engine::Make<PurchaseHandlerImplementation>(*fake);
    handler->SetPurchaseService(*fake);
    Await(handler->PurchaseAsync(package));

    using payment::Holdings;
    // The discounted 80 is charged and not the 100 on the button. The currency was made as "Coin"
    // but is booked under "coin".
    EXPECT_EQ(payment::ExchangeIn(fake->paid.at(0)).changes,
              (Holdings{{"coin", -80}, {"soda_coupon", 5}, {"avatar_4", 1}}));
    EXPECT_EQ(payment::PriceOf(fake->paid.at(0)).changes, (Holdings{{"coin", -80}})) << "all that a gift's buyer sees";
}

TEST_F(ShopAdapters, ALentAvatarIsNotOwned) {
    foundation::ReplaceData<foundation::AvatarInventory>({"4", "5"});
    // Avatar 5 stands in both lists, and the entry with an expiry outweighs the one in the
    // inventory.
    foundation::SetData<foundation::AvatarWithExpirationInventory>(Json::Parse(R"([{"avatarId":"5"}])"));
    auto owns = [](const char* slug) {
        // The identifier is "a" for every item, so the answers can only differ by the visual slug.
        const ShopPackageItem item(std::make_shared<NormalAsset<Avatar>>("a", ItemVisualSlugAttribute{.Slug = slug}));
        return engine::Make<WalletImplementation>()->IsItemInWallet(item);
    };
    EXPECT_TRUE(owns("4"));
    EXPECT_FALSE(owns("5"));
    EXPECT_FALSE(owns("6"));
}

}  // namespace
}  // namespace shop
