#include "shop/pages/sections/sample_sections.h"

#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "shop/package/model/package_attributes.h"
#include "shop/package/model/visual_configs.h"

namespace shop {
namespace {

constexpr const char* kSampleSticker = "ghost";

template <class Kind> std::shared_ptr<Cost> SamplePrice(const std::string& currency, int amount) {
    return std::make_shared<NormalCost>(std::make_shared<NormalCurrency<Kind>>(currency, amount));
}

template <class Model> PackagePtr SamplePackage(std::shared_ptr<Cost> cost, std::vector<ShopPackageItem> items) {
    return std::make_shared<Model>(ShopPackagePurchaseButtonAttribute{.Cost = std::move(cost)},
                                   VisualConfigsAttribute(), ShopPackageItemsAttribute{.Items = std::move(items)});
}

ShopPackageBadgeAttribute HotDeal(const std::string& text) {
    return {.BadgeIdentifier = "hot_deal", .BadgeText = text, .BadgeImageUrl = "badges/hot_deal"};
}

struct CurrencySample {
    int toman;  // 0: for a video
    int amount;
    int bonus = 0;
    const char* badge = nullptr;
    const char* supporter = nullptr;
};

Packages CurrencySamples(const std::string& currency, std::initializer_list<CurrencySample> samples) {
    const auto goods = [&](int amount) {
        return std::vector{ShopPackageItem(std::make_shared<NormalCurrency<VirtualCurrency>>(
            currency, amount, ItemVisualURLAttribute{.URL = "URLs"}))};
    };
    Packages packages;
    for (auto& sample : samples) {
        auto video = std::make_shared<WatchAdCost>();
        video->Amount = 3;
        auto package = SamplePackage<CurrencyShopPackageModel>(
            sample.toman ? SamplePrice<RealCurrency>("ت", sample.toman) : video, goods(sample.amount));
        if (sample.bonus) package->Add(ShopPackageWithBonusItemsAttribute{.Items = goods(sample.bonus)});
        if (sample.badge) package->Add(HotDeal(sample.badge));
        if (sample.supporter) package->Add(ShopPackageSupporterAttribute{.SupporterType = sample.supporter});
        packages.push_back(package);
    }
    return packages;
}

ShopPackageItem ShownAs(std::shared_ptr<Item> item, PresentationType presentation, const std::string& slug) {
    item->Add(ItemPresentationTypeAttribute{.PresentationType = presentation});
    item->Add(ItemVisualSlugAttribute{.Slug = slug});
    return ShopPackageItem(std::move(item));
}

template <class Goods, class... A> PackagePtr DailySample(int gems, const std::string& identifier, A... amount) {
    auto item =
        ShownAs(std::make_shared<Goods>(identifier, amount...), PresentationType::ImagePresentation, identifier);
    return SamplePackage<DailyShopPackageModel>(SamplePrice<VirtualCurrency>("gem", gems), {item});
}

PackagePtr LimitedSample() {
    using namespace std::chrono_literals;
    constexpr auto kAnimated = PresentationType::AnimationPresentation;
    constexpr auto kBrown = engine::Color::Hex(0xA52A2A), kChocolate = engine::Color::Hex(0xD2691E);
    auto package = SamplePackage<LimitedShopPackageModel>(
        SamplePrice<VirtualCurrency>("gem", 642),
        {ShownAs(std::make_shared<NormalCurrency<CouponCurrency>>("coupon_clown", 20), kAnimated, "100"),
         ShownAs(std::make_shared<NormalAsset<Sticker>>("sticker"), kAnimated, kSampleSticker),
         ShownAs(std::make_shared<NormalAsset<Avatar>>("avatar"), kAnimated, "89")});
    package->Add(ShopPackageSupporterAttribute{.SupporterType = "vip"});
    package->Add(ShopPackageNameAttribute{.Name = "آتیش زدم به مالم"});
    package->Add(HotDeal("پر سود ترین"));
    package->Add(
        ShopPackageInfoAttribute{.PackageInfoHeader = "داریم میزنیم", .PackageInfoDescription = "وایییییییییییییی"});
    const auto now = foundation::Utility::GetDateTimeUtc();
    package->Add(OfferTimeWindowAttribute{.StartTime = now + 1h, .EndTime = now + 2h});
    package->Add(OfferTurnAttribute{.CurrentTurn = 1, .TotalTurn = 2});
    package->Add(RemainingOfferCountAttribute{.RemainingCount = 23});

    auto& looks = *package->GetAttribute<VisualConfigsAttribute>();
    looks.Add(PackageNameFontColorAttribute{.FontColor = kBrown});
    looks.Add(LimitedTimerFontColorAttribute{.FontColor = kChocolate});
    looks.Add(PackageTurnFontColorAttribute{.FontColor = engine::Color::Hex(0xEADEB3)});
    looks.Add(TimerTitlesAttribute{{}, "منتظرش باش", "زمان باقی مانده:", "شروع تا بعدی:", "نمیدونم این چیه"});
    return package;
}

}  // namespace

void PresentSamples(CurrencyShopSectionPresenter& presenter, const ShopSectionControllerData& sectionData) {
    const Packages gems = CurrencySamples("gem", {{0, 2},
                                                  {44900, 30},
                                                  {99000, 65, 70},
                                                  {199000, 155, 200},
                                                  {499000, 310, 450, "محبوب ترین", "vip"},
                                                  {999000, 625, 1000}});
    const Packages coins = CurrencySamples("coin", {{0, 10},
                                                    {44900, 250},
                                                    {99000, 750, 850, "به صرفه ترین"},
                                                    {199000, 1900, 2500},
                                                    {499000, 5000, 7000},
                                                    {999000, 10000, 20000, nullptr, "vip"}});
    presenter.Present(gems, sectionData).Forget();
    presenter.Present(coins, sectionData).Forget();
}

void PresentSamples(DailyShopSectionPresenter& presenter, const ShopSectionControllerData& sectionData) {
    using Face = NormalAsset<Avatar>;
    using Decal = NormalAsset<Sticker>;
    using Coupon = NormalCurrency<CouponCurrency>;
    const auto present = [&](const std::string& title, const Packages& packages) {
        presenter.Present(packages, sectionData, {std::chrono::days(1), title}).Forget();
    };
    present("آواتار چرخشی", {DailySample<Face>(200, "1"), DailySample<Face>(500, "12"), DailySample<Face>(0, "67")});
    present("استیکر چرخشی", {DailySample<Decal>(50, kSampleSticker), DailySample<Decal>(25, kSampleSticker),
                             DailySample<Decal>(50, kSampleSticker)});
    present("آیتم بازی چرخشی", {DailySample<Coupon>(50, "coupon-money", 1), DailySample<Coupon>(65, "coupon-tape", 2),
                                DailySample<Coupon>(51, "coupon-clown", 7)});
}

void PresentSamples(LimitedShopSectionPresenter& presenter, const ShopSectionControllerData& sectionData) {
    constexpr std::size_t kOffers = 6;
    presenter.Present(Packages(kOffers, LimitedSample()), sectionData).Forget();
}

ShopSectionData MockShopSectionGateway::GetData() {
    return {{{.Slug = "currency-section", .Priority = 3, .Title = "Currency", .PackagesCount = 6},
             {.Slug = "daily-section", .Priority = 2, .Title = "Daily", .PackagesCount = 6},
             {.Slug = "limited-section", .Priority = 1, .Title = "Limited", .PackagesCount = 6},
             {.Slug = "season-pass-section",
              .Priority = 4,
              .Title = "Season Pass",
              .SectionStatus = SectionStatus::ComingSoon,
              .PackagesCount = 5}}};
}

void MockedLoadingController::ShowLoading() { foundation::LogInfo("MockedLoadingController.ShowLoading()"); }
void MockedLoadingController::HideLoading() { foundation::LogInfo("MockedLoadingController.HideLoading()"); }

}  // namespace shop
