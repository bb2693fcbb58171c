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
    Popup_Loading* popup = std::exchange(loadingPopupObject, nullptr).Get();
    if (popup && !foundation::Popups().ClosePopup(popup, 0)) popup->GetNode().Destroy();
}

Loading::Loading(const std::string& message) {
    foundation::ServiceLocator::Find<LoadingOverlay>().StartShowingLoadingOverlay(message);
}
Loading::~Loading() {
    if (!foundation::ServiceLocator::IsInited()) return;
    if (auto* overlay = foundation::ServiceLocator::TryFind<LoadingOverlay>()) overlay->StopShowingLoadingOverlay();
}

}  // namespace ui
