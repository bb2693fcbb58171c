/*
 * Turns a DomainKey into a host name or a full URL. The getters of DomainResolverService each pass
 * one fixed key to the virtual GetHost and add a scheme and path where needed, so an
 * implementation only has to supply names. GetHost in the implementation joins the labels of its
 * table with dots and throws std::out_of_range for a key without an entry, so a new key needs one
 * there too.
 */
#pragma once
#include "foundation/services/service_locator.h"

namespace net {

/// The hosts outside the main server, and the game's package name.
enum class DomainKey {
    ZolvanePayment,
    ZolvaneStage,
    ZolvaneMiddleware,
    ArvanFallback,
    MetrixShare,
    Rubika,
    CafeBazaarDownload,
    CafeBazaarIcon,
    PackageName
};

/// The one place that knows the names of those hosts.
class DomainResolverService : public foundation::Service {
public:
    virtual std::string GetHost(DomainKey key) const = 0;

    std::string GetZarinPalPaymentBaseUrl() const { return Https(DomainKey::ZolvanePayment) + "/api/v2/"; }
    // Plain http, unlike the getters that go through Https.
    std::string GetStageScoreboardBaseUrl() const { return "http://" + GetHost(DomainKey::ZolvaneStage); }
    std::string GetMiddlewareBaseUrl() const { return Https(DomainKey::ZolvaneMiddleware); }
    std::string GetArvanFallbackConfigUrl() const { return Https(DomainKey::ArvanFallback) + "/client/fallback.json"; }
    std::string GetMetrixShareLink() const { return Https(DomainKey::MetrixShare) + "/gloamt"; }
    std::string GetRubikaProfileUrlPrefix() const { return Https(DomainKey::Rubika) + "/"; }
    std::string GetCafeBazaarHostForZarinpal() const { return Https(DomainKey::CafeBazaarDownload) + "/"; }
    std::string GetCafeBazaarIconHostForZarinpal() const { return Https(DomainKey::CafeBazaarIcon) + "/"; }
    // The same joining of labels serves here: "com", "quessa" and "vavuz" give "com.quessa.vavuz".
    std::string GetPackageName() const { return GetHost(DomainKey::PackageName); }

private:
    std::string Https(DomainKey key) const { return "https://" + GetHost(key); }
};

class DomainResolverServiceImplementation final : public engine::Object, public DomainResolverService {
public:
    std::string GetHost(DomainKey key) const override;
};

}  // namespace net
