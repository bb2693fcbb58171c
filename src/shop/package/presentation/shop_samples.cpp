/// Hand-made packages and items on a popup of the development console, for work on their looks without a server.
#include "engine/device/texts.h"
#include "engine/kernel/type.h"
#include "foundation/devtools/dev_options.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "shop/package/items/item_view_manager.h"
#include "shop/package/model/package_attributes.h"
#include "shop/package/presentation/presenter_registry_factory.h"
#include "shop/package/presentation/shop_adapters.h"
#include "shop/package/presentation/shop_presenters_orchestrator.h"
#include "shop/package/views/attribute_views.h"
#include "shop/package/views/vorn_asset_provider.h"
#include "ui/popups/base_popup.h"

using engine::Color;
using engine::Field;
using engine::Make;
using engine::Node;
using engine::Own;
using engine::Ref;
using engine::Task;
using engine::TypeOf;
using std::make_shared;

namespace shop {
namespace {

using SampleCoins = NormalCurrency<VirtualCurrency>;

template <class Kind> std::shared_ptr<Cost> SamplePrice(const char* currency, int amount) {
    return make_shared<NormalCost>(make_shared<NormalCurrency<Kind>>(currency, amount));
}

std::shared_ptr<Cost> ThreeVideos() {
    auto cost = make_shared<WatchAdCost>();
    cost->Amount = 3;
    return cost;
}

template <class Kind> ShopPackageItem SampleAsset(const char* slug) {
    return ShopPackageItem(make_shared<NormalAsset<Kind>>(slug, ItemVisualSlugAttribute{.Slug = slug}));
}

ShopPackageItem SampleCoinItem(int amount) { return ShopPackageItem(make_shared<SampleCoins>("coin", amount)); }

template <class Model> PackagePtr SamplePackage(std::shared_ptr<Cost> cost, std::vector<ShopPackageItem> items) {
    return make_shared<Model>(ShopPackageBadgeAttribute{.BadgeIdentifier = "hot_deal", .BadgeText = "پیشنهاد داغ"},
                              ShopPackagePurchaseButtonAttribute{.Cost = std::move(cost)},
                              ShopPackageItemsAttribute{.Items = std::move(items)});
}

PackagePtr Discounted(PackagePtr package, std::shared_ptr<Cost> cost) {
    package->Add(ShopPackageDiscountedCostAttribute{.Cost = std::move(cost)});
    package->Add(VisualConfigsAttribute());
    return package;
}

void AddSampleDetails(ShopPackageModel& package) {
    package.Add(ShopPackageSupporterAttribute{.SupporterType = "vip"});
    package.Add(
        ShopPackageInfoAttribute{.PackageInfoHeader = "بستهٔ نمونه", .PackageInfoDescription = "فقط برای دیدن."});
}

std::vector<PackagePtr> SmallSamples() {
    using Daily = DailyShopPackageModel;
    const auto listPrice = SamplePrice<VirtualCurrency>("coin", 22);
    const auto halfPrice = SamplePrice<VirtualCurrency>("coin", 11);
    const ShopPackageItem eggs(
        make_shared<NormalCurrency<CouponCurrency>>("egg_coupon", 55, ItemVisualSlugAttribute{.Slug = "egg"}));

    const PackagePtr coins =
        Discounted(SamplePackage<CurrencyShopPackageModel>(listPrice, {SampleCoinItem(100)}), halfPrice);
    coins->Add(ShopPackageWithBonusItemsAttribute{.Items = {SampleCoinItem(120)}});
    AddSampleDetails(*coins);
    return {coins,
            Discounted(SamplePackage<Daily>(SamplePrice<RealCurrency>("tooman", 22000), {SampleAsset<Avatar>("15")}),
                       SamplePrice<RealCurrency>("tooman", 11000)),
            Discounted(SamplePackage<Daily>(listPrice, {SampleAsset<Sticker>("ghost")}), halfPrice),
            SamplePackage<Daily>(make_shared<FreeCost>(), {SampleAsset<Sticker>("100")}),
            SamplePackage<Daily>(ThreeVideos(), {eggs}),
            SamplePackage<Daily>(ThreeVideos(), {eggs})};
}

PackagePtr LimitedSample(foundation::DateTime now) {
    using namespace std::chrono_literals;
    constexpr Color kBrown = Color::Hex(0xA52A2A);
    constexpr Color kChocolate = Color::Hex(0xD2691E);
    constexpr Color kCream = Color::Hex(0xEADEB3);
    const PackagePtr offer = SamplePackage<LimitedShopPackageModel>(
        ThreeVideos(),
        {SampleAsset<Avatar>("9"), SampleAsset<Avatar>("10"), SampleAsset<Sticker>("ghost"), SampleCoinItem(120)});
    AddSampleDetails(*offer);
    offer->Add(ShopPackageNameAttribute{.Name = "بستهٔ شب‌نشینی"});
    offer->Add(VisualConfigsAttribute(PackageNameFontColorAttribute{.FontColor = kBrown},
                                      LimitedTimerFontColorAttribute{.FontColor = kChocolate},
                                      PackageTurnFontColorAttribute{.FontColor = kCream},
                                      TimerTitlesAttribute{.VisibleUntilNextStateText = "به پایان رسید",
                                                           .OfferStartTimerTitle = "تا پایان",
                                                           .RemainingTimeTillNextOfferTitle = "تا نوبت بعد",
                                                           .OfferPreviewTimerText = "تا شروع"}));
    offer->Add(OfferTimeWindowAttribute{.StartTime = now + 1h, .EndTime = now + 2h});
    offer->Add(OfferTurnAttribute{.CurrentTurn = 1, .TotalTurn = 2});
    offer->Add(RemainingOfferCountAttribute{.RemainingCount = 23});
    return offer;
}

/// Presents seven packages with the built-in texts and the device's clock. They have no ids, so nothing can be bought.
class OrchestratorMain final : public engine::Component {
public:
    static const TypeOf<OrchestratorMain> type;
    void OnStart() override { PresentSamples().Forget(); }

private:
    Task<> PresentSamples() {
        co_await engine::RealSeconds(1);
        const auto assets = Make<VornAssetProvider>();
        const auto bus = Make<EventPropagatorImplementation>();
        const auto texts = Make<MockedTextProvider>();
        const auto clock = Make<MockedTimerProvider>();
        const auto wallet = Make<MockedWallet>();
        const auto logger = Make<ShopLoggerImplementation>();
        const auto cards = Make<ShopPackageVornViewFactory>();
        const auto orchestrator = Make<ShopPresentersOrchestrator>(*cards, *logger);
        const auto registries =
            Make<PresenterRegistryFactoryImplementation>(CardServices{.assetProvider = assets.get(),
                                                                      .globalEventPropagator = bus.get(),
                                                                      .textProvider = texts.get(),
                                                                      .timeProvider = clock.get(),
                                                                      .wallet = wallet.get()});
        orchestrator->SetPresenterRegistryFactory(*registries);

        std::vector<Task<>> presenting;
        for (const PackagePtr& sample : SmallSamples())
            presenting.push_back(orchestrator->Present(sample, {viewTransform}));
        presenting.push_back(orchestrator->Present(LimitedSample(clock->GetCurrenctTime()), {limitedViewTransform}));
        co_await engine::WhenAll(presenting);
        for (auto* card : GetNode().FindAll<ShopPackageVornView>())
            card->PlayShowingAnimation().Forget();

        const engine::Completion<> never;  // the locals above serve the cards until this component ends
        co_await never.Result();
    }

    Ref<Node> viewTransform;
    Ref<Node> limitedViewTransform;
};

/// Draws three items without a card, and the discount banner.
class ItemViewDemo final : public engine::Component {
public:
    static const TypeOf<ItemViewDemo> type;
    void OnStart() override {
        assetProvider_ = Make<VornAssetProvider>();
        const ItemViewManager items(*assetProvider_);
        items.Display(NormalAsset<Avatar>("1"), {{avatarContent}});
        items.Display(NormalAsset<Sticker>("1"), {{stickerContent}});
        items.Display(SampleCoins("coin", 1), {{currencyContent}});
        discountBanner->SetUpperText(engine::Texts::Get("shop_cards.sample_discount.upper"));
        discountBanner->SetLowerText(engine::Texts::Get("shop_cards.sample_discount.lower"));
    }

private:
    Ref<Node> avatarContent;
    Ref<Node> stickerContent;
    Ref<Node> currencyContent;
    Ref<DiscountBannerVornView> discountBanner;
    Own<AssetProvider> assetProvider_;
};

class Popup_ShopSamples final : public ui::BasePopup {
public:
    static const TypeOf<Popup_ShopSamples> type;
};

const TypeOf<OrchestratorMain> OrchestratorMain::type{
    "Shop.OrchestratorMain",
    {Field("viewTransform", &OrchestratorMain::viewTransform),
     Field("limitedViewTransform", &OrchestratorMain::limitedViewTransform)}};
const TypeOf<ItemViewDemo> ItemViewDemo::type{
    "Shop.ItemViewDemo",
    {Field("avatarContent", &ItemViewDemo::avatarContent), Field("stickerContent", &ItemViewDemo::stickerContent),
     Field("currencyContent", &ItemViewDemo::currencyContent), Field("discountBanner", &ItemViewDemo::discountBanner)}};
const TypeOf<Popup_ShopSamples> Popup_ShopSamples::type{"Shop.Popup_ShopSamples", {engine::Base<ui::BasePopup>()}};

void ShowSampleCards() { foundation::Popups().OpenPopup<Popup_ShopSamples>(); }

const devtools::DevelopmentOptionsDefinition kSampleCardOptions{"Shop.SampleCardOptions",
                                                                {{"Shop", "Sample Cards", ShowSampleCards}}};

}  // namespace
}  // namespace shop
