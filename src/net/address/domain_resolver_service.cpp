#include "net/address/domain_resolver_service.h"

namespace net {

std::string DomainResolverServiceImplementation::GetHost(DomainKey key) const {
    static const std::string top = "ir", region = top + "-central";
    // The maker's own hosts belong to the deployment: set them for a release.
    static const std::map<DomainKey, std::vector<std::string>> labels{
        {DomainKey::ZolvanePayment, {"zolvane-pay", "example"}},
        {DomainKey::ZolvaneStage, {"zolvane-stage", "example"}},
        {DomainKey::ZolvaneMiddleware, {"zolvane", "example"}},
        {DomainKey::ArvanFallback,
         {"gloamtide", "fallback", region, "_unset",
          top}},  // nobody can register it: this host may name another server
        {DomainKey::MetrixShare, {"share-zolvane", "example"}},
        {DomainKey::Rubika, {"rubika", top}},
        {DomainKey::CafeBazaarDownload, {"cafebazaar", top}},
        {DomainKey::CafeBazaarIcon, {"cafebazaar-icons", "example"}},
        {DomainKey::PackageName, {"com", "quessa", "vavuz"}},
    };
    std::string host;
    for (auto& label : labels.at(key))
        host += (host.empty() ? "" : ".") + label;
    return host;
}

}  // namespace net
