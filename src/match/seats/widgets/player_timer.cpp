/*
 * Runs a seat's countdown against the clock of GameplayUtility. time_ is set only while a
 * countdown runs: OnFrame draws the share that is left, and at the end clears time_ and calls the
 * finish action once. The manager picks the seat's view and sets the action before starting it.
 */
#include "match/seats/widgets/player_timer.h"

#include "match/core/link/server_clock.h"

using namespace engine;

namespace match {

const TypeOf<PlayerTimerView> PlayerTimerView::type{
    "Vorn.PlayerTimerView",
    {Base<VornView>(), Field("timer", &PlayerTimerView::timer), Field("timerGlow", &PlayerTimerView::timerGlow),
     Field("startColor", &PlayerTimerView::startColor), Field("endColor", &PlayerTimerView::endColor)}};

void PlayerTimerView::StartCountdown(DateTime startTime, DateTime endTime) {
    time_ = {startTime, endTime};
    GetNode().SetActive(true);
    // Draws at once instead of leaving the old share for a frame. If the end has already passed,
    // the finish action runs inside this call.
    OnFrame(0);
}

void PlayerTimerView::HideView() {
    // With no time set OnFrame returns early, so hiding never runs the finish action.
    time_.reset();
    GetNode().SetActive(false);
}

void PlayerTimerView::OnFrame(double) {
    if (!time_) return;
    auto [start, end] = *time_;
    const auto left = end - GameplayUtility::GetDateTimeUtc();
    // With 12 of 30 seconds left the share is 0.4. An end that is not after the start gives 0 and
    // avoids dividing by zero.
    Show(end > start ? std::chrono::duration<double>(left) / (end - start) : 0);
    if (left > left.zero()) return;
    // Cleared before the action runs, as clearing afterwards would wipe out a countdown that the
    // action starts.
    time_.reset();
    const auto action = FinishTimerAction;  // it may start the next countdown here
    action();
}

void PlayerTimerView::Show(double share) {
    timerGlow->amount = timer->amount = std::clamp(share, 0.0, 1.0);
    // A full timer has startColor, an empty one endColor.
    timerGlow->color = Color::Mix(endColor, startColor, timer->amount);
}

void PlayerTimerViewManager::StartPlayerTimer(DateTime startTime, DateTime endTime, int playerId,
                                              Callback<void()> TimerFinishAction) {
    model_->Reanchor(GameplayUtility::GetDateTimeUtc(), startTime, endTime);
    auto& view = seats_->GetOrCreateView<PlayerTimerView>(playerId);
    // Must come before StartCountdown, which may already call it.
    view.SetFinishTimerAction(std::move(TimerFinishAction));
    view.StartCountdown(startTime, endTime);
}

void PlayerTimerViewManager::HidePlayerTimer(int playerId) {
    // Does not create a view just to hide it.
    if (auto* view = seats_->TryGetView<PlayerTimerView>(playerId)) view->HideView();
}

}  // namespace match
