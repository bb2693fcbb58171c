#pragma once
#include "engine/motion/skeleton_graphic.h"
#include "engine/motion/tween.h"
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "match/core/views/match_screen.h"

namespace match {

enum class SpecialChallengeIconState { Empty, Owned, Finalised };

/// The auction's sign beside the table: its colour tells the state, its badge the owner's seat.
class SpecialChallengeIconView final : public VornView {
public:
    static const engine::TypeOf<SpecialChallengeIconView> type;
    static constexpr auto place = &MatchScreen::effects;
    static constexpr double kBaseScale = 1.3;

    void SetVisibility(bool visible);
    /// Who takes no part sees a still icon that can't be tapped.
    void SetParticipating(bool participating);
    void Show();
    void Hide();
    void SetState(SpecialChallengeIconState state);
    void SetOwnerSeatNumber(std::optional<int> seatNumber);
    void SetClickAction(engine::Callback<void()> action) { clickAction_ = std::move(action); }

    /// Calls `onComplete` exactly once: at the landing, or when that is overdue.
    void PlayBidEffectFromSeat(const engine::Node& seat, engine::Callback<void()> onComplete);
    static void PlayOutbidStingOnSeat(engine::Node& seat);
    void PlayFinalisedWinFeedback();

    engine::Node& BidEffectParent() const { return *bidEffectParent; }
    engine::Vec2 SeatBadgeWorldPosition() const { return seatBadgeRoot->rect.WorldPosition(); }

    void ResetView() override;
    void OnCreate() override;

private:
    void HandleTap();
    void UpdateTappable();
    void PlayStatePunch();
    void StartIdleCycle();
    void StopIdleCycle();
    engine::Task<> RunIdleCycle();

    engine::Ref<engine::Node> iconRoot, seatBadgeRoot, bidEffectParent;
    engine::Ref<engine::Panel> iconImage, flashImage, seatBadgeImage;
    engine::Ref<engine::Button> button;
    engine::Ref<engine::SkeletonGraphic> challengeHandSkeleton;
    engine::Ref<engine::Label> seatBadgeText;

    engine::Callback<void()> clickAction_;
    std::optional<SpecialChallengeIconState> state_;
    bool participating_ = true;
    std::optional<engine::Task<>> idleCycle_;
    engine::Tween wiggle_, showOrHide_, punch_, badgeMotion_;
};

}  // namespace match
