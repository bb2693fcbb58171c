#pragma once
#include "engine/view/button.h"
#include "engine/view/indicators.h"
#include "match/core/assets/cosmetics.h"
#include "match/core/views/match_screen.h"
#include "match/seats/reactions/hand_gesture_view.h"

namespace match {

/// A button with the player's own hand on it, which makes its gesture when the button comes.
class HandButtonView : public HandGestureView {
public:
    static const engine::TypeOf<HandButtonView> type;
    static constexpr auto place = &MatchScreen::footer;

    void SetClickAction(engine::Callback<void()> action);
    void SetButtonVisibility(bool visible);
    /// Takes no taps for so long.
    void StartCoolDown(double seconds);
    void StopCoolDown();
    void ResetView() override { SetButtonVisibility(false); }

private:
    engine::Ref<engine::Button> button;
    engine::Ref<engine::Ring> cooldownImage;
};

class LikeOptionView final : public HandButtonView {
public:
    static const engine::TypeOf<LikeOptionView> type;
};
class DislikeOptionView final : public HandButtonView {
public:
    static const engine::TypeOf<DislikeOptionView> type;
};
class ChallengeRequestView final : public HandButtonView {
public:
    static const engine::TypeOf<ChallengeRequestView> type;
    static constexpr auto place = &MatchScreen::panel;
};

}  // namespace match
