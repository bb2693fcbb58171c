/*
 * Registers every gameplay port as it is constructed, while the derived constructor has yet to
 * run.
 */
#include "foundation/services/abstract_meta_gameplay_port.h"

#include "foundation/util/log.h"

namespace foundation {

AbstractMetaGameplayPort::AbstractMetaGameplayPort() {
    ServiceLocator::Register(this);
    LogInfo("[MetaGameplayPort]: Setupped successfully");
}

}  // namespace foundation
