#pragma once
#include "engine/kernel/task.h"
#include "shop/package/model/ports.h"
#include "shop/pages/sections/section_data.h"
#include "shop/util/shop_requester_result.h"

namespace shop {

template <class T> struct ShopRequester : engine::Object {
    using Result = ShopRequesterResult<T>;
    virtual engine::Task<Result> SendRequest() = 0;
};

struct RotationalShopPackagesData {
    Packages ShopPackages;
    std::string NextRotate;  // a date and time, as the server sent it
};

struct ShopSectionsGetterRequester : ShopRequester<ShopSectionData> {};
struct CurrencyShopPackagesGetterRequester : ShopRequester<Packages> {};
struct RotationalShopPackagesGetterRequester : ShopRequester<RotationalShopPackagesData> {};
struct LimitedOfferShopPackageGetterRequester : ShopRequester<Packages> {};

/// The requesters of one shop mode.
struct ShopRequesters {
    static ShopRequesters ForNormalMode();
    /// These send the same requests, and keep the responses for a second only.
    static ShopRequesters ForGiftingMode();

    engine::Own<ShopSectionsGetterRequester> sections;
    engine::Own<CurrencyShopPackagesGetterRequester> currency;
    engine::Own<RotationalShopPackagesGetterRequester> rotational;
    engine::Own<LimitedOfferShopPackageGetterRequester> limited;
};

/// Null when it isn't among them. Nothing without a list.
std::optional<PackagePtr> FindIn(const std::optional<Packages>& packages, const PackagePtr& shown);

/// Looks past the caches, and renews them.
class ServerShelf final : public engine::Object, public Shelf {
public:
    ServerShelf();
    engine::Task<std::optional<PackagePtr>> Find(PackagePtr shown) override;

private:
    ShopRequesters requesters_;
};

/// A controller, which takes the requester that it needs.
struct ShopRequesterInjectable {
    virtual ~ShopRequesterInjectable() = default;
    virtual void SetRequester(const ShopRequesters& requesters) = 0;
};

}  // namespace shop
