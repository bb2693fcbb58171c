#include "engine/device/store.h"
#include "foundation/services/game_events.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "test/support/net_test.h"

using namespace inventory;
using engine::Json;
using enum CurrencyType;

namespace {

struct Wallet : test::NetTest {
    using Lines = std::vector<std::string>;
    InventoryWalletContainer& wallet = foundation::ServiceLocator::Register(engine::Make<InventoryWalletContainer>());
    WalletDataGetterRequestService& service =
        foundation::ServiceLocator::Register(engine::Make<WalletDataGetterRequestService>());
    Lines heard;

    static Json Holding(const char* name, int amount, CurrencyType type = Countable, const char* image = "",
                        const char* end = "") {
        Json unit{{"id", 1}, {"name", name}, {"type", int(type)}, {"image", *image ? Json{{"id", image}} : Json()}};
        return {{"currency", unit}, {"amount", amount}, {"expires_at", end}};
    }
    bool Refresh(const Json& holdings) {
        http.On("GET", "/api/player/wallet/", holdings);
        return Await(service.Refresh());
    }
    Lines Names() const {
        Lines names;
        for (auto& currency : wallet.RetrieveAllCurrencies())
            names.push_back(fmt::format("{} {}", currency->name, currency->amount));
        return names;
    }
};

TEST_F(Wallet, PaysAndIsPaid) {
    wallet.changed.Add(&wallet, [&](const Currency& coin, int old, int by) {
        heard.push_back(fmt::format("{} {} {} {}", coin.name, old, by, coin.amount));
    });
    wallet.notEnough.Add(&wallet, [&](const std::string& name) { heard.push_back("no " + name); });
    wallet.notFound.Add(&wallet, [&] { heard.push_back("where?"); });
    wallet.Withdraw("coin", 1);
    wallet.InitializeCurrencies({{1, "Coin", 5}, {2, "coin", 100}});
    auto coins = wallet.RetrieveCurrencyWithReadAccess("COIN");
    wallet.Deposit("coin", 10);
    wallet.Withdraw("coin", 16);
    wallet.Withdraw("coin", 15);
    wallet.Deposit("pearl", 1);
    EXPECT_EQ(heard, (Lines{"no coin", "Coin 5 10 15", "no coin", "Coin 15 15 0", "where?"}));
    EXPECT_EQ(coins->amount, 0) << "who holds a currency sees it change";
    EXPECT_TRUE(wallet.DoIHaveEnoughCurrency("coin", 0));
    EXPECT_FALSE(wallet.DoIHaveEnoughCurrency("pearl", 0));
}

TEST_F(Wallet, ARefusedPriceTellsThatItWasSpentOnAnotherDevice) {
    ASSERT_TRUE(Refresh(Json::Array({Holding("gem", 50)})));
    http.On("POST", "/api/group/", {{"code", "not_enough_credits"}}, 400);
    http.On("GET", "/api/player/wallet/", Json::Array({Holding("gem", 5)}));
    EXPECT_FALSE(Await(net::Request<>(net::BaseRequest::POST, "/api/group/").Send()));
    EXPECT_TRUE(RunUntil([&] { return wallet.AmountOf("gem") == 5; }));
}

TEST_F(Wallet, TakesOverTheServersList) {
    foundation::MergeData<foundation::StickerInventory>(Lines{"old"});
    foundation::MergeData<foundation::DefaultAvatars>(Lines{"1", "2"});
    ASSERT_TRUE(Refresh(Json::Array(
        {Holding("coin", 500), Holding("crown", 1, Avatar, "7"),
         Holding("wolf", 1, Avatar, "8", "2026-03-01T10:00:00+03:30"), Holding("hi", 1, CurrencyType::Sticker, "s1"),
         Holding("owl", 1, Avatar, "9", "soon"), Holding("blank", 1, CurrencyType::Sticker)})));
    EXPECT_EQ(Names(), (Lines{"coin 500", "crown 1", "wolf 1", "hi 1", "owl 1", "blank 1", "Gem 0"}));
    EXPECT_EQ(foundation::Data<foundation::AvatarInventory>(), (Lines{"7", "8", "9", "1", "2"}))
        << "with those that everybody owns";
    EXPECT_EQ(foundation::Data<foundation::StickerInventory>(), Lines{"s1"});
    Json loan{{"avatarId", "8"}, {"expiresAt", "2026-03-01T06:30:00.000Z"}};
    EXPECT_EQ(foundation::Data<foundation::AvatarWithExpirationInventory>(), Json::Array({loan}));

    ASSERT_TRUE(Refresh(Json::Array({Holding("GEM", 3), Holding("wolf", 1, Avatar, "8", "2027-01-01T00:00:00")})));
    EXPECT_EQ(Names(), (Lines{"GEM 3", "wolf 1"}));
    loan.Set("expiresAt", "2027-01-01T00:00:00.000Z");
    EXPECT_EQ(foundation::Data<foundation::AvatarWithExpirationInventory>(), Json::Array({loan})) << "extended";

    ASSERT_TRUE(Refresh(Json::Array({Holding("wolf", 1, Avatar, "8")})));
    EXPECT_EQ(foundation::Data<foundation::AvatarWithExpirationInventory>(), Json::Array()) << "won for good";
}

TEST_F(Wallet, IsNotAskedForTwiceInARow) {
    http.On("GET", "/api/player/wallet/", Json::Array());
    auto first = service.Refresh();
    for (auto [seconds, calls] : {std::pair(0., 1u), {20., 1u}, {20., 2u}}) {
        if (seconds > 0) loop.Run(seconds);
        EXPECT_TRUE(Await(service.RefreshIfStale()));
        EXPECT_EQ(http.Count("GET", "/api/player/wallet/"), calls);
    }
}

TEST_F(Wallet, KeepsWhatItHasWhenTheServerFails) {
    EXPECT_FALSE(service.IsFresh());
    ASSERT_TRUE(Refresh(Json::Array({Holding("coin", 500)})));
    loop.Run(29);
    EXPECT_TRUE(service.IsFresh());
    loop.Run(2);
    EXPECT_FALSE(service.IsFresh());
    for (auto answer : {test::FakeHttp::Script{.status = 500}, test::FakeHttp::Script{.body = "{\"wallet\": 1}"}}) {
        http.On("GET", "/api/player/wallet/", answer);
        service.SendInventoryDataGetterRequest({&service, [&] { heard.push_back("done"); }},
                                               {&service, [&] { heard.push_back("failed"); }});
        loop.Run(1);
    }
    EXPECT_EQ(heard, (Lines{"failed", "failed"}));
    EXPECT_EQ(wallet.AmountOf("coin"), 500);
    EXPECT_FALSE(service.IsFresh());
}

TEST_F(Wallet, ShowsWhatWasBoughtAsSoonAsTheServerAnswersAgain) {
    const std::string path = "/api/player/wallet/";
    foundation::Listen<foundation::WalletDataWasUpdated>(
        &service, [&] { heard.push_back(fmt::format("{} coins", wallet.AmountOf("coin"))); });
    http.On("GET", path, {.status = 503});
    for (int purchase = 0; purchase < 3; ++purchase)
        EXPECT_FALSE(Await(service.Refresh()));
    loop.Run(600);
    EXPECT_LT(http.Count("GET", path), 30u) << "one question at a time, and ever fewer";

    http.On("GET", path, Json::Array({Holding("coin", 2500)}));
    loop.Run(31);
    EXPECT_EQ(heard, Lines{"2500 coins"});
    const auto asked = http.Count("GET", path);
    loop.Run(600);
    EXPECT_EQ(http.Count("GET", path), asked) << "once is enough";

    http.On("GET", path, {.status = 503});
    EXPECT_FALSE(Await(service.Refresh()));
    foundation::EndAccount();
    const auto askedByTheLast = http.Count("GET", path);
    loop.Run(600);
    EXPECT_EQ(http.Count("GET", path), askedByTheLast) << "the next account has its own wallet";
}

TEST_F(Wallet, AListFromBeforeTheLastPurchaseIsNotTheLastWord) {
    const std::string path = "/api/player/wallet/";
    http.On("GET", path, {.status = 503});
    EXPECT_FALSE(Await(service.Refresh()));
    http.Once("GET", path, {.body = Json::Array({Holding("coin", 500)}).Text(), .delay = 5});
    loop.Run(2);
    EXPECT_FALSE(Await(service.Refresh())) << "another purchase";
    http.On("GET", path, Json::Array({Holding("coin", 2500)}));
    loop.Run(30);
    EXPECT_EQ(wallet.AmountOf("coin"), 2500);
}

}  // namespace
