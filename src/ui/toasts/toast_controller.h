#pragma once
#include "foundation/services/game_events.h"
#include "ui/toasts/toast_model.h"

namespace ui {

class ToastItem;

/// Shows short messages at the top of the screen, which fade by themselves. Features call it through `ui::Toast`.
class ToastController final : public engine::Object, public foundation::Service, public foundation::EventListener {
public:
    ToastController();
    void FireToast(const std::string& text, float duration = 3, TriggerPlace triggerPlace = TriggerPlace::Instantly) {
        ShowOrQueue({text, duration, triggerPlace});
    }
    /// `args` stand in for {0}, {1} ... of the key's text.
    void FireToast(ToastKey key, const std::vector<std::string>& args, float duration = 3,
                   TriggerPlace triggerPlace = TriggerPlace::Instantly);
    void FireToast(ToastKey key, float duration = 3, TriggerPlace triggerPlace = TriggerPlace::Instantly) {
        FireToast(key, {}, duration, triggerPlace);
    }
    /// With a button to agree. Gives the toast, unless it is shown later.
    ToastItem* FireApprovalToast(const std::string& text, engine::Callback<void()> agreedAction, float duration,
                                 ApprovalTriggerPlace triggerPlace) {
        return ShowOrQueue({text, duration, triggerPlace, ToastPosition::Top, std::move(agreedAction)});
    }
    void OnEvent(const foundation::GameEvent& event, engine::Object* sender) override;

private:
    ToastItem* ShowOrQueue(ToastModel toast);
    std::vector<ToastModel> metaLoadedQueue;  // shown when the player comes home
};
using ApprovalToastController = ToastController;

}  // namespace ui
