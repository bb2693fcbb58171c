#include "foundation/application/account_lifetime.h"

#include "test/support/account_test.h"

namespace account {
namespace {

using namespace foundation;
using engine::Json;
using inventory::WalletDataGetterRequest;

struct LeavingAccount : test::AccountTest {
    LeavingAccount() { SignIn(7); }
    static test::FakeHttp::Script Coins(int amount, double delay) {
        const Json coins{{"currency", {{"id", 1}, {"type", 0}, {"name", "coin"}}}, {"amount", amount}};
        return {.body = Json::Array({coins}).Text(), .delay = delay};
    }
    static int Coins() { return ServiceLocator::Find<inventory::InventoryWalletContainer>().AmountOf("coin"); }
    static auto& Wallet() { return ServiceLocator::Find<inventory::WalletDataGetterRequestService>(); }
};

TEST_F(LeavingAccount, ASwitchDuringSlowResponsesShowsNothingOfTheOldAccount) {
    auto& cache = ServiceLocator::Find<FeatureLevelCacheScheduler>();
    cache.ScheduleCacheWithATimespan(std::chrono::hours(1), "offers", "for 7");
    PerAccount<std::string> draft;
    *draft = "by 7";
    SetData<Inbox>("letters");
    SetData<LastSeasonPassId>(3);
    SetData<LoanInventoryItems<Loaned::Sticker>>(Json::Array({1}));
    http.On("GET", kWallet, Coins(12345, 5));
    auto refresh = Wallet().Refresh();
    bool isCalledBack = false;
    WalletDataGetterRequest().SendRequest({me, [&](auto) { isCalledBack = true; }},
                                          {me, [&](auto) { isCalledBack = true; }});

    account->SwitchAccount(Player(8));
    loop.Run(0.1);
    EXPECT_TRUE(refresh.Done()) << "nobody waits for the old response";
    loop.Run(10);

    EXPECT_EQ(Coins(), 800);
    EXPECT_FALSE(isCalledBack);
    EXPECT_EQ(*draft, "");
    EXPECT_FALSE(cache.ShouldUseCachedDataAndIfYesIncludeDataInResponse("offers"));
    EXPECT_EQ(Data<Inbox>(), "");
    EXPECT_EQ(Data<LastSeasonPassId>(), -1);
    EXPECT_TRUE(Data<LoanInventoryItems<Loaned::Sticker>>().IsNull());
}

TEST_F(LeavingAccount, AResponseOfTheSameFrameIsDroppedToo) {
    http.On("GET", kWallet, Coins(12345, 1));
    auto refresh = Wallet().Refresh();
    http.On("GET", "/switch/", {.body = "{}", .delay = 1});
    net::GeneralPurposeMainServerRequest<net::NoData>(net::BaseRequest::GET, "/switch/")
        .SendRequest({me, [&] { account->SwitchAccount(Player(8)); }});
    loop.Run(2);
    EXPECT_EQ(Data<ID>(), "8");
    EXPECT_EQ(Coins(), 800);
}

TEST_F(LeavingAccount, WhatHappensOncePerInstallIsRemembered) {
    SetData<FirstAppOpen>(true);
    SetData<HasUserStartedFirstMatchmaking>(true);
    SetData<HasUserEverPurchased>(true);
    SetData<HasChooseName>(true);
    account->SignoutOfTheGame();
    EXPECT_TRUE(Data<FirstAppOpen>() && Data<HasUserStartedFirstMatchmaking>() && Data<HasUserEverPurchased>());
    EXPECT_FALSE(Data<HasChooseName>());
    EXPECT_NE(Data<DeviceID>(), "");
}

TEST_F(LeavingAccount, TheFullWipeEndsItToo) {
    const engine::Ref<engine::Object> lifetime = &AccountLifetime();
    WipeAllDataAndRestartTheGame();
    EXPECT_FALSE(lifetime);
    EXPECT_EQ(Coins(), 0);
    EXPECT_FALSE(me->User().profile);
    EXPECT_EQ(scenes->went, "PhoneSignupVerification");
}

TEST_F(LeavingAccount, ASlowOldWalletDoesNotOverwriteANewerOne) {
    http.Once("GET", kWallet, Coins(500, 5));
    http.Once("GET", kWallet, Coins(100, 1));
    auto slow = Wallet().Refresh();
    auto quick = Wallet().Refresh();
    EXPECT_TRUE(Await(slow));
    EXPECT_EQ(Coins(), 100);

    http.On("GET", kWallet, Coins(100, 1));
    Wallet().PropagateResponse(engine::FromJson<inventory::WalletDataGetterResponse>(Json::Parse(Coins(500, 0).body)));
    EXPECT_EQ(Coins(), 100) << "a profile may have been asked for before the wallet";
}

}  // namespace
}  // namespace account
