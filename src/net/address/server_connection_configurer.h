/*
 * Hands the main server's address to the connection manager, either the configured text or one
 * built by the domain resolver. The resolver is looked up only when Configure runs with
 * useDomainResolver set, so it must be registered by then.
 */
#pragma once
#include "engine/kernel/record.h"
#include "foundation/services/configuration_manager.h"
#include "net/address/domain_resolver_service.h"
#include "net/http/server_connection.h"

namespace net {

/// Where the main server is: a fixed address, or one of the hosts that the domain resolver knows.
struct ServerConnectionConfigurer final : foundation::Configurer<VornServerConnectionManager> {
    std::string url;
    bool useDomainResolver = false;
    // Has no effect while useDomainResolver is false.
    DomainKey domainKeyOverride = DomainKey::ZolvaneMiddleware;
    FIELDS(url, useDomainResolver, domainKeyOverride)

    explicit ServerConnectionConfigurer(std::string url = "") : url(std::move(url)) {}
    void Configure(VornServerConnectionManager& connection) override {
        connection.SetUrl(useDomainResolver ? HostAddress() : url);
    }

private:
    std::string HostAddress() const {
        auto& resolver = foundation::ServiceLocator::Find<DomainResolverService>();
        // These two keys have getters that add the scheme, http for the stage and https for the
        // middleware; another key gives the host name alone.
        if (domainKeyOverride == DomainKey::ZolvaneStage) return resolver.GetStageScoreboardBaseUrl();
        if (domainKeyOverride == DomainKey::ZolvaneMiddleware) return resolver.GetMiddlewareBaseUrl();
        return resolver.GetHost(domainKeyOverride);
    }
};

}  // namespace net
