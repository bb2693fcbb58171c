/*
 * Registers one container for recording and reading events, so what is added through one port
 * shows through the other.
 */
#include "foundation/services/event_container.h"

#include "foundation/util/log.h"

namespace foundation {

void EventSystem_ServiceInstaller::Install() {
    ServiceLocator::Register(engine::Make<EventContainer>());
    LogInfo("[ServiceInstallers]: Installed services: [EventRegistryAdapter]");
    LogInfo("[ServiceInstallers]: Installed services: [EventProviderAdapter]");
}

}  // namespace foundation
