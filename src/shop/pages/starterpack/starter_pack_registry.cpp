/*
 * Turns the server's list of starter packages into the registry that the shop reads. A request
 * fetches the DTOs, the adapter converts them, and the container stores the result and raises
 * updated. The server sends the seconds left rather than a date, so deadlines are computed from
 * the time at which the answer arrived. AskForTerms goes through the same load before it looks up
 * one package, so it replaces the shared registry too. Reminders are raised separately, from the
 * registry that the caller passes.
 */
#include "shop/pages/starterpack/starter_pack_registry.h"

#include "engine/kernel/strings.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/utility.h"
#include "net/http/main_server_request.h"
#include "net/http/refusal.h"
#include "shop/pages/packages/package_dtos.h"

namespace shop {
namespace {

struct StarterPackDataGetterRequest : net::Request<std::vector<StarterPackDto>> {
    explicit StarterPackDataGetterRequest(const std::string& marketName)
        : Request(GET, "/api/shop/package/starter?market=" + marketName) {}
};

std::optional<StarterPackItem> CreatePlayerResource(const StarterPackItemDto& item) {
    using inventory::player_assets::Asset;
    using Kind = inventory::player_assets::AssetType;
    // The type is a raw number from the server. One that has no case here falls out of the switch
    // and gives nullopt, so an unknown kind of item doesn't break the package.
    switch (ItemCurrencyType(item.Type)) {
    case ItemCurrencyType::Countable:
    case ItemCurrencyType::Token: return inventory::Currency{item.Id, item.Name, item.Amount};
    case ItemCurrencyType::Avatar: return Asset{item.Id, item.Name, item.ImageId, Kind::Avatar};
    case ItemCurrencyType::Sticker: return Asset{item.Id, item.Name, item.ImageId, Kind::Sticker};
    case ItemCurrencyType::Decorative: return Asset{item.Id, item.Name, item.ImageUrl, Kind::Decorative};
    case ItemCurrencyType::TableItem: return Asset{item.Id, item.Name, item.ImageUrl, Kind::TableItem};
    }
    return std::nullopt;
}

// Counts an item when its lower-cased name contains the currency, so "Gold Coins" adds to "coin".
// The currency must therefore be passed in lower case. Tokens are left out, although
// CreatePlayerResource turns them into a Currency as well.
inventory::Currency TotalOf(const std::string& currency, const std::vector<StarterPackItemDto>& items) {
    inventory::Currency total{.name = currency};
    for (auto& item : items) {
        const bool isCountable = ItemCurrencyType(item.Type) == ItemCurrencyType::Countable;
        if (isCountable && engine::Lower(item.Name).find(currency) != std::string::npos) total.amount += item.Amount;
    }
    return total;
}

StarterPackColorTheme ParseColorTheme(const std::string& name) {
    using enum StarterPackColorTheme;
    // Letter case doesn't matter: "golden" gives Golden. An empty or unknown name ends in the
    // logged fallback below.
    for (auto theme : {Purple, Green, Golden, Blue, Grey})
        if (engine::EqualsIgnoringCase(engine::EnumName(theme), name)) return theme;
    engine::errorLog("[StarterPack] Invalid color theme '" + name + "', falling back to Grey.");
    return Grey;
}

StarterPackPackagePricing PricingOf(const StarterPackDto& dto) {
    constexpr double kRoundingSlack = 1e-6;  // 0.29 * 100 is just below 29
    // Clamps before the cast, because converting a double that doesn't fit into an int is
    // undefined behaviour. Fractions are cut off, not rounded, which is why the discount needs the
    // slack: 0.29 would otherwise show as 28 percent.
    const auto whole = [](double number) {
        return int(std::clamp<double>(number, 0, std::numeric_limits<int>::max()));
    };
    return {.price = dto.FinalPrice,
            .realPriceAmount = whole(dto.Price),
            .hasDiscount = dto.Discount > 0,
            .discountPercentage = whole(dto.Discount * 100 + kRoundingSlack)};
}

StarterPackPackage GenerateStarterPackPackage(const StarterPackDto& dto, foundation::DateTime now) {
    // Limits the remaining time to about 68 years in either direction, so that an extreme number
    // from the server can't overflow the addition to now. A negative time is kept and gives a
    // deadline in the past.
    constexpr std::int64_t kLongestTime = std::numeric_limits<int>::max();
    StarterPackPackage package{
        .identity = {dto.Id, dto.Name, dto.Sku, dto.AdjustEventId},
        .finishDateTime = now + std::chrono::seconds(std::clamp(dto.RemainingTime, -kLongestTime, kLongestTime)),
        .visual = {dto.BannerText, dto.InterAppBanner, dto.BannerUrlRedirectionLink, ParseColorTheme(dto.ColorTheme)},
        .pricing = PricingOf(dto),
        .status = {.isPackageAvailableForPurchase = dto.RemainingTime > 0,
                   .alreadyPurchased = dto.HasBought,
                   .totalRewardCurrencies = {TotalOf("coin", dto.Items), TotalOf("gem", dto.Items)}}};
    // Items of an unknown type are dropped here. The totals above are taken from the DTOs and
    // don't depend on this list.
    for (auto& item : dto.Items)
        if (auto resource = CreatePlayerResource(item)) package.items.push_back(*resource);
    return package;
}

}  // namespace

// Goes by the status from the last load and looks at no clock, so the package may have passed its
// deadline since; IsOnSale checks that. The pointer leads into the vector and is invalid once the
// registry is replaced.
const StarterPackPackage* StarterPackRegistry::CurrentStage() const {
    const auto open = std::ranges::find_if(starterPackPackages, &StarterPackPackage::IsOpen);
    return open == starterPackPackages.end() ? nullptr : &*open;
}

StarterPackRegistry StarterPackDataAdapter::Convert(const std::vector<StarterPackDto>& starterPackDtos,
                                                    foundation::DateTime now) {
    StarterPackRegistry registry;
    for (auto& dto : starterPackDtos) {
        const auto& package = registry.starterPackPackages.emplace_back(GenerateStarterPackPackage(dto, now));
        // The registry expires with its latest deadline, bought and closed packages included: with
        // 100 and 500 seconds left, it is now plus 500. An empty list leaves the default time.
        registry.starterPackExpireDateTime = std::max(registry.starterPackExpireDateTime, package.finishDateTime);
    }
    return registry;
}

void StarterPackContainer::Initialize(StarterPackRegistry registry) {
    *registry_ = std::move(registry);
    // Raised after the assignment, so listeners that call RetrieveStarterPack read the new list.
    updated.Raise();
}

void StarterPackContainer::MarkBought(int packageId) {
    for (auto& package : registry_->starterPackPackages)
        if (package.identity.Id == packageId) package.status.alreadyPurchased = true;
    // Raised even when no package has this id.
    updated.Raise();
}

engine::Task<foundation::LoadOutcome> StarterPackDataGetterRequestService::SendStarterPackDataGetterRequest() {
    // With the packs turned off this counts as a success: no request is sent and the container
    // isn't touched.
    if (!foundation::Data<foundation::StarterPackActive>()) co_return true;
    auto& build = foundation::ServiceLocator::Find<foundation::ApplicationMetaDataContainer>().GetMetaDataConfig();
    auto response = co_await StarterPackDataGetterRequest(build.marketVerificationCodeName).Send();
    if (!response) co_return net::OutcomeOf(response);
    auto& container = foundation::ServiceLocator::Find<StarterPackContainer>();
    // The clock is read after the answer has come, so the time spent waiting for the server
    // doesn't shorten the deadlines.
    container.Initialize(StarterPackDataAdapter::Convert(*response, foundation::Utility::GetDateTimeUtc()));
    co_return true;
}

engine::Task<std::optional<payment::SaleTerms>> StarterPackDataGetterRequestService::AskForTerms(int packageId) {
    // The reload swaps the list in the container, so a pointer or reference to a package taken
    // before this call must not be used after it.
    if (!co_await SendStarterPackDataGetterRequest()) co_return std::nullopt;
    for (auto& package :
         foundation::ServiceLocator::Find<StarterPackContainer>().RetrieveStarterPack().starterPackPackages) {
        if (package.identity.Id != packageId) continue;
        co_return payment::SaleTerms{.price = package.pricing.price,
                                     .end = package.finishDateTime,
                                     .allowance = package.status.alreadyPurchased ? 0 : 1};
    }
    // The load succeeded but the list lacks this package, so the sale is over. That differs from
    // nullopt, which means that the server's terms are unknown.
    co_return payment::SaleTerms::Ended();
}

void StarterPackNotificationService::SetOfflineNotification(const StarterPackRegistry& registry) {
    StarterPackDeadlinesChanged changed;
    for (auto& package : registry.starterPackPackages)
        if (package.IsOpen()) changed.deadlines.push_back(package.finishDateTime);
    // Raised also when no package is open, since listeners need the empty list too.
    foundation::Raise(changed);
}

}  // namespace shop
