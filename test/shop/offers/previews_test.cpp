/*
 * Opens purchase previews from shop cards and checks which popup a package gets and what closes
 * it. A test shows a card, lets OpenFrom press its button and then presses the button of the
 * preview itself. Payments collect in fake->paid and what the card is told in fake->heard, so
 * comparing the two shows whether one payment gave one report. A payment needs Settle or RunUntil
 * to pass some time before its outcome can be read.
 */
#include "shop/package/preview/purchase_preview_popups.h"
#include "shop/pages/sections/section_data.h"
#include "shop/payment/verification/late_purchase_delivered.h"
#include "test/shop/package/cards_test.h"

namespace shop {
namespace {

/// Cards whose buttons open the real previews.
struct Previews : CardsTest {
    struct Manager final : foundation::AbstractGameSpecificPopupAndStateManager {};
    Previews() {
        world.Lasting().AddChild("Manager").Add<Manager>().canvas = canvas;
        CardServices services = Services();
        // The fixture's own opener is taken out, which makes the cards open real popups that
        // Preview() can find.
        services.previewOpener = nullptr;
        Use(engine::Make<PresenterRegistryFactoryImplementation>(services));
    }
    static void Press(engine::Node& owner) { owner.Named("PurchaseButton")->Find<engine::Button>()->Click(); }
    ShopPackagePurchasePreviewPopup* Preview() {
        return foundation::Popups().GetPopup<ShopPackagePurchasePreviewPopup>();
    }
    void OpenFrom(Card& card) {
        Press(card.GetNode());
        Settle(1);
        ASSERT_TRUE(Preview());
    }
    std::string TextOf(const std::string& node) {
        return Preview()->GetNode().Named(node)->Find<engine::Label>()->Text();
    }
    static PackagePtr Daily(std::vector<ShopPackageItem> items) {
        return Package<DailyShopPackageModel>(Price(40), std::move(items));
    }
};

TEST_F(Previews, EachKindOfPackageHasItsOwn) {
    const ShopPackageItem coupon(std::make_shared<NormalCurrency<CouponCurrency>>("egg_emote_coupon", 5));
    const auto limited = [](std::size_t items) {
        return Package<LimitedShopPackageModel>(Price(9), std::vector(items, Coins(500)));
    };
    // The first item decides for a daily package: a sticker before an avatar gives the sticker's
    // preview. For a limited one the number of items decides, and two still take the name with
    // SingleItem.
    const std::pair<PackagePtr, std::string> rows[] = {
        {Daily({Thing<Avatar>("3")}), "AvatarShopPackage"},
        {Daily({Thing<Sticker>("ghost"), Thing<Avatar>("3")}), "StickerShopPackage"},
        {Daily({Thing<DecorativeChair>("chair_royal")}), "DecorativeShopPackage"},
        {Daily({Thing<TableItem>("rose")}), "TableItemShopPackage"},
        {Daily({coupon}), "CouponShopPackage"},
        {Daily({Coins(5)}), "DailyShopPackage"},
        {limited(2), "LimitedShopPackageWithSingleItem"},
        {limited(3), "LimitedShopPackage"}};
    for (auto& [package, name] : rows) {
        OpenFrom(Show(package));
        EXPECT_EQ(Preview()->GetNode().name, name + "PurchasePreviewPopup");
        Picture("preview_" + name);
        // The preview has to be gone before the next row, since Preview() finds a popup by its
        // type alone and could return the previous one.
        PressBack();
        Settle();
        TakeCardsBack();
    }
    EXPECT_TRUE(fake->heard.empty());
    EXPECT_TRUE(fake->paid.empty());
}

TEST_F(Previews, APurchaseClosesItAndIsCountedOnce) {
    Card& card = Show(Offer(-10, 1000, 5));
    OpenFrom(card);
    // Leaving the first preview unpaid lets a handler that outlived it show up below as a second
    // result.
    PressBack();
    Settle();
    OpenFrom(card);
    // The Ref turns false once the node is destroyed, so it can still be tested after the popup
    // has gone.
    const engine::Ref<engine::Node> preview = &Preview()->GetNode();
    Press(*preview);
    Press(*preview);
    ASSERT_TRUE(RunUntil([&] { return !fake->heard.empty(); }));
    Press(*preview);  // while it closes
    Settle(3);
    EXPECT_FALSE(preview);
    EXPECT_EQ(fake->paid.size(), 1u);
    EXPECT_EQ(fake->heard, Heard{"bought"});
    // Five were left and one was bought, so the card says 4; a purchase counted twice would say 3.
    EXPECT_TRUE(Shows("۴ عدد"));
}

TEST_F(Previews, APurchaseIsReportedAlsoWhenItWasClosedFromOutsideMeanwhile) {
    OpenFrom(Show(Daily({Thing<Avatar>("3")})));
    Press(Preview()->GetNode());
    foundation::Popups().CloseAllPopups();
    Settle(4);
    EXPECT_EQ(fake->paid.size(), 1u);
    EXPECT_EQ(fake->heard, Heard{"bought"});
}

TEST_F(Previews, AFailureReachesTheCardAsItIs) {
    fake->paymentResult = std::make_shared<payment::InsufficientGemPurchaseFailureResult>();
    OpenFrom(Show(Daily({Thing<Avatar>("3")})));
    Press(Preview()->GetNode());
    Settle(3);
    EXPECT_FALSE(Preview());
    ASSERT_EQ(fake->heard, Heard{"failed"});
    EXPECT_TRUE(fake->failure->Is<InsufficientGemPurchaseFailureResult>());
}

TEST_F(Previews, ItClosesWhenItsPackageMayHaveArrivedLate) {
    OpenFrom(Show(Offer(-10, 1000, 5)));
    foundation::Raise(payment::LatePurchaseDelivered());
    Settle();
    EXPECT_FALSE(Preview());
    EXPECT_TRUE(fake->paid.empty());
}

TEST_F(Previews, ADeclinedGiftLeavesItOpen) {
    Card& card = Show(Offer(-10, 1000, 5, GiftibiltyShopPackageAttribute{.IsGiftable = true}));
    SwitchTo<GiftingShopMode>();
    fake->confirms = false;
    OpenFrom(card);
    Press(Preview()->GetNode());
    Settle(3);
    EXPECT_TRUE(Preview());
    EXPECT_TRUE(fake->paid.empty());
}

TEST_F(Previews, AnEventPutsItsPartsBackInPlace) {
    OpenFrom(Show(Offer(-10, 1000, 5)));
    engine::Vec2& place = Preview()->GetNode().Named("Clock")->rect.position;
    // The clock is pushed away to x = 999 and its old position kept. The reference reads the live
    // value, so the comparison sees what the event wrote.
    const engine::Vec2 laidOut = std::exchange(place, {999, 0});
    Preview()->OnEvent(UpdateLayoutEvent());
    EXPECT_EQ(place, laidOut);
}

TEST_F(Previews, ItsClockRunsToZeroAndItsCounterFollowsTheCard) {
    // The offer ends in 8 seconds, so the 2 and 8 seconds waited below outlast it. The counter
    // then changes to the finished text although five pieces are left.
    OpenFrom(Show(Offer(-10, 8, 5)));
    const std::string first = TextOf("RemainingTimeText");
    EXPECT_TRUE(first.starts_with("۰۰:۰۰:۰۰:۰")) << first;
    EXPECT_TRUE(TextOf("TurnTitleText").starts_with("۵ "));
    Settle(2);
    EXPECT_NE(TextOf("RemainingTimeText"), first);
    Settle(8);
    EXPECT_EQ(TextOf("RemainingTimeText"), "۰۰:۰۰:۰۰:۰۰");
    EXPECT_EQ(TextOf("TurnTitleText"), MockedTextProvider::BuiltInText("offer_turn_is_finished_text"));
}

}  // namespace
}  // namespace shop
