/*
 * Loads the shop's lists of sections and packages from the server and turns them into models, with
 * a caching rule chosen for each list. A requester is put together from a request type, a
 * conversion function and a cache policy: it tries the cache, asks the server only when that
 * yields nothing, stores the DTO and converts it. ServerShelf uses the same parts with policies
 * that skip the reading, to look up one package in a fresh list.
 */
#include "shop/pages/requests/shop_requesters.h"

#include "engine/kernel/strings.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/application/feature_level_cache_scheduler.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/utility.h"
#include "net/http/main_server_request.h"
#include "shop/package/model/package_attributes.h"
#include "shop/package/model/visual_configs.h"
#include "shop/pages/packages/package_converter.h"
#include "shop/pages/requests/version_cache.h"

namespace shop {

using engine::Task;
using foundation::ServiceLocator;

namespace {

// The list of sections

struct AdRewardItem {
    int Amount = 0;
    std::string CurrencyName, ImageUrl;
    // A dotted name reaches into a nested object: CurrencyName is the name inside currency.
    FIELDS(kSnakeCase, kIgnoreCase, Amount, (CurrencyName, "currency.name"), ImageUrl)
};

struct AdReward {
    int Id = 0;
    std::vector<AdRewardItem> Items;
    FIELDS(kIgnoreCase, Id, Items)
};

struct ImagesConfig {
    std::string SelectedIconUrl, DeselectedIconUrl, SelectedBackgroundImage, DeselectedBackgroundImage;
    FIELDS(kSnakeCase, SelectedIconUrl, DeselectedIconUrl, SelectedBackgroundImage, DeselectedBackgroundImage)
};

struct ResultItem {
    std::string Slug, State, Title;
    int Priority = 0, PackageCount = 0;
    ImagesConfig Images;
    std::vector<AdReward> AdRewards;
    std::map<std::string, LanguageMap<VisualConfigDto>> AdConfig;  // by the reward's id
    // Title and images come from the Persian part of the config only, while AdConfig keeps its
    // languages until BackgroundOf picks one.
    FIELDS(kSnakeCase, Slug, State, Priority, PackageCount, (Title, "config.fa.texts.section_title"),
           (Images, "config.fa.images"), AdRewards, AdConfig)
};

struct ShopSectionsDtos {
    std::vector<ResultItem> Results;
    FIELDS(kSnakeCase, kRequired, Results)
};

// Sections keep the server's order; Priority is passed on without sorting. The selected images
// fill the plain fields and the deselected ones the Deactive fields.
struct ShopSectionModelAdapter {
    static ShopSectionData CreateModel(const ShopSectionsDtos& dtos) {
        ShopSectionData data;
        for (auto& section : dtos.Results)
            data.Sections.push_back({.Slug = section.Slug,
                                     .Priority = section.Priority,
                                     .Title = section.Title,
                                     .DeactiveIcon = section.Images.DeselectedIconUrl,
                                     .Icon = section.Images.SelectedIconUrl,
                                     .DeactiveBackgroundImage = section.Images.DeselectedBackgroundImage,
                                     .BackgroundImage = section.Images.SelectedBackgroundImage,
                                     .SectionStatus = StatusOf(engine::Lower(section.State)),
                                     .PackagesCount = section.PackageCount,
                                     .AdsShopPackages = CreateAdPackages(section)});
        return data;
    }

private:
    // Expects lower case, which the caller sees to: "Enabled" arrives as "enabled" and gives
    // Available. An unknown or empty state gives Unavailable.
    static SectionStatus StatusOf(const std::string& state) {
        if (state == "enabled") return SectionStatus::Available;
        return state == "coming_soon" ? SectionStatus::ComingSoon : SectionStatus::Unavailable;
    }

    static Packages CreateAdPackages(const ResultItem& section) {
        Packages packages;
        // The package is built inside the callback, so that an exception from CreateAdPackage is
        // raised within TryAddPackage, for this one reward.
        for (auto& reward : section.AdRewards)
            TryAddPackage(packages, [&] { return CreateAdPackage(reward, BackgroundOf(section, reward)); });
        return packages;
    }

    // The config is keyed by text, so reward 7 is looked up as "7". A reward without an entry,
    // without a Persian one, or with an empty one has no background of its own.
    static OptionalText BackgroundOf(const ResultItem& section, const AdReward& reward) {
        const auto languages = section.AdConfig.find(std::to_string(reward.Id));
        if (languages == section.AdConfig.end()) return std::nullopt;
        const auto theme = languages->second.find(kPersianKey);
        if (theme == languages->second.end() || !theme->second) return std::nullopt;
        return theme->second->Images.PackageBackgroundImageUrl;
    }

    static PackagePtr CreateAdPackage(const AdReward& reward, const OptionalText& background) {
        // Guards front() below. Only the first item becomes goods; further items of the reward are
        // ignored.
        if (reward.Items.empty()) throw std::invalid_argument("A video's reward needs an item");
        const AdRewardItem& item = reward.Items.front();
        auto goods = std::make_shared<NormalCurrency<VirtualCurrency>>(engine::Lower(item.CurrencyName), item.Amount,
                                                                       ItemVisualURLAttribute{.URL = item.ImageUrl});
        auto cost = std::make_shared<WatchAdCost>();
        // The number of ads and the time of the next one come from the game's own data, not from
        // the section. They are read at each conversion, so a section list served from the cache
        // still gets their present values.
        cost->Amount = foundation::Data<foundation::AdsCount>();
        cost->NextAdTime = foundation::Utility::GetDateTime(foundation::Data<foundation::NextAvailableAd>());
        VisualConfigsAttribute looks;
        // Without a background nothing is added, rather than an attribute with an empty address.
        if (background) looks.Add(PackageBackgroundImageVisualAttribute{.BackgroundImageUrl = *background});
        return std::make_shared<CurrencyShopPackageModel>(
            GiftibiltyShopPackageAttribute{.IsGiftable = false}, ShopPackageIdAttribute{.Id = reward.Id},
            ShopPackagePurchaseButtonAttribute{.Cost = cost}, std::move(looks),
            ShopPackageItemsAttribute{.Items = {ShopPackageItem(goods)}});
    }
};

// Requests

const std::string& MarketName() {
    // Looked up whenever a currency or rotational request is built, which CachingRequester does
    // anew for each one it sends.
    auto& application = ServiceLocator::Find<foundation::ApplicationMetaDataContainer>();
    return application.GetMetaDataConfig().marketVerificationCodeName;
}

struct ShopSectionsGetterRequest : net::Request<ShopSectionsDtos> {
    ShopSectionsGetterRequest() : Request(GET, "/api/shop/section/") {}
    // Nothing to change here, but CachingRequester calls ToDto on each request type and takes the
    // type of its cached DTO from it.
    static ShopSectionsDtos ToDto(ShopSectionsDtos response) { return response; }
};

struct CurrencyShopPackagesGetterRequest : net::Request<engine::ReadableItems<ShopPackageDto>> {
    CurrencyShopPackagesGetterRequest() : Request(GET, Path("/api/shop/package/grouped?market={}", MarketName())) {}
    // Wrapped in the DTO that the rotational request also uses, so that one adapter converts both.
    // The rotation time stays unset.
    static CurrencyAndRotationalShopPackagesDto ToDto(engine::ReadableItems<ShopPackageDto> response) {
        return {.ShopPackages = std::move(response)};
    }
};

struct RotationalShopPackagesDto {
    engine::ReadableItems<ShopPackageDto> Packages;
    std::string NextRotation;
    FIELDS(kSnakeCase, kRequired, Packages, (NextRotation, "info.next_rotation"))
};

struct RotationalShopPackagesGetterRequest : net::Request<RotationalShopPackagesDto> {
    RotationalShopPackagesGetterRequest()
        : Request(GET, Path("/api/shop/package/rotational?market={}", MarketName())) {}
    static CurrencyAndRotationalShopPackagesDto ToDto(RotationalShopPackagesDto response) {
        return {.nextRotate = response.NextRotation, .ShopPackages = std::move(response.Packages)};
    }
};

struct LimitedOfferShopPackageGetterRequest : net::Request<std::vector<LimitedOfferShopPackageDto>> {
    LimitedOfferShopPackageGetterRequest() : Request(GET, "/api/shop/package/shop/advanced-offer/") {}
    // The server answers with a bare array; the wrapper gives it the type that LimitedOffersOf
    // takes.
    static LimitedOfferShopPackagesDto ToDto(std::vector<LimitedOfferShopPackageDto> response) {
        return {std::move(response)};
    }
};

// Caches

struct VersionCache {
    net::FeatureConfigType type;

    // With no copy for this feature type the DTO stays empty, and that sends the requester to the
    // server.
    template <class Dto> void Read(std::optional<Dto>& dto) const { dto = CurrentCopyOf<Dto>(type); }
    template <class Dto> void Write(const Dto& dto) const { CacheForVersion(type, dto); }
};

/// Serves only a request that is repeated at once.
struct OneSecondCache {
    const char* key;

    // Leaves the DTO empty when the scheduler offers no text or the text can't be parsed.
    template <class Dto> void Read(std::optional<Dto>& dto) const {
        const auto text = Scheduler().ShouldUseCachedDataAndIfYesIncludeDataInResponse(key);
        try {
            if (text) dto = engine::FromJson<Dto>(engine::Json::Parse(*text));
        } catch (const engine::JsonError&) {}  // a damaged copy is loaded anew
    }
    template <class Dto> void Write(const Dto& dto) const {
        Scheduler().ScheduleCacheWithATimespan(std::chrono::seconds(1), key, engine::ToJson(dto).Text());
    }
    static foundation::FeatureLevelCacheScheduler& Scheduler() {
        return ServiceLocator::Find<foundation::FeatureLevelCacheScheduler>();
    }
};

/// Asks the server each time, and leaves the answer to the others.
template <class Cache> struct Renewed : Cache {
    // Hides the Read of the base and inherits its Write, so a fresh answer replaces the copy that
    // requesters with the plain cache will read.
    template <class Dto> void Read(std::optional<Dto>&) const {}
};

struct NoCache {
    template <class Dto> void Read(std::optional<Dto>&) const {}
    template <class Dto> void Write(const Dto&) const {}
};

// Requesters: a request, a cache and a conversion

ShopRequesterResult<ShopSectionData> SectionsOf(const ShopSectionsDtos& dto) {
    return {ShopSectionModelAdapter::CreateModel(dto), {}};
}

ShopRequesterResult<Packages> CurrencyPackagesOf(const CurrencyAndRotationalShopPackagesDto& dto) {
    // The DTO is also handed on as JSON text, made the same way whether it came from the cache or
    // the server. SectionsOf hands on none.
    return {CurrencyAndRotationalShopPackageModelAdapter::CreateModel(dto), engine::ToJson(dto).Text()};
}

ShopRequesterResult<RotationalShopPackagesData> RotationOf(const CurrencyAndRotationalShopPackagesDto& dto) {
    return {RotationalShopPackagesData{CurrencyAndRotationalShopPackageModelAdapter::CreateModel(dto), dto.nextRotate},
            engine::ToJson(dto).Text()};
}

ShopRequesterResult<Packages> LimitedOffersOf(const LimitedOfferShopPackagesDto& dto) {
    return {LimitedOfferShopPackageModelAdapter::CreateModel(dto), engine::ToJson(dto).Text()};
}

// Kind is the interface being implemented and supplies Result. Request supplies the call and
// ToDto, convert makes the result from the DTO, and Cache needs a Read that may fill an optional
// and a Write.
template <class Kind, class Request, auto convert, class Cache> class CachingRequester final : public Kind {
public:
    explicit CachingRequester(Cache cache) : cache_(cache) {}

    Task<typename Kind::Result> SendRequest() override {
        std::optional<decltype(Request::ToDto({}))> dto;
        cache_.Read(dto);
        // A hit is converted anew, so callers get newly built models and not ones shared through
        // the cache.
        if (dto) co_return convert(*dto);

        auto response = co_await Request().Send();
        // A failed request gives a result without data and writes nothing, so the next call asks
        // again and an older copy isn't overwritten.
        if (!response) co_return typename Kind::Result();
        dto = Request::ToDto(std::move(*response));
        cache_.Write(*dto);
        co_return convert(*dto);
    }

private:
    Cache cache_;
};

template <class Cache>
using SectionsRequester = CachingRequester<ShopSectionsGetterRequester, ShopSectionsGetterRequest, SectionsOf, Cache>;
template <class Cache>
using CurrencyRequester =
    CachingRequester<CurrencyShopPackagesGetterRequester, CurrencyShopPackagesGetterRequest, CurrencyPackagesOf, Cache>;
template <class Cache>
using RotationRequester =
    CachingRequester<RotationalShopPackagesGetterRequester, RotationalShopPackagesGetterRequest, RotationOf, Cache>;
using NormalRotationalShopPackagesGetterRequester = RotationRequester<OneSecondCache>;
using NormalLimitedOfferShopPackageGetterRequester =
    CachingRequester<LimitedOfferShopPackageGetterRequester, LimitedOfferShopPackageGetterRequest, LimitedOffersOf,
                     NoCache>;

using NormalShopSectionsGetterRequester = SectionsRequester<VersionCache>;
using NormalCurrencyShopPackagesGetterRequester = CurrencyRequester<VersionCache>;

using NormalShopGiftingSectionsGetterRequester = SectionsRequester<OneSecondCache>;
using NormalCurrencyGiftingShopPackagesGetterRequester = CurrencyRequester<OneSecondCache>;
using NormalRotationalGiftingShopPackagesGetterRequester = NormalRotationalShopPackagesGetterRequester;
using NormalLimitedOfferGiftingShopPackageGetterRequester = NormalLimitedOfferShopPackageGetterRequester;

// Must equal the rotational key in ForNormalMode. If they differed, ServerShelf would renew a copy
// that the normal shop doesn't read.
constexpr const char* kRotationKey = "rotational_shop_packages_data_cache";

}  // namespace

// The answer has three forms: an empty optional when the list couldn't be loaded, an optional
// holding null when the list lacks the id, and otherwise the package from the list. Callers must
// keep the first two apart. Packages are matched by id, so each one needs a
// ShopPackageIdAttribute.
std::optional<PackagePtr> FindIn(const std::optional<Packages>& packages, const PackagePtr& shown) {
    const auto idOf = [](const PackagePtr& package) { return package->GetAttribute<ShopPackageIdAttribute>()->Id; };
    if (!packages) return std::nullopt;
    const auto found = std::ranges::find(*packages, idOf(shown), idOf);
    return found == packages->end() ? nullptr : *found;
}

// Fills three of the four requesters. The one for sections stays unset, so Find must not use it.
ServerShelf::ServerShelf()
    : requesters_{.currency = engine::Make<CurrencyRequester<Renewed<VersionCache>>>(
                      Renewed<VersionCache>{{net::FeatureConfigType::ShopCurrencyPackages}}),
                  .rotational =
                      engine::Make<RotationRequester<Renewed<OneSecondCache>>>(Renewed<OneSecondCache>{{kRotationKey}}),
                  .limited = engine::Make<NormalLimitedOfferShopPackageGetterRequester>(NoCache())} {}

// The kind of the shown package decides which single list is requested. It is taken by value, so
// that it stays alive while the request is awaited.
Task<std::optional<PackagePtr>> ServerShelf::Find(PackagePtr shown) {
    if (shown->Is<LimitedShopPackageModel>())
        co_return FindIn((co_await requesters_.limited->SendRequest()).data, shown);
    // Whatever is neither limited nor daily is looked for among the currency packages.
    if (!shown->Is<DailyShopPackageModel>())
        co_return FindIn((co_await requesters_.currency->SendRequest()).data, shown);
    const auto rotation = (co_await requesters_.rotational->SendRequest()).data;
    // A rotation that failed to load gives an empty optional, not null, which would mean that the
    // package is gone.
    co_return rotation ? FindIn(rotation->ShopPackages, shown) : std::nullopt;
}

ShopRequesters ShopRequesters::ForNormalMode() {
    using engine::Make;
    using enum net::FeatureConfigType;
    // Sections and currency packages are kept by version, the rotation for a second, and limited
    // offers not at all.
    return {.sections = Make<NormalShopSectionsGetterRequester>(VersionCache{ShopSections}),
            .currency = Make<NormalCurrencyShopPackagesGetterRequester>(VersionCache{ShopCurrencyPackages}),
            .rotational = Make<NormalRotationalShopPackagesGetterRequester>(
                OneSecondCache{"rotational_shop_packages_data_cache"}),
            .limited = Make<NormalLimitedOfferShopPackageGetterRequester>(NoCache())};
}

ShopRequesters ShopRequesters::ForGiftingMode() {
    using engine::Make;
    // The keys differ from those of the normal mode, so neither mode reads the other's copies.
    // ServerShelf doesn't renew these; they last only a second.
    return {
        .sections = Make<NormalShopGiftingSectionsGetterRequester>(OneSecondCache{"shop_gifting_sections_data_cache"}),
        .currency = Make<NormalCurrencyGiftingShopPackagesGetterRequester>(
            OneSecondCache{"currency_gifting_shop_packages_data_cache"}),
        .rotational = Make<NormalRotationalGiftingShopPackagesGetterRequester>(
            OneSecondCache{"rotational_gifting_shop_packages_data_cache"}),
        .limited = Make<NormalLimitedOfferGiftingShopPackageGetterRequester>(NoCache())};
}

}  // namespace shop
