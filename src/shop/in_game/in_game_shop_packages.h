#pragma once
#include "shop/package/model/ports.h"
#include "shop/pages/packages/package_converter.h"

namespace shop {

struct InGameShopModel {
    Packages ShopPackageModels;  // by priority
    bool status = false;         // whether this player may use the shop
};

struct InGameShopPackagesModelAdapter {
    /// Throws JsonError for a response that can't be used. A package that can't be shown is left out.
    static InGameShopModel CreateModel(const engine::Json& response);
};

struct InGameShopPackagesGetterRequester {
    enum class From { Anywhere, Server };
    /// From the match's own copy, else from the cache while that is up to date, else from the main server.
    static engine::Task<std::optional<InGameShopModel>> SendRequest(From from = From::Anywhere);
};

class InGameShelf final : public engine::Object, public Shelf {
public:
    engine::Task<std::optional<PackagePtr>> Find(PackagePtr shown) override;
};

}  // namespace shop
