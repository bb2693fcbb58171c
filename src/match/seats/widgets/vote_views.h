#pragma once
#include "match/core/views/seat_views.h"
#include "match/flow/speaking/reaction_views.h"
#include "match/seats/reactions/hand_gesture_view.h"

namespace match {

/// The player's own hand, to be raised in a vote. There is one for the whole match:
/// `screen->GetOrCreate<MyVoteOptionView>()`.
class MyVoteOptionView final : public HandButtonView {
public:
    static const engine::TypeOf<MyVoteOptionView> type;
    void SetVoteClickAction(engine::Callback<void()> action) { SetClickAction(std::move(action)); }
    void Show() { SetButtonVisibility(true); }
    void Hide() { SetButtonVisibility(false); }
};

/// Another player's hand, which pops up over the seat.
class OtherVoteView final : public HandGestureView {
public:
    static const engine::TypeOf<OtherVoteView> type;
    static constexpr bool standsOut = true;
    static constexpr double kFadeDuration = 0.5;
    void ShowVote(double fadeDuration);
    void HideVote(double fadeDuration);
    void ResetView() override { HideVote(kFadeDuration); }

private:
    void Pop(double fadeDuration, bool in);
    engine::Ref<engine::Node> content;
    engine::Ref<engine::Graphic> backgroundBubble;
};

}  // namespace match
