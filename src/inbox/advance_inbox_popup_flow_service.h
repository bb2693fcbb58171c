#pragma once
#include "engine/kernel/callback.h"
#include "foundation/services/service_locator.h"

/// A stand-in until the feature is built: the least that lets the start-up pass.
namespace inbox {

struct AdvanceInboxPopupFlowService : engine::Object, foundation::Service {
    void ShowPendingPopups(engine::Callback<void()> onComplete) { onComplete(); }
};

}  // namespace inbox
