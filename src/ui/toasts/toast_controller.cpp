/*
 * Decides when a toast appears. A key becomes a text, and ShowOrQueue then hands the toast to
 * ToastsParent, keeps it until OnEvent hears that the home scene has loaded, or drops it.
 */
#include "ui/toasts/toast_controller.h"

#include "engine/device/texts.h"
#include "engine/kernel/enums.h"
#include "ui/toasts/toasts_parent.h"

using namespace engine;

namespace ui {

ToastController::ToastController() {
    // Looked up only here, so the EventManager must exist before the controller; otherwise queued
    // toasts are not released.
    if (auto* events = foundation::ServiceLocator::TryFind<foundation::EventManager>()) events->Register(this);
}

void ToastController::FireToast(ToastKey key, const std::vector<std::string>& args, float duration,
                                TriggerPlace triggerPlace) {
    const std::string name = "toast_messages." + EnumName(key);
    if (!Texts::Has(name)) errorLog("[ToastMessagesConfig]: No message mapped for key '" + EnumName(key) + "'.");
    FireToast(Texts::Has(name) ? Texts::Get(name, args) : "", duration, triggerPlace);
}

// Null means queued or dropped. A toast destroys its own node after fading, so don't keep the
// pointer.
ToastItem* ToastController::ShowOrQueue(ToastModel toast) {
    if (toast.triggerPlace == TriggerPlace::Instantly) return &ToastsParent::Get().Show(toast);
    if (toast.triggerPlace == TriggerPlace::MetaLoaded) metaLoadedQueue.push_back(std::move(toast));
    return nullptr;
}

void ToastController::OnEvent(const foundation::GameEvent& event, Object*) {
    // The queue is emptied before the loop, so a toast queued meanwhile waits for the next load
    // and can't disturb the iteration.
    if (event.As<foundation::MetaSceneWasLoaded>())
        for (auto& toast : std::exchange(metaLoadedQueue, {}))
            ToastsParent::Get().Show(toast);
}

}  // namespace ui
