#pragma once
#include "shop/package/model/ports.h"
#include "shop/package/sections/section_data.h"

namespace shop {

/// The outcome of a request. A failure, also an unreadable response, is a result without data and never an exception.
template <class T> struct ShopRequesterResult {
    std::optional<T> data;
    /// Equal for responses that say the same; only for the lists that are refreshed.
    std::optional<std::string> fingerprint;

    bool IsSucceed() const { return data.has_value(); }
    /// Throws after a failure.
    const T& GetResponseData() const {
        if (!data) throw std::runtime_error("the shop's request failed");
        return *data;
    }
};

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

/// A controller, which takes the requester that it needs.
struct ShopRequesterInjectable {
    virtual ~ShopRequesterInjectable() = default;
    virtual void SetRequester(const ShopRequesters& requesters) = 0;
};

struct WatchVideoAvailablityGetterRequesterImplementation {
    static engine::Task<ShopRequesterResult<CanWatchVideoDto>> SendRequest();
};

}  // namespace shop
