#include "foundation/devtools/dev_options.h"

#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "rewards/receiver/reward_receiver_service.h"
#include "shop/in_game/in_game_shop_controller_service.h"
#include "shop/package/events/shop_events.h"
#include "shop/package/model/package_attributes.h"
#include "test/support/home_test.h"

namespace shop {
namespace {

class InGameShopOptions : public test::HomeTest {
protected:
    void SetUp() override {
        ComeHome();
        Tap("Start");
        ASSERT_TRUE(Appears("InGameShopIconVornView", 200));
        Settle(2);
    }
    bool Exists(const std::string& node) { return world.Root().Named(node); }
    bool Appears(const std::string& node, double seconds) {
        for (double waited = 0; waited < seconds && !Exists(node); waited += 0.5)
            test::RunFor(0.5, 0.1);
        return Exists(node);
    }
    static void RunOption(const std::string& name, const std::vector<devtools::Value>& values = {}) {
        for (auto& option :
             devtools::DevelopmentOptionsDefinition::Find("Features.InGameShop.PurchaseDevTool")->Options())
            if (option.option.commandName == name) return option.function.Invoke(values);
        FAIL() << "no option " << name;
    }
};

TEST_F(InGameShopOptions, ShowAStoredPurchaseAndOpenTheShop) {
    RunOption("Store And Show", {"coin"});
    EXPECT_TRUE(Appears("ShopItemView", 2));
    RunOption("Open Shop");
    EXPECT_TRUE(Says("بدون ترک میز"));
}

TEST_F(InGameShopOptions, AMadeUpPurchaseShowsAtOnceAndTheMatchCanBeRejoined) {
    RunOption("Raise Purchase Result Event", {1});
    EXPECT_TRUE(Exists("ShopItemView"));
    ASSERT_TRUE(Says("بازی‌ات هنوز ادامه دارد"));
    Settle(3);
    Tap("برمی‌گردم");
    EXPECT_TRUE(Appears("InGameShopIconVornView", 30));
}

struct InGameShopAfterTheMatch : test::HomeTest {};

TEST_F(InGameShopAfterTheMatch, WhatArrivesShowsAtHome) {
    ComeHome();
    const auto gems = std::make_shared<NormalCurrency<VirtualCurrency>>("gem", 30);
    const auto package = std::make_shared<CurrencyShopPackageModel>(
        ShopPackageIdAttribute{.Id = 1}, ShopPackageItemsAttribute{.Items = {ShopPackageItem(gems)}});
    foundation::ServiceLocator::Find<InGameShopControllerService>().GetEventPropagator().Propagate(
        SucceedPurchaseEvent(package));
    auto& rewards = foundation::ServiceLocator::Find<rewards::RewardReceiverService>();
    EXPECT_TRUE(RunUntil([&] { return rewards.Queue().IsProcessing(); }));
    EXPECT_EQ(foundation::Data<foundation::InGamePurchasedShopPackageItemIdentifier>(), "");
}

}  // namespace
}  // namespace shop
