#include "engine/device/store.h"
#include "engine/motion/skeleton_graphic.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/look_again.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/utility.h"
#include "inventory/cosmetics/cosmetic_spine.h"
#include "practice/shop/sales.h"
#include "rewards/daily/popup_daily_reward.h"
#include "rewards/receiver/view/reward_overlay.h"
#include "rewards/result/popup_reward_result.h"
#include "shop/in_game/in_game_shop_controller_service.h"
#include "shop/in_game/in_game_shop_packages.h"
#include "shop/package/events/shop_events.h"
#include "shop/package/model/package_attributes.h"
#include "shop/pages/advanced_offer/advanced_limited_offer_manager.h"
#include "shop/pages/gifting/gifting_feature.h"
#include "shop/pages/received_gifts/popup_recived_gifts.h"
#include "shop/pages/received_gifts/received_gifts_controller_service.h"
#include "shop/pages/starterpack/popup_starter_pack.h"
#include "shop/payment/verification/late_purchase_delivered.h"
#include "test/shop/payment/payment_test.h"
#include "test/support/shipped_data.h"
#include "ui/home/home_board.h"

namespace shop {
namespace {

using engine::Json;
using foundation::Data;
using foundation::Popups;
using foundation::ServiceLocator;
using practice::Fault;

/// A player with a name at home, after the first session.
struct OffersTest : payment::PaymentTest {
    void SetUp() override {
        PaymentTest::SetUp();
        StartAgain();
    }
    void StartAgain() {
        Restart();
        ASSERT_TRUE(ComesHome());
        Settle(4);
    }
    /// Closes the other popups of the queue until that one comes.
    template <class P> bool OpensByItself() {
        for (int turn = 0; turn < 6 && !Popups().GetPopup<P>(); ++turn) {
            if (auto* other = Popups().CurrentPopup()) other->Close();
            Settle(1.5);
        }
        return Popups().GetPopup<P>();
    }
    void Break(const std::string& call, const std::string& fault) { server.Fail(call, Fault::Parse(fault)); }
};

// Gifts

struct Gifts : OffersTest {
    static constexpr int kCoinsPackage = 11, kCoins = 250, kGiver = 101;
    void Receive(int count) {
        for (int i = 0; i < count; ++i)
            practice::SendGift(server, kGiver, player, practice::PackageWithId(server, kCoinsPackage));
    }
    void Look() {
        Result(ServiceLocator::Find<ReceivedGiftsControllerService>().ShowReceivedGiftIfAny(world.Root()));
        ASSERT_TRUE(OpensByItself<Popup_RecivedGifts>());
        Settle();
    }
    void Claim(const std::string& button = "ClaimSingleButton") {
        Tap(button);
        Settle(1.5);
    }
};

TEST_F(Gifts, TheyAreClaimedOneByOneAcrossPagesAndThenAllAtOnce) {
    const auto coins = Amount("coin");
    Receive(13);
    Look();
    EXPECT_TRUE(Shows("۱/۱۳"));
    for (int i = 0; i < 10; ++i)
        Claim();
    EXPECT_TRUE(Shows("۱۱/۱۳"));
    EXPECT_EQ(Amount("coin"), coins + 10 * kCoins);
    EXPECT_TRUE(ShowsServersWallet());
    Claim("ClaimAllButton");
    EXPECT_FALSE(Popups().GetPopup<Popup_RecivedGifts>());
    EXPECT_EQ(Amount("coin"), coins + 13 * kCoins);
    EXPECT_TRUE(ShowsServersWallet());
}

TEST_F(Gifts, OneThatComesWhileTheGameIsOpenIsOfferedOnceAtTheNextLook) {
    EXPECT_FALSE(OpensByItself<Popup_RecivedGifts>());
    Receive(1);
    foundation::Raise(foundation::LookAgain());
    EXPECT_TRUE(OpensByItself<Popup_RecivedGifts>());
    Popups().CloseAllPopups();
    foundation::Raise(foundation::LookAgain());
    EXPECT_FALSE(OpensByItself<Popup_RecivedGifts>());
}

TEST_F(Gifts, AFailedClaimKeepsTheGiftAndADoubleTapClaimsOne) {
    const auto coins = Amount("coin");
    Receive(2);
    Look();
    Break("POST /api/player/gifted-package/{id}/claim/", "500 broken x1");
    Claim();
    EXPECT_TRUE(RunUntil([&] { return Shows("هدیه دریافت نشد"); })) << "after the server was asked twice";
    EXPECT_TRUE(Shows("۱/۲") && Shows("۲۵۰"));
    auto& button = *Popups().GetPopup<Popup_RecivedGifts>()->GetReceivedGiftPopupView().claimSingleButton;
    button.Click();
    button.Click();
    Settle(2);
    EXPECT_TRUE(Shows("۲/۲"));
    EXPECT_EQ(Amount("coin"), coins + kCoins);

    Result(ClaimGiftRequest(1).Send());
    EXPECT_EQ(Amount("coin"), coins + kCoins) << "a second claim gives nothing";
    EXPECT_EQ(Result(ClaimGiftRequest(99).Send()).status, 404);
}

TEST_F(Gifts, OneThatCannotBeShownIsLeftOutAndThePopupEndsWithoutIt) {
    Receive(2);
    Json gifts = server.store.Get(player, practice::kReceivedGifts);
    gifts.MutableItems()[0].Set("shop_package", {{"type", 0}});
    server.store.Set(player, practice::kReceivedGifts, gifts);
    Look();
    Claim();
    EXPECT_FALSE(Popups().GetPopup<Popup_RecivedGifts>());
    EXPECT_THAT(TakeErrors(), testing::Each(testing::HasSubstr("gift was left out")));
}

TEST_F(Gifts, OneWithoutAGiverIsShownToo) {
    Receive(1);
    auto gifts = Result(ReceivedGiftsGetterRequest(1).Send());
    ASSERT_TRUE(gifts);
    gifts->Results.at(0).Set("from_player", nullptr);
    const auto page = ReceivedGiftModelAdapter::CreateModel(*gifts);
    ASSERT_EQ(page.CurrentPageGifts.size(), 1u);
    EXPECT_EQ(page.CurrentPageGifts[0].PlayerInfoModel.PlayerName, "یک دوست");
}

TEST_F(Gifts, AListThatComesAfterTheHomeSceneHasGoneOpensNothing) {
    Receive(1);
    engine::Node& scene = world.Root().AddChild("Scene");
    ServiceLocator::Find<ReceivedGiftsControllerService>().ShowReceivedGiftIfAny(scene).Forget();
    scene.Destroy();
    EXPECT_FALSE(OpensByItself<Popup_RecivedGifts>());
}

TEST_F(Gifts, TheSearchRefusesUnknownAndOwnIdsAndKeepsTheRecipient) {
    Popups().CloseAllPopups();
    auto recipient = ServiceLocator::Find<GiftingScreens>().GetGiftedPlayerInfo();
    Settle();
    const auto search = [&](const std::string& id) {
        world.Find<ui::FixedCustomRTLInputField>()->SetText(id);
        Tap("Confirm");
        Settle(1.5);
    };
    search("ZUV-99999");
    EXPECT_TRUE(Shows("اشتباه است"));
    search(" " + Data<foundation::ZolvaneID>() + " ");
    EXPECT_TRUE(Shows("خود را وارد نکنید"));
    EXPECT_EQ(Data<foundation::GiftedPlayerZolvaneId>(), "");
    search(" ZUV-00101 ");
    EXPECT_EQ(Result(recipient)->PlayerId, kGiver);
    EXPECT_EQ(Data<foundation::GiftedPlayerZolvaneId>(), "ZUV-00101");

    auto confirmed = ServiceLocator::Find<GiftingPurchaseConfirmer>().ConfirmGiftingPurchase();
    Settle();
    EXPECT_TRUE(Shows("ساراخانوم (ZUV-00101)"));
    Tap("نه");
    EXPECT_FALSE(Result(confirmed));
}

TEST_F(Gifts, AFriendGetsTheSameThingOnlyOnce) {
    const practice::Sale gift{server, practice::PackageWithId(server, 101), player, kGiver};
    practice::CompleteSale(gift);
    EXPECT_THROW(practice::CheckSale(gift), practice::Refusal) << "the first is still wrapped";
}

// The starter pack

using StarterPackData = test::ScreenTest;

TEST_F(StarterPackData, PricesItemsAndDeadlinesAreRead) {
    const foundation::DateTime now{std::chrono::days(20000)};
    const auto registry = StarterPackDataAdapter::Convert(engine::FromJson<std::vector<StarterPackDto>>(Json::Parse(R"([
        {"id": 1, "remaining_time": 0, "price": 100, "discount": 0, "config": {"colorTheme": "plaid"}},
        {"id": 2, "remaining_time": 900, "has_bought": true, "config": {"colorTheme": "Blue"}},
        {"id": 3, "remaining_time": 60, "price": 150000.0, "discount": 0.29, "final_price": 106500,
         "config": {"colorTheme": "golden"}, "items": [
            {"amount": 100, "currency": {"type": 0, "name": "Coin"}}, {"amount": 5, "currency": {"type": 0, "name": "gem"}},
            {"amount": 7, "currency": {"type": 3, "name": "coin_coupon"}}, {"currency": {"type": 9}},
            {"currency": {"type": 1, "image": {"id": "4"}}}]}])")),
                                                          now);
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::HasSubstr("'plaid'")));
    EXPECT_FALSE(registry.starterPackPackages[0].pricing.hasDiscount);

    const StarterPackPackage& stage = *registry.CurrentStage();
    EXPECT_EQ(stage.identity.Id, 3);
    EXPECT_EQ(stage.visual.colorTheme, StarterPackColorTheme::Golden);
    EXPECT_EQ(stage.pricing.discountPercentage, 29);
    EXPECT_EQ(stage.items.size(), 4u);
    EXPECT_EQ(stage.status.totalRewardCurrencies[0].amount, 100);
    EXPECT_EQ(stage.status.totalRewardCurrencies[1].amount, 5);
    std::vector<foundation::DateTime> reminded;
    foundation::Listen<StarterPackDeadlinesChanged>(
        &loop, [&](const StarterPackDeadlinesChanged& changed) { reminded = changed.deadlines; });
    StarterPackNotificationService::SetOfflineNotification(registry);
    EXPECT_EQ(reminded, std::vector{now + std::chrono::seconds(60)});
    EXPECT_TRUE(registry.IsActive(now + std::chrono::seconds(900)));
    EXPECT_FALSE(registry.IsActive(now + std::chrono::seconds(901)));
}

TEST_F(StarterPackData, EveryThemeHasAllItsPictures) {
    using enum StarterPackColorTheme;
    for (auto theme : {Purple, Green, Golden, Blue, Grey}) {
        const Json config = engine::ToJson(StarterPackPackageArtRepository::Get().GetConfigByTheme(theme));
        for (auto& [field, value] : config.Members()) {
            EXPECT_FALSE(value.String().empty()) << field;
            const bool isPicture = field != "ColorTheme" && !value.String().starts_with('#');
            if (isPicture) engine::Sprite::Named(value.String());  // a missing one is an error in the log
        }
    }
    EXPECT_TRUE(
        StarterPackPackageArtRepository::Get().GetConfigByTheme(StarterPackColorTheme(9)).GiftBoxSprite.empty());
}

struct StarterPack : OffersTest {
    void SetUp() override {
        OffersTest::SetUp();
        server.Change("starter_pack.json", "active", true);
        StartAgain();
    }
    static bool HasIcon() {
        const auto icons = ServiceLocator::Find<ui::HomeBoard>().Icons(ui::HomeIcon::Side::Left);
        return std::ranges::count(icons, "StarterPack", &ui::HomeIcon::name) > 0;
    }
    void PressBuy() { world.Find<StarterPackPackagePresentation>()->purchaseButton->Click(); }
    void ReopenWithNewData() {
        Popups().CloseAllPopups();
        ASSERT_TRUE(Result(StarterPackDataGetterRequestService::SendStarterPackDataGetterRequest()));
        Settle();
        Popups().OpenPopup<Popup_StarterPack>()->Setup(
            ServiceLocator::Find<StarterPackContainer>().RetrieveStarterPack());
        Settle();
    }
};

TEST_F(StarterPack, ItOpensOnceForAStageAndRemindsOnceInTheLastDay) {
    ASSERT_TRUE(OpensByItself<Popup_StarterPack>());
    StartAgain();
    EXPECT_FALSE(OpensByItself<Popup_StarterPack>());
    EXPECT_TRUE(HasIcon());

    server.Change("starter_pack.json", "packages.1.lasts_hours", 5);
    StartAgain();
    EXPECT_TRUE(Shows("فرصت رو از دست نده") && Shows("«کارآگاه تازه‌کار»"));
    EXPECT_TRUE(Popups().GetPopup<Popup_StarterPackPackageDetail>());
    StartAgain();
    EXPECT_FALSE(OpensByItself<Popup_StarterPack>());

    server.Change("configuration.json", "json_config.starter_pack.config.isAvailable", false);
    StartAgain();
    EXPECT_FALSE(HasIcon());
}

TEST_F(StarterPack, ItsIconHasTheServersNameAlsoWhenThatComesLate) {
    server.Change("shop_configuration.json", "config.starter_pack_icon_name", "بستهٔ تازه");
    server.Fail("GET /api/shop/configuration/", practice::Fault::Parse("late 8 x1"));
    StartAgain();
    EXPECT_TRUE(HasIcon());
    Popups().CloseAllPopups();
    EXPECT_TRUE(Says("بستهٔ تازه"));
}

TEST_F(StarterPack, ItsIconGoesWhenItsTimeIsOver) {
    ASSERT_TRUE(HasIcon());
    foundation::DateTime end{};
    for (auto& package : ServiceLocator::Find<StarterPackContainer>().RetrieveStarterPack().starterPackPackages)
        end = std::max(end, package.finishDateTime);
    Break("GET /api/shop/package/starter", "503 busy");
    epoch += (end - foundation::Utility::GetDateTimeUtc()).count() + 1000;
    EXPECT_TRUE(RunUntil([&] { return !HasIcon(); }, 30));
}

TEST_F(StarterPack, AnAnimatedStickerFillsItsPlace) {
    ASSERT_TRUE(OpensByItself<Popup_StarterPack>());
    world.Find<StarterPackPackagePresenter>()->detailButton->Click();
    Settle(3);
    auto* detail = Popups().GetPopup<Popup_StarterPackPackageDetail>();
    ASSERT_TRUE(detail);
    const auto figures = detail->GetNode().FindAll<engine::SkeletonGraphic>(false);
    ASSERT_EQ(figures.size(), 1u) << "the first package holds the owl";
    auto* figure = figures[0];
    const auto poses = inventory::CosmeticSpine::AnimationBounds(*figure);
    ASSERT_TRUE(poses);
    const engine::Vec2 scale = figure->GetNode().rect.scale;
    const engine::Area room = figure->GetNode().Parent()->rect.Local();
    EXPECT_GT(std::max(poses->w * scale.x / room.w, poses->h * scale.y / room.h), 0.7);
}

TEST_F(StarterPack, APackageIsBoughtOnceAndTheNextStageFollows) {
    ASSERT_TRUE(OpensByItself<Popup_StarterPack>());
    std::vector<float> counted;
    foundation::Listen<analytics::ResourceChangedEvent>(
        &loop, [&](const analytics::ResourceChangedEvent& event) { counted.push_back(event.Amount); });
    PressBuy();
    TapWhenThere("Cancel");
    Settle(3);
    EXPECT_EQ(GemsGained(), 0);
    EXPECT_TRUE(dynamic_cast<Popup_StarterPack*>(Popups().CurrentPopup())) << "a cancel needs no message";

    PressBuy();
    PressBuy();
    TapWhenThere("Pay");
    ASSERT_TRUE(RunUntil([&] { return !counted.empty(); }));
    Settle(2);
    PressBack();
    Settle(2);
    EXPECT_TRUE(Popups().GetPopup<rewards::Popup_RewardResult>());
    EXPECT_FALSE(Popups().GetPopup<Popup_StarterPack>());
    EXPECT_EQ(counted, (std::vector<float>{1500, 25}));
    EXPECT_EQ(GemsGained(), 25);
    EXPECT_EQ(Payments(), "consumed");
    EXPECT_THROW(practice::CheckSale({server, practice::PackageWithId(server, 701), player, player}),
                 practice::Refusal);

    StartAgain();
    ASSERT_TRUE(OpensByItself<Popup_StarterPack>());
    EXPECT_EQ(engine::Preferences::Text("starter_pack_seen_stage_ids"), "701,702");
}

TEST_F(StarterPack, WhatWasBoughtOnAnotherPhoneIsNotPaidForAgain) {
    ReopenWithNewData();
    practice::CompleteSale({server, practice::PackageWithId(server, 701), player, player});
    PressBuy();
    EXPECT_TRUE(Says("پیش‌تر گرفته‌ای"));
    EXPECT_EQ(Payments(), "");
}

TEST_F(StarterPack, AnUnfinishedPurchaseThatArrivesClosesItUnlessAnotherRuns) {
    ReopenWithNewData();
    Break("POST /api/player/verify/starter-pack-payment/", "503 busy");
    PressBuy();
    TapWhenThere("Pay");
    ASSERT_TRUE(Says("خریدت را بررسی می‌کنیم"));
    Settle();
    PressBack();
    Settle();
    EXPECT_TRUE(Popups().GetPopup<Popup_StarterPack>());
    PressBuy();
    Settle(1);
    server.Heal();
    EXPECT_TRUE(Says("خریدت رسید")) << "the second purchase has waited for the first, and has nothing to tell";
    EXPECT_FALSE(Popups().GetPopup<Popup_StarterPack>());
    EXPECT_EQ(GemsGained(), 25);
    EXPECT_EQ(Payments(), "consumed");
}

TEST_F(StarterPack, ItsPurchaseLeavesThePrizeThatWaitsBehindIt) {
    test::UseShippedData(server, "prizes.json");
    server.Change("starter_pack.json", "packages.0.lasts_hours", 5);
    engine::Preferences::Set("starter_pack_seen_stage_ids", "701");
    server.Fail("GET /api/daily_reward/", Fault::Parse("late 2"));  // so that the reminder is first
    StartAgain();
    ASSERT_TRUE(Says("فرصت رو از دست نده"));
    Settle();
    PressBack();
    Settle();
    ASSERT_TRUE(Popups().GetPopup<Popup_StarterPackPackageDetail>());
    Popups().GetPopup<Popup_StarterPackPackageDetail>()->presentation->purchaseButton->Click();
    TapWhenThere("Pay");
    ASSERT_TRUE(Says("خرید"));
    Settle(3);
    PressBack();
    ASSERT_TRUE(RunUntil([] { return Popups().GetPopup<rewards::Popup_RewardResult>(); }));
    Settle(1);
    EXPECT_FALSE(Popups().GetPopup<Popup_StarterPack>() || Popups().GetPopup<Popup_StarterPackPackageDetail>());
    Popups().CurrentPopup()->Close();
    EXPECT_TRUE(RunUntil([] { return Popups().GetPopup<rewards::daily::Popup_DailyReward>(); }));
}

TEST_F(StarterPack, ItsMessagesGoWithThePackages) {
    server.Change("starter_pack.json", "packages.0.lasts_hours", 5);
    server.Change("starter_pack.json", "packages.0.inter_app_banner", "{http}/pictures/gamepad.png");
    Popups().CloseAllPopups();
    StartAgain();
    EXPECT_TRUE(Says("فرصت رو از دست نده"));
    foundation::Raise(payment::LatePurchaseDelivered());
    Settle(1);
    EXPECT_FALSE(Popups().CurrentPopup()) << "its button would lead nowhere";

    ReopenWithNewData();
    PressBuy();
    EXPECT_TRUE(Says("جایزه در بازی های دیگر"));
    foundation::Raise(payment::LatePurchaseDelivered());
    Settle(1);
    EXPECT_FALSE(Popups().CurrentPopup()) << "its button would lead nowhere, either";
}

TEST_F(StarterPack, WhatIsBoughtJustBeforeItsReminderOpensNothing) {
    server.Change("starter_pack.json", "packages.0.lasts_hours", 5);
    ReopenWithNewData();
    Popups().CloseAllPopups();
    foundation::Raise(foundation::MainMenuLoaded_GameStartupEvent());
    ServiceLocator::Find<StarterPackContainer>().Initialize({});
    Settle(2);
    EXPECT_FALSE(Popups().CurrentPopup());
}

TEST_F(StarterPack, ARewardInAnotherGameIsExplainedThreeTimes) {
    server.Change("starter_pack.json", "packages.0.inter_app_banner", "{http}/pictures/gamepad.png");
    ReopenWithNewData();
    for (int tap = 0; tap < 3; ++tap) {
        PressBuy();
        Settle();
        EXPECT_TRUE(Shows("جایزه در بازی های دیگر"));
        PressBack();
        Settle();
    }
    PressBuy();
    EXPECT_TRUE(Says("پرداخت تمرینی"));
}

TEST_F(StarterPack, StepsSkipWhatIsOverAndItClosesWhenATimeRunsOut) {
    constexpr int kHour = 3600, kSecondsLeft = 20;
    server.Change("starter_pack.json", "packages.0.lasts_hours", 1);
    server.Change("starter_pack.json", "packages.1.lasts_hours", 0);
    server.store.Set(player, "starter pack began", server.Now() / 1000 - kHour + kSecondsLeft);
    ReopenWithNewData();
    Picture("starter_pack_over");
    world.Find<StarterPackPackagePresenter>()->detailButton->Click();
    for (const char* name : {"پدرخواندهٔ شهر", "قدم اول"}) {
        Settle();
        Tap("NextPackageButton");
        Settle(1);
        auto& detail = Popups().GetPopup<Popup_StarterPackPackageDetail>()->GetNode();
        EXPECT_EQ(detail.Named("PackageNameText")->Find<engine::Label>()->Text(), name);
    }
    Settle(kSecondsLeft);
    EXPECT_FALSE(Popups().CurrentPopup());
}

TEST_F(StarterPack, APackageThatRanOutSinceLoadingIsSkipped) {
    constexpr int kHour = 3600, kSecondsLeft = 10;
    server.Change("starter_pack.json", "packages.1.lasts_hours", 1);
    server.store.Set(player, "starter pack began", server.Now() / 1000 - kHour + kSecondsLeft);
    ReopenWithNewData();
    Settle(kSecondsLeft + 1);
    Popups().OpenPopup<Popup_StarterPack>()->Setup(ServiceLocator::Find<StarterPackContainer>().RetrieveStarterPack());
    Settle();
    world.Find<StarterPackPackagePresenter>()->detailButton->Click();
    Settle();
    Tap("NextPackageButton");
    Settle(1);
    auto& detail = Popups().GetPopup<Popup_StarterPackPackageDetail>()->GetNode();
    EXPECT_EQ(detail.Named("PackageNameText")->Find<engine::Label>()->Text(), "پدرخواندهٔ شهر");
}

TEST_F(StarterPack, AnotherPackagesEndDoesNotBreakOffAPayment) {
    constexpr int kHour = 3600, kSecondsLeft = 20;
    server.Change("starter_pack.json", "packages.1.lasts_hours", 1);
    server.store.Set(player, "starter pack began", server.Now() / 1000 - kHour + kSecondsLeft);
    ReopenWithNewData();
    const auto coins = Amount("coin");
    PressBuy();
    ASSERT_TRUE(Says("پرداخت تمرینی"));
    Settle(kSecondsLeft);
    Tap("Pay");
    Settle(3);
    EXPECT_GT(Amount("coin"), coins);
}

// The older page's offers

using AdvancedOffers = OffersTest;

TEST_F(AdvancedOffers, TheyAreFilteredByStoreAndTheServersRecordsWin) {
    auto& manager = ServiceLocator::Find<older::AdvancedLimitedOfferManager>();
    ASSERT_TRUE(Result(manager.GetAllAdvancedLimitedOffersFromServer(older::Overlay::Hidden)));
    const auto offers = manager.GetAdvancedLimitedOffers();
    ASSERT_GE(offers.size(), 2u);

    engine::Preferences::Set("BoughtOffers", "{broken");
    manager.SaveToBoughtOfferId(offers[0]);
    EXPECT_TRUE(manager.IsOfferBought(offers[0]));
    practice::Catalogue(server).CountSale(practice::PackageWithId(server, offers[1].Package.Id), player);
    ASSERT_TRUE(Result(manager.GetAllPurchasedAdvancedLimitedOffersFromServer(older::Overlay::Hidden)));
    EXPECT_FALSE(manager.IsOfferBought(offers[0]));
    EXPECT_TRUE(manager.IsOfferBought(offers[1]));

    Break("GET /api/shop/package/shop/advanced-offer", "500 broken x1");
    EXPECT_FALSE(Result(manager.GetAllAdvancedLimitedOffersFromServer(older::Overlay::Hidden)));
    EXPECT_TRUE(manager.IsThereAnyAdvancedLimitedOffer());
    server.Change("shop.json", "markets", Json::Array({99}));
    EXPECT_TRUE(Result(manager.GetAllAdvancedLimitedOffersFromServer(older::Overlay::Hidden)));
    EXPECT_FALSE(manager.IsThereAnyAdvancedLimitedOffer());
}

// The shop of a match

struct MatchShop : OffersTest {
    static constexpr const char* kPackages = "GET /api/shop/in-game/retrieve/";
    InGameShopControllerService& Shop() { return ServiceLocator::Find<InGameShopControllerService>(); }
    bool IsAvailableInANewMatch() {
        foundation::SetData<foundation::InGameShopPerGameplayCachedResponseData>(Json());
        return Result(Shop().GetFeatureAvailability());
    }
};

TEST_F(MatchShop, OnlyAUsableResponseIsCached) {
    for (const char* fault : {"500 broken", "garbage", R"(answer {"status": "MAYBE"})",
                              R"(answer {"status": "ENABLED", "packages": null})"}) {
        Break(kPackages, fault);
        EXPECT_FALSE(IsAvailableInANewMatch()) << fault;
        server.Heal();
        TakeErrors();
    }
    const auto requests = server.Calls(kPackages).size();
    EXPECT_TRUE(IsAvailableInANewMatch());
    EXPECT_TRUE(IsAvailableInANewMatch());
    EXPECT_EQ(server.Calls(kPackages).size(), requests + 1);

    server.Change("in_game_shop.json", "status", "DISABLED");
    StartAgain();
    EXPECT_FALSE(IsAvailableInANewMatch());
}

TEST_F(MatchShop, ItsFirstItemChoosesAPackagesCard) {
    const auto package = [&](int id, int priority) {
        Json document = practice::Catalogue(server).Document(practice::PackageWithId(server, id));
        document.Set("priority", priority);
        return document;
    };
    const Json packages = Json::Array({package(801, 5), package(401, 3), package(804, 1), Json{{"id", 9}}});
    const auto model = InGameShopPackagesModelAdapter::CreateModel({{"status", "ENABLED"}, {"packages", packages}});
    ASSERT_EQ(model.ShopPackageModels.size(), 2u);
    EXPECT_TRUE(model.ShopPackageModels[0]->Is<DailyShopPackageModel>());
    EXPECT_TRUE(model.ShopPackageModels[1]->Is<CurrencyShopPackageModel>());
    EXPECT_EQ(TakeErrors().size(), 1u);
}

struct Table final : engine::Object, InGameShopScene {
    InGameShopPopupView& CreatePopupView() override { throw std::logic_error("nobody opens it"); }
    void ShowLoading() override {}
    void StopLoading() override {}
    void PresentSucceededPurchase(const std::string& item, int) override { shown += item + " "; }
    void ShowToast(const std::string& text) override { shown += "failed (" + text + ") "; }
    bool IsInView() const override { return !isLeaving; }
    std::string shown;
    bool isLeaving = false;
};

PackagePtr SomeGems() {
    return std::make_shared<CurrencyShopPackageModel>(ShopPackageItemsAttribute{
        .Items = {ShopPackageItem(std::make_shared<NormalCurrency<VirtualCurrency>>("gem", 30))}});
}

TEST_F(MatchShop, WhatWasPaidAtTheTableShowsAtHomeWhenTheMatchIsOverByTheReturn) {
    auto table = engine::Make<Table>();
    Shop().Initialize(*table);
    engine::App::paused.Raise(true);  // in the browser
    Shop().GetEventPropagator().Propagate(SucceedPurchaseEvent(SomeGems()));
    test::RunFor(1);
    EXPECT_EQ(table->shown, "");
    table.reset();
    ServiceLocator::Find<InGameShopPurchaseResultHandler>().ResetPurchaseResult();  // as whoever leaves a match does
    engine::App::paused.Raise(false);
    EXPECT_TRUE(RunUntil([&] { return bool(world.Find<rewards::VornRewardPresentationRootView>()); }));
}

TEST_F(MatchShop, AnOutcomeAwayFromTheTableWaitsForTheRejoin) {
    const PackagePtr gems = SomeGems();
    foundation::FlagsHolder::Get().IsMainMenuLoaded = false;  // in a match, whose table is being replaced
    Shop().GetEventPropagator().Propagate(SucceedPurchaseEvent(gems));

    auto table = engine::Make<Table>();
    Shop().Initialize(*table);
    auto& results = ServiceLocator::Find<InGameShopPurchaseResultHandler>();
    results.TryShowPurchaseResult();
    Shop().GetEventPropagator().Propagate(FailedPurchaseEvent(gems, std::make_shared<PurchaseFailedResult>()));
    results.TryShowPurchaseResult();
    EXPECT_EQ(table->shown, "gem failed (خرید انجام نشد) ");

    // The link breaks while the player pays. The rejoin replaces the table, and the next one shows the result.
    table->isLeaving = true;
    Shop().GetEventPropagator().Propagate(SucceedPurchaseEvent(gems));
    test::RunFor(2);
    EXPECT_EQ(table->shown, "gem failed (خرید انجام نشد) ");
    auto next = engine::Make<Table>();
    Shop().Initialize(*next);
    table.reset();
    results.TryShowPurchaseResult();
    EXPECT_EQ(next->shown, "gem ");

    // Another purchase makes no news of the one that was seen.
    next->isLeaving = true;
    Shop().GetEventPropagator().Propagate(FailedPurchaseEvent(gems, std::make_shared<PurchaseFailedResult>()));
    next.reset();
    foundation::FlagsHolder::Get().IsMainMenuLoaded = true;
    test::RunFor(2);
    EXPECT_FALSE(world.Find<rewards::VornRewardPresentationRootView>()) << "at home it's no news";
}

}  // namespace
}  // namespace shop
