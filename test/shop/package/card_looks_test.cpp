/*
 * Shows whole shop cards on a screen and checks their texts, pictures, timers and fallbacks, then
 * the parts that fill them. Most tests build a package from attributes, hand it to Show and look
 * at the resulting nodes; replies and ownership are set up before that, because showing a card
 * asks for them. Cards are reused after TakeCardsBack, so several tests show a second package to
 * prove that nothing of the first remains. The last tests go round the presenters or call the text
 * and percentage functions directly.
 */
#include "engine/view/layout.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "shop/package/items/item_asset_containers.h"
#include "shop/package/items/item_view_manager.h"
#include "shop/package/presentation/view_setuppers.h"
#include "shop/package/presenters/detail_presenters.h"
#include "shop/package/presenters/notification_targets.h"
#include "test/shop/package/cards_test.h"

namespace shop {
namespace {

using namespace std::chrono_literals;
using engine::Sprite;

class CardLooks : public CardsTest {
protected:
    /// An item whose picture the server has.
    template <class Item, class... A> ShopPackageItem Pictured(const std::string& art, A... arguments) {
        // Serves the bundled sprite as a PNG, so the card gets its picture through a real request.
        // The reply has to be registered before the item is shown.
        http.On("GET", "/" + art, {.body = Sprite::Named(art).texture->Png()});
        return ShopPackageItem(
            std::make_shared<Item>(arguments..., ItemVisualURLAttribute{.URL = "http://a.example/" + art}));
    }
    ShopPackageItem Heap(const char* art, const char* name, int amount) {
        return Pictured<NormalCurrency<VirtualCurrency>>(art, name, amount);
    }
    static ShopPackageItem Lent(ShopPackageItem item) {
        // Adds to the item behind the pointer, so whoever shares that item sees the loan as well.
        // The 72 hours appear on the card as 3 days.
        item.Item->Add(LoanItemAttribute{.Duration = 72h});
        return item;
    }
    static ShopPackageItem Coupons(const char* emote, int amount) {
        // The name carries the "_emote_coupon" suffix while the slug is the bare emote, as in
        // "tomato_emote_coupon" and "tomato".
        return ShopPackageItem(std::make_shared<NormalCurrency<CouponCurrency>>(
            std::string(emote) + "_emote_coupon", amount, ItemVisualSlugAttribute{.Slug = emote}));
    }
};

TEST_F(CardLooks, SmallCards) {
    using Daily = DailyShopPackageModel;
    auto videos = std::make_shared<WatchAdCost>();
    videos->Amount = 3;
    // Makes the avatar "4" below count as bought, so its card says so; it must be set before the
    // card is shown.
    fake->owned = "4";
    const std::vector<PackagePtr> packages{
        Package(videos, {Heap("shop_coins_1", "coin", 30)}),
        Package(Price(60), {Heap("shop_coins_3", "coin", 2900)},
                ShopPackageWithBonusItemsAttribute{.Items = {Coins(2500)}},
                ShopPackageBadgeAttribute{.BadgeText = "پرفروش"}),
        Package(Price<RealCurrency>(1250000), {Heap("shop_gems_5", "gem", 1300)},
                ShopPackageDiscountedCostAttribute{.Cost = Price<RealCurrency>(875000)},
                ShopPackageWithBonusItemsAttribute{.Items = {Coins(1000)}},
                ShopPackageBadgeAttribute{.BadgeText = "بهترین ارزش"}),
        Package<Daily>(Price(1200, "coin"), {Thing<Avatar>("15")},
                       ShopPackageNotificationAttribute{.NotificationIdentifier = "shop:7"}),
        Package<Daily>(Price(40), {Lent(Thing<Avatar>("8"))}, VisualConfigsAttribute(),
                       ShopPackageDiscountedCostAttribute{.Cost = Price(30)}),
        Package<Daily>(Price(40), {Thing<Avatar>("4")}),
        Package<Daily>(Price(25), {Thing<Sticker>("ghost")}),
        Package<Daily>(std::make_shared<FreeCost>(), {Thing<Sticker>("cool")}),
        Package<Daily>(Price(300, "coin"), {Coupons("tomato", 10)}),
        Package<Daily>(Price(80), {Thing<DecorativeChair>("handItem_Golden")}),
        Package<Daily>(Price(150, "coin"), {Pictured<NormalAsset<TableItem>>("rose", "rose")})};
    // Lays out rows of three from right to left: index 0 is at (346, 700), index 2 at (-346, 700),
    // and index 4 at (0, 232). The integer division by 3 picks the row.
    for (int i = 0; i < std::ssize(packages); ++i)
        Show(packages[std::size_t(i)], {346. * (1 - i % 3), 700. - 468 * (i / 3)});
    Picture("shop_small_cards");
    // The 30 percent comes from 1,250,000 reduced to 875,000, a saving of 375,000. The first text
    // is the three free videos.
    for (const char* text :
         {"رایگان: ۳", "۲٬۹۰۰ سکه", "۲٬۵۰۰", "۸۷۵٬۰۰۰", "۱٬۲۵۰٬۰۰۰", "%۳۰", "برای ۳ روز", "خریداری شده", "۱۰ عدد"})
        EXPECT_TRUE(Shows(text)) << text;
}

TEST_F(CardLooks, LimitedOffers) {
    // The offer began 5 seconds ago and ends in 93,784 seconds, which is 1 day, 2 hours, 3 minutes
    // and 4 seconds.
    Show(
        Offer(-5, 93784, 23, ShopPackageNameAttribute{.Name = "بستهٔ شب یلدا"},
              ShopPackageBadgeAttribute{.BadgeText = "فقط امشب"}, ShopPackageInfoAttribute{.PackageInfoHeader = "یلدا"},
              ShopPackageDiscountedCostAttribute{.Cost = Price(54)},
              ShopPackageItemsAttribute{.Items = {Thing<Avatar>("12"), Heap("shop_coins_3", "coin", 12000),
                                                  Lent(Thing<Sticker>("ghost")), Coupons("egg", 20)}}),
        {0, 600});
    Tap("Info");
    // Compares everything heard so far, so the tap must send this one message and showing the card
    // none.
    EXPECT_EQ(fake->heard, Heard{"info یلدا"});
    // Starts in an hour, so its timer counts down to the start.
    Show(Offer(3600, 7200, 5, ShopPackageNameAttribute{.Name = "صندوقچهٔ کارآگاه"},
               ShopPackageItemsAttribute{
                   .Items = {Heap("shop_gems_4", "gem", 120), Thing<DecorativeChair>("handItem_Dark")}}));
    // Ended 5 seconds ago with none left, which gives the sold-out text.
    Show(Offer(-90, -5, 0, ShopPackageNameAttribute{.Name = "کیسهٔ طلا"}), {0, -600});
    Picture("shop_limited_cards");
    // The timer's last digit is left off because seconds pass before the check: 04 may already
    // read 03.
    for (const char* text : {"۰۱:۰۲:۰۳:۰", "۲۳ عدد باقی مانده!", "۱۲٬۰۰۰ سکه", "تا شروع", "به تعداد محدود", "تمام شد"})
        EXPECT_TRUE(Shows(text)) << text;
}

using CardSamples = test::ScreenTest;

// Runs on the plain ScreenTest and registers no replies, so the sample cards must fill themselves
// from the template.
TEST_F(CardSamples, NeedNoServer) {
    assets::Install();
    engine::Templates::Build("Popup_ShopSamples", *screen);
    Settle(3);
    Picture("shop_sample_cards");
    EXPECT_EQ(screen->FindAll<ShopPackageVornView>().size(), 7u);
    EXPECT_TRUE(Shows("۵۵ عدد"));
}

TEST_F(CardLooks, ACardWaitsOnlyShortlyForItsBackground) {
    // The reply takes 15 seconds, far longer than the 5 within which the card has to be shown and
    // ready to buy.
    http.On("GET", "/slow.png", {.body = Png(33), .delay = 15});
    const double start = loop.real.now;
    Card& card = Show(Package(Price(5), {Coins(1)},
                              VisualConfigsAttribute(PackageBackgroundImageVisualAttribute{
                                  .BackgroundImageUrl = "http://a.example/slow.png"})));
    EXPECT_LT(loop.real.now - start, 5);
    EXPECT_TRUE(CanBuy(card));
    const auto hasBackground = [&] {
        // Recognises the picture by its width of 33 pixels, on whichever image of the card it
        // lands.
        return std::ranges::any_of(card.GetNode().FindAll<engine::Image>(),
                                   [](auto* image) { return SizeOf(image->sprite) == 33; });
    };
    EXPECT_FALSE(hasBackground());
    // Giving up the wait does not give up the download: the background still appears when it
    // arrives.
    EXPECT_TRUE(RunUntil(hasBackground, 20));
}

TEST_F(CardLooks, ALatePictureNeverReachesTheCardsNextPackage) {
    http.On("GET", "/slow.png", {.body = Png(33), .delay = 3});
    Card& card =
        Show(Package(Price(5), {Coins(1)},
                     ShopPackageBadgeAttribute{.BadgeText = "کهنه", .BadgeImageUrl = "http://a.example/slow.png"}));
    // The card goes back while its badge picture is still 3 seconds away.
    TakeCardsBack();
    // The same address proves that the card was reused; with a fresh card the checks below would
    // prove nothing.
    EXPECT_EQ(&Show(Package(Price(6), {Coins(2)})), &card);
    // Outlasts the 3-second delay, so the old picture has had its chance to arrive.
    Settle(5);
    EXPECT_FALSE(Shows("کهنه"));
    // One item view means that the old package's item was cleared and not merely covered.
    EXPECT_EQ(card.GetNode().FindAll<ItemView>().size(), 1u);
}

TEST_F(CardLooks, AReusedCardForgetsTheColoursAndPicturesOfItsLastPackage) {
    http.On("GET", "/button.png", {.body = Png(33)});
    Card& card = Show(Offer(-5, 50, 3, ShopPackageNameAttribute{.Name = "یک"},
                            VisualConfigsAttribute(PackageNameFontColorAttribute{.FontColor = {1, 0, 0, 1}},
                                                   PurchaseButtonBackgroundImageVisualAttribute{
                                                       .BackgroundImageUrl = "http://a.example/button.png"})));
    // Both references are taken from the first card and read again after the second Show, so they
    // rely on that card being reused.
    auto& name = *card.GetNode().Named("Name")->Find<engine::Label>();
    auto& button = *card.GetNode().At("Buy/PurchaseButton/BackgroundImage").Find<engine::Image>();
    // Red and white differ in the green channel, which is enough to tell the package's colour from
    // the default.
    EXPECT_EQ(name.color.g, 0);
    EXPECT_EQ(SizeOf(button.sprite), 33);

    TakeCardsBack();
    Show(Offer(-5, 50, 3, ShopPackageNameAttribute{.Name = "دو"}));
    EXPECT_EQ(name.color, engine::kWhite);
    EXPECT_EQ(button.sprite.name, "shop_button");
}

TEST_F(CardLooks, TheHighestUnseenCardIsFoundAndAReturnedOneForgotten) {
    auto unseen = [](const char* id) {
        return Package(Price(5), {Coins(1)}, ShopPackageNotificationAttribute{.NotificationIdentifier = id});
    };
    auto& targets = ShopNotificationScrollTargetRegistry::Get();
    Card& low = Show(unseen("shop:1"), {0, -500});
    Card& high = Show(unseen("shop:2"));
    // Stands highest on the screen, but its identifier is blank, so it must not count as a target.
    Show(unseen("  "), {0, 500});
    EXPECT_EQ(targets.TryGetFirstTarget(), &high.GetNode());
    // An inactive card is passed over and the next one down is found.
    high.GetNode().SetActive(false);
    EXPECT_EQ(targets.TryGetFirstTarget(), &low.GetNode());

    // Cards leave in two ways here, one destroyed and the others taken back; neither may stay
    // registered, so the snapshot holds just the new card.
    high.GetNode().Destroy();
    TakeCardsBack();
    Show(unseen("shop:3"));
    ASSERT_EQ(targets.GetTargetsSnapshot().size(), 1u);
    EXPECT_EQ(targets.GetTargetsSnapshot()[0].NotificationIdentifier, "shop:3");
}

TEST_F(CardLooks, MissingArtFallsBackAndIsReportedOnce) {
    auto& stickers = *assets->GetAssetContainer<StickerImageVornAssetContainer>();
    EXPECT_EQ(stickers.GetAsset("nothing").Icon, Sprite::Named("sticker_default"));
    // Asks a second time for the same missing sticker, to show that the report is not repeated.
    stickers.GetAsset("nothing");
    EXPECT_EQ(TimesLogged("Sticker 'nothing' is using fallback art"), 1);

    auto& coupons = *assets->GetAssetContainer<LocalCouponImageVornAssetContainer>();
    // Surrounding spaces and the suffix are dropped before the lookup, leaving "egg". A name
    // without matching art, such as "vip", gets the ticket.
    EXPECT_EQ(coupons.GetAsset(" egg_emote_coupon ").Icon, Sprite::Named("coupon_egg"));
    EXPECT_EQ(coupons.GetAsset("vip").Icon, Sprite::Named("ticket"));
    EXPECT_TRUE(assets->GetAssetContainer<CouponAnimationVornAssetContainer>()->GetAsset("egg"));
    // The sticker's animation comes as a task and has to be awaited, unlike the coupon's above.
    EXPECT_TRUE(Result(assets->GetAssetContainer<StickerAnimationVornAssetContainer>()->GetAsset("ghost")));
    EXPECT_FALSE(assets->GetAssetContainer<VornDecorativeAssetContainer>()->GetAsset("chair").animation);
    EXPECT_TRUE(assets->GetAssetContainer<VornAvatarAssetContainer>()->GetAsset("999").animation);
}

TEST_F(CardLooks, ACouponsPreviewPlaysAgainAndAgain) {
    // The manager is a temporary that is gone after this statement, so the view has to keep
    // playing without it.
    auto& view =
        ItemViewManager(*assets).Display(*Coupons("egg", 1).Item, {{shelf}, PresentationType::AnimationPresentation});
    auto& spine = *view.GetNode().FindBelow<engine::SkeletonGraphic>();
    // A single fade out and in could be one play; the second round shows that it repeats.
    for (int round = 0; round < 2; ++round) {
        ASSERT_TRUE(RunUntil([&] { return spine.color.a < 0.1; }));
        ASSERT_TRUE(RunUntil([&] { return spine.color.a > 0.9; }));
    }
}

TEST_F(CardLooks, TheMockedFactoryShowsBadgesButNoPrice) {
    // Replaces the presenters before a card is shown. The discount badge still appears, as 45 is
    // half of the price that Offer sets, but the purchase button is never built.
    Use(engine::Make<MockedPresenterRegistryFactory>(*assets));
    Show(Offer(-5, 50, 3, ShopPackageDiscountedCostAttribute{.Cost = Price(45)}));
    EXPECT_TRUE(Shows("%۵۰"));
    EXPECT_FALSE(Has("PurchaseButton"));
}

TEST_F(CardLooks, SetuppersFillACardWithoutPresenters) {
    ShopPackageSetuppersBindingBuilder bindings;
    EXPECT_EQ(bindings.BuildSetuppers(CurrencyVornViewConfig::GetIdentifier()).size(), 1u);
    // Setuppers are chosen by the model's type and run in order. The broken one stands first, so
    // the name appears only if its exception is caught and logged without stopping the next.
    bindings.mapper[typeid(LimitedShopPackageModel)] = {[](auto&, auto&) { throw std::runtime_error("broken"); },
                                                        ShopPackageNameAttributeViewSetupper};
    const LimitedShopPackageModel offer(ShopPackageNameAttribute{.Name = "یلدا"});
    // Waits until the showing animation has finished, so the name is in place when it is looked
    // for.
    Result(ShopPackageViewManager(*cards, bindings, *logger)
               .CreateShopPackageView(offer, {shelf})
               ->PlayShowingAnimation());
    EXPECT_TRUE(Shows("یلدا"));
    EXPECT_EQ(TimesLogged("broken"), 1);
}

TEST(CardTexts, LoansAndDiscounts) {
    // 77 hours are 3 days of 24 hours and 5 more.
    EXPECT_EQ(LoanItemTimerTextFormatter::Format(77h), "برای ۳ روز و ۵ ساعت");
    // The hours are zero and are skipped, so the minutes follow the days directly.
    EXPECT_EQ(LoanItemTimerTextFormatter::Format(24h + 15min), "برای ۱ روز و ۱۵ دقیقه");
    // Fractions are cut, not rounded: 59.9 seconds read as 59.
    EXPECT_EQ(LoanItemTimerTextFormatter::Format(59900ms), "برای ۵۹ ثانیه");
    // A loan that has run out leaves the prefix with nothing after it.
    EXPECT_EQ(LoanItemTimerTextFormatter::Format(-5s), "برای ");
    // Each row is list price, discounted price and percent saved. A third is given as 33, a list
    // price of 0 gives 0 instead of a division by zero, and a dearer "discount" gives a negative
    // number. The last row needs exactly 29, which plain truncation could miss, since 0.29 * 100
    // falls just short of 29 in double arithmetic.
    for (auto [list, discounted, percent] :
         {std::array{100, 75, 25}, {3, 2, 33}, {0, 5, 0}, {100, 120, -20}, {100, 71, 29}})
        EXPECT_EQ(DiscountBadgePresenter::PercentSaved(list, discounted), percent);
}

}  // namespace
}  // namespace shop
