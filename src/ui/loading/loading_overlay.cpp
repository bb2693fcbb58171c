#include "ui/loading/loading_overlay.h"

#include "engine/kernel/utf8.h"
#include "foundation/util/log.h"

using namespace engine;

namespace ui {

const TypeOf<Popup_Loading> Popup_Loading::type{
    "Features.LayerOne.Loading.Popup_Loading",
    {Base<BasePopup>(), Field("message", &Popup_Loading::message),
     Field("secondLocalizedString", &Popup_Loading::secondLocalizedString)}};

void Popup_Loading::OnCreate() {
    BasePopup::OnCreate();
    OnOpenAction({}, 0.15f);
}

Popup_Loading& Popup_Loading::Setup(const std::string& messageText, int targetTimespan,
                                    Callback<void()> doneActionAfterTimerFinish) {
    GetNode().SetActive(true);
    message->SetText(messageText);
    if (targetTimespan > 0)
        WhileEnabled(CountDown(messageText, targetTimespan, std::move(doneActionAfterTimerFinish))).Forget();
    return *this;
}

Task<> Popup_Loading::CountDown(std::string text, int counter, Callback<void()> done) {
    for (; counter > 0; --counter) {
        message->SetText(text + " \n " + utf8::PersianDigits(std::to_string(counter)) +
                         Texts::Get(secondLocalizedString));
        co_await RealSeconds(1);
    }
    done();
}

void LoadingOverlay::StartShowingLoadingOverlay(const std::string& message, int targetDurationTimespan,
                                                Callback<void()> targetActionAfterTimerFinish) {
    foundation::LogInfo("[ StartShowingLoadingOverlay ] : ");
    if (IsLoadingOverlayBeingShown()) return;
    loadingPopupObject = foundation::Popups().OpenPopup<Popup_Loading>();
    if (loadingPopupObject)
        loadingPopupObject->Setup(message, targetDurationTimespan, std::move(targetActionAfterTimerFinish));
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
