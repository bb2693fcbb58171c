/*
 * Presents packages on real cards, taps their buttons, and judges the outcome by button state,
 * shown text and what the scripted shop recorded. The first tests swap in presenters that note
 * their runs, to watch how building is spread over frames and ordered within a card. The others
 * use real presenters for purchases, gifts, videos and limited offers. The scripted payment takes
 * two seconds, so a test that wants its result settles for three after the tap, while previews and
 * confirmations answer without a wait.
 */
#include "shop/package/presenters/offer_presenters.h"
#include "test/shop/package/cards_test.h"
#include "test/support/work_clock.h"

namespace shop {
namespace {

using namespace std::chrono_literals;
using engine::Task;
using CardPurchases = CardsTest;

// Building

/// Notes that it ran. Its name says how it behaves.
struct NotingPresenter final : Presenter {
    NotingPresenter(std::string name, std::vector<std::string>& ran) : name(std::move(name)), ran(ran) {}
    // The throw comes before the note, so "broken" leaves no trace in `ran`. "slow" notes itself
    // after its wait of one second, and not at all if the card ends during it.
    Task<> Present(PackagePtr, ShopPackageVornView&) override {
        if (name == "broken") throw std::runtime_error("broken");
        if (name == "slow") co_await engine::Seconds(1);
        ran.push_back(name);
    }
    // "plain" is the one name that leaves the layout to others, so it is the one that has to wait
    // for them.
    bool DecidesLayout() const override { return name != "plain"; }
    std::string name;
    // Refers to the factory's list, so the presenters of all its cards write into one record and
    // must not run after the factory is gone.
    std::vector<std::string>& ran;
};

struct NotingFactory final : engine::Object, PresenterRegistryFactory {
    // Registers the current `names` in their order for whatever type is asked, so a test must fill
    // them before it presents.
    engine::Own<PresenterRegistry> Create(std::type_index type) override {
        auto registry = engine::Make<PresenterRegistry>();
        for (auto& name : names)
            registry->Add<NotingPresenter>(type, name, ran);
        return registry;
    }
    std::vector<std::string> names, ran;
};

class CardBuilding : public CardsTest {
protected:
    CardBuilding() {
        auto made = engine::Make<NotingFactory>();
        // The raw pointer is taken before the move, as ownership goes to the fixture, which keeps
        // the factory until another `Use`.
        factory = made.get();
        Use(std::move(made));
    }
    // Hands back the task without waiting for it, unlike `Show`, so a test can drop it, hold it
    // half done or wait for it.
    Task<> Present() { return orchestrator->Present(std::make_shared<DailyShopPackageModel>(), {shelf}); }
    NotingFactory* factory;
};

TEST_F(CardBuilding, AFrameBuildsCardsUntilItsBudgetIsSpent) {
    factory->names = {"plain"};
    double cost = 2;
    // Work time grows by `cost` for each presenter that has run: after three cards at cost 2 the
    // clock reads 6, and the frame builds no fourth.
    engine::workClock = [&] { return cost * double(factory->ran.size()); };
    for (int i = 0; i < 20; ++i)
        Present().Forget();
    loop.Frame();
    EXPECT_EQ(factory->ran.size(), 3u);
    // The same clock now charges 20 a card. One more card is still built in the next frame, so a
    // costly card slows the queue but does not block it.
    cost = 20;
    loop.Frame();
    EXPECT_EQ(factory->ran.size(), 4u);

    // Twenty-one cards are now asked for and four are built. This task is held because it has to
    // end even though the gate is destroyed while it waits.
    const Task<> last = Present();
    ShopViewBuildGate::Get().GetNode().Destroy();
    Result(last);
    EXPECT_EQ(shelf->Children().size(), 5u) << "one more in the frame in which the gate ends";
    // The clock above refers to the local `cost` and must not stay in the global `workClock` after
    // this test.
    test::UseSteppedWorkClock();
}

TEST_F(CardBuilding, TheOthersWaitForTheLayoutButNotForABrokenPresenter) {
    factory->names = {"plain", "broken", "slow"};
    Result(Present());
    // "plain" is registered first but comes last: it waits for the second that "slow" takes, and
    // the throw of "broken" does not hold it up.
    EXPECT_EQ(factory->ran, (Heard{"slow", "plain"}));
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(CardBuilding, ACardThatIsTakenBackHalfBuiltEndsQuietly) {
    factory->names = {"plain", "slow"};
    const Task<> presenting = Present();
    // Half a second lies within the wait of "slow", so the layout is undecided and "plain" has not
    // started.
    loop.Run(0.5);
    TakeCardsBack();
    Result(presenting);
    // Runs past the end of that wait, so a presenter that was still going would show up in `ran`.
    Settle(2);
    EXPECT_EQ(factory->ran, Heard());
}

// Buying

TEST_F(CardPurchases, ADoubleTapBuysOnceAtTheListPrice) {
    // The name "GEM" is in capitals here and "gem" elsewhere; both have to end up as the same
    // payment currency.
    Show(Package(Price(40, "GEM"), {Coins(500)}, ShopPackageDiscountedCostAttribute{.Cost = Price(30)},
                 ShopPackageSupporterAttribute{.SupporterType = "vip"}));
    Tap("PurchaseButton");
    // The first payment is still in its two seconds, so this tap must be swallowed: one payment
    // and one "bought" are expected below.
    Tap("PurchaseButton");
    EXPECT_TRUE(fake->loading);
    Settle(3);
    EXPECT_FALSE(fake->loading);
    EXPECT_EQ(fake->heard, (Heard{"supporter", "bought"}));
    ASSERT_EQ(fake->paid.size(), 1u);
    auto* cost =
        fake->paid[0]->GetAttribute<payment::ShopPackageCostAttribute>()->Cost->As<payment::CostWithInGameCurrency>();
    // The cost attribute carries the list price of 40, although the package also has a discounted
    // cost of 30.
    EXPECT_EQ(cost->Amount, 40);
    EXPECT_TRUE(cost->Currency->Is<payment::Gem>());
    EXPECT_TRUE(fake->paid[0]->HasAttribute<payment::CurrencyPackageType>());
}

TEST_F(CardPurchases, ARefusalKeepsItsKindAndTheButtonWorksAgain) {
    Show(Package(Price(40), {Coins(500)}));
    // The payment side's result goes in, and the shop's own type of the same name is expected
    // below, so the refusal has to be translated on the way.
    fake->paymentResult = std::make_shared<payment::InsufficientGemPurchaseFailureResult>();
    Tap("PurchaseButton");
    Settle(3);
    EXPECT_TRUE(fake->failure->Is<InsufficientGemPurchaseFailureResult>());
    // A null result from the payment counts as a failure too, but as one of another kind.
    fake->paymentResult = nullptr;
    Tap("PurchaseButton");
    Settle(3);
    EXPECT_FALSE(fake->failure->Is<InsufficientGemPurchaseFailureResult>());
    EXPECT_EQ(fake->heard, (Heard{"failed", "failed"}));
}

TEST_F(CardPurchases, AnUnknownCurrencyLeavesNoOverlay) {
    // The handler is called directly, so that its exception reaches the test through `Result`.
    auto handler = engine::Make<PurchaseHandlerImplementation>(*fake);
    EXPECT_THROW(Result(handler->PurchaseAsync(Package(Price(1, "pearl"), {}))), std::runtime_error);
    EXPECT_FALSE(fake->loading);
}

TEST_F(CardPurchases, APurchaseIsReportedAlsoWhenItsCardWasReusedMeanwhile) {
    Card& card = Show(Package(Price(40), {Coins(500)}, GiftibiltyShopPackageAttribute{.IsGiftable = false}));
    Tap("PurchaseButton");
    TakeCardsBack();
    // The address is compared to prove that the second package really got the same card object
    // while the first payment was still running.
    EXPECT_EQ(&Show(Package(Price(77), {Coins(9)}, ShopPackageIdAttribute{.Id = 8},
                            GiftibiltyShopPackageAttribute{.IsGiftable = true})),
              &card);
    Settle(3);
    EXPECT_EQ(fake->heard, Heard{"bought"});

    SwitchTo<GiftingShopMode>();
    // The new package may be given and the old one may not, so a rule left over from the old one
    // would switch the button off here.
    EXPECT_TRUE(CanBuy(card)) << "only the old package can't be a gift";
    SwitchTo<NormalShopMode>();
    EXPECT_TRUE(Shows("۷۷"));
    Tap("PurchaseButton");
    // The fake records a payment before it waits, so no `Settle` is needed after the tap. Id 8
    // stands ahead of the default 7 and wins.
    EXPECT_EQ(fake->paid.at(1)->GetAttribute<payment::ShopPackageIdAttribute>()->Id, 8);
}

TEST_F(CardPurchases, WhatCannotBeAGiftIsOffUntilTheModeReturns) {
    Card& card = Show(Package(Price(40), {Coins(500)}, GiftibiltyShopPackageAttribute{.IsGiftable = false},
                              ShopPackageDiscountedCostAttribute{.Cost = Price(30)}));
    SwitchTo<GiftingShopMode>();
    // The price falls from 40 to 30, which is 10 / 40 = 25 percent. The text and the button must
    // all be gone in gift mode and come back together.
    EXPECT_FALSE(CanBuy(card) || Shows("۳۰") || Shows("%۲۵"));
    SwitchTo<NormalShopMode>();
    EXPECT_TRUE(CanBuy(card) && Shows("۳۰") && Shows("%۲۵"));
}

TEST_F(CardPurchases, ACardThatIsDrawnInGiftModeSellsNothingToThePlayer) {
    // Sets the flag without sending a switch event, so the card has to ask for the mode while it
    // is drawn.
    fake->gifting = true;
    EXPECT_FALSE(CanBuy(Show(Package(Price(40), {Coins(500)}, GiftibiltyShopPackageAttribute{.IsGiftable = false}))));
    TakeCardsBack();
    EXPECT_FALSE(CanBuy(Show(Offer(-5, 500, 9, GiftibiltyShopPackageAttribute{.IsGiftable = true},
                                   PlayerPurchasesAttribute{.TotalPurchaseLimitCount = 5}))))
        << "who has had their share can't give it either";
    EXPECT_TRUE(Shows("خریداری شده"));
}

TEST_F(CardPurchases, ADeclinedGiftCostsNothing) {
    Show(Package(Price(40), {Coins(500)}, GiftibiltyShopPackageAttribute{.IsGiftable = true}));
    SwitchTo<GiftingShopMode>();
    fake->confirms = false;
    Tap("PurchaseButton");
    // No request went out either, so the player is asked before the server is.
    EXPECT_TRUE(fake->paid.empty() && fake->heard.empty() && http.calls.empty());
}

TEST_F(CardPurchases, TheLastVideoStartsACooldownThatEndsWithTheServersCount) {
    auto cost = std::make_shared<WatchAdCost>();
    cost->Amount = 1;
    Card& card = Show(Package(cost, {Coins(30)}));
    // Set after the card is drawn, so this answer can only be picked up by a later question, such
    // as the one after the tap.
    fake->videos = {.CanWatchVideo = false, .NextAdsTime = In(65)};
    Tap("رایگان: ۱");
    Settle(2);
    // Two of the 65 seconds are settled and parts of a second are dropped, which leaves 62: one
    // minute and two seconds.
    EXPECT_TRUE(Shows("۰۰:۰۱:۰۲"));
    // A return to normal mode switches buttons on again, but must not cut the cooldown short.
    SwitchTo<GiftingShopMode>();
    SwitchTo<NormalShopMode>();
    EXPECT_FALSE(CanBuy(card));

    fake->videos = {.CanWatchVideo = true, .AdsCount = 5};
    Settle(65);
    // The label shows the server's 5 and not the package's own amount of 1.
    EXPECT_TRUE(CanBuy(card) && Shows("رایگان: ۵"));
}

TEST_F(CardPurchases, AVideoButtonWithoutVideosAsksUntilTheServerAnswers) {
    Card& card = Show(Package(std::make_shared<WatchAdCost>(), {Coins(30)}));
    Settle(2);
    EXPECT_FALSE(CanBuy(card) || Shows("رایگان"));
    // Until here the fake had no answer to give. No tap follows, so the card has to repeat its
    // question by itself.
    fake->videos = {.CanWatchVideo = true, .AdsCount = 2};
    Settle(5);
    EXPECT_TRUE(CanBuy(card) && Shows("رایگان: ۲"));
}

TEST_F(CardPurchases, ADailyPackageShowsAsBoughtOnlyForThePlayerThemselves) {
    Card& card = Show(Package<DailyShopPackageModel>(Price(40), {Thing<Avatar>("4")},
                                                     GiftibiltyShopPackageAttribute{.IsGiftable = true}));
    // A plain `PurchaseResult` is neither success nor failure. The first tap must therefore report
    // nothing, which the single "bought" at the end confirms.
    const auto success = std::exchange(fake->previewResult, std::make_shared<PurchaseResult>());
    Tap("PurchaseButton");
    fake->previewResult = success;
    Tap("PurchaseButton");
    EXPECT_TRUE(Shows("خریداری شده") && !CanBuy(card));

    // Owning the avatar blocks the player's own purchase, but a gift goes to someone else, so the
    // button stays on in gift mode even after one was given.
    fake->owned = "4";
    SwitchTo<GiftingShopMode>();
    Tap("۴۰");
    EXPECT_TRUE(CanBuy(card));
    SwitchTo<NormalShopMode>();
    EXPECT_FALSE(CanBuy(card));
    EXPECT_EQ(fake->heard, (Heard{"bought", "gifted"}));
}

TEST_F(CardPurchases, InAMatchEveryKindReportsOnTheShopsOwnBus) {
    // The fake moves from one bus to the other, so "bought" can only be heard if the outcome is
    // sent on `bus`.
    outcomes->UnregisterListener(*fake);
    bus->RegisterListener(*fake);
    Use(engine::Make<InGameShopPresenterRegistryFactoryImplementation>(Services(), *fake));
    Show(Package<DailyShopPackageModel>(Price(40), {Thing<Avatar>("4")}));
    Tap("PurchaseButton");
    EXPECT_EQ(fake->heard, Heard{"bought"});
}

TEST_F(CardPurchases, AShopOfGiftsIgnoresWhatThePlayerOwns) {
    fake->owned = "4";
    Use(engine::Make<GiftingModePresenterRegistryFactoryImplementation>(Services()));
    Show(Package<DailyShopPackageModel>(Price(40), {Thing<Avatar>("4")}));
    Tap("۴۰");
    // `gifting` is still false, so the sale is told as "bought" and not as "gifted".
    EXPECT_EQ(fake->heard, Heard{"bought"});
}

// Limited offers

TEST_F(CardPurchases, AnOfferOpensAndClosesWhileItIsShown) {
    // Opens in 5 seconds and closes in 20, with three in stock. The steps below look at it about
    // 6, 11 and 21 seconds in.
    Card& card = Show(Offer(5, 20, 3));
    EXPECT_TRUE(Shows("تا شروع") && Shows("به تعداد محدود") && !CanBuy(card));
    Settle(6);
    EXPECT_TRUE(Shows("تا پایان") && Shows("۳ عدد") && CanBuy(card));
    Settle(5);
    EXPECT_TRUE(Shows("۰۰:۰۰:۰۰:۰۸")) << "the second countdown ticks too";
    Settle(10);
    EXPECT_TRUE(Shows("به پایان رسید") && Shows("به فروشگاه سر بزن!") && !CanBuy(card));
}

TEST_F(CardPurchases, TheLastOfAnOfferSellsItOut) {
    http.On("GET", "/sold.png", {.body = Png(33)});
    // These configs stand before the ones `Offer` adds and the first match wins, so this card has
    // the banner but no timer titles.
    Card& card = Show(Offer(
        -5, 500, 2, VisualConfigsAttribute(SoldOutBannerAttribute{.BannerImageUrl = "http://a.example/sold.png"})));
    Tap("PurchaseButton");
    // Each purchase lowers the shown stock at once: from 2 to 1 here, then to none, which brings
    // the banner.
    EXPECT_TRUE(Shows("۱ عدد") && CanBuy(card));
    Tap("PurchaseButton");
    EXPECT_TRUE(card.RetrieveAttributeView<SoldOutBannerVornView>()->IsShown());
    EXPECT_FALSE(CanBuy(card));
}

TEST_F(CardPurchases, ThePlayersLimitEndsTheOfferAndItsDiscount) {
    // One purchase ends the offer for this player although nine are in stock, so
    // `PlayerPurchasedLimitCount` acts as what they may still buy. The total drops from 5 to 4
    // with it.
    const PackagePtr offer =
        Offer(-5, 500, 9, PlayerPurchasesAttribute{.TotalPurchaseLimitCount = 5, .PlayerPurchasedLimitCount = 1},
              ShopPackageDiscountedCostAttribute{.Cost = Price(45)});
    Show(offer);
    // `Offer` costs 90, so a discounted 45 is 50 percent off.
    EXPECT_TRUE(Shows("%۵۰"));
    Tap("PurchaseButton");
    EXPECT_TRUE(Shows("خریداری شده") && !Shows("%۵۰"));
    EXPECT_EQ(offer->GetAttribute<PlayerPurchasesAttribute>()->TotalPurchaseLimitCount, 4);
}

TEST_F(CardPurchases, AnOfferWithoutAStockOpensAndCountsDownToItsEnd) {
    const TimerTitlesAttribute titles{.OfferStartTimerTitle = "تا پایان"};
    // Built with `Package`, as `Offer` would add a stock and a turn.
    Card& card = Show(Package<LimitedShopPackageModel>(
        Price(90), {Coins(500)}, OfferTimeWindowAttribute{.StartTime = In(10), .EndTime = In(3600)},
        VisualConfigsAttribute(titles)));
    EXPECT_FALSE(CanBuy(card));
    Settle(12);
    EXPECT_TRUE(CanBuy(card));
    // About 3588 of the 3600 seconds are left, or 59:48. The seconds are cut from the expected
    // text so that the exact moment doesn't matter.
    EXPECT_TRUE(Shows("تا پایان") && Shows("۰۰:۰۰:۵۹:"));
}

TEST_F(CardPurchases, BetweenTwoTurnsAnOfferIsNotSold) {
    Card& card = Show(Offer(-5, 5, 3, OfferTurnAttribute{.CurrentTurn = 1, .TotalTurn = 2},
                            NextOfferStartTimeAttribute{.NextOfferStartTime = In(60)}));
    EXPECT_TRUE(CanBuy(card));
    // The window closes after 5 seconds with stock left and the next turn is 60 seconds off, so
    // the closed window alone must stop the sale.
    Settle(6);
    EXPECT_TRUE(Shows("تا نوبت بعد"));
    EXPECT_FALSE(CanBuy(card));
}

TEST_F(CardPurchases, TheTimersStates) {
    using enum TimerVisualState;
    const struct {
        // Times are seconds from now and `turns` is the total, with the first turn running. The
        // rows pin the edges: a start at 0 has begun, an end at 0 is over, a stock of -1 is not
        // sold out but 0 is, and a next start at 0 no longer counts down.
        int start, end, remaining, turns, next;
        TimerVisualState state;
    } rows[] = {{1, 9, 0, 1, 0, OfferPreview},
                {0, 9, 3, 1, 0, DuringStartOffer},
                {-1, 9, -1, 1, 0, DuringStartOffer},
                {-1, 9, 0, 1, 20, DurationSoldOutOffer},
                {-1, 9, 0, 2, 20, OfferDurationCountDownForNextIteration},
                {-9, 0, 3, 1, 20, ShowUntil},
                {-9, 0, 3, 2, 20, OfferDurationCountDownForNextIteration},
                {-9, 0, 3, 2, 0, OfferDurationHoldForNextIteration}};
    for (auto& row : rows) {
        const auto offer =
            Offer(row.start, row.end, row.remaining, OfferTurnAttribute{.CurrentTurn = 1, .TotalTurn = row.turns},
                  NextOfferStartTimeAttribute{.NextOfferStartTime = In(row.next)});
        EXPECT_EQ(ShopPackageTimerPresenter::DetermineState(*offer, In(0)), row.state) << "row " << &row - rows;
    }
    // 26 hours are one day and two hours, and 4.9 seconds show as 4. Without days the day is left
    // out, not turned into 26 hours.
    EXPECT_EQ(Countdown::Format(26h + 3min + 4900ms, Countdown::Days::Shown), "۰۱:۰۲:۰۳:۰۴");
    EXPECT_EQ(Countdown::Format(26h, Countdown::Days::Dropped), "۰۲:۰۰:۰۰");
}

}  // namespace
}  // namespace shop
