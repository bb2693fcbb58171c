#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace inbox {

/// Shows the messages that are marked as popups, one after another, when the home page has loaded.
class AdvanceInboxPopupFlowServiceImplementation final : public engine::Object, public foundation::Service {
public:
    static constexpr double FetchTimeoutSeconds = 10;

    /// `onComplete` is called once, however the run ends; at once while the inbox is off or a run is under way.
    void ShowPendingPopups(engine::Callback<void()> onComplete);

private:
    engine::Task<> Run(engine::Callback<void()> onComplete);
    engine::Task<> FetchAndShow();

    bool isRunning_ = false;
};
using AdvanceInboxPopupFlowService = AdvanceInboxPopupFlowServiceImplementation;

}  // namespace inbox
