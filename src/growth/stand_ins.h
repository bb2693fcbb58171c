#pragma once
#include "engine/kernel/json.h"
#include "foundation/services/service_locator.h"

/// Stand-ins for services that are not built yet: they take their part of the server's configuration and do nothing.
namespace growth {

struct KethraActivationService : engine::Object, foundation::Service {
    void SetFeatureActivationState(bool, const std::string&, const std::string&) {}
};

struct GameScreenAdService : engine::Object, foundation::Service {
    engine::Json GameScreenAdDto;
};

}  // namespace growth
