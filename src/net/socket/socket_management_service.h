// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "net/socket/socket_config.h"

namespace net {

// Declared ahead because the base class of SocketConfigRepository names it before its definition.
class SocketManagementService;

struct SocketConfigRepository final : foundation::Configurer<SocketManagementService> {
    std::vector<SocketConfig> socketConfigs;
    FIELDS(socketConfigs)

    void RegisterSelf(foundation::ConfigurationManager& manager) const;
    // Hands over the whole list, so endpoints set earlier are replaced, not merged.
    void Configure(SocketManagementService& service) override;
};

/// Keeps the build's socket endpoints.
class SocketManagementService final : public engine::Object, public foundation::Service {
public:
    void SetConfig(SocketConfigRepository repository) { socketConfigRepository_ = std::move(repository); }
    // The reference lives as long as the service, and shows new endpoints after the next
    // SetConfig.
    const SocketConfigRepository& GetConfig() const { return socketConfigRepository_; }

private:
    SocketConfigRepository socketConfigRepository_;
};

}  // namespace net
