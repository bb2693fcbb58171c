#pragma once
#include "engine/kernel/json.h"
#include "foundation/services/service_locator.h"

/// Stand-ins for services that are not built yet: they take their part of the server's configuration and do nothing.
namespace assets {

struct SoundPackService : engine::Object, foundation::Service {
    void SetRemoteEntries(const engine::Json&) {}
};

}  // namespace assets
