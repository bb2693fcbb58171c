#include "engine/view/button.h"
#include "foundation/application/look_again.h"
#include "foundation/data/data_manager.h"
#include "practice/shop/sales.h"
#include "shop/package/model/package_attributes.h"
#include "shop/package/preview/purchase_preview_popups.h"
#include "shop/package/views/shop_package_vorn_view.h"
#include "shop/pages/mode/switch_shop_mode_service.h"
#include "shop/pages/page/shop_feature_initializer.h"
#include "shop/pages/starterpack/popup_starter_pack.h"
#include "shop/pages/starterpack/starter_pack_registry.h"
#include "test/shop/payment/payment_test.h"
#include "test/support/shipped_data.h"
#include "ui/navigation/pages_holder_and_navigator.h"

namespace shop {
namespace {

using engine::Json;
using foundation::ServiceLocator;
using namespace std::chrono_literals;

const std::string kBuyWithoutCash = "POST /api/player/purchase_with_out_cash/";

/// The shop's page stays open while what it sells changes.
struct WhatIsSold : payment::PaymentTest {
    void Visit() {
        engine::Screen::Resize(1080, 1920);
        foundation::Raise(ui::GoToShopEvent());
        ASSERT_TRUE(RunUntil([&] { return Card(503) && Card(11) && Card(601); }));
        Settle(2);
    }
    ShopPackageVornView* Card(int id) {
        for (auto* card : world.Find<ShopFeatureInitializer>()->GetNode().FindAll<ShopPackageVornView>(false))
            if (card->package && card->package->GetAttribute<ShopPackageIdAttribute>()->Id == id) return card;
        return nullptr;
    }
    static engine::Button& ButtonIn(engine::Node& node) {
        return *node.Named("PurchaseButton")->Find<engine::Button>();
    }
    bool CanBuy(int id) {
        auto* card = Card(id);
        return card && ButtonIn(card->GetNode()).interactable;
    }
    void Buy(int id) {
        ButtonIn(Card(id)->GetNode()).Click();
        Settle(1);
        if (auto* preview = foundation::Popups().GetPopup<ShopPackagePurchasePreviewPopup>())
            ButtonIn(preview->GetNode()).Click();
        Settle(3);
    }
    /// Another value for a package of the shop.
    void Offer(int id, const std::string& key, const Json& value) {
        Json shop = server.Data("shop.json"), packages = Json::Array();
        for (Json package : shop["packages"].Items()) {
            if (package["id"].Int() == id) package.Set(key, value);
            packages.Add(package);
        }
        shop.Set("packages", packages);
        server.ReplaceData("shop.json", shop);
    }
    void SetWallet(int coins, int gems) { server.store.Set(player, "wallet", {{"coin", coins}, {"gem", gems}}); }
};

TEST_F(WhatIsSold, ANewPriceIsToldBeforeItIsTaken) {
    SetWallet(0, 20);
    Visit();
    Offer(11, "price", 9);
    Buy(11);
    EXPECT_TRUE(Says("قیمت این بسته تازه عوض شد"));
    EXPECT_EQ(Amount("gem"), 20);
    PressBack();
    Settle(2);
    Buy(11);
    EXPECT_EQ(Amount("gem"), 11);
    EXPECT_EQ(Amount("coin"), 250);
}

TEST_F(WhatIsSold, ARefusalOfAnotherKindIsToldInTheServersWords) {
    SetWallet(0, 20);
    Visit();
    server.Fail(kBuyWithoutCash, practice::Fault::Parse("403 sales_closed فروش تا فردا بسته است"));
    Buy(11);
    EXPECT_TRUE(Says("فروش تا فردا بسته است"));
}

TEST_F(WhatIsSold, NothingIsPaidForAnOfferThatIsOver) {
    Visit();
    ButtonIn(Card(601)->GetNode()).Click();  // costs money
    Settle(1);
    auto* preview = foundation::Popups().GetPopup<ShopPackagePurchasePreviewPopup>();
    ASSERT_TRUE(preview);
    Json offer = practice::PackageWithId(server, 601).entry["offer"];
    offer.Set("stock", 0);
    Offer(601, "offer", offer);
    ButtonIn(preview->GetNode()).Click();
    EXPECT_TRUE(Says("موجودی این بسته"));
    EXPECT_EQ(Payments(), "");
    Settle(2);
    ASSERT_TRUE(Card(601));
    EXPECT_FALSE(CanBuy(601)) << "the card has the news";
}

TEST_F(WhatIsSold, WhatArrivesOtherwiseIsNotSoldAnyMore) {
    Visit();
    EXPECT_TRUE(CanBuy(101));
    EXPECT_TRUE(CanBuy(503));
    EXPECT_FALSE(CanBuy(501)) << "a new player has it";
    server.players.Give(player, "avatar_101", 1);
    server.players.Give(player, "table-item-trophy", 1);
    payment::RefreshWallet();
    Settle(1);
    EXPECT_FALSE(CanBuy(101));
    EXPECT_FALSE(CanBuy(503));
}

TEST_F(WhatIsSold, WhoLacksGemsForAGiftBuysThemForThemselves) {
    server.Change("configuration.json", "json_config.Gifting_feature_activation.config.is_active", true);
    SetWallet(0, 0);
    Visit();
    foundation::SetData<foundation::GiftedPlayerZolvaneId>(server.players.Card(101)["zolvane_id"].String());
    auto& modes = ServiceLocator::Find<SwitchShopModeServiceImplementation>();
    Result(modes.SwitchMode<GiftingShopMode>());
    Buy(11);
    Tap("بفرست");
    ASSERT_TRUE(Says("الماس کم داری"));
    Settle();
    Tap("خرید الماس");
    Settle(2);
    EXPECT_FALSE(modes.IsInGiftMode());

    Result(modes.SwitchMode<GiftingShopMode>());
    foundation::Raise(ui::GoToHomeEvent());
    Settle(2);
    EXPECT_TRUE(modes.IsInGiftMode());
    foundation::Raise(ui::GoToShopEvent(std::make_shared<ui::VirtualCurrencySectionType>()));  // the plus of the gems
    Settle(2);
    EXPECT_FALSE(modes.IsInGiftMode());
}

TEST_F(WhatIsSold, AFreeItemThatIsUsedUpComesBackWithItsNextTurn) {
    constexpr int kFreeCoupon = 303;
    Visit();
    ASSERT_TRUE(CanBuy(kFreeCoupon));
    Buy(kFreeCoupon);
    foundation::Popups().CloseAllPopups();
    foundation::Raise(foundation::LookAgain());
    Settle(3);
    ASSERT_TRUE(Card(kFreeCoupon));
    EXPECT_FALSE(CanBuy(kFreeCoupon)) << "it is the player's";
    server.players.Take(player, "egg_emote_coupon", 1);
    foundation::Raise(foundation::LookAgain());
    Settle(3);
    EXPECT_FALSE(Card(kFreeCoupon));
}

TEST_F(WhatIsSold, TheShopCountsVideosThatWereWatchedElsewhere) {
    Visit();
    foundation::Raise(ui::GoToHomeEvent());
    Settle(2);
    const std::int64_t tomorrow = server.Now() / 1000 + 24 * 3600;
    server.store.Set(player, "videos", {{"count", 2}, {"until", tomorrow}});
    foundation::Raise(ui::GoToShopEvent());
    EXPECT_TRUE(Says("رایگان: ۱"));
    epoch += std::int64_t(25) * 3600 * 1000;
    foundation::Raise(foundation::LookAgain());
    EXPECT_TRUE(Says("رایگان: ۳"));
}

}  // namespace
}  // namespace shop
