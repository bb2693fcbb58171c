#pragma once
#include "engine/kernel/type.h"
#include "foundation/services/configuration_manager.h"

namespace devtools {

/// Whether this is a developer's build.
class DevManager final : public engine::Object, public foundation::Service {
public:
    DevManager() { foundation::ServiceLocator::Find<foundation::ConfigurationManager>().Configure(*this); }
    void SetDevState(bool isDev) { isDev_ = isDev; }
    bool IsDev() const { return isDev_; }

private:
    bool isDev_ = false;
};

/// configuration/developer.json
struct DevConfigurer final : foundation::Configurer<DevManager> {
    bool enabled = false;
    FIELDS(enabled)

    static void RegisterSelf(foundation::ConfigurationManager& configurationManager);
    void Configure(DevManager& manager) override { manager.SetDevState(enabled); }
};

/// Marks the button that opens the developer tools of a match.
struct DevToolButton final : engine::Component {
    static const engine::TypeOf<DevToolButton> type;
};

}  // namespace devtools
