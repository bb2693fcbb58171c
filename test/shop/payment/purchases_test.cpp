#include <random>
#include <regex>

#include "account/auth/user_account_manager.h"
#include "engine/view/overlay.h"
#include "foundation/analytics/micro_events.h"
#include "net/http/vorn_rest_client.h"
#include "practice/shop/sales.h"
#include "rewards/ads/ad_presenter.h"
#include "rewards/ads/video_network.h"
#include "shop/payment/billing/store_billing.h"
#include "shop/payment/fallback/fallback_market_service.h"
#include "shop/payment/install_payments.h"
#include "shop/payment/older/shop_purchase_flow_handler.h"
#include "shop/payment/service/package_kinds.h"
#include "shop/payment/verification/store_road.h"
#include "shop/payment/verification/stored_notes.h"
#include "shop/payment/verification/unfinished_purchases.h"
#include "test/shop/payment/payment_test.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"

namespace shop::payment {
namespace {

using engine::Json;
using foundation::ServiceLocator;
using practice::Fault;

const std::string kBuyRoute = "POST /api/player/purchase_with_out_cash/";
const std::string kVerifyRoute = "POST /api/player/verify/payment/";

/// Sells a ticket that is not in the catalogue, once to each player.
constexpr int kTicketId = 990001;
const practice::Seller kTicketSeller{
    {.packages =
         [](practice::Server&) {
             return std::vector<practice::Package>{
                 {.id = kTicketId, .name = "بلیت", .sku = "test_ticket", .currency = "toman", .price = 1000}};
         },
     .check =
         [](const practice::Sale& sale) {
             if (sale.package.id == kTicketId && sale.server.store.Get(sale.receiver, "test ticket") == true)
                 throw practice::Refusal(400, "player_usage_limit");
         },
     .delivered =
         [](const practice::Sale& sale) {
             if (sale.package.id == kTicketId) sale.server.store.Set(sale.receiver, "test ticket", true);
         }}};

class Purchases : public PaymentTest {
protected:
    template <class Type = CurrencyPackageType> static PackagePtr ForGems(int id) {
        return Package<Type>(id, std::make_shared<CostWithInGameCurrency>(5, std::make_shared<Gem>()), "",
                             {{"coin", 250}});
    }
    void SetWallet(int coins, int gems) { server.store.Set(player, "wallet", {{"coin", coins}, {"gem", gems}}); }
    std::int64_t ChooseFriend() {
        const std::int64_t id = server.players.People().front();
        foundation::SetData<foundation::GiftedPlayerZolvaneId>(server.players.Card(id)["zolvane_id"].String());
        return id;
    }
    std::size_t GiftsOf(std::int64_t id) { return server.store.Get(id, practice::kReceivedGifts).Size(); }
    /// The title of what a failed purchase tells the player.
    std::string WhyNot(const engine::Task<PurchaseResultPtr>& purchase) {
        auto* failure = Result(purchase)->As<ExplainedPurchaseFailureResult>();
        return failure ? failure->title : "nothing";
    }
    /// The purchase itself has nothing to tell, since its record does.
    bool IsChecked(const engine::Task<PurchaseResultPtr>& purchase) {
        return WhyNot(purchase).empty() && Says("خریدت را بررسی می‌کنیم");
    }
    /// A purchase whose outcome stays unknown until the server heals.
    PurchaseResultPtr BuyUnanswered(const char* fault) {
        const std::size_t sent = server.Calls(kBuyRoute).size();
        server.Fail(kBuyRoute, Fault::Parse(fault));
        const auto purchase = Buy(ForGems(11));
        EXPECT_TRUE(RunUntil([&] { return server.Calls(kBuyRoute).size() > sent; }));
        server.Fail("GET /api/player/wallet/", Fault::Parse("503 busy"));
        return Result(purchase);
    }
    void KillAndStart() {
        Restart();
        server.Heal();
        ASSERT_TRUE(ComesHome());
        Settle(5);
    }

    /// As a browser would: opens a page, and returns the first link on it that ends so.
    std::string Browse(const std::string& address, const std::string& ending = "") {
        auto sent = net::VornRestClient::Send({.method = "GET", .url = address});
        const std::string page = Result(sent).body;
        std::smatch link;
        if (!std::regex_search(page, link, std::regex("href=\"([^\"]*" + ending + ")\""))) return page;
        return link.str(1).starts_with("/") ? server.Address() + link.str(1) : link.str(1);
    }
    std::string OpenedPayPage() {
        EXPECT_TRUE(RunUntil([&] { return !device.links.empty(); })) << log;
        return std::exchange(device.links, {}).at(0);
    }
    /// The window gets the focus back just before the link arrives.
    void ChooseOnPayPage(const std::string& page, const std::string& choice) {
        const std::string link = Browse(Browse(page, choice));
        engine::App::focused.Raise(true);
        engine::Device::linkOpened.Raise(link);
    }
    /// Another player plays on this device for a while.
    void LendTheDevice() {
        auto& account = ServiceLocator::Find<account::UserAccountManager>();
        const std::string number = "09120000001";
        ASSERT_EQ(Result(account.SendSyncMobileRequest(number, "sms")), "");
        ASSERT_EQ(Result(account.SendSyncMobileVerifyRequest(number, CodeFor(number))), "");
        gemsAtFirst = Amount("gem");  // with the reward for the number
        account.SignoutOfTheGame();
        ASSERT_TRUE(Result(account.SignupGuest()));
        KillAndStart();
        ASSERT_NE(foundation::Data<foundation::ID>(), std::to_string(player));
        auto& home = ServiceLocator::Find<account::UserAccountManager>();
        ASSERT_TRUE(Result(home.SigninByMobile(number, "sms")));
        ASSERT_TRUE(Result(home.VerifyNormalAccountOTP(number, CodeFor(number))));
        ASSERT_EQ(foundation::Data<foundation::ID>(), std::to_string(player));
    }
    std::string CodeFor(const std::string& number) { return server.store.Get(0, "code " + number)["code"].String(); }
};

TEST_F(Purchases, TheServerTakesItsOwnPriceAndRefusesWhatCantBeSold) {
    SetWallet(0, 7);
    EXPECT_TRUE(Succeeds(Buy(ForGems(11))));
    EXPECT_EQ(server.Calls(kBuyRoute).back().body.Text(), R"({"shop_package":11})");
    EXPECT_EQ(server.store.Get(player, "wallet"), (Json{{"coin", 250}, {"gem", 2}}));

    EXPECT_TRUE(Result(Buy(ForGems(11)))->Is<InsufficientGemPurchaseFailureResult>());
    EXPECT_TRUE(Result(Buy(ForGems<LimitedOfferPackageType>(603)))->Is<PackageWillComingSoonPurchaseFailureResult>());
    const auto soldOut = Result(Buy(ForGems<LimitedOfferPackageType>(604)));
    ASSERT_TRUE(soldOut->Is<OutOfStockPurchaseFailureResult>());
    EXPECT_EQ(soldOut->As<PurchaseFailedResult>()->message, "Out of stock");
    EXPECT_FALSE(Succeeds(Buy(ForGems(1)))) << "it costs money";
    EXPECT_FALSE(Succeeds(Buy(ForGems(-5))));
    EXPECT_EQ(server.store.Get(player, "wallet"), (Json{{"coin", 250}, {"gem", 2}}));

    const auto free = Package<DailyPackageType>(303, std::make_shared<FreeCost>());
    EXPECT_TRUE(Succeeds(Buy(free)));
    EXPECT_TRUE(Result(Buy(free))->Is<PlayerUsageLimitPurchaseFailureResult>());
    EXPECT_THROW(Result(Buy(ForGems<StarterOfferPackageType>(11))), PurchaseRequesterNotFoundException);
}

TEST_F(Purchases, AGiftForGemsWaitsForTheFriend) {
    SetWallet(0, 7);
    EXPECT_FALSE(Succeeds(Buy(ForGems<CurrencyGiftPackageType>(11)))) << "nobody was chosen";
    const auto friendId = ChooseFriend();
    EXPECT_TRUE(Succeeds(Buy(ForGems<CurrencyGiftPackageType>(11))));
    EXPECT_EQ(server.store.Get(player, "wallet"), (Json{{"coin", 0}, {"gem", 2}}));
    EXPECT_EQ(GiftsOf(friendId), 1u);

    SetWallet(0, 7);
    EXPECT_TRUE(Succeeds(Buy(ForGems<CurrencyGiftPackageType>(11))));
    EXPECT_EQ(GiftsOf(friendId), 2u);
    EXPECT_EQ(GiftsOf(player), 1u) << "a friend says thanks only once";
}

TEST_F(Purchases, TheShopKeepsNothingOfAnAccountThatHasLeft) {
    using namespace foundation;
    ChooseFriend();
    ReplaceData<AvatarInventory>({"101"});
    SetData<InGameShopPerGameplayCachedResponseData>(Json{{"status", "ENABLED"}});
    SetData<InGamePurchasedShopPackageItemIdentifier>("gem");
    EndAccount();
    EXPECT_EQ(Data<GiftedPlayerZolvaneId>(), "");
    EXPECT_TRUE(Data<AvatarInventory>().empty());
    EXPECT_TRUE(Data<InGameShopPerGameplayCachedResponseData>().IsNull());
    EXPECT_EQ(Data<InGamePurchasedShopPackageItemIdentifier>(), "");
}

TEST_F(Purchases, ALostAnswerIsFoundOut) {
    const std::pair<const char*, bool> cases[] = {{"late 7 x1", true}, {"drop x1", true}, {"500 broken x1", false}};
    for (auto& [fault, isMade] : cases) {
        SetWallet(0, 7);
        server.Fail(kBuyRoute, Fault::Parse(fault));
        EXPECT_EQ(Succeeds(Buy(ForGems(11))), isMade) << fault;
        EXPECT_EQ(Amount("coin"), isMade ? 250 : 0) << fault;
        EXPECT_TRUE(ShowsServersWallet()) << fault;
    }
    for (const char* fault : {"500 broken x1", "404 x1"}) {  // a proxy may refuse what the server has accepted
        SetWallet(0, 7);
        server.Fail(kBuyRoute, Fault::Parse(fault));
        const auto slow = Buy(ForGems(11));
        Settle(2);
        SetWallet(250, 2);  // the call arrives after the first question
        EXPECT_TRUE(Succeeds(slow)) << fault;
    }

    server.network.SetOnline(false);
    EXPECT_EQ(WhyNot(Buy(ForGems(11))), "اتصال برقرار نشد");
    EXPECT_EQ(server.Calls(kBuyRoute).size(), 5u);
}

TEST_F(Purchases, OnlyItsOwnGoodsAndPriceShowThatAPurchaseWasMade) {
    SetWallet(300, 7);
    server.players.Give(player, "egg_emote_coupon", 1);
    server.Fail(kBuyRoute, Fault::Parse("500 broken x1"));
    auto purchase = Buy(ForGems(11));
    ASSERT_TRUE(RunUntil([&] { return !server.Calls(kBuyRoute).empty(); }));
    server.players.Take(player, "egg_emote_coupon", 1);
    server.players.Give(player, "gem", 2);
    EXPECT_EQ(WhyNot(purchase), "خرید انجام نشد");

    server.Fail("GET /api/player/wallet/", Fault::Parse("503 busy"));
    EXPECT_EQ(WhyNot(Buy(ForGems(11))), "سرور در دسترس نیست") << "nothing to compare with later";
    EXPECT_EQ(server.Calls(kBuyRoute).size(), 1u);
}

struct Encounter {
    const char* happening;
    const char* fault;  // after "drop" it was bought, after "500" it wasn't
    int gems, coins;    // that come from elsewhere or go there
    const char* told;
};
constexpr const char *kMadeTitle = "nothing", *kNotMadeTitle = "خرید انجام نشد",
                     *kUnclearTitle = "نتیجهٔ خرید معلوم نیست", *kNotYetTitle = "این یکی هنوز خریده نشده";

TEST_F(Purchases, OtherChangesOfTheWalletAreNotTakenForItsOutcome) {
    const auto buy = [&](const PackagePtr& package, const std::string& route, const Encounter& encounter) {
        SetWallet(300, 20);
        server.Fail(route, Fault::Parse(encounter.fault));
        const std::size_t asked = server.Calls("GET /api/player/wallet/").size();
        auto purchase = Buy(package);
        EXPECT_TRUE(RunUntil([&] { return server.Calls("GET /api/player/wallet/").size() > asked; }));
        server.players.Give(player, "gem", encounter.gems);
        server.players.Give(player, "coin", encounter.coins);
        return WhyNot(purchase);
    };
    const Encounter own[] = {
        {"nothing", "drop x1", 0, 0, kMadeTitle},
        {"a friend joins", "drop x1", 10, 0, kMadeTitle},
        {"a match is paid", "drop x1", 0, -100, kMadeTitle},
        {"a friend brings just the price", "drop x1", 5, 0, kUnclearTitle},
        {"a prize of both", "drop x1", 10, 100, kUnclearTitle},
        {"nothing", "500 broken x1", 0, 0, kNotMadeTitle},
        {"a friend joins", "500 broken x1", 10, 0, kNotMadeTitle},
        {"a match is paid", "500 broken x1", 0, -100, kNotMadeTitle},
        {"the same price is paid elsewhere", "500 broken x1", -5, 0, kUnclearTitle},
    };
    for (auto& encounter : own) {
        SCOPED_TRACE(fmt::format("{} {}", encounter.fault, encounter.happening));
        EXPECT_EQ(buy(ForGems(11), kBuyRoute, encounter), encounter.told);
    }

    ChooseFriend();
    const Encounter gifts[] = {
        {"nothing", "drop x1", 0, 0, kMadeTitle},
        {"a friend joins", "drop x1", 10, 0, kUnclearTitle},
        {"nothing", "500 broken x1", 0, 0, kNotMadeTitle},
        {"gems are spent elsewhere", "500 broken x1", -3, 0, kUnclearTitle},
        {"a match is paid", "500 broken x1", 0, -100, kNotMadeTitle},
    };
    for (auto& encounter : gifts) {
        SCOPED_TRACE(fmt::format("a gift, {} {}", encounter.fault, encounter.happening));
        EXPECT_EQ(buy(ForGems<CurrencyGiftPackageType>(11), "POST /api/player/gift-purchase/purchase_with_out_cash/",
                      encounter),
                  encounter.told);
    }
}

TEST_F(Purchases, ADoubleTapBuysOnce) {
    SetWallet(0, 12);
    auto first = Buy(ForGems(11));
    EXPECT_EQ(WhyNot(Buy(ForGems(11))), "") << "the first tells how it ended";
    EXPECT_TRUE(Succeeds(first));
    EXPECT_EQ(server.store.Get(player, "wallet"), (Json{{"coin", 250}, {"gem", 7}}));

    auto paid = Buy(GemsForMoney());
    EXPECT_EQ(WhyNot(Buy(GemsForMoney())), "") << "also for money";
    TapWhenThere("Pay");
    EXPECT_TRUE(Succeeds(paid));
    EXPECT_EQ(Payments(), "consumed");
}

TEST_F(Purchases, NothingElseIsSoldWhileAnOutcomeIsOpen) {
    SetWallet(0, 12);
    server.Fail(kBuyRoute, Fault::Parse("drop"));
    auto purchase = Buy(ForGems(11));
    ASSERT_TRUE(RunUntil([&] { return !server.Calls(kBuyRoute).empty(); }));
    server.Fail("GET /api/player/wallet/", Fault::Parse("503 busy"));
    ASSERT_TRUE(Says("داریم نتیجهٔ خرید را می‌پرسیم"));
    Picture("purchase_checked");
    EXPECT_TRUE(IsChecked(purchase));
    EXPECT_EQ(WhyNot(Buy(ForGems(11))), kNotYetTitle);
    EXPECT_EQ(WhyNot(Buy(GemsForMoney())), kNotYetTitle);
    auto again = Buy(ForGems(11));
    Settle(1);
    server.Heal();
    EXPECT_EQ(WhyNot(again), "") << "the player hears only that the first was made";
    EXPECT_EQ(server.Calls(kBuyRoute).size(), 1u);
    EXPECT_TRUE(Says("خریدت رسید")) << log;
    EXPECT_TRUE(ShowsServersWallet());
    EXPECT_EQ(server.store.Get(player, "wallet"), (Json{{"coin", 250}, {"gem", 7}}));
    EXPECT_TRUE(Succeeds(Buy(ForGems(11))));

    foundation::Popups().CloseAllPopups();
    SetWallet(0, 0);
    server.Fail(kBuyRoute, Fault::Parse("late 13 x1"));
    EXPECT_TRUE(IsChecked(Buy(ForGems(11))));
    EXPECT_TRUE(Says("خرید بررسی‌شده انجام نشد")) << "a late refusal is none the less one";
}

TEST_F(Purchases, SomethingElseThatIsChosenMeanwhileIsBoughtAfterTheCheck) {
    SetWallet(0, 12);
    const auto firstFriend = ChooseFriend(), secondFriend = server.players.People().at(1);
    const std::string giftRoute = "POST /api/player/gift-purchase/purchase_with_out_cash/";
    server.Fail(giftRoute, Fault::Parse("drop x1"));
    auto gift = Buy(ForGems<CurrencyGiftPackageType>(11));
    ASSERT_TRUE(RunUntil([&] { return !server.Calls(giftRoute).empty(); }));
    server.Fail("GET /api/player/wallet/", Fault::Parse("503 busy"));
    EXPECT_TRUE(IsChecked(gift));

    foundation::SetData<foundation::GiftedPlayerZolvaneId>(server.players.Card(secondFriend)["zolvane_id"].String());
    auto sameForAnother = Buy(ForGems<CurrencyGiftPackageType>(11));
    auto paid = Buy(GemsForMoney());
    Settle(1);
    server.Heal();
    EXPECT_TRUE(Succeeds(sameForAnother));
    EXPECT_EQ(GiftsOf(firstFriend), 1u);
    EXPECT_EQ(GiftsOf(secondFriend), 1u);
    TapWhenThere("Pay");
    EXPECT_TRUE(Succeeds(paid));
}

TEST_F(Purchases, ThePurchaseAfterTheCheckKeepsItsLoading) {
    SetWallet(0, 12);
    BuyUnanswered("500 broken x1");
    const ui::Loading loading("");
    auto next = Buy(ForGems(11));
    ASSERT_TRUE(Says("داریم نتیجهٔ خرید را می‌پرسیم"));
    server.Heal();
    ASSERT_TRUE(RunUntil([&] { return server.Calls(kBuyRoute).size() == 2; }));
    EXPECT_TRUE(foundation::Popups().GetPopup<ui::Popup_Loading>());
    EXPECT_FALSE(Shows("داریم نتیجهٔ خرید را می‌پرسیم"));
    EXPECT_TRUE(Succeeds(next));
}

TEST_F(Purchases, TheOutcomeTakesThePlaceOfTheWordsThatItIsChecked) {
    for (auto [fault, outcome] :
         {std::pair("drop", "خریدت رسید"), std::pair("500 broken", "خرید بررسی‌شده انجام نشد")}) {
        SetWallet(0, 7);
        ui::Popup_Message::Show({.Title = "فروشگاه"});
        BuyUnanswered(fault);
        ASSERT_TRUE(Says("خریدت را بررسی می‌کنیم"));
        server.Heal();
        EXPECT_TRUE(Says(outcome));
        Settle(1);
        Picture("outcome_in_its_place");
        EXPECT_FALSE(Shows("خریدت را بررسی می‌کنیم"));
        foundation::Popups().CloseAllPopups();
    }
}

TEST_F(Purchases, TheOutcomeOfOnePurchaseLeavesTheWordsThatTheNextIsChecked) {
    SetWallet(0, 50);
    BuyUnanswered("500 broken");
    ui::Popup_Message::Show({.Title = "فروشگاه"});  // the outcome waits for its end
    server.Heal();
    Settle(10);
    server.Fail(kBuyRoute, Fault::Parse("drop"));
    const auto next =
        Buy(Package(12, std::make_shared<CostWithInGameCurrency>(15, std::make_shared<Gem>()), "", {{"coin", 850}}));
    ASSERT_TRUE(RunUntil([&] { return server.Calls(kBuyRoute).size() == 2; }));
    server.Fail("GET /api/player/wallet/", Fault::Parse("503 busy"));
    ASSERT_TRUE(IsChecked(next));
    Settle(10);
    EXPECT_TRUE(Shows("خریدت را بررسی می‌کنیم"));
    server.Heal();
    EXPECT_TRUE(Says("خریدت رسید"));
}

TEST_F(Purchases, NewsOfOnePurchaseIsNotTakenForThatOfTheNext) {
    SetWallet(0, 12);
    for (int next : {12, 11}) {
        SetWallet(0, 50);
        BuyUnanswered("500 broken");
        foundation::Popups().CloseAllPopups();
        ui::Popup_Message::Show({.Title = "فروشگاه"});  // the news waits for its end
        server.Heal();
        EXPECT_TRUE(Succeeds(Buy(ForGems(next))));
        foundation::Popups().CloseAllPopups();
        EXPECT_EQ(Says("خرید بررسی‌شده انجام نشد"), next == 12)
            << "a retry that succeeded is all there is to tell";
        foundation::Popups().CloseAllPopups();
    }
}

TEST_F(Purchases, AnInterruptedSaleIsFoundOutAfterTheRestart) {
    for (auto [fault, outcome] :
         {std::pair("drop", "خریدت رسید"), std::pair("500 broken", "خرید بررسی‌شده انجام نشد")}) {
        SetWallet(0, 7);
        server.Fail(kBuyRoute, Fault::Parse(fault));
        const std::size_t sent = server.Calls(kBuyRoute).size();
        auto purchase = Buy(ForGems(11));
        ASSERT_TRUE(RunUntil([&] { return server.Calls(kBuyRoute).size() > sent; }));
        KillAndStart();
        EXPECT_TRUE(Says(outcome));
        KillAndStart();
        EXPECT_FALSE(Shows(outcome)) << "once is enough";
    }
}

TEST_F(Purchases, AnOpenSaleWithoutAmountsIsNotGuessedAt) {
    StoredNotes("purchases")
        .Set("OLD", Json::Parse(R"({"id": "OLD", "exchange": {"price": "gem"}, "before": {"gem": 7}})"));
    KillAndStart();
    EXPECT_TRUE(Says(kUnclearTitle));
}

TEST_F(Purchases, TheNextAccountHearsNothingOfAnOpenPurchase) {
    SetWallet(0, 12);
    BuyUnanswered("drop");
    ui::Popup_Message::Show({.Title = "تنظیمات"});
    server.Heal();
    Settle(10);
    foundation::EndAccount();
    foundation::Popups().CloseAllPopups();
    Settle(10);
    EXPECT_FALSE(Shows("خریدت رسید"));
}

TEST_F(Purchases, TheSheetPaysOnceAndOnlyWhenThePlayerSaysSo) {
    for (auto [refusal, title] : {std::pair("Cancel", ""), std::pair("Fail", "پرداخت انجام نشد")}) {
        auto purchase = Buy(GemsForMoney());
        TapWhenThere(refusal);
        EXPECT_EQ(WhyNot(purchase), title);
    }
    EXPECT_EQ(Payments(), "");

    auto first = Buy(GemsForMoney()), doubleTap = Buy(GemsForMoney());
    ASSERT_TRUE(Says("۴۴٬۹۰۰"));
    Picture("billing_sheet");
    TapWhenThere("Pay");
    EXPECT_TRUE(Succeeds(first));
    EXPECT_FALSE(Succeeds(doubleTap));
    EXPECT_EQ(Payments(), "consumed");
    EXPECT_EQ(GemsGained(), kGems);

    const std::string token = server.Calls(kVerifyRoute).back().body["transaction_id"].String();
    EXPECT_EQ(log.find(token), log.npos);
    const std::tuple<std::string, std::string, std::string> cheats[] = {{"gem_30", token, kConsumedBefore},
                                                                        {"gem_1000", token, "invalid_transaction"},
                                                                        {"gem_30", "forged", "invalid_transaction"}};
    for (auto& [sku, proof, code] : cheats) {
        DefaultPurchaseVerifierRequest request;
        request.SetRequestData("website", sku, proof, "game", "");
        EXPECT_EQ(Result(request.Send()).code, code);
    }
    EXPECT_EQ(GemsGained(), kGems);
}

struct Mishap {
    std::string route, fault;
    bool isPaid;
};
class InterruptedPurchase : public Purchases, public testing::WithParamInterface<Mishap> {};

/// With "late" the game is killed after the server has done the step; with the other faults, after it has failed.
TEST_P(InterruptedPurchase, LeavesTheGoodsOrTheMoney) {
    const auto& [route, fault, isPaid] = GetParam();
    server.Fail(route, Fault::Parse(fault));
    Buy(GemsForMoney()).Forget();
    Settle(2);
    if (Has("Pay")) Tap("Pay");
    Settle(2);
    ASSERT_FALSE(server.Calls(route).empty());
    KillAndStart();
    EXPECT_EQ(Payments(), isPaid ? "consumed" : "");
    EXPECT_EQ(GemsGained(), isPaid ? kGems : 0);
    EXPECT_TRUE(ShowsServersWallet());
}

std::vector<Mishap> Mishaps() {
    std::vector<Mishap> mishaps{{"GET /store/product/", "late 10", false},
                                {"GET /store/product/", "500 broken", false},
                                {"POST /store/pay/", "500 broken", false}};
    for (const char* fault : {"late 10", "drop", "garbage"})
        mishaps.push_back({"POST /store/pay/", fault, true});
    for (const std::string& route : {kVerifyRoute, std::string("POST /store/consume/")})
        for (const char* fault : {"late 10", "drop", "500 broken"})
            mishaps.push_back({route, fault, true});
    return mishaps;
}
INSTANTIATE_TEST_SUITE_P(AtEveryStep, InterruptedPurchase, testing::ValuesIn(Mishaps()));

/// One answer is lost on the way. The player pays once, has the goods once, and is told so, perhaps later.
TEST_F(Purchases, AnyLostAnswerOnTheRoadOfMoneyBuysOnce) {
    int bought = 0;
    for (const std::string& route : {std::string("POST /store/pay/"), kVerifyRoute, std::string("POST /store/consume/"),
                                     std::string("GET /store/purchases/")})
        for (const char* fault : {"drop x1", "late 20 x1", "503 busy x1", "429 slow_down x1", "garbage x1", "404 x2"}) {
            SCOPED_TRACE(route + " " + fault);
            const bool isPaidFor = !(route == "POST /store/pay/" && std::isdigit(fault[0]));
            auto purchase = Buy(GemsForMoney());
            ASSERT_TRUE(RunUntil([&] { return Has("Pay"); }));
            Settle();
            server.Fail(route, Fault::Parse(fault));
            if (route == "GET /store/purchases/") server.Fail(kVerifyRoute, Fault::Parse("drop x1"));
            Tap("Pay");
            const bool isSuccess = Succeeds(purchase);
            if (isPaidFor) {
                ++bought;
                EXPECT_TRUE(isSuccess || Says("خریدت رسید"));
            } else {
                EXPECT_FALSE(isSuccess);
            }
            Settle(30);
            foundation::Popups().CloseAllPopups();
            server.Heal();
            EXPECT_EQ(GemsGained(), bought * kGems);
        }
}

TEST_F(Purchases, APaymentThatArrivesAfterTheFirstQuestionIsFoundToo) {
    const std::string pay = "POST /store/pay/", ask = "GET /store/purchases/";
    auto purchase = Buy(GemsForMoney());
    ASSERT_TRUE(RunUntil([&] { return Has("Pay"); }));
    Settle();
    server.Fail(pay, Fault::Parse("500 broken x1"));
    const std::size_t asked = server.Calls(ask).size();
    Tap("Pay");
    ASSERT_TRUE(RunUntil([&] { return server.Calls(ask).size() > asked; }));
    Result(net::Request<>(net::BaseRequest::POST, "/store/pay/", server.Calls(pay).back().body).Send());
    EXPECT_TRUE(Succeeds(purchase));
    EXPECT_EQ(GemsGained(), kGems);
    EXPECT_FALSE(Says("خریدت رسید")) << "the purchase itself tells it";
}

TEST_F(Purchases, AnInterruptedGiftStillReachesItsFriend) {
    const auto friendId = ChooseFriend();
    server.Fail("POST /api/player/gift-purchase/verify/payment/", Fault::Parse("400 broken"));
    auto purchase = Buy(GemsForMoney<CurrencyGiftPackageType>());
    TapWhenThere("Pay");
    EXPECT_FALSE(Succeeds(purchase));
    foundation::SetData<foundation::GiftedPlayerZolvaneId>("ZUV-99999");
    EXPECT_FALSE(Succeeds(Buy(GemsForMoney<CurrencyGiftPackageType>()))) << "the first one is still open";

    LendTheDevice();
    KillAndStart();
    EXPECT_EQ(Payments(), "consumed");
    EXPECT_EQ(GiftsOf(friendId), 1u);
    EXPECT_EQ(GemsGained(), 0);
    EXPECT_TRUE(Says("خریدت رسید")) << log;
    Picture("late_purchase");
}

TEST_F(Purchases, AGiftReachesItsFriendWhicheverPhoneFinishesThePurchase) {
    const auto friendId = ChooseFriend();
    const std::string check = "POST /api/player/gift-purchase/verify/payment/";
    for (bool isOnOther : {true, false}) {
        server.Fail(check, Fault::Parse("503 busy"));
        auto purchase = Buy(GemsForMoney<CurrencyGiftPackageType>());
        TapWhenThere("Pay");
        ASSERT_TRUE(IsChecked(purchase));
        if (isOnOther) {  // which knows nothing of this one's records
            engine::Preferences::Remove("purchases_" + std::to_string(player));
            KillAndStart();
        } else {
            const Json payments = server.store.Get(player, "payments");
            Json closed = payments;
            for (auto& [token, payment] : payments.Members())
                closed.Set(token, {{"sku", payment["sku"]}, {"state", "consumed"}});
            server.store.Set(player, "payments", closed);
            server.Heal();
        }
        EXPECT_TRUE(Says("خریدت رسید")) << log;
        EXPECT_EQ(GemsGained(), 0);
        EXPECT_EQ(GiftsOf(friendId), 1u);
        foundation::Popups().CloseAllPopups();
    }
}

TEST_F(Purchases, AnOfferThatWasPaidInTimeComesAlthoughItEndsBeforeTheCheck) {
    const std::string check = "POST /api/player/verify/advanced-offer-payment/";
    const auto offer = [] {
        return Package<LimitedOfferPackageType>(601, std::make_shared<CostWithRealCash>(149000), "yalda_offer");
    };
    server.Fail(check, Fault::Parse("503 busy"));
    auto inTime = Buy(offer());
    TapWhenThere("Pay");
    ASSERT_TRUE(IsChecked(inTime));
    epoch += std::int64_t(24) * 3600 * 1000;
    server.Heal();
    EXPECT_TRUE(Says("خریدت رسید"));
    EXPECT_EQ(Payments(), "consumed");
}

TEST_F(Purchases, AnOpenPurchaseIsClosedBeforeTheNext) {
    int bought = 0;
    for (auto [fault, whyNot] : {std::pair("500 broken", ""), std::pair("400 broken", "خرید قبلی هنوز باز است")}) {
        server.Fail(kVerifyRoute, Fault::Parse(fault));
        auto first = Buy(GemsForMoney());
        TapWhenThere("Pay");
        EXPECT_FALSE(Succeeds(first));
        Settle(2);
        EXPECT_TRUE(Payments().ends_with("paid"));
        server.Heal();
        EXPECT_EQ(WhyNot(Buy(GemsForMoney())), whyNot) << "the player has yet to hear that it has just arrived";
        EXPECT_TRUE(Says("خریدت رسید"));
        EXPECT_EQ(GemsGained(), ++bought * kGems);
        foundation::Popups().CloseAllPopups();
        auto second = Buy(GemsForMoney());
        TapWhenThere("Pay");
        EXPECT_TRUE(Succeeds(second));
        EXPECT_EQ(GemsGained(), ++bought * kGems);
    }

    auto third = Buy(GemsForMoney());
    ASSERT_TRUE(RunUntil([&] { return Has("Pay"); }));
    Settle();
    server.Fail("GET /store/purchases/", Fault::Parse("late 4 x1"));
    ServiceLocator::Find<UnfinishedPurchases>().store->Settle().Forget();
    Settle(1);
    server.Fail(kVerifyRoute, Fault::Parse("500 broken x1"));
    Tap("Pay");
    EXPECT_TRUE(Succeeds(third)) << "a look into the store that began before the payment knows nothing of it";
}

TEST_F(Purchases, APaymentThatTheServerCannotCheckOnlyKeepsTheSameProductFromBeingSold) {
    SetWallet(0, 7);
    gemsAtFirst = 7;
    server.Fail(kVerifyRoute, Fault::Parse("503 busy"));
    const auto gems = Buy(GemsForMoney());
    TapWhenThere("Pay");
    ASSERT_TRUE(IsChecked(gems));
    foundation::Popups().CloseAllPopups();

    EXPECT_TRUE(Succeeds(Buy(ForGems(11))));
    const auto offer =
        Buy(Package<LimitedOfferPackageType>(601, std::make_shared<CostWithRealCash>(149000), "yalda_offer"));
    TapWhenThere("Pay");
    EXPECT_TRUE(Succeeds(offer));
    EXPECT_EQ(WhyNot(Buy(GemsForMoney())), kNotYetTitle);
    EXPECT_THAT(Payments(), testing::HasSubstr("paid"));

    server.Heal();
    EXPECT_TRUE(Says("خریدت رسید"));
    EXPECT_EQ(Payments(), "consumed consumed");
}

TEST_F(Purchases, ASlowLookIntoTheStoreTakesNoFinishedPurchaseForAnUnfinishedOne) {
    const std::string check = "POST /api/player/verify/advanced-offer-payment/", look = "GET /store/purchases/";
    server.Fail(kVerifyRoute, Fault::Parse("503 busy"));
    const auto gems = Buy(GemsForMoney());
    TapWhenThere("Pay");
    ASSERT_TRUE(IsChecked(gems));
    foundation::Popups().CloseAllPopups();

    const auto offer =
        Buy(Package<LimitedOfferPackageType>(601, std::make_shared<CostWithRealCash>(149000), "yalda_offer"));
    ASSERT_TRUE(RunUntil([&] { return Has("Pay"); }));
    Settle();
    server.Fail(check, Fault::Parse("late 6 x1"));
    Tap("Pay");
    ASSERT_TRUE(RunUntil([&] { return !server.Calls(check).empty(); }));
    server.Fail(look, Fault::Parse("late 7 x1"));
    const std::size_t looks = server.Calls(look).size();
    ASSERT_TRUE(RunUntil([&] { return server.Calls(look).size() > looks; }));
    EXPECT_TRUE(Succeeds(offer));
    Settle(10);
    EXPECT_FALSE(Shows("خریدت رسید"));
}

TEST_F(Purchases, WhatAnotherAccountHasPaidInThisStoreIsLeftToIt) {
    const auto pay = [&](const std::string& buyer) {
        Json payload = Json::Parse(PayloadOf(OwnKindOn(Shelf::Normal)));
        payload.Set("bought_by", buyer);
        const Json payment{{"sku", "gem_30"},
                           {"package", 1},
                           {"state", "paid"},
                           {"payload", payload.Text()},
                           {"begun_at", server.Now() / 1000}};
        server.store.Set(player, "payments", {{"777", payment}});
    };
    pay("another");
    EXPECT_EQ(WhyNot(Buy(GemsForMoney())), "این بسته با حساب دیگرت خریده شده");
    Settle(5);
    EXPECT_EQ(Payments(), "paid");
    EXPECT_EQ(GemsGained(), 0);

    pay(std::to_string(player));
    KillAndStart();
    EXPECT_EQ(Payments(), "consumed");
    EXPECT_EQ(GemsGained(), kGems);
}

TEST_F(Purchases, WhatTheStoreCantCloseWasBoughtAllTheSame) {
    server.Fail("POST /store/consume/", Fault::Parse("500 broken"));
    auto first = Buy(GemsForMoney());
    TapWhenThere("Pay");
    EXPECT_TRUE(Succeeds(first));
    server.Heal();
    auto second = Buy(GemsForMoney());
    TapWhenThere("Pay");
    EXPECT_TRUE(Succeeds(second));
    EXPECT_EQ(GemsGained(), 2 * kGems);
    EXPECT_EQ(Payments(), "consumed consumed");
    Settle(2);
    EXPECT_FALSE(Shows("خریدت رسید")) << "the player has seen it";
}

TEST_F(Purchases, AProductThatTheStoreCannotCloseIsNotSoldAgain) {
    server.Fail("POST /store/consume/", Fault::Parse("500 broken"));
    auto first = Buy(GemsForMoney());
    TapWhenThere("Pay");
    EXPECT_TRUE(Succeeds(first));
    EXPECT_EQ(WhyNot(Buy(GemsForMoney())), "خرید قبلی هنوز باز است");
    EXPECT_EQ(Payments(), "verified");
    EXPECT_EQ(GemsGained(), kGems);

    Restart();
    ASSERT_TRUE(ComesHome());
    Settle(5);
    EXPECT_FALSE(Shows("خریدت رسید")) << "the player has seen it";
    server.Heal();
    auto next = Buy(GemsForMoney());
    TapWhenThere("Pay");
    EXPECT_TRUE(Succeeds(next));
    EXPECT_EQ(GemsGained(), 2 * kGems);
}

TEST_F(Purchases, WhatTheServerCannotCheckAtTheStartIsAskedForAgain) {
    server.Fail(kVerifyRoute, Fault::Parse("503 busy"));
    Buy(GemsForMoney()).Forget();
    TapWhenThere("Pay");
    Settle(2);
    Restart();
    ASSERT_TRUE(ComesHome());
    Settle(10);
    EXPECT_EQ(Payments(), "paid");
    server.Heal();
    EXPECT_TRUE(RunUntil([&] { return Payments() == "consumed"; }, 60));
    EXPECT_EQ(GemsGained(), kGems);
    EXPECT_TRUE(Says("خریدت رسید"));
}

TEST_F(Purchases, TheOutcomeOfAStorePurchaseIsToldAlsoAfterARestartOrAnotherPurchase) {
    for (bool isRestarted : {true, false}) {
        auto purchase = Buy(GemsForMoney());
        ASSERT_TRUE(RunUntil([&] { return Has("Pay"); }));
        Settle();
        server.Fail("POST /store/pay/", Fault::Parse("503 busy"));
        server.Fail("GET /store/purchases/", Fault::Parse("503 busy"));
        Tap("Pay");
        ASSERT_TRUE(IsChecked(purchase));
        foundation::Popups().CloseAllPopups();
        if (isRestarted) {
            KillAndStart();
        } else {
            ui::Popup_Message::Show({.Title = "فروشگاه"});  // the news waits for its end
            server.Heal();
            Settle(20);
            ServiceLocator::Find<UnfinishedPurchases>().store->Settle().Forget();  // as before the next purchase
            Settle(2);
            foundation::Popups().CloseAllPopups();
        }
        EXPECT_TRUE(Says("خرید بررسی‌شده انجام نشد"));
        foundation::Popups().CloseAllPopups();
    }
}

TEST_F(Purchases, NewsThatTheGameWasClosedBeforeIsToldOnce) {
    const PurchaseRecord::Note note{.id = "OLD",
                                    .road = PurchaseRecord::Road::Store,
                                    .payment = {.ProductId = "gem_30", .PurchaseToken = "closed before"},
                                    .outcome = SaleOutcome::Made};
    StoredNotes("purchases").Set(note.id, engine::ToJson(note));
    KillAndStart();
    EXPECT_TRUE(Says("خریدت رسید"));
    Settle(2);
    KillAndStart();
    EXPECT_FALSE(Shows("خریدت رسید"));
}

TEST_F(Purchases, APaymentThatWasClosedBeforeHasGivenItsGoods) {
    server.Fail(kVerifyRoute, Fault::Parse("400 you_have_consumed_before"));
    auto purchase = Buy(GemsForMoney());
    TapWhenThere("Pay");
    EXPECT_TRUE(Succeeds(purchase)) << "the player's other phone was faster";
    Settle(2);
    EXPECT_EQ(Payments(), "consumed");
    EXPECT_FALSE(Says("خریدت رسید"));
}

TEST_F(Purchases, AFeatureSellsItsOwnPackageAndARefusedPaymentIsRefunded) {
    for (bool isFirst : {true, false}) {
        auto purchase = Buy(Package(kTicketId, std::make_shared<CostWithRealCash>(1000), "test_ticket"));
        TapWhenThere("Pay");
        EXPECT_EQ(WhyNot(purchase), isFirst ? kMadeTitle : "پرداختت پذیرفته نشد");
    }
    EXPECT_EQ(Payments(), "consumed refunded");
}

TEST_F(Purchases, APurchaseWaitsForTheBillingAndStartsItOnceMore) {
    using enum billing::PracticeStoreBilling::Connection;
    auto& store = ServiceLocator::Find<billing::PracticeStoreBilling>();
    store.connection = Silent;
    PayThrough("MYKET");
    auto hopeless = Buy(GemsForMoney());
    Settle(11);
    EXPECT_FALSE(hopeless.Done());
    EXPECT_TRUE(Shows("در حال اتصال به فروشگاه"));
    EXPECT_FALSE(Succeeds(hopeless));
    EXPECT_NE(log.find("purchase_init_fail: reinit_timeout"), log.npos);

    auto lucky = Buy(GemsForMoney());
    Settle(2);
    store.connection = Ready;
    TapWhenThere("Pay");
    EXPECT_TRUE(Succeeds(lucky));
    EXPECT_NE(log.find("purchase_init_late: reinitialized"), log.npos);
}

TEST_F(Purchases, TheGatewayReturnsByItsOwnLinkOnly) {
    for (const char* market : {"Website", "Fallback", "ZarinpalSandBox"}) {
        SCOPED_TRACE(market);
        PayThrough(market);
        gemsAtFirst = Amount("gem");
        auto cancelled = Buy(GemsForMoney());
        ChooseOnPayPage(OpenedPayPage(), "failed");
        EXPECT_FALSE(Succeeds(cancelled));

        auto purchase = Buy(GemsForMoney());
        const std::string page = OpenedPayPage();
        for (const char* foreign : {"gloamtide://game?x", "gloamtide://payment-returned?", "https://payment-return/?"})
            engine::Device::linkOpened.Raise(foreign);
        Settle(5);
        EXPECT_FALSE(purchase.Done());
        ChooseOnPayPage(page, "paid");
        EXPECT_TRUE(Succeeds(purchase));
        ChooseOnPayPage(page, "paid");
        EXPECT_EQ(GemsGained(), kGems);
    }
}

TEST_F(Purchases, ComingBackWithoutTheLinkShowsWhatWasPaid) {
    PayThrough("Website");
    auto purchase = Buy(GemsForMoney());
    Browse(Browse(OpenedPayPage(), "paid"));
    engine::App::focused.Raise(true);
    EXPECT_TRUE(Succeeds(purchase));
    EXPECT_EQ(GemsGained(), kGems);
    EXPECT_TRUE(ShowsServersWallet());
}

TEST_F(Purchases, WhatIsPaidOnThePageAfterALookIntoTheGameIsTold) {
    PayThrough("Website");
    const auto look = Buy(GemsForMoney());
    const std::string page = OpenedPayPage();
    engine::App::focused.Raise(true);
    EXPECT_EQ(WhyNot(look), "");
    ASSERT_TRUE(Says("پرداختت هنوز نرسیده"));
    Picture("pay_page_left");

    const auto next = Buy(Package(2, std::make_shared<CostWithRealCash>(99000), "gem_70", {{"gem", 70}}));
    const std::string nextPage = OpenedPayPage();
    engine::Device::linkOpened.Raise(Browse(Browse(page, "paid")));
    Settle(5);
    EXPECT_FALSE(next.Done()) << "each page leads back to its own purchase";
    EXPECT_EQ(GemsGained(), kGems);
    EXPECT_TRUE(ShowsServersWallet());
    ChooseOnPayPage(nextPage, "paid");
    EXPECT_TRUE(Succeeds(next));
    EXPECT_TRUE(Says("خریدت رسید"));
    Settle(1);
    EXPECT_FALSE(Shows("پرداختت هنوز نرسیده"));
    EXPECT_GT(GemsGained(), kGems);
}

TEST_F(Purchases, WhoGivesUpOnThePageIsNoLongerToldToPayThere) {
    PayThrough("Website");
    const auto look = Buy(GemsForMoney());
    const std::string page = OpenedPayPage();
    engine::App::focused.Raise(true);
    ASSERT_TRUE(Says("پرداختت هنوز نرسیده"));
    ChooseOnPayPage(page, "failed");
    Settle(2);
    EXPECT_FALSE(Shows("پرداختت هنوز نرسیده"));
}

TEST_F(Purchases, OnlyWhatComesWhileThePlayerIsAwayIsTakenForThePaymentOfAPage) {
    PayThrough("Website");
    const auto look = Buy(GemsForMoney());
    const std::string page = OpenedPayPage();
    engine::App::focused.Raise(true);
    ASSERT_TRUE(Says("پرداختت هنوز نرسیده"));
    foundation::Popups().CloseAllPopups();
    server.players.Give(player, "gem", kGems);  // a prize
    RefreshWallet();
    ASSERT_TRUE(ShowsServersWallet());
    for (bool isPaid : {false, true}) {
        engine::App::focused.Raise(false);
        if (isPaid) Browse(Browse(page, "paid"));
        engine::App::focused.Raise(true);
        Settle(8);
        EXPECT_EQ(Shows("خریدت رسید"), isPaid);
    }
}

TEST_F(Purchases, APageThatIsPaidWhileTheNextPurchaseRunsIsToldToo) {
    PayThrough("Website");
    const auto look = Buy(GemsForMoney());
    const std::string page = OpenedPayPage();
    engine::App::focused.Raise(true);
    ASSERT_TRUE(Says("پرداختت هنوز نرسیده"));
    foundation::Popups().CloseAllPopups();

    const auto next = Buy(Package(2, std::make_shared<CostWithRealCash>(99000), "gem_70", {{"gem", 70}}));
    OpenedPayPage();
    engine::App::focused.Raise(false);
    Browse(Browse(page, "paid"));
    engine::App::focused.Raise(true);
    EXPECT_FALSE(Succeeds(next));
    ASSERT_TRUE(Says(kUnclearTitle)) << "gems have come, but not as many as it gives";
    foundation::Popups().CloseAllPopups();
    EXPECT_TRUE(Says("خریدت رسید"));
    EXPECT_EQ(GemsGained(), kGems);
}

TEST_F(Purchases, WhatMayBePaidOnAPageIsNotCalledUnpaid) {
    PayThrough("Website");
    const auto purchase = Buy(GemsForMoney());
    Browse(Browse(OpenedPayPage(), "paid"));
    server.players.Take(player, "gem", 10);  // spent on another phone
    engine::App::focused.Raise(true);
    EXPECT_EQ(WhyNot(purchase), "");
    EXPECT_TRUE(Says(kUnclearTitle));
    EXPECT_FALSE(Shows("پرداختت هنوز نرسیده"));
}

TEST_F(Purchases, WhatWasPaidOnOnePageIsNotTakenForThePaymentOfAnother) {
    PayThrough("Website");
    const auto look = Buy(GemsForMoney());
    OpenedPayPage();
    engine::App::focused.Raise(true);
    ASSERT_TRUE(Says("پرداختت هنوز نرسیده"));
    foundation::Popups().CloseAllPopups();

    const auto again = Buy(GemsForMoney());
    const std::string page = OpenedPayPage();
    engine::App::focused.Raise(false);
    ChooseOnPayPage(page, "paid");
    EXPECT_TRUE(Succeeds(again));
    Settle(10);
    EXPECT_EQ(GemsGained(), kGems);
    EXPECT_FALSE(Shows("خریدت رسید"));
}

TEST_F(Purchases, WhatMayHaveBeenBoughtOnOneRoadWaitsForItsOutcomeOnTheOthers) {
    server.Fail(kVerifyRoute, Fault::Parse("503 busy"));
    const auto inStore = Buy(GemsForMoney());
    TapWhenThere("Pay");
    ASSERT_TRUE(IsChecked(inStore));
    foundation::Popups().CloseAllPopups();
    PayThrough("Website");
    EXPECT_EQ(WhyNot(Buy(GemsForMoney())), kNotYetTitle);
    EXPECT_TRUE(device.links.empty());
    server.Heal();
    ASSERT_TRUE(Says("خریدت رسید"));
    foundation::Popups().CloseAllPopups();

    SetWallet(0, 7);
    const auto onPage = Buy(GemsForMoney());
    OpenedPayPage();
    server.Fail("GET /api/player/wallet/", Fault::Parse("503 busy"));
    engine::App::focused.Raise(true);
    ASSERT_TRUE(IsChecked(onPage));
    EXPECT_EQ(WhyNot(Buy(ForGems(11))), kNotYetTitle) << "it would change what is to tell the outcome";
}

TEST_F(Purchases, WhatTheWalletDoesNotShowIsNotCalledUnpaid) {
    PayThrough("Website");
    const auto purchase = Buy(Package(kTicketId, std::make_shared<CostWithRealCash>(1000), "test_ticket"));
    Browse(Browse(OpenedPayPage(), "paid"));
    engine::App::focused.Raise(true);
    EXPECT_EQ(WhyNot(purchase), "");
    EXPECT_TRUE(Says(kUnclearTitle));
}

/// The phone may close the game while the player pays in the browser.
TEST_F(Purchases, WhatIsPaidOnThePageWhileTheGameIsClosedIsTold) {
    PayThrough("Website");
    Buy(GemsForMoney()).Forget();
    const std::string page = OpenedPayPage();
    Restart();
    Browse(Browse(page, "paid"));
    ASSERT_TRUE(ComesHome());
    EXPECT_TRUE(Says("خریدت رسید"));
    Settle();
    KillAndStart();
    EXPECT_FALSE(Shows("خریدت رسید")) << "once is enough";

    PayThrough("Website");
    ChooseFriend();
    Buy(GemsForMoney<CurrencyGiftPackageType>()).Forget();
    const std::string giftPage = OpenedPayPage();
    KillAndStart();
    PayThrough("Website");
    EXPECT_FALSE(Shows("خریدت رسید"));
    ChooseOnPayPage(giftPage, "paid");
    EXPECT_TRUE(Says("خریدت رسید")) << "only the link tells of a gift";
}

TEST_F(Purchases, APayPageThatDoesNotOpenEndsThePurchase) {
    PayThrough("Website");
    device.opensLinks = false;
    EXPECT_EQ(WhyNot(Buy(GemsForMoney())), "صفحهٔ پرداخت باز نشد");
}

TEST_F(Purchases, AGiftPaidWithoutTheReturnLinkIsNotCalledUnpaid) {
    PayThrough("Website");
    const auto friendId = ChooseFriend();
    auto gift = Buy(GemsForMoney<CurrencyGiftPackageType>());
    Browse(Browse(OpenedPayPage(), "paid"));
    engine::App::focused.Raise(true);
    EXPECT_EQ(WhyNot(gift), "");
    EXPECT_TRUE(Says("نتیجهٔ پرداخت معلوم نیست"));
    EXPECT_EQ(GiftsOf(friendId), 1u);
}

TEST_F(Purchases, TheServersFlagsMovePurchasesToTheFallbackMarket) {
    auto& fallback = ServiceLocator::Find<FallbackMarketService>();
    const std::pair<const char*, bool> cases[] = {
        {R"({"force_all_markets": true, "markets": {}})", false},
        {R"({"markets": {"MYKET": {"force_change_market": true}}})", false},
        {R"({"markets": {"Website": {"force_change_market": true}, "CafeBazaar": {}}})", false},
        {R"({"markets": {"Website": {"force_change_market": true}}})", true},
        {R"({"force_all_markets": true, "markets": {"2": {}}})", true}};
    for (auto& [flags, isOverridden] : cases) {
        fallback.ReadConfiguration({}, Json::Parse(flags));
        EXPECT_EQ(fallback.ShouldApplyOverride(), isOverridden) << flags;
    }
    const Json byNumber = Json::Parse(R"({"2": {"is_active_on_error": true}})");
    EXPECT_EQ(MarketTypeDictionaryConverter::Write(MarketTypeDictionaryConverter::Read(byNumber)).Text(),
              R"({"Website":{"is_active_on_error":true,"force_change_market":false}})");

    PayThrough("Bazaar");
    const auto friendId = ChooseFriend();
    auto gift = Buy(GemsForMoney<CurrencyGiftPackageType>());
    ChooseOnPayPage(OpenedPayPage(), "paid");
    EXPECT_TRUE(Succeeds(gift));
    EXPECT_EQ(GiftsOf(friendId), 1u);

    fallback.ReadConfiguration({}, Json::Parse(R"({"markets": {"Website": {"is_active_on_error": true}}})"));
    PayThrough("Bazaar");
    for (const char* choice : {"Fail", "Cancel", "Fail", "Fail"}) {
        auto purchase = Buy(GemsForMoney());
        TapWhenThere(choice);
        EXPECT_FALSE(Succeeds(purchase));
    }
    auto purchase = Buy(GemsForMoney());
    ChooseOnPayPage(OpenedPayPage(), "paid");
    EXPECT_TRUE(Succeeds(purchase));
    EXPECT_EQ(GemsGained(), kGems);

    auto withoutReturnLink = Buy(GemsForMoney());
    Browse(Browse(OpenedPayPage(), "paid"));
    engine::App::focused.Raise(true);
    EXPECT_TRUE(Succeeds(withoutReturnLink)) << log;
    EXPECT_TRUE(ShowsServersWallet());
}

TEST_F(Purchases, TheOlderFlowReportsOneOutcome) {
    using foundation::MarketType;
    std::string told;
    engine::Own<older::ShopPurchaseFlowHandler> flow;
    auto begin = [&](MarketType market) {
        told.clear();
        flow = nullptr;
        flow = engine::Make<older::ShopPurchaseFlowHandler>(std::vector<std::string>{"gem_30"}, std::vector{44900},
                                                            market, std::vector{1});
        flow->Purchase(DefaultPurchaseVerifierRequest(), "gem_30", 44900,
                       {&world, [&](std::string sku) { told += sku; }}, {&world, [&] { told += "failed"; }}, 1);
    };
    auto outcome = [&] {
        Settle(3);
        return told;
    };
    int firstPurchases = 0;
    foundation::Listen<analytics::ShopFirstPurchaseGemTotal>(&world, [&] { ++firstPurchases; });

    for (MarketType market : {MarketType::Bazaar, MarketType::Website}) {
        begin(market);
        TapWhenThere("Pay");
        EXPECT_EQ(outcome(), "gem_30");
        EXPECT_EQ(server.Calls(kVerifyRoute).back().body["order_id"].IsString(), market == MarketType::Website);
    }
    EXPECT_EQ(firstPurchases, 1);
    begin(MarketType::Fallback);
    ChooseOnPayPage(OpenedPayPage(), "paid");
    EXPECT_EQ(outcome(), "gem_30");
    EXPECT_EQ(GemsGained(), 3 * kGems);
    EXPECT_TRUE(ShowsServersWallet());

    for (MarketType market : {MarketType::MYKET, MarketType::Website}) {
        begin(market);
        TapWhenThere("Cancel");
        EXPECT_EQ(outcome(), "failed");
    }
    server.Fail("POST /store/pay/", Fault::Parse("drop x1"));
    begin(MarketType::Bazaar);
    TapWhenThere("Pay");
    EXPECT_EQ(outcome(), "gem_30") << "paid, though the answer got lost";

    device.reach = engine::Device::Reach::None;
    begin(MarketType::Website);
    EXPECT_EQ(told, "failed");
    device.reach = engine::Device::Reach::Wifi;
    Settle(3);
    server.Fail(kVerifyRoute, Fault::Parse("400 you_should_consume"));
    begin(MarketType::MYKET);
    TapWhenThere("Pay");
    EXPECT_EQ(outcome(), "gem_30");
    EXPECT_THROW(begin(MarketType::ZarinpalSandBox), std::invalid_argument);
}

TEST_F(Purchases, AnyLostAnswerBuysOnceInTheOlderFlowToo) {
    int bought = 0;
    for (const std::string& route :
         {std::string("POST /store/pay/"), kVerifyRoute, std::string("POST /store/consume/")})
        for (const char* fault : {"drop x1", "late 20 x1", "garbage x1"}) {
            SCOPED_TRACE(route + " " + fault);
            std::string told;
            const auto flow =
                engine::Make<older::ShopPurchaseFlowHandler>(std::vector<std::string>{"gem_30"}, std::vector{44900},
                                                             foundation::MarketType::Website, std::vector{1});
            server.Fail(route, Fault::Parse(fault));
            flow->Purchase(DefaultPurchaseVerifierRequest(), "gem_30", 44900,
                           {&world, [&](std::string sku) { told += sku; }}, {&world, [&] { told += "failed"; }}, 1);
            TapWhenThere("Pay");
            ASSERT_TRUE(RunUntil([&] { return !told.empty(); }, 40));
            EXPECT_TRUE(told == "gem_30" || Says("خریدت رسید")) << told;
            Settle(30);
            EXPECT_TRUE(told == "gem_30" || told == "failed") << told;
            foundation::Popups().CloseAllPopups();
            EXPECT_EQ(GemsGained(), ++bought * kGems);
        }
}

TEST_F(Purchases, TheOlderFlowDeliversAnOfferWhoseCheckFailsOnce) {
    std::string told;
    const auto flow =
        engine::Make<older::ShopPurchaseFlowHandler>(std::vector<std::string>{"yalda_offer"}, std::vector{149000},
                                                     foundation::MarketType::Website, std::vector{601});
    server.Fail("POST /api/player/verify/advanced-offer-payment/", Fault::Parse("503 busy x1"));
    flow->Purchase(AdvancedLimitedOfferPurchaseVerifierVerifierRequest(), "yalda_offer", 149000,
                   {&world, [&](std::string sku) { told += sku; }}, {&world, [&] { told += "failed"; }}, 601);
    TapWhenThere("Pay");
    EXPECT_TRUE(RunUntil([&] { return told == "yalda_offer"; }));
    EXPECT_EQ(Payments(), "consumed");
}

/// Roads, faults and restarts by chance. What was paid for comes once, and the player reads what is true.
TEST_F(Purchases, WhateverFailsOnAnyRoadIsPaidOnceAndToldAsItIs) {
    constexpr int kRounds = 12, kStartGems = 100;
    std::minstd_rand chance(1);
    const auto oneOf = [&](std::vector<std::string> list) { return list[chance() % list.size()]; };
    const std::string wallet = "GET /api/player/wallet/", arrived = "خریدت رسید",
                      notMade = "خرید بررسی‌شده انجام نشد";
    for (int round = 0; round < kRounds; ++round) {
        const std::string road = oneOf({"wallet", "store", "page"});
        const std::string fault =
            oneOf({"drop x1", "late 9 x1", "503 busy x1", "404 x1", "garbage x1", "drop", "503 busy"});
        const std::string route = road == "wallet"  ? oneOf({kBuyRoute, wallet})
                                  : road == "store" ? oneOf({"POST /store/pay/", kVerifyRoute, "POST /store/consume/"})
                                                    : wallet;
        const bool isKilled = chance() % 2 == 0, hasLink = chance() % 2 == 0;
        const double pause = double(chance() % 12);
        SCOPED_TRACE(fmt::format("{}: {}, {} {}{}{}, {} s", round, road, route, fault, isKilled ? ", killed" : "",
                                 hasLink ? ", by the link" : "", pause));
        SetWallet(0, kStartGems);
        PayThrough(road == "page" ? "Website" : "Bazaar");
        const auto purchase = Buy(road == "wallet" ? ForGems(11) : GemsForMoney());
        if (road == "store") {
            ASSERT_TRUE(RunUntil([&] { return Has("Pay"); }));
            Settle();
        }
        const std::string page = road == "page" ? OpenedPayPage() : "";
        server.Fail(route, Fault::Parse(fault));
        if (road == "store") Tap("Pay");
        if (road == "page" && hasLink) ChooseOnPayPage(page, "paid");
        if (road == "page" && !hasLink) {
            Browse(Browse(page, "paid"));
            engine::App::focused.Raise(true);
        }
        Settle(pause);
        if (isKilled) KillAndStart();
        server.Heal();
        Settle(30);

        const bool isMade = Amount(road == "wallet" ? "coin" : "gem") != (road == "wallet" ? 0 : kStartGems);
        EXPECT_EQ(Amount("coin"), isMade && road == "wallet" ? 250 : 0);
        EXPECT_EQ(Amount("gem") - kStartGems, !isMade ? 0 : road == "wallet" ? -5 : kGems);
        EXPECT_FALSE(Payments().ends_with("paid")) << "the server has yet to give the goods";
        EXPECT_FALSE(Shows(isMade ? notMade : arrived));
        if (!isKilled) {
            const bool isSuccess = Succeeds(purchase);
            EXPECT_EQ(isSuccess || Shows(arrived), isMade) << WhyNot(purchase);
        }
        foundation::Popups().CloseAllPopups();
        Settle(1);
        TakeErrors();
    }
}

TEST_F(Purchases, AVideoPaysOnlyWhenItWasWatchedToItsEnd) {
    const auto video = Package(2, std::make_shared<WatchAdCost>(1));
    auto brokenOff = Buy(video);
    ASSERT_TRUE(Says("ثانیه تا جایزه"));
    Picture("film");
    PressBack();
    EXPECT_FALSE(Succeeds(brokenOff));
    EXPECT_EQ(GemsGained(), 0);

    Settle();
    auto watched = Buy(video);
    ASSERT_TRUE(RunUntil([&] { return Has("Collect"); }));
    Picture("film_ended");
    Tap("Collect");
    EXPECT_TRUE(Succeeds(watched));
    EXPECT_EQ(GemsGained(), 1);
    EXPECT_TRUE(ShowsServersWallet());

    Settle();
    server.Fail("GET /api/reward/package/{id}/claim_watch_video/", Fault::Parse("400 player_usage_limit"));
    auto refused = Buy(video);
    TapWhenThere("Collect");
    EXPECT_FALSE(Succeeds(refused));
    EXPECT_EQ(GemsGained(), 1);
}

TEST_F(Purchases, AVideoPaysOnceThoughItsAnswerIsLost) {
    auto watched = Buy(Package(2, std::make_shared<WatchAdCost>(1)));
    ASSERT_TRUE(RunUntil([&] { return Has("Collect"); }));
    Settle();
    foundation::SetData<foundation::AdsCount>(0);  // as an older response has it
    server.Fail("GET /api/reward/package/{id}/claim_watch_video/", Fault::Parse("drop x1"));
    Tap("Collect");
    EXPECT_TRUE(Succeeds(watched));
    EXPECT_EQ(GemsGained(), 1);
}

TEST_F(Purchases, TheVideoButtonCountsTheDaysVideosAndThenTheTime) {
    rewards::VideoNetwork::Get().forcedOutcome = rewards::VideoOutcome::Watched;
    engine::Node& place = foundation::Popups().canvas->AddChild("Place");
    place.Add<engine::Overlay>();
    auto& button = engine::Templates::Build<rewards::CoinAdPresenter>(place);
    auto& other = engine::Templates::Build<rewards::GemAdPresenter>(place);
    other.GetNode().rect.position = {0, -450};
    button.Setup(rewards::AdPlacement::Shop, 0);
    const auto textOf = [](auto& video) {
        return video.GetNode().At("ShowAd/Text").template Find<engine::Label>()->Text();
    };
    const auto coins = Amount("coin");
    for (const char* left : {"۳ هدیه", "۲ هدیه", "۱ هدیه"}) {
        ASSERT_TRUE(Says(left));
        Picture("video_button");
        engine::Pointer::Tap(*button.GetNode().Named("ShowAd"));
        Settle(2);
        foundation::Popups().CloseAllPopups();
    }
    EXPECT_TRUE(Says("۲۳:۵۹:"));
    EXPECT_EQ(textOf(other), textOf(button));
    engine::Pointer::Tap(*button.GetNode().Named("ShowAd"));
    Settle(2);
    EXPECT_EQ(Amount("coin") - coins, 90);
}

TEST_F(Purchases, TheVideoButtonsComeWhenTheServerAnswersAgainAndCountTheNextDaysVideos) {
    server.Fail("GET /api/reward/package/list_with_item/", Fault::Parse("503 busy"));
    Restart();
    ASSERT_TRUE(ComesHome());
    server.store.Set(player, "videos", {{"count", 3}, {"until", server.Now() / 1000 + 3600}});
    engine::Node& place = foundation::Popups().canvas->AddChild("Place");
    place.Add<engine::Overlay>();
    auto& button = engine::Templates::Build<rewards::CoinAdPresenter>(place);
    button.Setup(rewards::AdPlacement::Shop, 0);
    Settle(3);
    EXPECT_FALSE(button.GetNode().Active());
    server.Heal();
    EXPECT_TRUE(RunUntil([&] { return button.GetNode().Active(); }, 30));
    EXPECT_TRUE(Says("۰۰:۵۹:"));
    epoch += std::int64_t(3600) * 1000;
    EXPECT_TRUE(Says("۳ هدیه"));
}

}  // namespace
}  // namespace shop::payment
