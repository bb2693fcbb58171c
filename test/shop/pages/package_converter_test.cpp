/*
 * Feeds server documents for shop packages and limited offers through the two model adapters and
 * checks the package models that come out: their order, costs, items, offer limits and theme, and
 * the rewards shown after a purchase. The documents start from one valid coin package and replace
 * some of its members, so a case shows just what differs. A faulty package is expected to be
 * dropped with one logged error while its neighbours survive.
 */
#include "shop/pages/packages/package_converter.h"

#include "inventory/screen/server/emote_catalogue.h"
#include "shop/package/model/package_attributes.h"
#include "shop/package/model/visual_configs.h"
#include "shop/pages/config/shop_configuration.h"
#include "shop/pages/results/purchase_result_presenter.h"
#include "test/support/net_test.h"

namespace {

using engine::Json;
using namespace shop;
using namespace std::chrono_literals;

struct PackageConverterTest : test::NetTest {
    /// A document with some members replaced; their keys may be dotted paths.
    static Json With(const char* document, const std::string& changes) {
        Json changed = Json::Parse(document);
        const Json members = Json::Parse(changes);
        // A dotted key such as "price_unit.monetary_type" changes one nested member and leaves its
        // siblings alone, while a plain "price_unit" replaces the whole object.
        for (auto& [key, value] : members.Members())
            engine::record::Put(changed, key, value);
        return changed;
    }
    static Json Coins(const std::string& changes = "{}") {
        return With(R"({"id": 1, "type": 0, "price": 100, "display_price": 100, "sku": "c1",
            "price_unit": {"monetary_type": "in_app", "name": "Gem"},
            "items": [{"amount": 1200, "display_amount": 1200,
                       "currency": {"type": 0, "monetary_type": "in_app", "name": "coin"}}]})",
                    changes);
    }
    // The first argument changes the offer around the package, the second the package inside it.
    // By default the start time is text and the end time a number, so a plain offer covers both
    // spellings.
    static Json Offer(const std::string& changes = "{}", const std::string& packageChanges = "{}") {
        Json package = Coins(R"({"type": 6, "image.fa.texts.package_title": "Yalda"})");
        Json offer = With(R"({"start_offer_at": "1000", "end_offer_at": 2000})", changes);
        offer.Set("advanced_offer_shop_package", With(package.Text().c_str(), packageChanges));
        return offer;
    }
    static Packages Section(std::initializer_list<Json> packages) {
        return CurrencyAndRotationalShopPackageModelAdapter::CreateModel(
            {.ShopPackages = engine::FromJson<std::vector<ShopPackageDto>>(Json::Array(packages))});
    }
    static Packages Offers(std::initializer_list<Json> offers) {
        return LimitedOfferShopPackageModelAdapter::CreateModel(
            {engine::FromJson<std::vector<LimitedOfferShopPackageDto>>(Json::Array(offers))});
    }
    static std::vector<int> Ids(const Packages& packages) {
        std::vector<int> ids;
        for (auto& package : packages)
            ids.push_back(package->GetAttribute<ShopPackageIdAttribute>()->Id);
        return ids;
    }
    // Works for a NormalCost; a free package has to be checked through its Cost instead. The
    // reference leads into what the package holds, so the package list must be kept in a local
    // while it is used.
    template <class Attribute> static const Currency& PriceOf(const PackagePtr& package) {
        return *package->GetAttribute<Attribute>()->Cost->template As<NormalCost>()->Currency;
    }
    // The attribute can be chosen because a package with a bonus has a second item list beside its
    // ordinary one.
    template <class Attribute = ShopPackageItemsAttribute> static const Item& FirstItem(const PackagePtr& package) {
        return *package->GetAttribute<Attribute>()->Items.at(0).Item;
    }
};

TEST_F(PackageConverterTest, PackagesComeByPriorityAndKeepTheServersOrderOnTies) {
    // Priorities 3, 1, 1 give 2, 3, 1: the smaller number goes first, and 2 stays ahead of 3
    // because it was sent first. The package of type 5 gets no place in the list.
    EXPECT_EQ(Ids(Section({Coins(R"({"id": 1, "priority": 3})"), Coins(R"({"id": 2, "priority": 1})"),
                           Coins(R"({"id": 3, "priority": 1})"), Coins(R"({"id": 4, "type": 5})")})),
              (std::vector{2, 3, 1}));
    // The offer without a priority precedes the one with -2, so a negative number doesn't pull an
    // offer to the front. The package of type 3 and the empty offer yield nothing.
    EXPECT_EQ(Ids(Offers({Offer("{}", R"({"id": 1, "priority": -2})"), Offer("{}", R"({"id": 2})"),
                          Offer("{}", R"({"id": 3, "type": 3})"), Json::Object()})),
              (std::vector{2, 1}));
}

TEST_F(PackageConverterTest, ABadPackageCostsOnlyItself) {
    // Each pair holds the change that breaks the package and a part of the message it must log.
    // "Real" fails although "real" is accepted further down, so the spelling of the monetary type
    // matters.
    const std::pair<const char*, const char*> cases[] = {
        {R"({"type": null})", "type is required"},
        {R"({"price_unit": null})", "PriceUnit is required"},
        {R"({"price_unit.monetary_type": "Real"})", "Unsupported currency type: Real"},
        {R"({"display_price": 1e18})", "too large"},
        {R"({"items": [{"amount": 1}]})", "currency is required"},
        {R"({"theme_override": {"visual_context": {"en": {}}}})", "'fa'"}};
    for (auto [changes, error] : cases) {
        // The broken package stands before the intact one, which shows that the conversion goes on
        // after a failure.
        EXPECT_EQ(Ids(Section({Coins(changes), Coins(R"({"id": 2})")})), std::vector{2}) << changes;
        // Taking the errors also empties the log; otherwise the count of one would fail from the
        // second round on.
        const auto logged = TakeErrors();
        ASSERT_EQ(logged.size(), 1u) << changes;
        EXPECT_TRUE(logged[0].find(error) != std::string::npos) << logged[0];
    }
}

TEST_F(PackageConverterTest, ABadOfferCostsOnlyItself) {
    // These cases hold whole offers instead of texts, because a change may belong to the offer or
    // to the package within it.
    const std::pair<Json, const char*> cases[] = {
        {Offer(R"({"end_offer_at": null})"), "Offer start and end data is required"},
        {Offer(R"({"next_offer_time": "soon"})"), "no time"},
        {Offer("{}", R"({"items": []})"), "Shop package items data is required"},
        {Offer("{}", R"({"image.fa.texts": {}})"), "Package name data is required"},
        {Offer("{}", R"({"id": null})"), "id is required"},
        {Offer("{}", R"({"items": [{"amount": 1, "currency": {"type": 9}}]})"), "Unsupported asset type: 9"},
        {Offer("{}", R"({"theme_override.visual_context.fa.fonts.package_title_text_color": "12345G"})"), ""}};
    for (auto& [offer, error] : cases) {
        EXPECT_EQ(Ids(Offers({offer, Offer("{}", R"({"id": 2})")})), std::vector{2}) << offer.Text();
        const auto logged = TakeErrors();
        ASSERT_EQ(logged.size(), 1u) << offer.Text();
        EXPECT_TRUE(logged[0].find(error) != std::string::npos) << logged[0];
    }
    // Here the exception leaves the whole call and no list comes back, unlike the cases above,
    // where the faulty offer alone is lost.
    EXPECT_THROW(Offers({Offer("{}", R"({"display_price": null})")}), engine::JsonError) << "it would read as free";
}

TEST_F(PackageConverterTest, TheButtonHasTheListPriceAndTheDiscountWhatIsPaid) {
    // In order: a list price above what is paid, a list price below it, a free package, and one
    // sold for real money.
    const auto packages =
        Section({Coins(R"({"display_price": 120.9})"), Coins(R"({"price": 120})"),
                 Coins(R"({"price": 0, "display_price": 0})"), Coins(R"({"price_unit.monetary_type": "real"})")});
    // 120.9 becomes 120, so the fraction is cut and not rounded. The identifier is in lower case
    // for comparing, while the slug keeps the server's spelling.
    const Currency& listed = PriceOf<ShopPackagePurchaseButtonAttribute>(packages[0]);
    EXPECT_EQ(listed.Amount, 120);
    EXPECT_EQ(listed.Identifier, "gem");
    EXPECT_EQ(listed.GetAttribute<ItemVisualSlugAttribute>()->Slug, "Gem");
    EXPECT_EQ(PriceOf<ShopPackageDiscountedCostAttribute>(packages[0]).Amount, 100);
    EXPECT_FALSE(packages[0]->HasAttribute<ShopPackageSkuAttribute>());
    // 120 is paid against a list price of 100, which is no discount, so the attribute is absent.
    EXPECT_FALSE(packages[1]->HasAttribute<ShopPackageDiscountedCostAttribute>());
    EXPECT_TRUE(packages[2]->GetAttribute<ShopPackagePurchaseButtonAttribute>()->Cost->Is<FreeCost>());
    // The first package has the same sku in its document but doesn't carry it, since it costs
    // gems; the sku goes with a real price.
    EXPECT_EQ(packages[3]->GetAttribute<ShopPackageSkuAttribute>()->Sku, "c1");
}

TEST_F(PackageConverterTest, ItemsCarryTheirBonusTheirEmoteAndTheirLoan) {
    using Emotes = std::vector<inventory::EmoteCatalogue::Emote>;
    // The catalogue is a shared instance, so its list is replaced before the packages are
    // converted. "tomato_coupon" has to find "Tomato_Coupon" regardless of case and then show the
    // emote "tomato".
    inventory::EmoteCatalogue::Get().list = [] { return Emotes{{"tomato", "Tomato_Coupon"}}; };
    const auto packages = Section({
        Coins(R"({"items": [{"amount": 12, "display_amount": 10, "currency": {"monetary_type": "in_app"}}]})"),
        Coins(R"({"type": 8, "items": [{"amount": 2, "display_amount": 2, "currency": {"name": "tomato_coupon"}}]})"),
        Coins(R"({"type": 1, "items": [{"possession_duration": "3 04:00:00", "currency": {"image": {"Id": 7}}}]})"),
    });
    // 12 are given and 10 displayed: the ordinary list holds the full amount and the bonus list
    // the displayed one. With equal amounts, as in the next package, there is no bonus list.
    EXPECT_EQ(FirstItem(packages[0]).As<Currency>()->Amount, 12);
    EXPECT_EQ(FirstItem<ShopPackageWithBonusItemsAttribute>(packages[0]).As<Currency>()->Amount, 10);
    EXPECT_FALSE(packages[1]->HasAttribute<ShopPackageWithBonusItemsAttribute>());
    EXPECT_EQ(FirstItem(packages[1]).GetAttribute<ItemVisualSlugAttribute>()->Slug, "tomato");
    EXPECT_TRUE(FirstItem(packages[2]).Is<NormalAsset<Avatar>>());
    // "3 04:00:00" is three days and four hours, 3 * 24 + 4 = 76 hours.
    EXPECT_EQ(FirstItem(packages[2]).GetAttribute<LoanItemAttribute>()->Duration, 76h);

    // No loan comes from a zero duration, words, hours of 24 or more, a doubled space or a sign.
    for (auto text : {"", "00:00:00", "0 00:00:00", "3 days", "24:00:00", "3  04:00:00", "-1 04:00:00", "104:00:00"})
        EXPECT_FALSE(ParseLoanDuration(text)) << text;
    // The days may be left out: one minute and thirty seconds are 90 s.
    EXPECT_EQ(ParseLoanDuration("00:01:30"), 90s);
}

TEST_F(PackageConverterTest, AnOfferHasItsWindowItsLimitsAndTheShopsThemeUnlessItBringsItsOwn) {
    // The shop's theme has to be registered and initialized before the offers are converted, as
    // they fall back on it.
    foundation::ServiceLocator::Register(engine::Make<ShopConfigurationProvider>())
        .Initialize(engine::FromJson<ShopCommonConfigurationDto>(With("{}", R"({
            "theme.visual_context.fa.limited_offer_section_theme": {
                "fonts": {"package_amount_text_outline_color": "#FF0000"},
                "images": {"package_background_image_url": "shop.png", "item_background_image_url": "frame.png"}}})")));
    const auto offers =
        Offers({Offer(R"({"total_use_limit": 10, "per_player_use_limit": 3, "buy_count": 1})",
                      R"({"items": [{"amount": 1, "priority": 2, "currency": {"type": 2, "name": "second"}},
                             {"amount": 1, "currency": {"type": 4, "name": "first"},
                              "client_content_config": {"languages": {"fa": {"item_frame_background_url": "own.png"}}}}]})"),
                Offer(R"({"total_use_limit": -1})", R"({"theme_override.visual_context.fa": null})")});

    EXPECT_EQ(offers[0]->GetAttribute<OfferTimeWindowAttribute>()->EndTime.time_since_epoch(), 2000s);
    // Three per player less the one already bought leaves 2, which is below the total of 10.
    EXPECT_EQ(offers[0]->GetAttribute<PlayerPurchasesAttribute>()->PlayerPurchasedLimitCount, 2);
    EXPECT_EQ(GetVisualConfig<PackageBackgroundImageVisualAttribute>(*offers[0])->BackgroundImageUrl, "shop.png");
    const Item& chair = FirstItem(offers[0]);
    // The item without a priority goes before the one with 2, although the server sent it second.
    EXPECT_EQ(chair.Identifier, "first");
    // The fallback works value by value: the frame is the item's own, while the font colour still
    // comes from the shop.
    EXPECT_EQ(chair.GetAttribute<ItemFrameVisualURLAttribute>()->URL, "own.png");
    EXPECT_EQ(chair.GetAttribute<ItemFrameAmountFontColorAttribute>()->FontColor, engine::Color::Hex(0xFF0000));

    // -1 stands for no limit, so neither limit attribute appears.
    EXPECT_FALSE(offers[1]->HasAttribute<PlayerPurchasesAttribute>());
    EXPECT_FALSE(offers[1]->HasAttribute<RemainingOfferCountAttribute>());
    // Even a null "fa" in the offer's own theme keeps the shop's background out.
    EXPECT_FALSE(GetVisualConfig<PackageBackgroundImageVisualAttribute>(*offers[1]));
}

TEST_F(PackageConverterTest, ABoughtPackageBecomesItsRewards) {
    const auto offers = Offers({Offer("{}", R"({"support_type": "vip", "items": [
        {"amount": 100, "currency": {"type": 0, "monetary_type": "in_app", "name": "Coin"}},
        {"amount": 5, "currency": {"type": 0, "monetary_type": "real", "name": "toman"}},
        {"amount": 0, "currency": {"type": 3, "name": "egg"}},
        {"amount": 1, "possession_duration": "01:00:00", "currency": {"type": 1, "image": {"id": "7"}}}]})")});
    const auto shown = ShopPackageRewardMapper::Map(*offers.at(0));

    using namespace rewards;
    // Four items give two rewards, since the toman are real money and the egg has amount 0. The
    // third comes from support_type, not from an item, and has no destination.
    ASSERT_EQ(shown.size(), 3u);
    EXPECT_EQ(shown[0].Reward, RewardItem(CurrencyRewardItem("coin", 100)));
    EXPECT_EQ(shown[0].Destination->Value, "coin");
    EXPECT_EQ(shown[1].Reward,
              RewardItem(AssetRewardItem("7", rewards::AssetType::Avatar, {LoanDurationAttribute(1h)})));
    EXPECT_EQ(shown[2].Reward, RewardItem(SupporterRewardItem("vip")));
    EXPECT_FALSE(shown[2].Destination);
}

}  // namespace
