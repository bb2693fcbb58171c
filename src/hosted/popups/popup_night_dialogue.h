#pragma once
#include "engine/motion/skeleton_graphic.h"
#include "hosted/popups/match_popup.h"
#include "hosted/screen/widgets.h"

namespace hosted {

/// The narrator's question, with its answers and the time that is left. Taps beside it reach the seats.
class Popup_NightDialogue final : public MatchPopup {
public:
    static const engine::TypeOf<Popup_NightDialogue> type;

    struct Callbacks {
        std::vector<DialogueCallbackModel> answers;  // one for each button
        engine::Callback<std::int64_t()> getRemainTimer;
        Done onTimeoutAction;  // runs before an answer too
        Done onGone = {};
    };
    void Setup(const NightActionOptionModel& options, Callbacks callbacks);
    void DisableAllButtons(Done onComplete);
    void OnFrame(double) override { ShowHint(); }

private:
    engine::Task<> CountDown();
    /// For answers that name a player: that one taps a seat first.
    void ShowHint();

    engine::Ref<engine::Label> title, message, timer, hint;
    engine::Ref<engine::Image> picture;
    engine::Ref<engine::SkeletonGraphic> narrator;
    engine::Ref<engine::Node> buttonContainer;
    Callbacks callbacks_;
    std::optional<bool> hasChosen_;
};

}  // namespace hosted
