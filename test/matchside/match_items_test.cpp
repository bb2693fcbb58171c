/*
 * Tests the items a player can use during a match: how their list is loaded and cached, what a use
 * costs, and what is reported to the server and to analytics. The getter service fills the list,
 * the retriever finds items by name, and the consumer charges the wallet, posts the purchase and
 * raises an event. The fixture sets up the wallet, a match id and a list whose entries each show a
 * different case. Most tests must call Load first, because the list is empty until then.
 */
#include "foundation/analytics/micro_events.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "matchside/items/match_item_consumer_request_handler.h"
#include "matchside/items/match_item_data_getter_request_service.h"
#include "matchside/items/match_item_feature_initializer.h"
#include "matchside/items/shop_item_presentation_config.h"
#include "net/cache/feature_version_container_service.h"
#include "test/support/net_test.h"

using engine::Json;
using foundation::ServiceLocator;

namespace matchside {
namespace {

constexpr auto kItems = "/v1/api/match/items", kPurchase = "/v1/api/match/m1/purchase/item/";
// The steps are out of order on purpose: the third stands before the second, so the index and not
// the position must decide. Only the first step has a price in gems. "Coin" also differs in case
// from the wallet's "coin", and the two must still match.
constexpr auto kSteps = R"("costs": [{"index": 1, "amount": 10, "currency": {"id": 1, "name": "Coin"}},
                                     {"index": 1, "amount": 1, "currency": {"id": 2, "name": "gem"}},
                                     {"index": 3, "amount": 30, "currency": {"id": 1, "name": "Coin"}},
                                     {"index": 2, "amount": 20, "currency": {"id": 1, "name": "Coin"}}])";

struct MatchItemsTest : test::NetTest {
    MatchItemsTest() {
        cache = &ServiceLocator::Register(engine::Make<net::FeatureVersionContainerService>());
        wallet = &ServiceLocator::Register(engine::Make<inventory::InventoryWalletContainer>());
        MatchItemFeatureInitializer::Install();
        wallet->InitializeCurrencies({{1, "coin", 100}, {2, "gem", 5}, {7, "egg_emote_coupon", 1}});
        // The match id becomes part of the purchase address, so it has to agree with the "m1" in
        // kPurchase.
        foundation::SetData<foundation::RiziMatchId>("m1");
        foundation::Listen<analytics::SendEmote>(
            wallet, [this](const analytics::SendEmote& event) { counted.push_back(event.CustomId); });
        const std::string steps = kSteps;
        // The type is given as a name in varying case or as a number: "1" is read like "emote",
        // while the unknown "7" drops the item. "axe" is the only one with a limit, "egg" has a
        // coupon currency, and "priceless" has neither costs nor a coupon.
        http.On("GET", kItems,
                Json::Parse(R"([
            {"id": 1, "name": "bomb", "type": {"name": "emote"}, )" +
                            steps + R"(},
            {"id": 2, "name": "axe", "type": {"name": "1"}, "limit_per_match": 3, )" +
                            steps + R"(},
            {"id": 3, "name": "egg", "type": {"name": "Emote"}, "token_currency": {"id": 7, "name": "egg_emote_coupon"}, )" +
                            steps + R"(},
            {"id": 4, "name": "speak", "type": {"name": "other"}, "amount": 10, )" +
                            steps + R"(},
            {"id": 5, "name": "future", "type": {"name": "7"}},
            {"id": 6, "name": "priceless", "type": {"name": "Emote"}, "token_currency": null}])"));
        http.On("POST", kPurchase, Json::Object());
    }
    bool Load() {
        auto load = ServiceLocator::Find<MatchItemDataGetterRequestService>().SendMatchItemDataGetterRequest();
        // The result may be read only from a finished task, so the run comes first and a timeout
        // counts as a failed load.
        return RunUntil([&] { return load.Done(); }, 120) && load.await_resume();
    }
    static ConsumableMatchItemReadAccess Item(const std::string& name) {
        return ServiceLocator::Find<MatchItemRetrieverService>().RetrieveMatchItemWithReadAccess(name);
    }
    static MatchItemConsumer& Consumer() { return ServiceLocator::Find<MatchItemConsumeService>(); }

    net::FeatureVersionContainerService* cache = nullptr;
    inventory::InventoryWalletContainer* wallet = nullptr;
    std::vector<std::string> counted;
};

TEST_F(MatchItemsTest, TheListIsReadByTypeAndCachedForItsVersion) {
    cache->Initialize({{net::FeatureConfigType::MatchItemsData, 4}});
    // The second round stands for another start with the same version and must be served from the
    // cache, hence the single request below.
    for (int start = 0; start < 2; ++start) {
        ASSERT_TRUE(Load());
        EXPECT_EQ(Item("BOMB")->GetMatchItemType(), MatchItemType::Emote);
        EXPECT_EQ(Item("axe")->GetConsumeLimitationCount(), 3);
        EXPECT_EQ(Item("egg")->GetCouponCurrencyReadAccess()->id, 7);
        EXPECT_FALSE(Item("priceless")->GetCouponCurrencyReadAccess());
        EXPECT_EQ(Item("speak")->GetAmount(), 10);
        EXPECT_TRUE(Item("bomb")->GetCurrentCost("coin"));
        // "speak" gets no current cost even though its entry lists the same steps as "bomb".
        EXPECT_FALSE(Item("speak")->GetCurrentCost("coin"));
        EXPECT_FALSE(Item("future"));
    }
    EXPECT_EQ(http.Count("GET", kItems), 1u);

    // A new version makes the cached list outdated, so the server is asked again. When that fails,
    // Load reports it but the items already held stay usable; only the end of the account removes
    // them.
    cache->Initialize({{net::FeatureConfigType::MatchItemsData, 5}});
    http.On("GET", kItems, Json::Object(), 400);
    EXPECT_FALSE(Load());
    EXPECT_TRUE(Item("bomb"));
    foundation::EndAccount();
    EXPECT_FALSE(Item("bomb"));
}

TEST_F(MatchItemsTest, ALimitedEmoteClimbsItsStepsAndAnUnlimitedOneCostsTheLast) {
    ASSERT_TRUE(Load());
    // The limited "axe" pays 10, 20 and 30, taking 100 coins down to 90, 70 and 40. Its fourth use
    // exceeds the limit of 3 and costs nothing. "bomb" has no limit and pays the last step, 30, at
    // its first use.
    for (auto [item, left] : {std::pair{"axe", 90}, {"axe", 70}, {"axe", 40}, {"axe", 40}, {"bomb", 10}}) {
        Consumer().Consume(item);
        EXPECT_EQ(wallet->AmountOf("coin"), left) << item;
    }
    EXPECT_FALSE(ServiceLocator::Find<MatchItemConsumeFeasibilityCheckerService>().CanConsume("axe"));
    // Three uses of "axe" and one of "bomb"; the refused one raises no event.
    EXPECT_EQ(counted.size(), 4u);
}

TEST_F(MatchItemsTest, ACouponGoesFirstAndTheCurrencyTakenIsReported) {
    ASSERT_TRUE(Load());
    // The single coupon is spent although coins are asked for, and the request names currency 7
    // accordingly.
    Consumer().Consume("egg", "coin");
    loop.Run(1);
    EXPECT_EQ(http.Last("POST", kPurchase).Body(), (Json{{"match_item_id", 3}, {"currency_id", 7}}));
    // With the coupon gone, the same item costs the last step of 30 coins, which leaves 70. The
    // "axe" then takes the first step's price of one gem out of five.
    Consumer().Consume("egg");
    Consumer().Consume("axe", "gem");
    EXPECT_EQ(wallet->AmountOf("coin"), 70);
    EXPECT_EQ(wallet->AmountOf("gem"), 4);
    EXPECT_EQ(counted, (std::vector<std::string>{"egg:Coupon", "egg:Bought_In_Game", "axe:Bought_In_Game"}));
}

TEST_F(MatchItemsTest, AShopItemNamesItsPicture) {
    // The icon is stored as a name, and ShopItemIcon has to find a picture for it.
    const auto item = engine::FromJson<ShopItemPresentationConfig>(
        Json{{"shopItemName", "gem"}, {"shopItemIcon", "gem"}, {"hitSfx", "coins"}});
    EXPECT_EQ(item.shopItemName, "gem");
    EXPECT_TRUE(item.ShopItemIcon());
}

TEST_F(MatchItemsTest, TheServersReceiptIsRead) {
    // The configs mix a number and a text, and both must be kept. The null token currency must be
    // read as absent, not as an error.
    http.On("POST", kPurchase, Json::Parse(R"({
        "items": [{"item": {"id": 2, "type": {"id": 1, "name": "Emote"}, "match_type": [{"id": 4, "name": "simple"}],
                            "costs": [{"index": 1, "amount": 10, "currency": {"id": 1, "name": "coin"}}],
                            "token_currency": null, "configs": [5, "a"]},
                   "purchase_number": 3}],
        "purchase_cost": {"wallet_amount": 90, "currency": {"id": 1, "name": "coin", "amount": 10}}})"));
    const auto handler = engine::Make<MatchItemConsumerRequestHandler>();
    const auto receipt = Await(handler->SendMatchItemConsumerRequest("m1", 2, 1));
    ASSERT_TRUE(receipt);
    const SingleMatchItemPurchasingData& bought = receipt->MatchItemsPurchasingDto.at(0);
    EXPECT_EQ(bought.PurchaseNumber, 3);
    EXPECT_EQ(bought.Item.Type.Name + bought.Item.MatchTypes.at(0).Name, "Emotesimple");
    EXPECT_EQ(bought.Item.Costs.at(0).PriceAmount, 10);
    EXPECT_EQ(bought.Item.Configs.size(), 2u);
    EXPECT_FALSE(bought.Item.ConsumableMatchItemToken);
    EXPECT_EQ(receipt->PurchaseCost.WalletAmount, 90);
    EXPECT_EQ(receipt->PurchaseCost.Currency.Name, "coin");

    // A refused purchase gives an empty result, not an exception.
    http.On("POST", kPurchase, Json::Object(), 400);
    EXPECT_FALSE(Await(handler->SendMatchItemConsumerRequest("m1", 2, 1)));
}

TEST_F(MatchItemsTest, AUseCountsAlsoWhenTheWalletHasTooLittleButNotWithoutAPrice) {
    ASSERT_TRUE(Load());
    // 29 is one less than the 30 that "bomb" costs.
    wallet->InitializeCurrencies({{1, "coin", 29}});
    int shortages = 0;
    wallet->notEnough.Add(wallet, [&](const std::string&) { ++shortages; });
    // Only "bomb" has a price to try. Its use is still counted, posted and reported, while the
    // wallet keeps its 29 and announces one shortage. The item without costs, the unknown name and
    // the currency in which "axe" has no price all end without any trace.
    for (auto name : {"bomb", "priceless", "unknown"})
        Consumer().Consume(name);
    Consumer().Consume("axe", "star");
    loop.Run(1);
    EXPECT_EQ(shortages, 1);
    EXPECT_EQ(wallet->AmountOf("coin"), 29);
    EXPECT_EQ(Item("bomb")->GetUsageCount(), 1);
    EXPECT_EQ(counted, std::vector<std::string>{"bomb:Bought_In_Game"});
    EXPECT_EQ(http.Count("POST", kPurchase), 1u);

    // The count belongs to the match, so a new match id is enough to bring it back to 0, without
    // loading the list again.
    foundation::SetData<foundation::RiziMatchId>("m2");
    EXPECT_EQ(Item("bomb")->GetUsageCount(), 0) << "the next match";
}

}  // namespace
}  // namespace matchside
