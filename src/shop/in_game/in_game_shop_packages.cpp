#include "shop/in_game/in_game_shop_packages.h"

#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "net/http/main_server_request.h"
#include "shop/pages/requests/shop_requesters.h"
#include "shop/pages/requests/version_cache.h"

namespace shop {

using engine::Json;

namespace {

struct InGameShopPackageDto {
    std::string Status;
    std::vector<ShopPackageDto> ShopPackages;
    FIELDS(kSnakeCase, Status, (ShopPackages, "packages"))
};

struct InGameShopPackagesGetterRequest : net::Request<Json> {
    InGameShopPackagesGetterRequest() : Request(GET, "/api/shop/in-game/retrieve/") {}
};

/// The first item chooses the card; null for a kind that a match doesn't sell.
PackagePtr InGamePackageOf(const ShopPackageDto& dto) {
    if (dto.Items.empty() || !dto.Items.front().Currency) throw std::runtime_error("it has no items");
    using enum ItemCurrencyType;
    const auto kind = dto.Items.front().Currency->Type;
    PackagePtr package;
    if (kind == Countable) package = std::make_shared<CurrencyShopPackageModel>();
    if (kind == ItemCurrencyType::Avatar || kind == ItemCurrencyType::Sticker || kind == Token)
        package = std::make_shared<DailyShopPackageModel>();
    if (package) InGameShopPackageAttributesAdapter().AddAttributes(dto, *package);
    return package;
}

}  // namespace

InGameShopModel InGameShopPackagesModelAdapter::CreateModel(const Json& response) {
    auto dto = engine::FromJson<InGameShopPackageDto>(response);
    if (dto.Status != "ENABLED" && dto.Status != "DISABLED")
        throw engine::JsonError("unknown status '" + dto.Status + "'");
    if (response.Has("packages") && response["packages"].IsNull()) throw engine::JsonError("the packages are null");

    InGameShopModel model{.status = dto.Status == "ENABLED"};
    std::ranges::stable_sort(dto.ShopPackages, {}, [](auto& package) { return package.Priority.value_or(0); });
    for (auto& package : dto.ShopPackages)
        TryAddPackage(model.ShopPackageModels, [&] { return InGamePackageOf(package); });
    return model;
}

engine::Task<std::optional<InGameShopModel>> InGameShopPackagesGetterRequester::SendRequest(From from) {
    using MatchCopy = foundation::InGameShopPerGameplayCachedResponseData;
    constexpr auto kCached = net::FeatureConfigType::InGameShop;
    std::optional<Json> response;
    if (from == From::Anywhere) {
        response = foundation::Data<MatchCopy>();
        if (response->IsNull()) response = CurrentCopyOf<Json>(kCached);
    }
    const bool isFromServer = !response;
    if (isFromServer) {
        response = (co_await InGameShopPackagesGetterRequest().Send()).data;
    }
    if (!response) co_return std::nullopt;

    try {
        // Converted first: an unusable response must not switch the shop off until the next version.
        InGameShopModel model = InGameShopPackagesModelAdapter::CreateModel(*response);
        foundation::SetData<MatchCopy>(*response);
        if (isFromServer) CacheForVersion(kCached, *response);
        co_return model;
    } catch (const engine::JsonError& error) {
        foundation::LogWarning("The packages of the match's shop can't be read: {}", error.what());
        co_return std::nullopt;
    }
}

engine::Task<std::optional<PackagePtr>> InGameShelf::Find(PackagePtr shown) {
    const auto shop =
        co_await InGameShopPackagesGetterRequester::SendRequest(InGameShopPackagesGetterRequester::From::Server);
    co_return shop ? FindIn(shop->ShopPackageModels, shown) : std::nullopt;
}

}  // namespace shop
