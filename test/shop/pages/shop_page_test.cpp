/*
 * Plays the game against the practice server and checks the shop page by what the player would
 * see: the tabs, the visible cards and the labels. The page tests set the server's data or faults,
 * raise events or tap, let time pass and then read the page; the bracketed tab tells where the
 * scrolling has come to rest. They cover the background build, refreshes during scrolling,
 * failures and retries, gifting and the result dialogs. The last tests check the countdown text
 * and the catalogue's sale rules without the page.
 */
#include "engine/view/scroll_view.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/look_again.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "net/cache/live_notify_response_cache.h"
#include "practice/shop/catalogue.h"
#include "shop/package/items/item_views.h"
#include "shop/package/model/package_attributes.h"
#include "shop/package/preview/purchase_preview_popups.h"
#include "shop/package/views/shop_package_vorn_view.h"
#include "shop/pages/mode/gifting_screens.h"
#include "shop/pages/mode/shop_mode_views.h"
#include "shop/pages/mode/switch_shop_mode_service.h"
#include "shop/pages/page/shop_feature_initializer.h"
#include "shop/pages/results/purchase_result_presenter.h"
#include "shop/pages/sections/section_presenters.h"
#include "shop/pages/sections/tab_navigation.h"
#include "shop/payment/contract/sale_terms.h"
#include "shop/payment/verification/late_purchase_delivered.h"
#include "test/support/home_test.h"
#include "ui/loading/curtain.h"
#include "ui/navigation/page_loading_indicator.h"

namespace {

using engine::Json;
using foundation::ServiceLocator;
using practice::Fault;
using namespace shop;
using namespace std::chrono_literals;

// These request prefixes serve both to count the calls the server got and to make the same
// requests fail.
constexpr const char* kSections = "GET /api/shop/section/";
constexpr const char* kCurrencies = "GET /api/shop/package/grouped";
constexpr const char* kRotation = "GET /api/shop/package/rotational";

/// The whole game, with the practice server's catalogue.
struct ShopPageTest : test::HomeTest {
    void ComeHome() {
        // The size is set before the game starts, because what is visible and which tab is active
        // depend on it.
        engine::Screen::Resize(1080, 1920);
        HomeTest::ComeHome();
    }
    // Without a section the page chooses its own place. The wait of 3 lets the build and the
    // scrolling finish; a test whose answer comes later than that has to settle further itself.
    void Visit(ui::Section section = {}) {
        foundation::Raise(ui::GoToShopEvent(std::move(section)));
        Settle(3);
    }
    void Leave() {
        foundation::Raise(ui::GoToHomeEvent());
        Settle(1.5);
    }
    engine::Node& Page() { return world.Find<ShopFeatureInitializer>()->GetNode(); }
    // Empty both when the section hasn't been built and when it has no active card, so waiting for
    // a number of cards also waits for the section.
    template <class Section> std::vector<ShopPackageVornView*> CardsOf() {
        auto* section = Page().FindBelow<Section>();
        if (!section) return {};
        return section->GetNode().template FindAll<ShopPackageVornView>(/*inactive=*/false);
    }
    /// "ویژه [روزانه] فصل": the active one is in brackets.
    std::string Tabs() {
        std::string tabs;
        for (auto* tab : Page().FindAll<TabOptionVornView>()) {
            const std::string& title = tab->GetNode().FindBelow<engine::Label>()->Text();
            tabs += (tabs.empty() ? "" : " ") + (tab->IsActive() ? "[" + title + "]" : title);
        }
        return tabs;
    }
    // A card can lie within the view and still be transparent, so both its alpha and its position
    // count. The limit of 0.99 instead of 1 leaves room for rounding.
    bool IsShown(ShopPackageVornView* card) {
        return card->GetNode().Find<engine::CanvasGroup>()->alpha == 1 &&
               VisibleShare(card->GetNode(), Page().At("Scroll")) > 0.99;
    }
    // Looks at the page's direct children alone; a spinner deeper inside a section doesn't count
    // as the page loading.
    bool Spins() {
        return std::ranges::any_of(Page().Children(), [](auto& child) { return IsSpinner(*child); });
    }
    static bool IsSpinner(engine::Node& node) { return node.Active() && node.Find<ui::PageLoadingIndicator>(); }
};

TEST_F(ShopPageTest, ItIsBuiltInTheBackgroundAndItsTabsFollowTapsAndScrolling) {
    ComeHome();
    // All 15 daily cards have to exist before the first visit, which is what shows that the page
    // was built in the background.
    ASSERT_TRUE(RunUntil([&] { return CardsOf<DailyShopSectionVornView>().size() == 15; }));
    Visit();
    // Still one request after the visit: it uses the page already built instead of loading the
    // sections again.
    EXPECT_EQ(server.Calls(kSections).size(), 1u);
    EXPECT_EQ(Tabs(), "[ویژه] روزانه سکه و الماس فصل");
    EXPECT_TRUE(IsShown(CardsOf<LimitedShopSectionVornView>().at(0)));
    // The last daily card lies below the view and hasn't been faded in yet.
    EXPECT_EQ(CardsOf<DailyShopSectionVornView>().back()->GetNode().Find<engine::CanvasGroup>()->alpha, 0);

    Tap("فصل");
    Settle(2.5);
    EXPECT_EQ(Tabs(), "ویژه روزانه سکه و الماس [فصل]") << "although the coins fill more of the screen";
    EXPECT_TRUE(Shows("به زودی..."));

    // The tap starts a scroll to the first tab, and the jump to the middle interrupts it. The tab
    // must follow where the page ends up, not what was tapped.
    Tap("ویژه");
    Page().FindBelow<engine::ScrollView>()->SetVertical(0.5);  // as a finger would, while the page still moves
    Settle(2.5);
    EXPECT_EQ(Tabs(), "ویژه [روزانه] سکه و الماس فصل");
}

TEST_F(ShopPageTest, AWantedSectionGoesBeforeANewPackageWhichIsMarkedWhenItWasSeen) {
    // Marks package 203 as new. The page would go to it by itself, which the wanted section has to
    // override.
    server.ReplaceData("live_notifications.json", Json::Parse(R"([{"key": "shop:203", "version": 1}])"));
    ComeHome();
    Settle();
    auto& badges = ServiceLocator::Find<net::LiveNotifyResponseCache>();
    Visit(std::make_shared<ui::VirtualCurrencySectionType>());
    Settle(1.5);
    EXPECT_EQ(Tabs(), "ویژه روزانه [سکه و الماس] فصل");
    EXPECT_TRUE(IsShown(CardsOf<CurrencyShopSectionVornView>().at(0)));
    EXPECT_TRUE(badges.HasShopPackageBadge(203)) << "it only flew past";

    Leave();
    // With no section wanted this time, the new package decides where the page opens. It comes to
    // rest in view there, so its badge goes.
    Visit();
    EXPECT_EQ(Tabs(), "ویژه [روزانه] سکه و الماس فصل");
    EXPECT_FALSE(badges.HasShopPackageBadge(203));
}

TEST_F(ShopPageTest, ALateAnswerDoesntMoveThePageUnderTheFinger) {
    // The first run has nothing new and fills the caches; the notification appears for the second
    // run, whose page then stands before the rotation is asked for again.
    server.ReplaceData("live_notifications.json", Json::Array());
    ComeHome();
    Visit();
    Leave();
    server.ReplaceData("live_notifications.json", Json::Parse(R"([{"key": "shop:203", "version": 1}])"));
    Restart();
    ASSERT_TRUE(ComesHome());
    ASSERT_TRUE(RunUntil([&] { return CardsOf<DailyShopSectionVornView>().size() == 15; }));
    Settle(3);
    // The answer comes 3 late, when the player has already been looking at the first tab. Moving
    // to package 203 then would pull the page away, so the page stays until the next visit.
    server.Fail(kRotation, Fault::Parse("late 3"));
    Visit();
    Settle(4);
    EXPECT_EQ(Tabs(), "[ویژه] روزانه سکه و الماس فصل");
    server.Heal();
    Leave();
    Visit();
    EXPECT_EQ(Tabs(), "ویژه [روزانه] سکه و الماس فصل") << "an answer in time leads to what is new";
}

/// A visit after midnight: while the new shelves are on their way, the player taps a tab.
TEST_F(ShopPageTest, ATabLeadsToItsShelfThoughAnotherOneChangesMeanwhile) {
    server.ReplaceData("live_notifications.json", Json::Array());
    ComeHome();
    Visit();
    // Selling the two offers to player 101 changes the shelf above the daily one. Its height may
    // change on reload, and with it the place the tapped tab leads to.
    practice::Catalogue catalogue(server);
    for (int id : {601, 602})
        if (auto package = catalogue.Find(id)) catalogue.CountSale(*package, 101);
    // Measures the resting bounds, so an animation still running doesn't disturb the result.
    const auto placeOfDaily = [&] {
        auto* panel = Page().FindBelow<DailyShopSectionVornView>()->GetNode().FindAbove<NavigationTabPanelVornView>();
        return RestingBounds(panel->GetNode()).Top() - RestingBounds(Page().At("Scroll")).Top();
    };
    for (double late : {0.2, 1.0, 3.0}) {
        // Six rounds: three delays, each with the reload raised before the tap or 0.3 after it.
        // The answer thus lands at different moments, from the start of the scroll to well after
        // its end.
        for (bool isAskedBefore : {true, false}) {
            server.Fail(kRotation, Fault::Parse(fmt::format("late {}", late)));
            if (isAskedBefore) foundation::Raise(foundation::LookAgain());
            Tap("روزانه");
            Settle(0.3);
            if (!isAskedBefore) foundation::Raise(foundation::LookAgain());
            // Longer than the latest answer of 3.0, so the reload is over in each round before the
            // page is checked.
            Settle(5);
            EXPECT_EQ(Tabs(), "ویژه [روزانه] سکه و الماس فصل") << late;
            // The right tab can be active while its shelf is out of place, so the position is
            // checked as well.
            EXPECT_NEAR(placeOfDaily(), -25, 2) << late;
            // Back to the first tab, so that the next round scrolls the same way.
            Tap("ویژه");
            Settle(3);
        }
    }
}

TEST_F(ShopPageTest, TheNextDaysShelfLeavesThePlayerWhereTheyAre) {
    ComeHome();
    Visit();
    Tap("روزانه");
    Settle(3);
    ASSERT_EQ(Tabs(), "ویژه [روزانه] سکه و الماس فصل");
    // The clock is in milliseconds: 24 * 3600 * 1000 = 86,400,000 is one day, enough to change the
    // rotation.
    epoch += std::int64_t(24) * 3600 * 1000;
    server.Fail(kRotation, Fault::Parse("late 1"));
    foundation::Raise(foundation::LookAgain());
    // 0.2 is less than the delay of 1, so the second event comes while the first reload is still
    // waiting. Two overlapping reloads must not move the page either.
    Settle(0.2);
    foundation::Raise(payment::ShelfOutdated());  // somebody has tapped an old price
    Settle(6);
    EXPECT_EQ(Tabs(), "ویژه [روزانه] سکه و الماس فصل");
}

TEST_F(ShopPageTest, NewsOfTheShopDontTakeThePlayersFlingBack) {
    server.ReplaceData("live_notifications.json", Json::Array());
    ComeHome();
    Visit();
    // Stands for a fling. The reload arrives while the page is still carried along, and the page
    // must come to rest on the daily shelf instead of being set back to where the reload began.
    Page().FindBelow<engine::ScrollView>()->velocity.y = 4000;
    server.Fail(kRotation, Fault::Parse("late 1"));
    foundation::Raise(foundation::LookAgain());
    Settle(4);
    EXPECT_EQ(Tabs(), "ویژه [روزانه] سکه و الماس فصل");
}

TEST_F(ShopPageTest, AVisitRebuildsOnlyWhatHasChangedAndReusesItsCards) {
    server.ReplaceData("live_notifications.json", Json::Array());
    ComeHome();
    Visit();
    // These references turn false when their object is destroyed, which tells a section that was
    // kept from one that was built anew.
    const auto daily = engine::Ref<DailyShopSectionVornView>(Page().FindBelow<DailyShopSectionVornView>());
    const auto offers = engine::Ref<LimitedShopSectionVornView>(Page().FindBelow<LimitedShopSectionVornView>());
    const engine::Ref<ShopPackageVornView> card = CardsOf<LimitedShopSectionVornView>().at(0);
    Leave();
    practice::Catalogue catalogue(server);
    // This sale changes an offer, and so the limited section alone.
    catalogue.CountSale(*catalogue.Find(601), 101);
    Visit();

    EXPECT_TRUE(daily);
    EXPECT_FALSE(offers);
    // The limited section itself is new, but its first card is the same object as before, so cards
    // outlive their section. A reused card must also be faded in again.
    EXPECT_EQ(CardsOf<LimitedShopSectionVornView>().at(0), card.Get());
    EXPECT_TRUE(IsShown(card.Get()));
    // One request for each of the two visits: the rotation is asked for again even when the rest
    // is not.
    EXPECT_EQ(server.Calls(kRotation).size(), 2u);

    Restart();
    ASSERT_TRUE(ComesHome());
    Visit();
    EXPECT_FALSE(CardsOf<CurrencyShopSectionVornView>().empty());
    // The sum covers the time before the restart too. One request each was made then, and the
    // restarted game has added none.
    EXPECT_EQ(server.Calls(kCurrencies).size() + server.Calls(kSections).size(), 2u) << "both are cached";
}

TEST_F(ShopPageTest, WhatArrivedLateCantBeBoughtAgainAndDoesntMoveThePage) {
    ComeHome();
    Visit(std::make_shared<ui::VirtualCurrencySectionType>());
    Settle(1.5);
    ASSERT_EQ(Tabs(), "ویژه روزانه [سکه و الماس] فصل");
    // Counts the labels that say a package has been bought, over the whole page.
    const auto countBought = [&] {
        return std::ranges::count(Page().FindAll<engine::Label>(), "خریداری شده",
                                  [](auto* label) { return label->Text(); });
    };
    const auto before = countBought();
    std::vector<std::string> stickers;
    // Gives the player the sticker of each currency document. The inventory is replaced before the
    // events are raised, so the refresh they cause finds the new data.
    for (auto& currency : server.Data("currencies.json").Items())
        stickers.push_back(currency["image"].Get("id", ""));
    foundation::ReplaceData<foundation::StickerInventory>(stickers);
    foundation::Raise(foundation::WalletDataWasUpdated());
    foundation::Raise(payment::LatePurchaseDelivered());
    Settle(3);
    // Compared with the count from before, since some packages may have been marked already.
    EXPECT_GT(countBought(), before);
    EXPECT_EQ(Tabs(), "ویژه روزانه [سکه و الماس] فصل");
}

TEST_F(ShopPageTest, ThePreviewOfCouponsCountsThemAndNeverStandsEmpty) {
    ComeHome();
    Visit();
    const auto cards = CardsOf<DailyShopSectionVornView>();
    // The coupon card is found by its label of three pieces; the check below must come before the
    // iterator is used.
    const auto coupons = std::ranges::find_if(cards, [](auto* card) {
        return std::ranges::count(card->GetNode().template FindAll<engine::Label>(), "۳ عدد", &engine::Label::Text);
    });
    ASSERT_NE(coupons, cards.end());
    (*coupons)->GetNode().Named("PurchaseButton")->Find<engine::Button>()->Click();
    Settle(1);
    auto* preview = foundation::Popups().GetPopup<ShopPackagePurchasePreviewPopup>();
    ASSERT_TRUE(preview);
    EXPECT_EQ(preview->GetNode().Named("MainAmountText")->Find<engine::Label>()->Text(), "۳ عدد");

    auto& emote = preview->GetNode().FindBelow<EmoteAnimationVornView>()->GetNode();
    // Samples the emote 50 times at steps of 0.1. Each sample takes the stronger of icon and
    // animation, and the weakest sample is kept: alphas of 0.3 and 0.7 count as 0.7. While one
    // fades into the other the picture must never drop to 0.4.
    double faintest = 1;
    for (int i = 0; i < 50; ++i) {
        Settle(0.1);
        const auto alphaOf = [&](const char* name) { return emote.Named(name)->Find<engine::Graphic>()->color.a; };
        faintest = std::min(faintest, std::max(alphaOf("Icon"), alphaOf("Spine")));
    }
    EXPECT_GT(faintest, 0.4);
}

TEST_F(ShopPageTest, AFailedBuildIsSilentInTheBackgroundAndCanBeTriedAgain) {
    server.Fail(kSections, Fault::Parse("500 broken"));
    server.Fail("GET /api/shop/configuration/", Fault::Parse("drop"));
    ComeHome();
    // Waits for the failed request itself; otherwise the missing dialog could just mean that the
    // build hadn't begun.
    ASSERT_TRUE(RunUntil([&] { return !server.Calls(kSections).empty(); }));
    Settle();
    EXPECT_FALSE(Has("Popup_Message"));

    Visit();
    // A failed build must take its spinner away, or the page would seem to load for ever behind
    // the dialog.
    EXPECT_FALSE(Spins());
    Tap("باشه");
    Picture("shop_failed");
    // The server recovers before the tap, so this single retry has to build the whole page.
    server.Heal();
    Tap("Retry");
    Settle(2);
    EXPECT_FALSE(Has("Retry"));
    EXPECT_EQ(CardsOf<LimitedShopSectionVornView>().size(), 4u);
}

TEST_F(ShopPageTest, WhatAFailingServerHasLeftOutComesByItself) {
    server.Fail(kSections, Fault::Parse("503 busy"));
    ComeHome();
    Visit();
    Tap("باشه");
    Settle(1);
    // Another look while the server is still failing must not open a second dialog over the page.
    foundation::Raise(foundation::LookAgain());
    Settle(5);
    EXPECT_FALSE(Has("باشه")) << "one dialog is enough";
    // Heals the sections alone and breaks the rotation, so the page comes back in two steps: first
    // the currencies, then the daily cards. Nothing is tapped in between; the page has to retry by
    // itself.
    server.Heal(kSections);
    server.Fail(kRotation, Fault::Parse("503 busy"));
    ASSERT_TRUE(RunUntil([&] { return !CardsOf<CurrencyShopSectionVornView>().empty(); }, 30));
    EXPECT_TRUE(CardsOf<DailyShopSectionVornView>().empty());
    server.Heal();
    EXPECT_TRUE(RunUntil([&] { return CardsOf<DailyShopSectionVornView>().size() == 15; }, 60));
}

TEST_F(ShopPageTest, AFailedSectionStopsNoOtherAndComesWithTheNextVisit) {
    server.Fail(kCurrencies, Fault::Parse("500 broken"));
    // A delay of 5 outlasts the wait of 3 in the visit, so the page is still loading at the first
    // check.
    server.Fail(kRotation, Fault::Parse("late 5"));
    ComeHome();
    Visit();
    EXPECT_TRUE(Spins());
    Picture("shop_loading");
    Leave();
    Visit(std::make_shared<ui::VirtualCurrencySectionType>());
    EXPECT_FALSE(Spins());
    // Leaving and coming back takes another 4.5, enough for the late answer. The second visit must
    // neither lose the load under way nor fill the shelf twice.
    EXPECT_EQ(CardsOf<DailyShopSectionVornView>().size(), 15u) << "the second visit came while it was loading";
    Settle(2);
    // The failed shelf says so in its own place, while the daily one beside it is filled.
    EXPECT_TRUE(Shows("این قفسه بار نشد"));
    Picture("shop_empty_section");

    server.Heal();
    Leave();
    Visit();
    EXPECT_FALSE(CardsOf<CurrencyShopSectionVornView>().empty());
    EXPECT_FALSE(Shows("این قفسه بار نشد"));
}

TEST_F(ShopPageTest, TheServerChoosesTheTabs) {
    // Builds a section as the server describes it; the title makes the tab recognizable in the
    // result.
    const auto section = [](const char* title, const char* slug, int priority, const char* state, int count) {
        return Json{{"slug", slug},
                    {"priority", priority},
                    {"state", state},
                    {"package_count", count},
                    {"config", {{"fa", {{"texts", {{"section_title", title}}}}}}}};
    };
    // Priorities 1, 2, 3, 4 order the tabs as daily, bare, twin, odd. "off" has the lowest number
    // but is closed and left out. "ENABLED" counts like "enabled", and neither a package count of
    // 0 nor an unknown slug costs a section its tab.
    const Json sections = Json::Array(
        {section("twin", "daily-section", 3, "enabled", 1), section("daily", "daily-section", 1, "ENABLED", 1),
         section("off", "currency-section", 0, "closed", 1), section("bare", "limited-section", 2, "enabled", 0),
         section("odd", "other-section", 4, "enabled", 1)});
    server.Fail(kSections, {.answer = Json{{"results", sections}}.Text()});
    ComeHome();
    Visit();
    EXPECT_EQ(Tabs(), "[daily] bare twin odd");
    // Two tabs share the daily slug, but its 15 cards appear once.
    EXPECT_EQ(Page().FindAll<ShopPackageVornView>(/*inactive=*/false).size(), 15u);
}

TEST_F(ShopPageTest, AShopWithoutSectionsSaysSoAndDevelopersCanShowSamples) {
    server.Fail(kSections, {.answer = R"({"results": []})"});
    ComeHome();
    Visit();
    EXPECT_TRUE(Shows("فروشگاه فعلاً بسته است"));
    Picture("shop_closed");

    Page().Find<ShopFeatureInitializer>()->ShowSampleSections();
    Settle(2);
    EXPECT_EQ(Tabs(), "[Limited] Daily Currency Season Pass");
    // The samples bring 6 + 9 + 12 = 27 cards over four tabs.
    EXPECT_EQ(Page().FindAll<ShopPackageVornView>(/*inactive=*/false).size(), 6u + 9 + 12);
}

// Takes the place of the real gifting screens: the test decides who is chosen, can press cancel
// and counts the gifts shown.
struct FakeGiftingScreens final : engine::Object, GiftingScreens {
    engine::Task<std::optional<PlayerInfoModel>> GetGiftedPlayerInfo() override { co_return answer; }
    void PresentRecipient(const PlayerInfoModel&, const ViewPlacement& placement,
                          engine::Callback<void()> onCancel) override {
        panel = &placement.container->AddChild("Panel");
        cancel = onCancel;
    }
    void ShowSentGift(const PlayerInfoModel&, const PlayerInfoModel&) override { ++sentGifts; }

    // Empty means that the player closed the choice without picking anyone.
    std::optional<PlayerInfoModel> answer;
    // Turns false once the panel is destroyed, which shows whether the shop has cleared the
    // container.
    engine::Ref<engine::Node> panel;
    engine::Callback<void()> cancel;
    int sentGifts = 0;
};

TEST_F(ShopPageTest, GiftingNeedsARecipientAndEndsWithTheCancelButton) {
    // Has to be set before the game starts and reads its configuration.
    server.Change("configuration.json", "json_config.Gifting_feature_activation.config.is_active", true);
    ComeHome();
    // The real screens give way to the fake ones, and the mode view is started again so that it
    // works with them.
    ServiceLocator::UnRegisterAll<GiftingScreens>();
    auto& screens = ServiceLocator::Register(engine::Make<FakeGiftingScreens>());
    Page().Find<ShopModeVornView>()->OnStart();
    auto& modes = ServiceLocator::Find<SwitchShopModeServiceImplementation>();
    Visit();

    Tap("خرید برای خودم");
    Picture("shop_modes");
    Tap("هدیه برای یک دوست");
    // Nobody was chosen, so the shop stays in its normal mode.
    EXPECT_FALSE(modes.IsInGiftMode());
    EXPECT_TRUE(Shows("خرید برای خودم"));

    screens.answer = PlayerInfoModel{.PlayerId = 101};
    Tap("خرید برای خودم");
    Tap("هدیه برای یک دوست");
    EXPECT_TRUE(modes.IsInGiftMode());
    EXPECT_TRUE(screens.panel);
    EXPECT_FALSE(Has("Selected"));
    Picture("shop_gifting");

    // Calls what the cancel button would call. It must end the gift mode and also remove the
    // recipient's panel.
    screens.cancel();
    Settle();
    EXPECT_FALSE(modes.IsInGiftMode());
    EXPECT_FALSE(screens.panel);
    EXPECT_TRUE(Shows("خرید برای خودم"));
}

TEST_F(ShopPageTest, EachFailureHasItsDialogAndAStorePurchaseIsCountedAtWhatWasPaid) {
    ComeHome();
    // A bus of its own, so the presenter gets the events propagated here and nothing from the
    // running game.
    auto bus = engine::Make<EventPropagatorImplementation>();
    auto texts = engine::Make<CurrentShopTexts>();
    auto presenter = engine::Make<PurchaseResultPresenter>(*bus, *bus, *texts);
    const auto toman = [](int amount) {
        return std::make_shared<NormalCost>(std::make_shared<NormalCurrency<RealCurrency>>("toman", amount));
    };
    // The button shows 500 but 400 is paid; the two differ so that the counted price tells which
    // one was used.
    auto package = std::make_shared<CurrencyShopPackageModel>(ShopPackageSkuAttribute{.Sku = "gem_30"},
                                                              ShopPackagePurchaseButtonAttribute{.Cost = toman(500)},
                                                              ShopPackageDiscountedCostAttribute{.Cost = toman(400)});
    // A failure without a result, the null in the last row, gets the general text.
    const std::pair<std::shared_ptr<PurchaseFailedResult>, const char*> failures[] = {
        {std::make_shared<InsufficientGemPurchaseFailureResult>(), "الماس کم داری"},
        {std::make_shared<OutOfStockPurchaseFailureResult>(), "موجودی این بسته"},
        {std::make_shared<PlayerUsageLimitPurchaseFailureResult>(), "سهمت را خریده‌ای"},
        {std::make_shared<GiftedPlayerAlreadyHaveItem>(), "از قبل دارد"},
        {nullptr, "خرید انجام نشد"}};
    for (auto& [failure, text] : failures) {
        bus->Propagate(FailedPurchaseEvent(package, failure));
        Settle();
        EXPECT_TRUE(Shows(text)) << text;
        // Closes the dialog, so the next text can't be found in an old one.
        PressBack();
    }

    // While the curtain is closed the dialog has to wait; releasing the handle opens the curtain,
    // and then the message must still come.
    auto curtain = ui::Curtain::Get().Close();
    bus->Propagate(FailedPurchaseEvent(package, nullptr));
    Settle();
    EXPECT_FALSE(Shows("خرید انجام نشد")) << "nobody would see it";
    curtain.reset();
    EXPECT_TRUE(Says("خرید انجام نشد"));
    PressBack();

    std::vector<double> counted;
    foundation::Listen<analytics::ShopPurchaseSuccessEvent>(
        &Root(), [&](const analytics::ShopPurchaseSuccessEvent& purchase) { counted.push_back(purchase.Price); });
    bus->Propagate(SucceedPurchaseEvent(package));

    ServiceLocator::UnRegisterAll<GiftingScreens>();
    auto& screens = ServiceLocator::Register(engine::Make<FakeGiftingScreens>());
    bus->Propagate(SucceedGiftingPurchaseEvent(package));
    // The new presenter is made before the old one goes, so both exist for a moment; no event is
    // propagated in between.
    presenter = engine::Make<GiftingPurchaseResultPresenter>(*bus, *bus, *texts);
    bus->Propagate(SucceedPurchaseEvent(package));
    // Leaves the bus to the analytics propagator alone, which must count without a presenter.
    presenter.reset();
    auto counter = engine::Make<ShopAnalyticsEventPropagator>(*bus);
    bus->Propagate(SucceedGiftingPurchaseEvent(package));
    // Four successes give three counted prices: 400 from the discounted cost, then twice 500 from
    // the button's cost.
    EXPECT_EQ(counted, (std::vector<double>{400, 500, 500}));
    EXPECT_EQ(screens.sentGifts, 2);
}

TEST(RotationCountdown, ShowsDaysHoursMinutesAndSeconds) {
    // 26 hours are one day and two hours, so the parts read 1, 2, 3 and 4, in Persian digits with
    // at least two places.
    EXPECT_EQ(DailyShopSectionPresenter::FormatRemainingTime(26h + 3min + 4s), "۰۱:۰۲:۰۳:۰۴");
    // Days may take a third place and aren't turned into larger units; a time already past reads
    // as zero.
    EXPECT_EQ(DailyShopSectionPresenter::FormatRemainingTime(120 * 24h), "۱۲۰:۰۰:۰۰:۰۰");
    EXPECT_EQ(DailyShopSectionPresenter::FormatRemainingTime(-5s), "۰۰:۰۰:۰۰:۰۰");
}

struct ShopCatalogueTest : test::GameTest {
    // Gives the code with which player 7 would be refused, or an empty text when the package is on
    // sale to them. The id must exist in the catalogue.
    std::string Refusal(int id) {
        try {
            catalogue.RequireOnSale(*catalogue.Find(id), 7);
            return "";
        } catch (const practice::Refusal& refusal) {
            return refusal.code;
        }
    }
    // Adds the bare tick count, so the server's clock has to run in the unit of TimeSpan.
    void Pass(foundation::TimeSpan time) { server.SetTime(server.Now() + time.count()); }

    test::PracticeServer server;
    // Declared after the server, since members are built in this order and the catalogue needs it.
    practice::Catalogue catalogue{server};
};

TEST_F(ShopCatalogueTest, AnOfferOpensSellsOutEndsAndComesBackWhileTheRotationMovesOn) {
    for (auto& package : catalogue.All())
        EXPECT_NO_THROW(catalogue.Document(package)) << package.id;
    EXPECT_EQ(Refusal(603), "coming_soon");
    EXPECT_EQ(Refusal(101), "");
    EXPECT_EQ(Refusal(104), "expired");
    // One purchase uses up what player 7 may have of this offer.
    catalogue.CountSale(*catalogue.Find(601), 7);
    EXPECT_EQ(Refusal(601), "player_usage_limit");

    Pass(10min);
    EXPECT_EQ(Refusal(603), "");
    // Sold to player 8, yet player 7 is refused: this is the stock for all, not a limit per
    // player.
    catalogue.CountSale(*catalogue.Find(603), 8);
    EXPECT_EQ(Refusal(603), "out_of_stock");
    // Now 1 h 10 min after the start, and the offer's window has closed.
    Pass(1h);
    EXPECT_EQ(Refusal(603), "expired");
    // 24 h 10 min after the start the offer is open again with fresh stock. The rotation has moved
    // on too: 101 and 104 have changed places.
    Pass(23h);
    EXPECT_EQ(Refusal(603), "");
    EXPECT_EQ(Refusal(101), "expired");
    EXPECT_EQ(Refusal(104), "");
}

}  // namespace
