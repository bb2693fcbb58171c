#include "foundation/application/account_lifetime.h"
#include "inventory/assets/inventory_container.h"
#include "inventory/assets/inventory_data_sorter_service.h"
#include "inventory/assets/inventory_sticker_container.h"
#include "inventory/assets/player_assets/inventory_container.h"
#include "inventory/wallet/currencies_image_config.h"
#include "inventory/wallet/wallet_currency_presentation.h"
#include "test/support/home_test.h"
#include "ui/navigation/navigation_events.h"

using namespace inventory;
using namespace foundation;
using engine::Json;
using Lines = std::vector<std::string>;

namespace {

/// What the player owns, in the running game.
struct Holdings : test::HomeTest {
    void SetUp() override { ComeHome(); }
    static InventoryDataSorterService& Sorter() { return ServiceLocator::Find<InventoryDataSorterService>(); }
};

TEST_F(Holdings, AShortageNamesItsCurrencyAndLeadsToTheShop) {
    int shopVisits = 0;
    Listen<ui::GoToShopEvent>(&Root(), [&](const ui::GoToShopEvent&) { ++shopVisits; });
    for (auto [currency, title] :
         {std::pair("COIN", "سکه کم داری"), {"Gem", "الماس کم داری"}, {"star", "موجودی کافی نیست"}}) {
        ServiceLocator::Find<WalletWithdrawerService>().Withdraw(currency, 1'000'000);
        Settle();
        EXPECT_TRUE(Shows(title)) << currency;
        Tap("confirm");
    }
    EXPECT_EQ(shopVisits, 3);
}

TEST_F(Holdings, ACounterThatIsSetUpAgainRunsOnlyItsNewAction) {
    auto& counter = engine::Templates::Build<WalletCurrencyPresentation>(*Popups().canvas);
    const engine::Sprite gem = ServiceLocator::Find<CurrenciesImageConfig>().FindCurrencySprite("big_GEM_pack");
    EXPECT_EQ(gem.name, "gem");
    std::string ran;
    for (auto name : {"old", "new"})
        counter.Setup(7, gem, {{{&counter, [&ran, name] { ran += name; }}}});
    counter.GetNode().At("Plus").Find<engine::Button>()->Click();
    EXPECT_EQ(ran, "new");
}

TEST_F(Holdings, EachDefaultAvatarIsOwnedOnce) {
    ReplaceData<DefaultAvatars>({"A", "B"});
    for (auto& [owned, expected] :
         std::vector<std::pair<Lines, Lines>>{{{}, {"A", "B"}}, {{"X", "A"}, {"X", "A", "B"}}, {{"B"}, {"B", "A"}}}) {
        ReplaceData<AvatarInventory>(owned);
        InventoryContainer::AppendDefaultAvatarsToInventory();
        EXPECT_EQ(InventoryContainer::GetAvatarInventory(), expected);
    }
}

TEST_F(Holdings, APickerHasTheOwnedStickersFirstAndTheRestById) {
    ReplaceData<StickerInventory>({"wink", "unheard_of", "angry"});
    Lines owned, others;
    for (auto& sticker : InventoryStickerContainer::GetStickers()) {
        EXPECT_TRUE(!sticker.Sticker.IsOwned || others.empty());
        (sticker.Sticker.IsOwned ? owned : others).push_back(sticker.AssetId);
    }
    EXPECT_EQ(owned, (Lines{"wink", "angry"}));
    EXPECT_TRUE(std::ranges::is_sorted(others));
    EXPECT_THAT(others, testing::Contains("ghost").Times(1));
    EXPECT_THAT(others, testing::Not(testing::Contains(testing::AnyOf("Default", "wink"))));
}

TEST_F(Holdings, TheOrderIsKeptByTheServerAndARefusedOneFails) {
    EXPECT_EQ(Sorter().LoadSortedData<Coupon>().at("tomato"), 1) << "the default order";
    Result(Sorter().SortSectionItems<Coupon>(PriorityMap{{"Egg", 1}, {"Tomato", 2}}));
    Result(Sorter().SortSectionItems<Sticker>(PriorityByWalletItemId{{102, 1}, {101, 2}}));
    EXPECT_THROW(Result(Sorter().SortSectionItems<Sticker>(PriorityByWalletItemId{{101, 1}, {999, 2}})),
                 std::runtime_error);

    Result(Sorter().InitializeAsync());
    EXPECT_EQ(Sorter().LoadSortedData<Coupon>(), (PriorityMap{{"egg", 1}, {"tomato", 2}}));
    EXPECT_EQ(Sorter().LoadSortedData<Sticker>().at("laugh"), 1);
    EXPECT_EQ(Sorter().LoadSortedData<Sticker>().at("ghost"), 2);

    server.Fail("GET /api/player/inventory/", practice::Fault::Parse("503"));
    Result(Sorter().InitializeAsync());
    EXPECT_EQ(Sorter().LoadSortedData<Coupon>().at("egg"), 1) << "a failed request tells no order";
    EndAccount();
    EXPECT_TRUE(Sorter().LoadSortedData<Coupon>().empty());
    EXPECT_FALSE(Result(Sorter().KnowsCouponOrder()));
    TakeErrors();
}

TEST_F(Holdings, AnOrderThatCouldNotBeLoadedAtTheStartIsAskedForAgain) {
    server.Fail("GET /api/player/inventory/", practice::Fault::Parse("503"));
    Restart();
    ASSERT_TRUE(ComesHome());
    Settle(3);
    EXPECT_TRUE(Sorter().LoadSortedData<Coupon>().empty());
    server.Heal();
    EXPECT_TRUE(RunUntil([&] { return !Sorter().LoadSortedData<Coupon>().empty(); }));
}

TEST_F(Holdings, ACouponOrderWhoseAnswerWasLostCanBeTakenBack) {
    const PriorityMap first{{"egg", 1}, {"tomato", 2}}, second{{"egg", 2}, {"tomato", 1}};
    Result(Sorter().SortSectionItems<Coupon>(first));
    server.Fail("POST /api/player/inventory/section/coupon/update/", practice::Fault::Parse("drop x1"));
    EXPECT_THROW(Result(Sorter().SortSectionItems<Coupon>(second)), std::runtime_error);
    Result(Sorter().SortSectionItems<Coupon>(first));
    Result(Sorter().InitializeAsync());
    EXPECT_EQ(Sorter().LoadSortedData<Coupon>(), first);
    TakeErrors();
}

TEST_F(Holdings, AWonAssetIsHeldOnceByItsId) {
    using namespace player_assets;
    const auto won = AssetAdapter::Convert(engine::FromJson<InventoryAssetDto>(Json::Parse(R"({
        "avatar": [{"currency": {"id": 7, "type": 1, "name": "wolf"}}, {"currency": {"id": 7, "type": 6, "name": "owl"}}],
        "sticker": [{"currency": {"id": 8, "type": 2}}]})")));
    ASSERT_EQ(won.size(), 2u);
    EXPECT_EQ(won[1].assetType, AssetType::None);
    auto& held = ServiceLocator::Find<InventoryAssetAdderService>();
    for (auto& asset : won)
        held.AddAssetToInventory(asset);
    EXPECT_EQ(held.RetrieveAssetWithReadAccess(7)->name, "wolf");
    EXPECT_EQ(held.FindAsset(8), nullptr);
}

}  // namespace
