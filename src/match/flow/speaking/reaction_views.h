#pragma once
#include "engine/view/button.h"
#include "engine/view/indicators.h"
#include "match/core/assets/cosmetics.h"
#include "match/core/views/match_screen.h"

namespace match {

/// A button with the player's own hand on it, which makes its gesture when the button comes.
class HandButtonView : public VornView {
public:
    static const engine::TypeOf<HandButtonView> type;
    static constexpr auto place = &MatchScreen::footer;

    void SetClickAction(engine::Callback<void()> action);
    void SetButtonVisibility(bool visible);
    void SetHand(const std::string& handId);
    /// Takes no taps for so long.
    void StartCoolDown(double seconds);
    void StopCoolDown();
    void ResetView() override { SetButtonVisibility(false); }

private:
    void PlayGesture();
    engine::Ref<engine::Button> button;
    engine::Ref<engine::Ring> cooldownImage;
    engine::Ref<engine::SkeletonGraphic> skeletonGraphic;
    assets::HandGesture gesture{};
    std::string hand_;
};

class LikeOptionView final : public HandButtonView { public: static const engine::TypeOf<LikeOptionView> type; };
class DislikeOptionView final : public HandButtonView { public: static const engine::TypeOf<DislikeOptionView> type; };
class ChallengeRequestView final : public HandButtonView {
public:
    static const engine::TypeOf<ChallengeRequestView> type;
    static constexpr auto place = &MatchScreen::panel;
};

}  // namespace match
