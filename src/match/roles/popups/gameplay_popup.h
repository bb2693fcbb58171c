#pragma once
#include "engine/motion/skeleton_graphic.h"
#include "match/core/assets/match_assets.h"
#include "match/core/views/message_dialog.h"

namespace match {

/// A dialog in which a player decides something, often in a given time. Each button closes it, and so does the end of the time.
class GameplayPopupView final : public MessageDialogView {
public:
    static const engine::TypeOf<GameplayPopupView> type;
    engine::Event<> Closing;  // once, whatever closes it

    /// Switches the first button, which needs a choice; the others only close it.
    void SetAnswerable(bool can) { buttons_.at(0)->interactable = can; }
    void OnFrame(double) override;

protected:
    void BeforeClose() override { Closing.Raise(); }

private:
    friend struct GameplayPopupBuilder;
    engine::Ref<engine::SkeletonGraphic> moderatorExpression;
    engine::Ref<engine::Image> abilityImage;
    engine::Ref<engine::Node> scrim, timerSection;
    engine::Ref<engine::Label> timer;
    std::vector<engine::Ref<engine::Button>> buttons_;
    std::optional<DateTime> end_;
    engine::Callback<void()> on_timeout_;
};

/// Describes such a dialog. What it says and shows is in its asset:
///
///     GameplayPopupBuilder{.Popup = GameplayPopupIdentifier::DiehardAbilityPopup, .ButtonsActions = {{this, [this] { Ask(); }}},
///                          .StartTime = night.StartTime, .EndTime = night.EndTime}.Open();
struct GameplayPopupBuilder {
    GameplayPopupIdentifier Popup{};
    std::vector<engine::Callback<void()>> ButtonsActions;  // in order; further buttons only close it
    DateTime StartTime, EndTime;                           // by the match's clock; without them it stays until it is answered
    engine::Callback<void()> TimeoutAction;                // at once if the time is over already
    std::string Message;                                   // in place of the asset's
    bool LeavesTableOpen = false;                          // players at the table can be tapped meanwhile

    GameplayPopupView& Open() const;
};

}  // namespace match
