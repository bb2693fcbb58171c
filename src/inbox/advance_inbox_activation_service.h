#pragma once
#include "foundation/services/service_locator.h"

/// A stand-in until the feature is built: the least that lets the start-up pass.
namespace inbox {

struct AdvanceInboxActivationService : engine::Object, foundation::Service {
    void SetFeatureActivationState(bool) {}
    void Reevaluate() {}
};

}  // namespace inbox
