#pragma once
#include "foundation/services/service_locator.h"

/// Stand-ins for services that are not built yet: they take their part of the server's configuration and do nothing.
namespace matchside {

struct MatchFeedbackConfigService : engine::Object, foundation::Service {
    void EnsureLoaded() {}
};

struct MatchFeedbackHandHint : engine::Object, foundation::Service {
    int EveryN = 3;
};

}  // namespace matchside
