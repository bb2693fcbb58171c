/*
 * Reads the developer configuration once, at registration, which must come before a DevManager is
 * constructed, as its constructor asks to be configured.
 */
#include "settings/devtools/dev_manager.h"

namespace devtools {

const engine::TypeOf<DevToolButton> DevToolButton::type{"Features.DevTools.DevToolButton", {}};

void DevConfigurer::RegisterSelf(foundation::ConfigurationManager& configurationManager) {
    configurationManager.Register<DevManager>(
        std::make_shared<DevConfigurer>(engine::FromJson<DevConfigurer>(foundation::ConfigurationFile("developer"))));
}

}  // namespace devtools
