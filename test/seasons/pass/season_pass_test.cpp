/*
 * Plays the season pass from its loading to its purchase in a full game with a practice server. A
 * test changes the season or the player's status on the server, makes single routes fail, or moves
 * the clock past the end of the season. Then it checks the season held by the game, the stored
 * progress and what is on the screen. A refresh replaces the held season with a new object, so
 * tests call CurrentSeason anew after each load. A level takes 20 tokens and the first reward
 * needs none, which explains most of the counts.
 */
#include "practice/seasons/season_pass.h"

#include "engine/kernel/template.h"
#include "foundation/application/look_again.h"
#include "foundation/data/data_manager.h"
#include "practice/finished_match.h"
#include "seasons/pass/loading/season_pass_data_getter_request_service.h"
#include "seasons/pass/loading/season_pass_requests.h"
#include "seasons/pass/model/season_pass_use_cases.h"
#include "seasons/pass/offer/popup_season_pass_ticket_offer.h"
#include "seasons/pass/season_pass_currency_meta_presenter.h"
#include "seasons/pass/season_pass_page_presenters.h"
#include "seasons/pass/views/popup_season_pass_main_page.h"
#include "shop/payment/billing/payment_configs.h"
#include "shop/payment/fallback/fallback_market_service.h"
#include "shop/payment/install_payments.h"
#include "shop/payment/service/payment_system.h"
#include "shop/payment/verification/late_purchase_delivered.h"
#include "shop/payment/verification/unfinished_purchases.h"
#include "test/support/home_test.h"
#include "test/support/recording_device.h"
#include "ui/popups/popup_message.h"

namespace seasons {
namespace {

using namespace foundation;
using engine::Json;
using enum SubscriptionType;

// Routes are named by their pattern, not by a real id, both to make them fail and to count their
// calls.
const std::string kClaimRoute = "POST /api/season_pass/{id}/reward/{reward}/claim/";
const std::string kStatusRoute = "GET /api/season_pass/{id}/my-status/";

struct SeasonPassTest : test::HomeTest {
    // The season must be running on the server before the game comes home, because it is loaded on
    // the way there.
    void SetUp() override {
        server.Change("season.json", "running", true);
        ComeHome();
        ASSERT_TRUE(IsAnySeasonPassActive());
    }
    static SeasonPassDataGetterRequestService& Loader() {
        return ServiceLocator::Find<SeasonPassDataGetterRequestService>();
    }
    static engine::Task<bool> Claim(SubscriptionType plan, int step) {
        return ServiceLocator::Find<SeasonPassRewardClaimer>().ClaimReward(plan, step);
    }
    static int Coins() { return ServiceLocator::Find<inventory::InventoryWalletContainer>().AmountOf("coin"); }
    // The server learns of the tokens first, then the game asks for the new status. A changed
    // pointer marks the end of the refresh, so the old season has to be noted before it can be
    // replaced.
    void FinishMatch(int tokens) {
        for (auto& listener : server.matchListeners)
            listener({.player = me, .seasonPassToken = tokens});
        const auto before = CurrentSeason();
        SeasonPassPostMatchRefresher::Refresh();
        ASSERT_TRUE(RunUntil([&] { return CurrentSeason() != before; }));
        Settle();
    }
    // The tutorial is marked as seen, since it would otherwise come up along with the page.
    void OpenPage() {
        SetData<HasPlayerSeenSeasonPassTutorialForTheFirstTime>(true);
        SeasonPassMainPagePresenter::Get().Setup();
        ASSERT_TRUE(RunUntil([] { return Popups().GetPopup<Popup_SeasonPassMainPage>(); }));
    }
};

// The counts include the first start: one list and one detail request for both starts together
// prove that the second start used what was stored. Once the season is over, the details are
// fetched again, and the new season begins with score 0 and seen progress 0, not with the 45 of
// the old one.
TEST_F(SeasonPassTest, ASecondStartRequestsOnlyTheStatusUntilTheSeasonIsOver) {
    Restart();
    ASSERT_TRUE(ComesHome());
    ASSERT_TRUE(RunUntil([] { return Data<IsSeasonPassIntroPageShownOnce>() || IsAnySeasonPassActive(); }));
    EXPECT_EQ(server.Calls("GET /api/season_pass/").size(), 1u);
    EXPECT_EQ(server.Calls("GET /api/season_pass/{id}").size(), 1u);

    FinishMatch(45);
    SetData<LastSeenSeasonPassProgressAmount>(45);
    // Without the cast the product would be computed in int, and 25 days are 2,160,000,000
    // milliseconds, more than a 32-bit int can hold.
    epoch += std::int64_t(25) * 24 * 3600 * 1000;
    Settle();
    EXPECT_FALSE(IsAnySeasonPassActive());
    EXPECT_TRUE(Result(Loader().SendSeasonPassDataGetterRequest()));
    EXPECT_EQ(CurrentSeason()->id, 2);
    EXPECT_EQ(CurrentSeason()->seasonPassScoreAmount, 0);
    EXPECT_EQ(Data<LastSeenSeasonPassProgressAmount>(), 0);
    EXPECT_EQ(server.Calls("GET /api/season_pass/{id}").size(), 2u);
}

// First the status is unreadable, then the next season comes with a part missing. In both cases
// the game must keep the very same season object and the stored id 1, and not a mixture of old and
// new.
TEST_F(SeasonPassTest, AFailedLoadLeavesTheHeldSeasonWhole) {
    const auto held = CurrentSeason();
    server.Fail("GET /api/season_pass/{id}/my-status/", practice::Fault::Parse("garbage x1"));
    EXPECT_FALSE(Result(Loader().SendSeasonPassDataGetterRequest()));
    EXPECT_EQ(Loader().LoadState(), SeasonPassLoadState::Failed);

    server.Change("season.json", "config.tutorialPage", nullptr);
    epoch += std::int64_t(25) * 24 * 3600 * 1000;
    Settle();
    EXPECT_FALSE(Result(Loader().SendSeasonPassDataGetterRequest()));
    EXPECT_EQ(CurrentSeason(), held);
    EXPECT_EQ(Data<LastSeasonPassId>(), 1);
    TakeErrors();
}

// The picture cache is deleted so that every picture has to be fetched, from a host that is late
// by far more than the limits of 10 and 5 seconds used here. Pictures may come later, but nothing
// may wait for them.
TEST_F(SeasonPassTest, ASilentPictureHostHoldsUpNeitherThePageNorTheIcon) {
    std::filesystem::remove_all(engine::Folders::Persistent() / "RemoteImageCache");
    server.Fail("GET /pictures/{name}", practice::Fault::Parse("late 90"));
    Restart();
    ASSERT_TRUE(ComesHome());
    EXPECT_TRUE(RunUntil([this] { return world.Find<SeasonPassIndicator>(); }, 10));
    Popups().CloseAllPopups();

    const double start = loop.real.now;
    OpenPage();
    EXPECT_LT(loop.real.now - start, 5);
}

// The fault strikes once. The icon has to appear without any action by the player, so the game
// must try again by itself.
TEST_F(SeasonPassTest, ASeasonThatCouldNotBeLoadedAtTheStartComesLater) {
    server.Fail("GET /api/season_pass/{id}/my-status/", practice::Fault::Parse("503 x1"));
    Restart();
    ASSERT_TRUE(ComesHome());
    EXPECT_TRUE(RunUntil([this] { return world.Find<SeasonPassIndicator>(); }, 10));
}

// With 42 tokens two levels of 20 are complete. Together with the first reward, which needs no
// tokens, that makes 3 to claim. The flight is seen as 8 extra children of the icon, which must be
// gone again at the end.
TEST_F(SeasonPassTest, AMatchMovesTheScoreAndTheBadgeAndItsTokensFly) {
    FinishMatch(42);
    EXPECT_EQ(Data<SeasonPassUnclaimedRewardAmount>(), 3);
    engine::Node& indicator = world.Find<SeasonPassIndicator>()->GetNode();
    EXPECT_EQ(indicator.At("Badge/Text").Find<engine::Label>()->Text(), "۳");
    const std::size_t parts = indicator.Children().size();
    EXPECT_TRUE(RunUntil([&] { return indicator.Children().size() == parts + 8; }));
    EXPECT_TRUE(RunUntil([&] { return indicator.Children().size() == parts; }));
}

// Only the server hears of this match, and no refresh follows as it would after a match played to
// its end. The look has to bring the score, even though the first two status requests fail.
TEST_F(SeasonPassTest, AMatchThatWasLeftCountsWhenItIsPaidAlsoWhenTheServerIsBusy) {
    for (auto& listener : server.matchListeners)
        listener({.player = me, .seasonPassToken = 42});
    server.Fail(kStatusRoute, practice::Fault::Parse("503 busy x2"));
    LookAgainSignal::Get().Request();
    EXPECT_TRUE(RunUntil([] { return CurrentSeason()->seasonPassScoreAmount == 42; }, 30));
    EXPECT_EQ(Data<SeasonPassUnclaimedRewardAmount>(), 3);
}

// The old season leaves 3 unclaimed rewards in the badge. They must not be carried over: the new
// season starts with 1, the first reward, which needs no tokens. The single fault on the season
// list must not stop the change either.
TEST_F(SeasonPassTest, TheNextSeasonIntroducesItselfInAnOpenGame) {
    FinishMatch(42);
    const auto badge = [this] {
        return world.Find<SeasonPassIndicator>()->GetNode().At("Badge/Text").Find<engine::Label>()->Text();
    };
    ASSERT_EQ(badge(), "۳");
    Popups().CloseAllPopups();
    epoch += std::int64_t(31) * 24 * 3600 * 1000;
    server.Fail("GET /api/season_pass/", practice::Fault::Parse("503 busy x1"));
    EXPECT_TRUE(Says("دیدن جایزه‌ها"));
    EXPECT_EQ(CurrentSeason()->id, 2);
    EXPECT_EQ(badge(), "۱");
}

// The counter goes up only when an offer really opens. The first one may have been shown already
// or displaced by the season's introduction, so it is counted but not checked.
TEST_F(SeasonPassTest, BetweenSeasonsALookBringsNoFurtherOffer) {
    int offers = 0;
    const auto offer = [&] {
        const auto count = [&offers](ui::Popup_Message&) { ++offers; };
        Popups().EnqueuePopup<ui::Popup_Message>(PopupQueuePriority::SpecialOffer, {&AccountLifetime(), count},
                                                 /*unique=*/true, PopupQueueGroups::Offers);
        Settle(5);
        Popups().CloseAllPopups();
    };
    offer();  // the one of this visit, unless the season has introduced itself
    offers = 0;
    server.Change("season.json", "running", false);
    epoch += std::int64_t(31) * 24 * 3600 * 1000;
    // Long enough for the game to look again by itself. That look finds no season, and it must not
    // count as a new visit, which would allow a second offer.
    Settle(LookAgainSignal::kPauseSeconds + 6);
    ASSERT_FALSE(IsAnySeasonPassActive());
    Popups().CloseAllPopups();
    offer();
    EXPECT_EQ(offers, 0);
}

TEST_F(SeasonPassTest, NothingIsClaimedTwiceOrWithoutTheRight) {
    FinishMatch(20);
    const int coins = Coins();
    // Not awaited, so it is still under way when the same claim comes again. Both must succeed on
    // one request.
    auto first = Claim(Free, 1);
    EXPECT_TRUE(Result(Claim(Free, 1)));
    EXPECT_TRUE(Result(first));
    EXPECT_EQ(server.Calls(kClaimRoute).size(), 1u);
    EXPECT_TRUE(Result(Claim(Free, 1)));
    // With 20 tokens only steps 0 and 1 are reached, so step 2 is refused, and so is a reward of a
    // plan without its ticket. The coins grow by 50 once, and step 0 is left as the one unclaimed
    // reward.
    EXPECT_FALSE(Result(Claim(Free, 2)));
    EXPECT_FALSE(Result(Claim(Premium, 1)));
    EXPECT_EQ(Coins(), coins + 50);
    EXPECT_EQ(server.players.Amount(me, "coin"), coins + 50);
    EXPECT_EQ(Data<SeasonPassUnclaimedRewardAmount>(), 1);
}

// The server carries out the claim, but its answer never arrives. The game must still report
// success and show the server's number of coins without sending the claim a second time.
TEST_F(SeasonPassTest, ARewardWhoseAnswerWasLostIsClaimedAndCountedOnce) {
    const int coins = Coins();
    server.Fail(kClaimRoute, practice::Fault::Parse("drop x1"));
    EXPECT_TRUE(Result(Claim(Free, 0)));
    const int reward = Coins() - coins;
    EXPECT_GT(reward, 0);
    EXPECT_EQ(server.players.Amount(me, "coin"), Coins());
    EXPECT_EQ(server.Calls(kClaimRoute).size(), 1u);
}

// The season is cut to 2 levels, so 500 tokens count for no more than 40. The seen progress is
// stored after each level, which lets an animation that is broken off go on from there.
TEST_F(SeasonPassTest, TheGainIsStoredLevelByLevelAndEndsWithTheSeason) {
    server.Change("season.json", "last_level", 2);
    Restart();
    ASSERT_TRUE(ComesHome());
    ASSERT_TRUE(RunUntil([] { return IsAnySeasonPassActive(); }));
    FinishMatch(500);
    OpenPage();
    std::vector<int> stored{0};
    // The condition never becomes true on purpose: it serves to sample the stored value over 6
    // seconds and note each change.
    RunUntil(
        [&] {
            if (Data<LastSeenSeasonPassProgressAmount>() != stored.back())
                stored.push_back(Data<LastSeenSeasonPassProgressAmount>());
            return false;
        },
        6);
    EXPECT_EQ(stored, (std::vector{0, 20, 40}));
    EXPECT_TRUE(Shows("20/20"));
}

// Scrolling to one end and back to the other rebinds the rows. The claimed level must come back as
// claimed, which it would not if the state lived in the row's node alone.
TEST_F(SeasonPassTest, RowsAreReusedAndRememberTheirClaims) {
    OpenPage();
    Settle(1);
    Tap("Claim");
    Settle(1);
    auto& scroll = *Popups().GetPopup<Popup_SeasonPassMainPage>()->GetNode().FindBelow<engine::ScrollView>();
    for (double place : {0, 1}) {
        scroll.SetVertical(place);
        Settle();
        EXPECT_LT(scroll.GetNode().FindAll<SeasonPassTierPresentation>().size(), 15u);
    }
    EXPECT_FALSE(Has("Claim"));
    EXPECT_TRUE(scroll.content->At("Level1/Free/Claimed").Active());
}

// The button is clicked and its page closed before the answer arrives. The error must be shown all
// the same. In the second half the claim comes from outside the card, and the open card must still
// change to claimed.
TEST_F(SeasonPassTest, AClaimThatOutlastsItsCardIsStillShown) {
    OpenPage();
    Settle(1);
    server.Fail(kClaimRoute, practice::Fault::Parse("503 x1"));
    Popups().CurrentPopup()->GetNode().Named("Level1")->At("Free/Claim").Find<engine::Button>()->Click();
    Popups().CloseAllPopups();
    EXPECT_TRUE(Says("سرور پاسخ نمی‌دهد"));

    OpenPage();
    Settle(1);
    EXPECT_TRUE(Result(Claim(Free, 0)));  // as one that an earlier card sent
    Settle(1);
    EXPECT_FALSE(Has("Claim"));
    EXPECT_TRUE(Popups().CurrentPopup()->GetNode().Named("Level1")->At("Free/Claimed").Active());
}

// Each way into the pass is tried after the season has ended: the offer, the purchase itself, and
// a page that is still open. Each must lead to the next season, so the ids run 2, 3, 4. With no
// season to follow, a message appears instead of the page. No step may count as a purchase.
TEST_F(SeasonPassTest, AfterItsEndNoTicketIsSoldAndTheNextSeasonOpens) {
    int purchases = 0;
    Listen<analytics::SeasonPassSubscriptionPurchaseSuccess>(&world.Root(), [&] { ++purchases; });
    const auto endSeason = [this] {
        epoch += std::int64_t(31) * 24 * 3600 * 1000;
        Settle();
        ASSERT_FALSE(IsAnySeasonPassActive());
    };
    const auto opensSeason = [](int id) {
        return Popups().GetPopup<Popup_SeasonPassMainPage>() && CurrentSeason()->id == id;
    };
    OpenPage();
    endSeason();
    SeasonPassTicketOfferPagePresenter::Setup();  // what the button for tickets does
    EXPECT_TRUE(RunUntil([&] { return opensSeason(2); }));

    endSeason();
    ServiceLocator::Find<SeasonPassSubscriber>().Subscribe(Paid);
    EXPECT_TRUE(RunUntil([&] { return opensSeason(3); }));

    Settle(1);
    PressBack();  // from the tutorial
    endSeason();  // while the page is open, with rewards that can't be claimed any more
    EXPECT_TRUE(RunUntil([&] { return opensSeason(4); }));

    server.Change("season.json", "running", false);
    endSeason();
    Popups().CloseAllPopups();
    SeasonPassMainPagePresenter::Get().Setup();
    EXPECT_TRUE(Says("این فصل تمام شده"));
    EXPECT_FALSE(Popups().GetPopup<Popup_SeasonPassMainPage>());
    EXPECT_EQ(purchases, 0);
}

/// The first purchase can't even begin.
struct ClosedMarket final : engine::Object, shop::payment::PurchaseHandler {
    engine::Task<shop::payment::PurchaseResultPtr> PurchaseAsync(shop::payment::PackagePtr) override {
        // The exchange returns the old value, so the first call finds false and throws, while it
        // opens the market for every later call.
        if (!std::exchange(isOpen, true)) throw std::runtime_error("no such market");
        co_return std::make_shared<shop::payment::PurchaseSuccessResult>();
    }
    bool isOpen = false;
};

TEST_F(SeasonPassTest, ATicketThatThisMarketCantSellIsSoldOnTheFallbackMarketIfTheServerAllowsIt) {
    using namespace shop::payment;
    // The first round has no configuration, so the failed sale ends in a message. In the second
    // the server allows the fallback when the market fails, and the same purchase goes through.
    for (auto [flags, isSold] :
         {std::pair{"{}", false}, {R"({"markets": {"Website": {"is_active_on_error": true}}})", true}}) {
        // A new registry for each round, because the market stays open after its first refusal and
        // would sell at once in the second round.
        auto registry = engine::Make<PurchaseHandlerRegistryImplementation>();
        registry->RegisterHandlerForCost<CostWithRealCash>(engine::Make<ClosedMarket>());
        ServiceLocator::Find<PaymentSystem>().SetPurchaseHandlerRegistry(std::move(registry));
        ServiceLocator::Find<FallbackMarketService>().ReadConfiguration({}, Json::Parse(flags));
        ServiceLocator::Find<SeasonPassSubscriber>().Subscribe(Paid);
        Settle(1);
        EXPECT_EQ(CurrentSeason()->DoesPlayerSubscribe(Paid), isSold);
        EXPECT_EQ(Shows("بلیت نقره‌ای مال توست"), isSold);
        EXPECT_EQ(Popups().GetOpenPopupCount(), 1u);
        Popups().CloseAllPopups();
        TakeErrors();
    }
}

// The unpaid round comes first, since a ticket once saved would still be there in the next.
// Raising the focus stands for the return from the browser, and it alone must make the game ask
// for the outcome.
TEST_F(SeasonPassTest, ATicketPaidOnAWebPageIsFoundThoughTheWayBackGotLost) {
    test::RecordingDevice device;
    shop::payment::PayThrough("Website");
    for (bool isPaid : {false, true}) {
        ServiceLocator::Find<SeasonPassSubscriber>().Subscribe(Paid);
        ASSERT_TRUE(RunUntil([&] { return !device.links.empty(); }));
        // The old link has to go, or the wait in the second round would end before its purchase
        // has begun.
        device.links.clear();
        engine::App::focused.Raise(true);
        Settle(3);  // the payment reaches the server after the first question
        // Saved 3 seconds after the return, so the game's first question finds nothing and it has
        // to ask again.
        auto status = practice::SeasonStatus::Of(server, me);
        status.plan = int(isPaid ? Paid : Free);
        status.Save(server, me);
        Settle(6);
        EXPECT_EQ(CurrentSeason()->DoesPlayerSubscribe(Paid), isPaid);
        EXPECT_EQ(Shows("بلیت نقره‌ای مال توست"), isPaid);
        EXPECT_EQ(Popups().GetOpenPopupCount(), 1u);
        Popups().CloseAllPopups();
    }
}

// The player looks in before paying and is told that nothing has arrived. The return through the
// link after the payment must then replace that message with the success.
TEST_F(SeasonPassTest, ATicketPaidAfterALookIntoTheGameIsShown) {
    test::RecordingDevice device;
    shop::payment::PayThrough("Website");
    ServiceLocator::Find<SeasonPassSubscriber>().Subscribe(Paid);
    ASSERT_TRUE(RunUntil([&] { return !device.links.empty(); }));
    engine::App::focused.Raise(true);
    ASSERT_TRUE(Says("پرداختت هنوز نرسیده"));
    auto status = practice::SeasonStatus::Of(server, me);
    status.plan = int(Paid);
    status.Save(server, me);
    const std::string& link = device.links.at(0);
    // The payment link carries the way back into the game inside it. It is cut out up to its
    // question mark; without one, find gives npos and substr takes the rest of the text.
    const std::size_t start = link.find("gloamtide://");
    engine::Device::linkOpened.Raise(link.substr(start, link.find('?', start) - start));
    EXPECT_TRUE(RunUntil([] { return CurrentSeason()->DoesPlayerSubscribe(Paid); }));
    EXPECT_TRUE(Says("خریدت رسید"));
    Settle(1);
    EXPECT_FALSE(Shows("پرداختت هنوز نرسیده"));
}

// The season this ticket belongs to is gone, so its payment can't be confirmed any more. An empty
// answer means that nothing stands in the way of another order.
TEST_F(SeasonPassTest, ATicketThatIsPaidAsTheSeasonEndsBlocksNoOtherPurchase) {
    test::RecordingDevice device;
    shop::payment::PayThrough("Website");
    ServiceLocator::Find<SeasonPassSubscriber>().Subscribe(Paid);
    ASSERT_TRUE(RunUntil([&] { return !device.links.empty(); }));
    epoch += std::int64_t(31) * 24 * 3600 * 1000;
    engine::App::focused.Raise(true);
    EXPECT_TRUE(Says("پرداختت هنوز نرسیده"));
    Settle(10);
    EXPECT_EQ(Result(ServiceLocator::Find<shop::payment::UnfinishedPurchases>().WhyNotNow({.order = "another"})), "");
}

// The status route fails until Heal is called. After a minute the game must have given up with a
// message that leaves the outcome open, not one that calls the purchase failed.
TEST_F(SeasonPassTest, ATicketWhoseOutcomeNobodyTellsIsNotAskedForWithoutEnd) {
    test::RecordingDevice device;
    shop::payment::PayThrough("Website");
    ServiceLocator::Find<SeasonPassSubscriber>().Subscribe(Paid);
    ASSERT_TRUE(RunUntil([&] { return !device.links.empty(); }));
    server.Fail(kStatusRoute, practice::Fault::Parse("503 busy"));
    engine::App::focused.Raise(true);
    ASSERT_TRUE(Says("خریدت را بررسی می‌کنیم"));
    Settle(60);
    EXPECT_TRUE(Shows("نتیجهٔ خرید معلوم نیست"));

    auto status = practice::SeasonStatus::Of(server, me);
    status.plan = int(Paid);
    status.Save(server, me);
    server.Heal();
    // The focus has to be lost before it can return. That return makes the game ask once more, and
    // now it finds the ticket.
    engine::App::focused.Raise(false);
    engine::App::focused.Raise(true);
    EXPECT_TRUE(Says("خریدت رسید"));
}

// The offer on the screen says 99,000 when the server's price rises to 120,000. The purchase has
// to stop before the payment step and show the new price.
TEST_F(SeasonPassTest, ATicketIsNotSoldAtAnotherPriceThanThePlayerSaw) {
    SeasonPassTicketOfferPagePresenter::Setup();
    ASSERT_TRUE(Says("۹۹٬۰۰۰"));
    server.Change("season.json", "tickets.0.price", 120000);
    ServiceLocator::Find<SeasonPassSubscriber>().Subscribe(Paid);
    EXPECT_TRUE(Says("قیمت عوض شده است"));
    Settle(1);
    Picture("season_ticket_new_price");
    EXPECT_FALSE(Has("Pay"));
    EXPECT_TRUE(Shows("۱۲۰٬۰۰۰"));
}

// The server knows of the ticket but the game doesn't until the event is raised. At score 0 a
// player without a ticket has 1 reward to claim, and with this one it must be 3.
TEST_F(SeasonPassTest, ALateTicketShowsInTheBadge) {
    auto status = practice::SeasonStatus::Of(server, me);
    status.plan = int(Premium);
    status.Save(server, me);
    Raise(shop::payment::LatePurchaseDelivered());
    EXPECT_TRUE(RunUntil([] { return Data<SeasonPassUnclaimedRewardAmount>() == 3; }));
}

// The payment is made, but its verification fails until Heal. The player may leave the waiting
// popup and finds the offer still open below it. When the ticket arrives, the offer has to close
// and the page has to lose its button for tickets, or the same ticket could be bought twice.
TEST_F(SeasonPassTest, ATicketThatArrivesLateIsNotSoldAgain) {
    OpenPage();
    SeasonPassTicketOfferPagePresenter::Setup();
    server.Fail("POST /api/player/verify/payment/", practice::Fault::Parse("503 busy"));
    ServiceLocator::Find<SeasonPassSubscriber>().Subscribe(Paid);
    ASSERT_TRUE(RunUntil([&] { return Has("Pay"); }));
    Settle();
    Tap("Pay");
    ASSERT_TRUE(Says("خریدت را بررسی می‌کنیم"));
    Settle();
    PressBack();
    Settle(1);
    EXPECT_TRUE(Popups().GetPopup<Popup_SeasonPassTicketOffer>());
    server.Heal();
    EXPECT_TRUE(Says("بلیت نقره‌ای مال توست"));
    Picture("season_late_ticket");
    EXPECT_FALSE(Popups().GetPopup<Popup_SeasonPassTicketOffer>());
    PressBack();
    Settle();
    EXPECT_FALSE(Has("خرید بلیت"));
    PressBack();
    EXPECT_TRUE(Says("خریدت رسید"));
}

// Only the server's status is changed, so the open offer is out of date. The purchase must check
// the status first: the empty list of product requests shows that the store was never reached.
TEST_F(SeasonPassTest, ATicketFromAnotherDeviceIsNotSoldAgain) {
    OpenPage();
    SeasonPassTicketOfferPagePresenter::Setup();
    auto status = practice::SeasonStatus::Of(server, me);
    status.plan = int(Paid);
    status.Save(server, me);
    ServiceLocator::Find<SeasonPassSubscriber>().Subscribe(Paid);
    EXPECT_TRUE(Says("بلیت نقره‌ای مال توست"));
    Settle(1);
    EXPECT_FALSE(Popups().GetPopup<Popup_SeasonPassTicketOffer>());
    EXPECT_TRUE(CurrentSeason()->DoesPlayerSubscribe(Paid));
    EXPECT_TRUE(server.Calls("GET /store/product/").empty());
}

TEST_F(SeasonPassTest, ASeasonWithoutLevelsSaysSo) {
    // Empties the held season directly, so the page is opened with no level to draw.
    CurrentSeason()->tiers.clear();
    OpenPage();
    Picture("season_without_levels");
    EXPECT_TRUE(Shows("این فصل هنوز مرحله‌ای ندارد"));
}

// One reward couldn't be read at all, the other is a currency without a picture. Both get a
// substitute item, and the claim button must stay, because the server can still give what the game
// can't draw.
TEST_F(SeasonPassTest, ARewardThatCantBeDrawnCanStillBeClaimed) {
    for (const Reward& reward : {Reward(UnparsableReward{"new"}), Reward(CurrencyReward{{9, "ruby", 1}})}) {
        CurrentSeason()->RetrieveTier(Free, 0)->reward.rewards = {reward};
        OpenPage();
        Settle(1);
        EXPECT_TRUE(Popups().CurrentPopup()->GetNode().Named("Level1")->At("Free/ExceptionItem").Active());
        EXPECT_TRUE(Has("Claim"));
        PressBack();
    }
}

// An asset of type Frame gives no item and an unknown currency throws, and neither may leave a
// half-built node in the slot. A sticker whose picture is missing does get its item, with the
// skeleton shown in place of the picture.
TEST_F(SeasonPassTest, TheItemKitDrawsOnlyWhatHasAPicture) {
    using namespace inventory::player_assets;
    engine::Node& slot = Popups().canvas->AddChild("Slot");
    EXPECT_FALSE(rewards::PresentReward(Asset{.assetType = AssetType::Frame}, slot));
    EXPECT_ANY_THROW(rewards::PresentItem(inventory::Currency{.name = "ruby"}, slot));
    EXPECT_TRUE(slot.Children().empty());
    auto* gems = rewards::PresentReward(inventory::Currency{.name = "Golden_Gems", .amount = 1500}, slot);
    EXPECT_EQ(gems->GetNode().FindBelow<engine::Image>()->sprite, engine::Sprite::Named("gem"));
    auto* ghost = rewards::PresentItem(Asset{.imageId = "ghost", .assetType = AssetType::Sticker}, slot);
    Settle();
    EXPECT_TRUE(ghost->GetNode().At("Skeleton").Active());
    EXPECT_TRUE(Shows("۱٬۵۰۰"));
}

// A negative amount has to keep its sign in front of the Persian digits.
TEST_F(SeasonPassTest, TheOlderOfferAndTheCounterShow) {
    SeasonPassSubscribePagePresenter::Setup(Paid);
    Picture("season_subscription");
    EXPECT_TRUE(Shows("۹۹٬۰۰۰ تومان"));
    engine::Templates::Build<SeasonPassMatchResultCurrencyItem>(*Popups().canvas).Setup(-40);
    EXPECT_TRUE(Says("-۴۰"));
}

}  // namespace
}  // namespace seasons
