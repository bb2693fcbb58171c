/*
 * Plays through the older shop page, its popups and its payments against a practice server whose
 * answers a test can replace, delay or fail. A typical test visits the page, presses a button by
 * its price, confirms with Pay or Buy and then compares what the server recorded with what the
 * screen says. Faults and device settings have to be in place before the request or visit they are
 * meant to affect. Time moves on in Settle and RunUntil, so the numbers given to them are chosen
 * to fall before or after a delay or an expiry.
 */
#include "engine/app/script.h"
#include "engine/device/texts.h"
#include "engine/kernel/world.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/util/utility.h"
#include "net/cache/meta_requests_interval_service.h"
#include "practice/shop/catalogue.h"
#include "rewards/result/wallet_refresh.h"
#include "shop/pages/advanced_offer/alo_presenter.h"
#include "shop/pages/offers/popup_special_offer.h"
#include "shop/pages/older/install_older_shop.h"
#include "shop/pages/older/package_presenters.h"
#include "shop/pages/older/popup_cosmetic_purchase_preview.h"
#include "shop/pages/older/shop_page.h"
#include "shop/payment/billing/payment_configs.h"
#include "shop/payment/fallback/fallback_market_service.h"
#include "shop/payment/verification/late_purchase_delivered.h"
#include "test/shop/payment/payment_test.h"
#include "test/support/start_test.h"
#include "ui/popups/popup_message.h"

namespace shop::older {
namespace {

using engine::Json;
using foundation::Popups;

class OlderShopTest : public payment::PaymentTest {
protected:
    void SetUp() override {
        // Chosen before the base class sets up, so that whatever it starts already finds the older
        // page selected.
        ShopPageSettings::Get().useOlderPage = true;
        PaymentTest::SetUp();
    }
    Shop_Page& Page() { return *engine::World::Get().Root().FindBelow<Shop_Page>(); }
    void Visit() {
        foundation::Raise(ui::GoToShopEvent());
        Settle(3);
    }
    /// Presses a button of the page, wherever it is scrolled to.
    void Press(const std::string& text) {
        // The text must match the whole label, and the first match with a button above it is
        // clicked. A price that is also printed on a plain label does no harm, because labels
        // without a button are passed over.
        for (auto* label : Page().GetNode().FindAll<engine::Label>(false))
            if (auto* button = label->GetNode().FindAbove<engine::Button>(); button && label->Text() == text)
                return button->Click();
        FAIL() << "no button " << text;
    }
    // Looks below the page only and hides the wider PlayTest::Shows, which a test has to name in
    // full to find the text of a popup.
    bool Shows(const std::string& text) {
        return std::ranges::count(Page().GetNode().FindAll<engine::Label>(false), text, &engine::Label::Text) > 0;
    }
    // Also serves as a check that a message came at all, since the wait fails without one. The
    // popup settles before it is closed, and again afterwards so that the next press meets the
    // page.
    void CloseMessage() {
        ASSERT_TRUE(RunUntil([] { return Popups().GetPopup<ui::Popup_Message>(); }));
        Settle();
        Popups().GetPopup<ui::Popup_Message>()->Close();
        Settle();
    }
    // A fault that carries an answer replaces the server's own reply to this GET, so the body
    // reaches the game as if the server had sent it.
    void Answer(const std::string& call, const Json& body) { server.Fail("GET " + call, {.answer = body.Text()}); }
    static std::int64_t Now() { return foundation::Utility::GetCurrentUnixTime(); }

    static Json OfferOf(int id, const std::string& members) {
        Json offer = Json::Parse(
            R"({"total_use_limit": 7, "advanced_offer_shop_package": {"id": 602, "market": [3], "display_price": 1500.5,
            "items": [{"name": "gem", "amount": 5, "currency": {"name": "Big GEM"}, "unit": {"name": "coin"}}],
            "image": {"theme_info": {"default_theme_id": 9}, "title_info": {"title": "Test"}, "reward_info": {}, "ribbon_info": {},
                      "help_info": {}, "supporter_info": {}, "period_info": {"next_period_title": "Next"}}}})");
        offer.Set("id", id);
        // By default the offer is still to come: it starts in 10 seconds and ends in 20. The times
        // are written as text, in Unix seconds.
        offer.Set("start_offer_at", std::to_string(Now() + 10));
        offer.Set("end_offer_at", std::to_string(Now() + 20));
        // Applied last, so the given members win over the defaults. A member replaces the whole
        // top-level value; to change something inside the package, the caller has to set the
        // package anew.
        const Json changes = Json::Parse(members);
        for (auto& [key, value] : changes.Members())
            offer.Set(key, value);
        return offer;
    }
};

TEST_F(OlderShopTest, ListsKeepThisMarketsPackagesOfKnownKindsInTextOrder) {
    // Packages 3, 4 and 5 and the null drop out: another market, an unknown currency, no items, no
    // object. Package 6 comes from the purchased stickers of the rotation and is listed with the
    // others.
    const auto packages = ReadShopPackages(Json::Parse(R"({"shop": [
        {"id": 1, "priority": 2, "market": [3], "price": 99.9, "image": {"id": "a"}, "items": [{"currency": {"name": "Coin"}}]},
        {"id": 2, "priority": 9, "market": [3], "image": {"id": "x_shopitem_b"}, "items": [{"currency": {"name": "gem"}, "unit": {"name": "coin"}}]},
        {"id": 3, "market": [1], "items": [{"currency": {"name": "gem"}}]},
        {"id": 4, "market": [3], "items": [{"currency": {"name": "egg_coupon"}}]},
        {"id": 5, "market": [3], "items": []}, null],
        "rotation": {"sticker": {"purchased": [{"package": {"id": 6, "priority": 10, "market": [3], "image": {"id": "z"},
            "items": [{"currency": {"name": "sticker_owl", "image": {"id": "owl"}}, "unit": {"name": "Coin"}}]}}]}}})"));
    std::string summary;
    for (auto& package : packages)
        summary += fmt::format("{}:{}:{} ", package.imageId, package.price, int(package.items[0].currencyType));
    // Image a gains the shopitem_ prefix, while x_shopitem_b already contains it and stays. The
    // sticker goes by the image of its currency, owl, not by its package's z. The price 99.9 is
    // cut to 99 and a missing one reads as 0. The order follows these texts; by priority,
    // x_shopitem_b with 9 would stand between the other two, which have 10 and 2.
    EXPECT_EQ(summary, "owl:0:0 shopitem_a:99:1 x_shopitem_b:0:2 ");
}

TEST_F(OlderShopTest, TheListIsCachedForHalfAnHourAndEndsWithTheAccount) {
    auto& manager = foundation::ServiceLocator::Find<ShopManager>();
    ASSERT_TRUE(Result(manager.GetShopPackagesRequest(Overlay::Hidden)));
    const Json loaded = engine::WriteValue(manager.GetShopPackagesList());
    // Being done at once, without any time passing, shows that the answer came from the cache.
    // After EndAccount the same call is left waiting, so the next account does not see the old
    // list.
    EXPECT_TRUE(manager.GetShopPackagesRequest(Overlay::Hidden).Done());
    EXPECT_EQ(engine::WriteValue(manager.GetShopPackagesList()), loaded);
    foundation::EndAccount();
    EXPECT_TRUE(manager.GetShopPackagesList().empty());
    EXPECT_FALSE(manager.GetShopPackagesRequest(Overlay::Hidden).Done());
}

TEST_F(OlderShopTest, ADoubleTapAndARebuildDuringThePaymentBuyOnce) {
    Visit();
    int firstPurchases = 0;
    foundation::Listen<analytics::ShopFirstPurchaseHappened>(&Page(), [&] { ++firstPurchases; });
    Press("۴۴٬۹۰۰ ت");
    Press("۴۴٬۹۰۰ ت");
    Settle(2);
    // Rebuilds the cards while the payment is still open. Neither the second press nor the new
    // cards may start another payment or raise the first-purchase event twice.
    Page().RefreshPackagesStatus();
    TapWhenThere("Pay");
    Settle(3);
    EXPECT_EQ(Payments(), "consumed");
    EXPECT_EQ(GemsGained(), kGems);
    EXPECT_EQ(firstPurchases, 1);
    EXPECT_TRUE(ShowsServersWallet());
}

TEST_F(OlderShopTest, APaymentIsCompletedAlthoughThePlayerLeavesThePage) {
    Visit();
    server.Fail("POST /store/pay/", practice::Fault::Parse("late 5"));
    Press("۴۴٬۹۰۰ ت");
    TapWhenThere("Pay");
    Settle(1);
    // The reply to the payment is 5 seconds late, so after one second the server has the money but
    // nothing is consumed yet. The player leaves in exactly this state, and the 8 seconds that
    // follow outlast the delay.
    ASSERT_EQ(Payments(), "paid");
    foundation::Raise(ui::GoToHomeEvent());
    Settle(8);
    EXPECT_EQ(Payments(), "consumed");
    EXPECT_EQ(GemsGained(), kGems);
    EXPECT_TRUE(ShowsServersWallet());
}

TEST_F(OlderShopTest, TheOccasionalOfferWaitsForItsOutcomeAndALateOneRemovesItsIcon) {
    const std::string verification = "POST /api/player/verify/payment/";
    // Tests that rely on the server's own occasional offer set this count first; those that supply
    // an offer through Answer do without it.
    server.store.Set(player, "matches for offers", 3);
    auto& popup = Popups().OpenPopup<Popup_SpecialOffer>()->Setup(Popup_SpecialOffer::Mode::Occasional);
    Settle(2);
    server.Fail(verification, practice::Fault::Parse("late 5"));
    // Fails a single time, so the purchase can be completed only by consuming again. Together with
    // the late verification this is why the test waits 15 seconds at the end.
    server.Fail("POST /store/consume/", {.status = 500, .times = 1});
    popup.Purchase();
    TapWhenThere("Pay");
    Settle(1);
    // Back is pressed while the verification is still under way. The popup and its icon on the
    // home page both have to stay until the outcome is known.
    PressBack();
    Settle(1);
    ASSERT_TRUE(Popups().GetPopup<Popup_SpecialOffer>());
    ASSERT_TRUE(Has("SpecialOffer"));
    Settle(15);
    EXPECT_EQ(Payments(), "consumed");
    EXPECT_FALSE(Has("SpecialOffer"));
}

TEST_F(OlderShopTest, AnOfferThatArrivesLateIsNotSoldAgain) {
    server.store.Set(player, "matches for offers", 3);
    auto& popup = Popups().OpenPopup<Popup_SpecialOffer>()->Setup(Popup_SpecialOffer::Mode::Occasional);
    Settle(2);
    // No number of times is given, so verification stays busy until Heal. Until then the player is
    // told that the purchase is being checked, and the offer remains open behind that message.
    server.Fail("POST /api/player/verify/payment/", practice::Fault::Parse("503 busy"));
    popup.Purchase();
    TapWhenThere("Pay");
    ASSERT_TRUE(Says("خریدت را بررسی می‌کنیم"));
    Settle();
    PressBack();
    Settle();
    EXPECT_TRUE(Popups().GetPopup<Popup_SpecialOffer>());
    // Once the server answers again, the purchase arrives without another press. The offer closes
    // with it, so the same package cannot be paid for a second time.
    server.Heal();
    EXPECT_TRUE(Says("خریدت رسید"));
    EXPECT_FALSE(Popups().GetPopup<Popup_SpecialOffer>());
    EXPECT_EQ(Payments(), "consumed");
}

TEST_F(OlderShopTest, AnOfferThatWasTakenOnAnotherPhoneIsNotCalledOver) {
    server.store.Set(player, "matches for offers", 3);
    auto& popup = Popups().OpenPopup<Popup_SpecialOffer>()->Setup(Popup_SpecialOffer::Mode::Occasional);
    Settle(2);
    // The sales are counted after the popup has loaded its offer, so the popup still shows
    // something the server regards as taken. Every special offer is counted, whichever one is on
    // show. The refusal has to come before a payment is begun, hence the empty Payments.
    practice::Catalogue catalogue(server);
    for (auto& package : catalogue.OfType(practice::PackageType::SpecialOffer))
        catalogue.CountSale(package, player);
    popup.Purchase();
    EXPECT_TRUE(Says("این بسته را پیش‌تر گرفته‌ای"));
    EXPECT_EQ(Payments(), "");
}

TEST_F(OlderShopTest, TheVideosComeAsSoonAsItIsKnownWhatTheyPay) {
    Restart();
    ShopPageSettings::Get().useOlderPage = true;
    // Set before the game comes home, so that the start already meets the failure. The page then
    // sells its packages but leaves the videos out, because their reward is unknown.
    server.Fail("GET /api/reward/package/list_with_item/", practice::Fault::Parse("503 busy"));
    ASSERT_TRUE(ComesHome());
    Visit();
    ASSERT_TRUE(Shows("۴۴٬۹۰۰ ت"));
    ASSERT_FALSE(Shows("ویدیو ببین، جایزه بگیر"));
    server.Heal();
    // There is no second visit: the open page has to add the videos by itself once the list can be
    // loaded.
    EXPECT_TRUE(RunUntil([&] { return Shows("ویدیو ببین، جایزه بگیر"); }, 60));
}

TEST_F(OlderShopTest, TheTimeUntilTheNextVideoRunsOnWhenThePageIsNotLoadedAgain) {
    foundation::ServiceLocator::Find<net::MetaRequestsIntervalService>().SetIntervalsConfig(R"({"shop": 5})");
    Answer("/api/reward/package/can_watch_video/", {{"next_ads_video_time", Now() + 600}});
    // Joins the texts of all labels below the video card, so the test notices a running countdown
    // without knowing which label holds it.
    const auto clock = [&] {
        std::string texts;
        for (auto* label : Page().GetNode().FindBelow<rewards::CoinAdPresenter>()->GetNode().FindAll<engine::Label>())
            texts += label->Text() + " ";
        return texts;
    };
    Visit();
    foundation::Raise(ui::GoToHomeEvent());
    Settle(3);
    Visit();
    // Read after the second visit, so the comparison proves that the clock of the reopened page
    // moves. The next video is 600 seconds away, far enough for the countdown not to end
    // meanwhile.
    const std::string before = clock();
    Settle(2);
    EXPECT_NE(clock(), before);
}

TEST_F(OlderShopTest, AFreeOfferIsBoughtWithoutAPreview) {
    // A start of 1 lies far in the past and replaces the default of 10 seconds from now, so the
    // offer is on sale at once. Price 0 turns its button into the word for free.
    Json offer = OfferOf(1, R"({"start_offer_at": "1"})"), package = offer["advanced_offer_shop_package"];
    package.Set("id", 303);
    package.Set("display_price", 0);
    offer.Set("advanced_offer_shop_package", package);
    Answer("/api/shop/package/shop/advanced-offer", Json::Array({offer}));
    Visit();
    Press("رایگان");
    Settle(3);
    EXPECT_EQ(server.Calls("POST /api/player/advanced_offer_purchase_without_cash/").size(), 1u);
    EXPECT_FALSE(Popups().GetPopup<Popup_CosmeticPurchasePreview>());
    EXPECT_FALSE(Shows("رایگان"));
}

TEST_F(OlderShopTest, APayPageThatWasLeftOpenDoesNotBlockTheNextPurchase) {
    payment::billing::PaymentConfigs::Get().payThrough = "Fallback";
    Visit();
    Press("۴۴٬۹۰۰ ت");
    Press("۴۴٬۹۰۰ ت");
    // The two presses open one link. Nobody returns from the pay page, and after 20 seconds the
    // shop has to accept a new press, which opens the second link.
    Settle(20);
    EXPECT_EQ(device.links.size(), 1u);
    Press("۴۴٬۹۰۰ ت");
    Settle();
    EXPECT_EQ(device.links.size(), 2u);
}

TEST_F(OlderShopTest, WhatIsPaidOnAPayPageAfterLeavingTheShopIsTold) {
    payment::billing::PaymentConfigs::Get().payThrough = "Fallback";
    Visit();
    Press("۴۴٬۹۰۰ ت");
    ASSERT_TRUE(RunUntil([&] { return !device.links.empty(); }));
    foundation::Raise(ui::GoToHomeEvent());
    Settle(2);
    const std::string& link = device.links.at(0);
    // The link to the pay page contains the address that leads back into the game. It is cut out
    // up to the next & and raised as an opened link, just as if the player had returned from
    // paying. Without a following & the rest of the link is taken, because substr stops at the
    // end.
    const std::size_t start = link.find("gloamtide://");
    engine::Device::linkOpened.Raise(link.substr(start, link.find('&', start) - start));
    EXPECT_TRUE(Says("خریدت رسید"));
}

TEST_F(OlderShopTest, WhatArrivesLateIsNotSoldAgain) {
    Visit();
    const auto countOwned = [this] {
        return std::ranges::count(Page().GetNode().FindAll<engine::Label>(false),
                                  engine::Texts::Get("older_shop.bought"), &engine::Label::Text);
    };
    const auto ownedAtFirst = countOwned();
    // Kept in a local list, so the iterator found in it stays valid while the wallet and the page
    // refresh.
    const ShopPackages packages = foundation::ServiceLocator::Find<ShopManager>().GetShopPackagesList();
    const auto avatar = std::ranges::find_if(packages, [](auto& package) {
        return package.Kind() == ItemKind::Avatar && !Shop_Page::IsExistsInInventory(package);
    });
    ASSERT_NE(avatar, packages.end());
    server.players.Give(player, avatar->items.front().itemName, 1);
    // The thing was given on the server without a purchase on this page. The wallet is refreshed
    // before the event is raised, because the page decides by the inventory what is already owned
    // and would otherwise find nothing new.
    ASSERT_TRUE(Result(rewards::RefreshWalletAndHud()));
    foundation::Raise(payment::LatePurchaseDelivered());
    EXPECT_TRUE(RunUntil([&] { return countOwned() == ownedAtFirst + 1; }));
}

TEST_F(OlderShopTest, AMarketThatCannotSellGivesWayToTheFallbackOnlyIfTheServerAllowsIt) {
    payment::billing::PaymentConfigs::Get().payThrough = "ZarinpalSandBox";
    Visit();
    Press("۴۴٬۹۰۰ ت");
    CloseMessage();
    EXPECT_TRUE(device.links.empty());

    // The same press now opens a pay page: the configuration allows the Website market to step in
    // on an error. Before it, the failed sale ended with a message and no link.
    foundation::ServiceLocator::Find<payment::FallbackMarketService>().ReadConfiguration(
        {}, Json::Parse(R"({"markets": {"Website": {"is_active_on_error": true}}})"));
    Press("۴۴٬۹۰۰ ت");
    Settle();
    EXPECT_EQ(device.links.size(), 1u);
    TakeErrors();
}

TEST_F(OlderShopTest, ThePurchaseResultTellsOneOutcomeAndCloses) {
    for (const bool wasSuccessful : {true, false}) {
        Popups().OpenPopup<Popup_PurchaseResult>()->Setup(wasSuccessful);
        Settle();
        // The popup is not part of the page, so the wider Shows of PlayTest is needed. Both texts
        // are checked in both rounds, which catches a popup that shows the two outcomes together.
        EXPECT_EQ(PlayTest::Shows(engine::Texts::Get("older_shop.successful")), wasSuccessful);
        EXPECT_EQ(PlayTest::Shows(engine::Texts::Get("older_shop.failed")), !wasSuccessful);
        Picture(wasSuccessful ? "purchase_succeeded" : "purchase_failed");
        Tap("Close");
        Settle();
        EXPECT_FALSE(Popups().GetPopup<Popup_PurchaseResult>());
    }
}

TEST_F(OlderShopTest, AnOffersDesignIsReadAsItWasWritten) {
    ALOModelJsonCreator creator;
    creator.aloModel.TitleInfo.Title = "یلدا";
    creator.aloModel.ThemeInfo.BackgroundUrl = "background.png";
    creator.GenerateJson();
    // The written names are checked on their own, since reading the text back would also succeed
    // if writer and reader shared a wrong name. The second creator starts with an empty model, so
    // its values can come only from the text.
    EXPECT_EQ(Json::Parse(creator.output)["theme_info"]["background"]["image_url"], "background.png");
    ALOModelJsonCreator reader{.input = creator.output};
    reader.ImportJson();
    EXPECT_EQ(reader.aloModel.TitleInfo.Title, "یلدا");
    EXPECT_EQ(reader.aloModel.ThemeInfo.BackgroundUrl, "background.png");
}

// The Persian digits take two bytes each in UTF-8, so reversing byte by byte would destroy them.
TEST_F(OlderShopTest, TextsAreReversedByCharacters) { EXPECT_EQ(ShopPackagePresenter::ReverseString("۱۲a"), "a۲۱"); }

TEST_F(OlderShopTest, ACosmeticCanBeTriedAgainAndCountsAsBoughtEvenIfTheWalletFails) {
    Visit();
    const auto coins = Amount("coin");
    Press("۱۸۰");
    server.Fail("POST /api/player/purchase_with_out_cash/", {.status = 500, .times = 1});
    TapWhenThere("Buy");
    CloseMessage();
    EXPECT_EQ(Amount("coin"), coins);

    auto& preview = *Popups().GetPopup<Popup_CosmeticPurchasePreview>();
    // The preview survived the failed attempt and is used again. The double press may add one
    // request to the failed one, which makes two in all.
    preview.OnPressPurchase();
    preview.OnPressPurchase();
    ASSERT_TRUE(RunUntil([&] { return server.Calls("POST /api/player/purchase_with_out_cash/").size() == 2; }));
    // The wallet fails only now, after the purchase was sent. The player is told how to go on
    // instead of seeing a failure message, and the 180 coins are gone because the purchase itself
    // went through.
    server.Fail("GET /api/player/wallet/", {.status = 500});
    Settle(3);
    EXPECT_TRUE(Says("برای ادامه"));
    EXPECT_FALSE(Popups().GetPopup<ui::Popup_Message>());
    EXPECT_EQ(Amount("coin"), coins - 180);
}

TEST_F(OlderShopTest, OffersAreBoughtForCoinsAndForMoneyAndStayBought) {
    Visit();
    const auto coins = Amount("coin");
    Press("۳۰۰");
    TapWhenThere("Buy");
    CloseMessage();
    EXPECT_EQ(Amount("coin"), coins - 300);
    Press("۱۴۹٬۰۰۰");
    TapWhenThere("Pay");
    CloseMessage();
    EXPECT_EQ(GemsGained(), 120);
    // Building the cards again must not bring the bought offers back, neither the one for 300
    // coins nor the one for money.
    Page().RefreshPackagesStatus();
    Settle(2);
    EXPECT_FALSE(Shows("۳۰۰"));
    EXPECT_FALSE(Shows("۱۴۹٬۰۰۰"));
}

TEST_F(OlderShopTest, AFaultyOfferCostsOnlyItsCardAndTheOthersFollowTheClock) {
    Answer("/api/shop/package/shop/advanced-offer",
           Json::Array({OfferOf(1, R"({"start_offer_at": "soon"})"),
                        OfferOf(2, R"({"offer_turn": {"total_offers": 3, "turn": 2}})")}));
    Visit();
    const auto cards = Page().GetNode().FindAll<ALOPresenter>();
    // The unreadable start costs the first offer its card and leaves exactly one error. Taking the
    // errors here also shows that the second offer caused none.
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"advanced offer: Invalid StartOfferAt format: soon"});
    ASSERT_EQ(cards.size(), 1u);
    auto& button = *cards[0]->GetNode().Named("PriceButton")->Find<engine::Button>();
    EXPECT_TRUE(Shows("۱٬۵۰۰") && Shows("۲/۳") && Shows("به تعداد محدود"));
    EXPECT_FALSE(button.interactable);
    // The offer starts 10 seconds after it was made and ends after 20. The visit took 3, so the
    // button is still off; at about 13 the offer runs and shows its limit of 7; at about 23 it is
    // over and shows the title of the next period.
    Settle(10);
    EXPECT_TRUE(Shows("۷ عدد باقی مانده"));
    EXPECT_TRUE(button.interactable);
    Settle(10);
    EXPECT_TRUE(Shows("Next"));
    EXPECT_FALSE(button.interactable);
}

TEST_F(OlderShopTest, SmallerCardsOfATallScreenFillTheColumnAndLeaveNoGap) {
    engine::Screen::Resize(540, 1200);
    Visit();
    auto cornerOf = [](const std::string& path, engine::Vec2 share) {
        auto& node = *engine::FindNodes(path).at(0);
        // Turns a share of the node's area into an offset from its pivot. With a pivot of 0.5 and
        // a width of 200, share 1 gives +100, the right edge; share 0 gives -100, the left one.
        return LocalToScreen(node, (share - node.rect.pivot) * node.rect.Size());
    };
    const auto cards = "LimitedOfferSection/Items";
    EXPECT_NEAR(cornerOf(cards, {0, 0}).x, cornerOf("StickerSection/Items", {0, 0}).x, 0.1);
    EXPECT_NEAR(cornerOf(cards, {1, 0}).x, cornerOf("StickerSection/Items", {1, 0}).x, 0.1);
    // The distance from the bottom of one section's items to the next heading serves as the
    // measure. The section with the smaller cards has to keep the same distance, so no empty strip
    // remains where full-sized cards would have reached.
    const double gap = cornerOf("AvatarSection/Heading", {0, 1}).y - cornerOf("StickerSection/Items", {0, 0}).y;
    EXPECT_NEAR(cornerOf("StickerSection/Heading", {0, 1}).y - cornerOf(cards, {0, 0}).y, gap, 0.1);
}

TEST_F(OlderShopTest, TheWebSitesBuildSellsOnlyAtHome) {
    payment::billing::PaymentConfigs::Get().payThrough = "Website";
    device.time_zone = "Europe/Berlin";
    // Zone and offset are both set before the visit, so the page is built for a player abroad and
    // announces its packages instead of selling them.
    device.utcOffsetMinutes = 60;
    Visit();
    EXPECT_TRUE(Shows("به‌زودی"));
    EXPECT_FALSE(Shows("۴۴٬۹۰۰ ت"));
}

TEST_F(OlderShopTest, ANewOccasionalOfferOpensOnceAndAnEndedOneLeavesTheHomePage) {
    server.store.Set(player, "matches for offers", 3);
    Restart();
    ASSERT_TRUE(ComesHome());
    // Run again and again by RunUntil: it closes whatever other popup is on top, so that an offer
    // waiting behind it gets its turn. Its result is null until the offer is open.
    auto closeOthers = [] {
        auto* top = Popups().CurrentPopup();
        if (top && !Popups().GetPopup<Popup_SpecialOffer>()) top->Close();
        return Popups().GetPopup<Popup_SpecialOffer>();
    };
    ASSERT_TRUE(RunUntil(closeOthers));
    Settle(2);
    EXPECT_EQ(Popups().GetPopup<Popup_SpecialOffer>()->GetNode().FindAll<SpecialOfferSingleItem>().size(), 4u);
    Picture("offer_of_four");

    Restart();
    ASSERT_TRUE(ComesHome());
    // After the second start the offer must stay away. Other popups are closed here too, otherwise
    // one of them could hold it back and the check would pass for the wrong reason.
    EXPECT_FALSE(RunUntil(closeOthers, 8));
    // The icon is already on the home page when the answer changes to an offer that expired long
    // ago. Tapping it therefore leads to a message, and the icon disappears.
    Answer("/v1/api/shop/package/occasional/",
           Json::Parse(R"([{"id": 351, "expired_at": 5, "image": {"offer_id": "old"}}])"));
    TapWhenThere("SpecialOffer");
    CloseMessage();
    Settle(2);
    EXPECT_FALSE(Popups().GetPopup<Popup_SpecialOffer>());
    EXPECT_FALSE(Has("SpecialOffer"));
}

TEST_F(OlderShopTest, APriceThatHasChangedIsToldBeforeItIsPaid) {
    Visit();
    // Changed after the visit, so the page still shows 44,900 while the server asks for 52,900.
    // The press has to stop at the message, and closing that leaves the new price on the page.
    server.Change("shop.json", "packages.0.price", 52900);
    Press("۴۴٬۹۰۰ ت");
    EXPECT_TRUE(Says("قیمت عوض شده است"));
    EXPECT_EQ(Payments(), "");
    EXPECT_FALSE(Has("Pay"));
    CloseMessage();
    Press("۵۲٬۹۰۰ ت");
    TapWhenThere("Pay");
    Settle(3);
    EXPECT_EQ(Payments(), "consumed");
}

TEST_F(OlderShopTest, AnOfferTellsForHowLongItLendsAThing) {
    // The duration of 3 00:00:00 means three days and belongs to the avatar alone; the coins have
    // none and are given for good.
    Json offer = Json::Parse(R"({"id": 351, "items": [{"amount": 50, "currency": {"name": "coin"}},
        {"possession_duration": "3 00:00:00", "currency": {"type": 1, "name": "avatar_101", "image": {"id": "101"}}}]})");
    offer.Set("expired_at", Now() + 9000);
    Answer("/v1/api/shop/package/occasional/", Json::Array({offer}));
    Popups().OpenPopup<Popup_SpecialOffer>()->Setup(Popup_SpecialOffer::Mode::Occasional);
    EXPECT_TRUE(Says("برای ۳ روز"));
    Settle(2);
    Picture("special_offer_loan");
}

TEST_F(OlderShopTest, AnOffersTimeGoesOnWhileTheGameIsInTheBackground) {
    Json offer = Json::Parse(R"({"id": 351, "items": [{"amount": 50, "currency": {"name": "coin"}}]})");
    // The extra 30 seconds keep the minutes from changing while the popup loads. The clock is then
    // moved by 20 minutes, in milliseconds, without any frames in between: 47:30 becomes 27:30, so
    // the text has to say 27.
    offer.Set("expired_at", Now() + 47 * 60 + 30);
    Answer("/v1/api/shop/package/occasional/", Json::Array({offer}));
    Popups().OpenPopup<Popup_SpecialOffer>()->Setup(Popup_SpecialOffer::Mode::Occasional);
    EXPECT_TRUE(Says("۴۷"));
    epoch += 20 * 60 * 1000;
    EXPECT_TRUE(Says("۲۷"));
}

TEST_F(OlderShopTest, TheStarterPackGoesByItemNamesAndByTheTimeSinceJoining) {
    Answer("/v1/api/shop/package/starter_pack/", Json::Parse(R"({"remaining_time": 90000, "items": [
        {"amount": 50, "currency": {"name": "Coin"}}, {"currency": {"name": "avatar_101", "image": {"id": "101"}}},
        {"currency": {"name": "avatar_102", "image": {"id": "102"}}}]})"));
    foundation::SetData<foundation::StarterPackDuration>("1 00:00:00");
    // The pack lasts one day from joining, so 23 hours leave it open and 25 end it. The server's
    // remaining_time is 90000 seconds, 25 hours, in both rounds, which shows that the joining date
    // decides. Three items make two entries because the avatars are counted together.
    for (const int hoursSinceJoining : {23, 25}) {
        foundation::SetData<foundation::JoinedDate>(std::to_string(Now() - hoursSinceJoining * 3600));
        auto& popup = Popups().OpenPopup<Popup_SpecialOffer>()->Setup(Popup_SpecialOffer::Mode::StarterPack);
        Settle(2);
        EXPECT_EQ(popup.GetNode().FindAll<SpecialOfferSingleItem>().size(), hoursSinceJoining < 24 ? 2u : 0u);
        EXPECT_EQ(Says("۲ آواتار"), hoursSinceJoining < 24);
        Popups().CloseAllPopups();
        Settle();
    }
}

TEST_F(OlderShopTest, TheFramePlayerWrapsAroundAndRestsOnItsFirstPicture) {
    engine::Node& node = Page().GetNode().AddChild("Frames");
    auto& frames = node.Add<StickerAnimationPlayer>();
    frames.targetImage = &node.Add<engine::Image>();
    frames.sprites = {engine::Sprite::Named("coin"), engine::Sprite::Named("gem")};
    frames.delay = 1;
    std::string shown;
    frames.StartAnimation();
    // A picture stays for two steps of half a second, and the third step shows the next one. At
    // step 4 the first picture returns; at step 7 the second would still be due, but stopping puts
    // the first one back.
    for (int step = 0; step < 8; ++step) {
        if (step == 7) frames.StopAnimation();
        frames.AfterFrame(0.5);
        shown += frames.targetImage->sprite == frames.sprites[0] ? "c" : "g";
    }
    EXPECT_EQ(shown, "ccggccgc");

    frames.Setup("laugh", /*startPlayingDirectly=*/true).Forget();
    // Setup is not awaited, so the test waits until the new pictures have replaced the old two.
    // With a single picture the next index wraps to 0 again, and the image has to stay the same.
    ASSERT_TRUE(RunUntil([&] { return frames.sprites.size() == 1; }));
    Settle(2);
    EXPECT_EQ(frames.targetImage->sprite, frames.sprites[0]);
}

}  // namespace
}  // namespace shop::older
