#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"
#include "ui/popups/base_popup.h"

/// What the start-up needs of features that are not there yet: for each the least that lets it pass. Whoever brings the
/// feature takes its stand-in away here and in stand_ins.cpp, and names the real one in the install list.

namespace growth {
struct FtueFunnel {
    static void OnGameOpened() {}
    static void OnLoadingComplete() {}
};
}  // namespace growth

namespace inbox {
struct AdvanceInboxActivationService : engine::Object, foundation::Service {
    void Reevaluate() {}
};
struct AdvanceInboxPopupFlowService : engine::Object, foundation::Service {
    void ShowPendingPopups(engine::Callback<void()> onComplete) { onComplete(); }
};
}  // namespace inbox

namespace matchside {
struct ReportManager : engine::Object, foundation::Service {
    void ShowBanPopupIFHasNotShowedYet() {}
};
struct RateAppHandler : engine::Object, foundation::Service {
    bool MustShowRatePopupForWins(int) { return false; }
    void TagMilestonePrompted(int) {}
};
struct Popup_RateApp : ui::BasePopup {
    static const engine::TypeOf<Popup_RateApp> type;
    void Setup() {}
};
}  // namespace matchside

namespace app {

/// Tells the home screen that the data of features to come will not come.
engine::Task<bool> NothingToLoadYet();

void InstallStandIns();

}  // namespace app
