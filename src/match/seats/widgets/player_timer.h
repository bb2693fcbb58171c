#pragma once
#include "engine/view/indicators.h"
#include "match/core/entry/match_objects.h"
#include "match/core/model/game_model.h"
#include "match/core/views/seat_views.h"

namespace match {

/// A ring around the seat that runs empty.
class PlayerTimerView final : public VornView {
public:
    static const engine::TypeOf<PlayerTimerView> type;
    static constexpr int layer = 8;

    /// By the match's clock. Replaces a running countdown without calling its action.
    void StartCountdown(DateTime startTime, DateTime endTime);
    void SetFinishTimerAction(engine::Callback<void()> action) { FinishTimerAction = std::move(action); }
    void HideView();
    void ResetView() override { HideView(); }
    void OnFrame(double) override;

private:
    void Show(double share);
    engine::Ref<engine::Ring> timer, timerGlow;
    engine::Color startColor = engine::Color::Hex(0xFFD24A), endColor = engine::Color::Hex(0xFF4D6D);
    std::optional<std::pair<DateTime, DateTime>> time_;  // from, to
    engine::Callback<void()> FinishTimerAction;
};

/// Countdowns at the seats:
///
///     Needs<PlayerTimerViewManager> seatTimers_;
///     seatTimers_->StartPlayerTimer(turn.StartTime, turn.EndTime, candidate, {this, [this] { HideVote(); }});
class PlayerTimerViewManager final : public engine::Object {
public:
    /// The action runs when the time is over, unless the countdown is hidden or another one starts there before.
    void StartPlayerTimer(DateTime startTime, DateTime endTime, int playerId,
                          engine::Callback<void()> TimerFinishAction = {});
    void HidePlayerTimer(int playerId);

private:
    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;
};

}  // namespace match
