/*
 * Declares the buttons and press areas through which the game master acts, and the setters by
 * which other code wires them. A plain ability hands the caller's action straight to its button,
 * while a bubble ability keeps that button for opening and gives the actions to the options
 * inside. Each concrete view has a container, its own or inherited, which the panel factory reads
 * to place it. The views know nothing of the match: actions and enabled states come from outside,
 * and ResetView puts an ability back to disabled.
 */
#pragma once
#include "engine/motion/tween.h"
#include "engine/view/button.h"
#include "match/live/master/game_master_panels.h"

namespace match {

// The controls of the game master's two panels. Setting an action replaces the one before.

/// One of the four abilities. Its button is off outside the game master's time to act.
class GameMasterAbilityView : public VornView {
public:
    static const engine::TypeOf<GameMasterAbilityView> type;
    // A pointer to a member of the panel, resolved by the factory on the panel it has created.
    // Derived abilities inherit it, so they share one container.
    static constexpr auto container = &GameMasterAbilityPanelView::gameMasterAbilityContainer;
    // Affects the ability's main button only. In a bubble ability the options inside are left as
    // they are.
    void SetEnabled(bool enabled) { button->interactable = enabled; }
    void ResetView() override { SetEnabled(false); }

protected:
    // Protected because its use differs: the skip and revoke abilities pass on the caller's
    // action, while BubbleAbilityView takes the click for its own toggle.
    void SetAction(engine::Callback<void()> action) { button->SetClick(this, std::move(action)); }

private:
    engine::Ref<engine::Button> button;
};

class SkipAbilityView final : public GameMasterAbilityView {
public:
    static const engine::TypeOf<SkipAbilityView> type;
    void SetSkipAbilityAction(engine::Callback<void()> action) { SetAction(std::move(action)); }
};

class RevokeVoteAbilityView final : public GameMasterAbilityView {
public:
    static const engine::TypeOf<RevokeVoteAbilityView> type;
    void SetRevokeVoteAbilityAction(engine::Callback<void()> action) { SetAction(std::move(action)); }
};

/// An ability with two options. Its button opens and closes the bubble that holds them.
class BubbleAbilityView : public GameMasterAbilityView {
public:
    static const engine::TypeOf<BubbleAbilityView> type;
    void OnCreate() override;
    // Adds closing the bubble to the base's disabling, since a disabled button could no longer
    // close it.
    void ResetView() override;

protected:
    // Wraps the action so that it runs only while the bubble is open and closes the bubble
    // afterwards.
    void SetOption(engine::Button& option, engine::Callback<void()> action);

private:
    void SetOpen(bool open);
    engine::Ref<engine::Node> bubble;
    // Seconds for opening, and the same again for closing.
    double animationsDuration = 0.5;
    // Where the bubble is heading, not what is on screen: during the closing tween it is already
    // false while the node is still active.
    bool open_ = false;
};

class KickAbilityView final : public BubbleAbilityView {
public:
    static const engine::TypeOf<KickAbilityView> type;
    void SetDirectKickAction(engine::Callback<void()> action) { SetOption(*directKickButton, std::move(action)); }
    void SetKickInNextMorningAction(engine::Callback<void()> action) {
        SetOption(*kickInNextMorningButton, std::move(action));
    }

private:
    engine::Ref<engine::Button> directKickButton, kickInNextMorningButton;
};

class WarningAbilityView final : public BubbleAbilityView {
public:
    static const engine::TypeOf<WarningAbilityView> type;
    void SetPublicWarningAction(engine::Callback<void()> action) { SetOption(*publicWarningButton, std::move(action)); }
    void SetPrivateWarningAction(engine::Callback<void()> action) {
        SetOption(*privateWarningButton, std::move(action));
    }

private:
    engine::Ref<engine::Button> publicWarningButton, privateWarningButton;
};

/// Reserves the game master's own turn to speak, or gives it back. Either takes a long press.
class SpeechAbilityView final : public VornView, public engine::PressHandler {
public:
    static const engine::TypeOf<SpeechAbilityView> type;
    static constexpr auto container = &GameMasterAbilityPanelView::gameMasterSpeechAbilityContainer;

    // All three are called without a check in the view, so Setup must supply them before the first
    // press.
    struct Actions {
        engine::Callback<void()> speechReservation, cancelSpeechReservation;
        engine::Callback<void()> toast;  // the press ended too early
    };
    void Setup(Actions actions);
    void ShowMasterSpeechReservation() { SetReserved(false); }
    void ShowMasterCancelSpeechReservation() { SetReserved(true); }
    // Hides the whole node, unlike SetEnabled, which leaves it visible but dimmed.
    void SetSpeechReservationAbilityVisibility(bool visible) { GetNode().SetActive(visible); }
    // There is no single button to switch off here, so the node's CanvasGroup is dimmed to half
    // and stops taking touches.
    void SetEnabled(bool enabled);
    void ResetView() override;

    void OnPress(engine::Touch&) override;
    // Also runs after a completed hold. By then holding_ is false, so it just resets the image
    // once more.
    void OnRelease(engine::Touch&) override { CancelHold(); }

private:
    // Shows exactly one of the two areas. Which one is active also decides what the next long
    // press does.
    void SetReserved(bool reserved);
    void CancelHold();
    // The silent end of a hold, shared by success and cancellation. The toast belongs to
    // CancelHold alone.
    void EndHold();
    engine::Ref<engine::Node> speechHoldArea, cancelSpeechArea;
    engine::Ref<engine::Image> loadingImage;
    // Seconds the finger must stay down. The fill is linear, so the image shows the share of time
    // that has passed.
    double holdDuration = 1;
    Actions actions_;
    // True from the press until the hold completes or is cancelled. It tells an early release from
    // a late one.
    bool holding_ = false;
};

class GameMasterMuteOptionView final : public VornView {
public:
    static const engine::TypeOf<GameMasterMuteOptionView> type;
    static constexpr auto container = &GameMasterSpeechPanelView::muteOptionContainer;
    // Called by taps only, with the state after the tap.
    void SetOnMuteAction(engine::Callback<void(bool muted)> action) { onMuteAction_ = std::move(action); }
    /// Without the action.
    void SetMuted(bool muted);
    void OnCreate() override;

private:
    // The path of a tap: flips the state, reports it and animates the icon that has just appeared.
    void Toggle();
    engine::Ref<engine::Button> muteButton;
    engine::Ref<engine::CanvasGroup> muteIcon, mutedIcon;
    engine::Callback<void(bool)> onMuteAction_;
    // The view's own copy of the state. When the microphone changes elsewhere, SetMuted must be
    // called to bring it into line.
    bool isMuted_ = false;
};

class GameMasterSkipOptionView final : public VornView {
public:
    static const engine::TypeOf<GameMasterSkipOptionView> type;
    static constexpr auto container = &GameMasterSpeechPanelView::skipOptionContainer;
    void SetSkipAction(engine::Callback<void()> action) { skipButton->SetClick(this, std::move(action)); }

private:
    engine::Ref<engine::Button> skipButton;
};

}  // namespace match
