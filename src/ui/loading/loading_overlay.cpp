/*
 * Keeps at most one loading popup open, and ends it by a direct stop or when the last share is
 * dropped. StartShared opens it through the same method as a direct call, then hands out a pointer
 * whose deleter does the stopping. Both ways rely on loadingPopupObject to tell which popup is the
 * current one.
 */
#include "ui/loading/loading_overlay.h"

#include "foundation/util/log.h"

using namespace engine;

namespace ui {

void LoadingOverlay::StartShowingLoadingOverlay(const std::string& message, int targetDurationTimespan,
                                                Callback<void()> targetActionAfterTimerFinish) {
    foundation::LogInfo("[ StartShowingLoadingOverlay ] : ");
    if (IsLoadingOverlayBeingShown()) return;
    loadingPopupObject = foundation::Popups().OpenPopup<Popup_Loading>();
    if (loadingPopupObject)
        loadingPopupObject->Setup(message, targetDurationTimespan, std::move(targetActionAfterTimerFinish));
}

// A popup that was closed from outside lives until the end of the frame, but is off the stack.
bool LoadingOverlay::IsLoadingOverlayBeingShown() const {
    return loadingPopupObject && foundation::Popups().GetPopup<Popup_Loading>() == loadingPopupObject.Get();
}

void LoadingOverlay::StopShowingLoadingOverlay() {
    foundation::LogInfo("[ StopShowingLoadingOverlay ]");
    // Cleared before closing, so that the overlay already counts as not shown during whatever the
    // closing sets off.
    Popup_Loading* popup = std::exchange(loadingPopupObject, nullptr).Get();
    // If the popup service reports that it closed nothing, the node is destroyed directly.
    if (popup && !foundation::Popups().ClosePopup(popup, 0)) popup->GetNode().Destroy();
}

LoadingOverlay::Share LoadingOverlay::StartShared(const std::string& message) {
    if (IsLoadingOverlayBeingShown()) return share_.lock();
    StartShowingLoadingOverlay(message);
    const auto stop = [overlay = engine::Ref<LoadingOverlay>(this), popup = loadingPopupObject](const void*) {
        // The last share may go after its popup was stopped and another one opened. Comparing the
        // popups keeps a late release from ending the newer one.
        if (overlay && popup && overlay->loadingPopupObject == popup) overlay->StopShowingLoadingOverlay();
    };
    // Owns no memory: `this` only makes the pointer non-null, and the custom deleter stops the
    // popup instead of deleting the overlay.
    Share share(this, stop);
    share_ = share;
    return share;
}

Loading::Loading(const std::string& message)
    : share_(foundation::ServiceLocator::Find<LoadingOverlay>().StartShared(message)) {}

}  // namespace ui
