#pragma once
#include "engine/motion/skeleton_graphic.h"
#include "match/core/assets/match_assets.h"
#include "match/core/views/message_dialog_view.h"
#include "match/roles/popups/player_portrait.h"

namespace match {

/// The time for a decision, by the match's clock. Without one a dialog stays until it is answered.
struct DecisionWindow {
    DateTime StartTime, EndTime;
    bool IsSet() const { return EndTime > StartTime; }
    double SecondsLeft() const;
    bool IsOver() const { return IsSet() && SecondsLeft() <= 0; }
};

/// A dialog in which a player decides something, often in a given time. Each button closes it, and so does the end of
/// the time.
class GameplayPopupView final : public MessageDialogView {
public:
    static const engine::TypeOf<GameplayPopupView> type;
    engine::Event<> Closing;  // once, whatever closes it

    /// Shows whom it is about, beside the message.
    void SetPlayer(int logicalId);
    /// The same for a choice at the table, which the first button waits for; GameModel::kNobody asks for one.
    void SetChoice(int logicalId);
    bool CountsDown() const { return window_.IsSet(); }
    void OnFrame(double) override;
    void ResetView() override;

protected:
    void BeforeClose() override { Closing.Raise(); }

private:
    friend struct GameplayPopupBuilder;
    void ShowTimeLeft();
    engine::Ref<engine::SkeletonGraphic> moderatorExpression;
    engine::Ref<engine::Image> abilityImage;
    engine::Ref<engine::Node> scrim, timerSection;
    engine::Ref<engine::Label> timer, hint;
    engine::Ref<PlayerPortraitView> portrait;
    engine::Color hurryColor;
    std::vector<engine::Ref<engine::Button>> buttons_;
    DecisionWindow window_;
    engine::Callback<void()> onTimeout_;
    int secondsShown_ = -1;
    double readAt_ = 0;  // game time before which the end of its phase doesn't close it
};

/// Describes such a dialog. What it says and shows is in its asset:
///
///     GameplayPopupBuilder{.Popup = GameplayPopupIdentifier::DiehardAbilityPopup,
///                          .ButtonsActions = {{this, [this] { Ask(); }}},
///                          .StartTime = night.StartTime, .EndTime = night.EndTime}.Open();
struct GameplayPopupBuilder {
    GameplayPopupIdentifier Popup{};
    std::vector<engine::Callback<void()>> ButtonsActions;  // in order; further buttons only close it
    /// By the match's clock. Without them, or if they are over, it stays until it is answered: an offer may come before
    /// the time of its night is told.
    DateTime StartTime, EndTime;
    engine::Callback<void()> TimeoutAction;
    std::string Message;           // in place of the asset's
    bool LeavesTableOpen = false;  // players at the table can be tapped meanwhile
    bool CarriesResult = false;    // stays long enough to be read, even if its phase ends at once

    GameplayPopupView& Open() const;
};

}  // namespace match
