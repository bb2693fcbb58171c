#include "engine/device/texts.h"
#include "foundation/services/configuration_manager.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "rewards/receiver/reward_receiver_service_installer.h"
#include "test/support/home_test.h"
#include "ui/loading/curtain.h"

using namespace rewards;
using namespace std::chrono_literals;
using foundation::ServiceLocator;
using Phase = RewardPresentationPhase;

namespace {

/// The receiver over the real home screen.
struct RewardReceiver : test::HomeTest {
    void SetUp() override {
        ComeHome();
        Hud().UpdateHUDData();
    }
    static ui::MetaHUDController& Hud() { return ServiceLocator::Find<ui::MetaHUDController>(); }
    static GrantedRewardPresentationItem Coins(int amount) {
        ServiceLocator::Find<inventory::WalletDepositorService>().Deposit("coin", amount);
        return {CurrencyRewardItem("coin", amount), RewardDestinationId("coin")};
    }
    static std::shared_ptr<RewardPresentationSession> Show(std::vector<GrantedRewardPresentationItem> items) {
        return ServiceLocator::Find<RewardReceiverService>().Show(GrantedRewardsPresentation(std::move(items)));
    }
    bool Reaches(const RewardPresentationSession& session, Phase phase) {
        return RunUntil([&] { return session.Phase() == phase; });
    }
    static void TapScreen() { engine::Pointer::Tap(engine::Vec2{270, 500}); }
};

TEST_F(RewardReceiver, TheCounterRisesAsEachRewardArrivesAndItsSectionGoesBack) {
    const int before = Hud().GetCoinOrGemCount("coin");
    engine::Node* section = Hud().CoinSection();
    const std::string home = section->Path();
    const engine::Vec2 place = engine::LocalToScreen(*section, {});
    auto session = Show({Coins(100), Coins(30)});
    ASSERT_TRUE(Reaches(*session, Phase::AwaitInteraction));
    TapScreen();

    for (int shown : {before, before + 100}) {
        EXPECT_EQ(Hud().GetCoinOrGemCount("coin"), shown);
        ASSERT_TRUE(RunUntil([&] { return Hud().GetCoinOrGemCount("coin") != shown; }));
        EXPECT_THAT(section->Path(), testing::HasSubstr("overlayLiftHost"));
        EXPECT_NEAR(engine::LocalToScreen(*section, {}).y, place.y, 0.01);
    }
    ASSERT_TRUE(Reaches(*session, Phase::Completed));
    EXPECT_EQ(Hud().GetCoinOrGemCount("coin"), before + 130);
    EXPECT_EQ(section->Path(), home);
    EXPECT_NEAR(engine::LocalToScreen(*section, {}).x, place.x, 0.01);
    EXPECT_EQ(section->Find<engine::CanvasGroup>()->alpha, 1);
}

TEST_F(RewardReceiver, ASecondTapMakesItFourTimesAsFast) {
    auto secondsOfTransfer = [&](bool hurried) {
        auto session = Show({Coins(1), Coins(2)});
        Reaches(*session, Phase::AwaitInteraction);
        TapScreen();
        Reaches(*session, Phase::Transfer);
        const double start = loop.real.now;
        if (hurried) TapScreen();
        Reaches(*session, Phase::Outro);
        return loop.real.now - start;
    };
    EXPECT_NEAR(secondsOfTransfer(false) / secondsOfTransfer(true), 4, 0.5);
}

TEST_F(RewardReceiver, ACancelledTransferLeavesTheCounterRightAndTheHudWhole) {
    const int before = Hud().GetCoinOrGemCount("coin");
    const std::string home = Hud().CoinSection()->Path();
    auto session = Show({Coins(100)});
    ASSERT_TRUE(Reaches(*session, Phase::AwaitInteraction));
    TapScreen();
    ASSERT_TRUE(RunUntil([&] { return Hud().CoinSection()->Path() != home; }));
    session->Cancel();
    ASSERT_TRUE(Reaches(*session, Phase::Cancelled));
    EXPECT_EQ(Hud().GetCoinOrGemCount("coin"), before + 100);
    EXPECT_EQ(Hud().CoinSection()->Path(), home);
}

TEST_F(RewardReceiver, ASceneThatEndsUnderItDoesNotHoldUpTheNext) {
    auto lost = Show({Coins(1)});
    ASSERT_TRUE(Reaches(*lost, Phase::AwaitInteraction));
    world.Load("Meta");
    ASSERT_TRUE(Reaches(*lost, Phase::Cancelled));
    EXPECT_TRUE(Reaches(*Show({Coins(2)}), Phase::AwaitInteraction));
}

TEST_F(RewardReceiver, WhatComesBehindAClosedCurtainWaitsUntilItCanBeSeen) {
    auto curtain = ui::Curtain::Get().Close();
    auto session = Show({Coins(30)});
    Settle(2);
    EXPECT_EQ(session->Phase(), Phase::Queued);
    curtain.reset();
    EXPECT_TRUE(Reaches(*session, Phase::AwaitInteraction));
}

TEST_F(RewardReceiver, APictureThatCannotBeFoundGivesWayToTheNextSource) {
    const RemoteVisualAttribute missing(server.Address() + "/nothing.png");
    auto session =
        Show({{AssetRewardItem("unheard_of", AssetType::Frame, {missing})}, {CurrencyRewardItem("gem", 2, {missing})}});
    ASSERT_TRUE(Reaches(*session, Phase::AwaitInteraction));
    std::vector<std::string> pictures;
    for (auto* view : world.FindAll<VornRewardItemView>())
        pictures.push_back(view->GetNode().At("icon").Find<engine::Image>()->sprite.name);
    EXPECT_THAT(pictures, testing::ElementsAre("gift", "gem"));
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::HasSubstr("No visual could be resolved for 'unheard_of'")));
}

TEST_F(RewardReceiver, APictureThatTakesLongDoesNotHoldTheScreen) {
    const double start = loop.real.now;
    // The download's three attempts take 8 seconds.
    const auto slow = [&](const std::string& name) {
        return RemoteVisualAttribute(server.Address() + "/" + name + ".png");
    };
    auto session = Show({{CurrencyRewardItem("gem", 2, {slow("a")})},
                         {CurrencyRewardItem("coin", 3, {slow("b")})},
                         {CurrencyRewardItem("gem", 4, {slow("c")})}});
    ASSERT_TRUE(Reaches(*session, Phase::AwaitInteraction));
    EXPECT_LT(loop.real.now - start, 5);
    EXPECT_EQ(world.Find<VornRewardItemView>()->GetNode().At("icon").Find<engine::Image>()->sprite.name, "gem");
}

TEST_F(RewardReceiver, APictureThatComesLateStillShows) {
    server.Fail("GET /pictures/{name}", practice::Fault::Parse("late 12"));
    auto session =
        Show({{CurrencyRewardItem("gem", 2, {RemoteVisualAttribute(server.Address() + "/pictures/fire.png?unseen")})}});
    ASSERT_TRUE(Reaches(*session, Phase::AwaitInteraction));
    const auto& icon = *world.Find<VornRewardItemView>()->GetNode().At("icon").Find<engine::Image>();
    EXPECT_EQ(icon.sprite.name, "gem");
    EXPECT_TRUE(RunUntil([&] { return icon.sprite && icon.sprite.name != "gem"; }));
}

struct RewardTexts : test::GameTest {};

TEST_F(RewardTexts, ALoanIsToldInWholeUnits) {
    EXPECT_EQ(DefaultLoanItemTextFormatter::Format(26h + 500ms), "برای ۱ روز و ۲ ساعت");
    engine::Texts::SetLocale("en");
    EXPECT_EQ(DefaultLoanItemTextFormatter::Format(26h + 1s), "For 1 day and 2 hours and 1 second");
    engine::Texts::SetLocale("fa");
}

TEST(RewardReceiverConfig, NamesItsFirstFault) {
    using Config = RewardReceiverServiceConfig;
    const std::pair<void (*)(Config&), std::string> cases[] = {
        {[](Config& c) {
             c.currencyRewardPrefabs.clear();
             c.timings.reset();
         },
         "is missing required configuration: currencyRewardPrefabs, timings."},
        {[](Config& c) { c.assetRewardPrefabs[1].assetType = "Hat"; }, "incomplete asset prefab binding at index 1."},
        {[](Config& c) { c.destinationBindings[2].hudItemName = " "; }, "incomplete destination binding at index 2."},
        {[](Config& c) { c.currencyRewardPrefabs[0].prefab = "Pill"; },
         "'currency prefab binding 'coin'' has no 'VornCurrencyRewardItemView' component."}};
    for (auto& [spoil, message] : cases) {
        auto config =
            engine::FromJson<Config>(foundation::ConfigurationFile("RewardReceiver/RewardReceiverServiceConfig"));
        spoil(config);
        auto install = [&] {
            config.Validate();
            config.BuildItemViewFactory();
        };
        EXPECT_THAT(install, testing::ThrowsMessage<RewardReceiverConfigurationException>(testing::HasSubstr(message)));
    }
}

}  // namespace
