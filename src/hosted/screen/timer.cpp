/*
 * Runs several countdowns as coroutine tasks, each in its own slot, and draws the general one as a
 * number and, if present, a picture. Starting a countdown first clears its slot through Stop, so
 * the earlier run can't report any more. The general one ends in RunCountdown, which reports
 * false, or in StopGeneralTimer, which cancels the task and may report true. AfterFrame redraws
 * from finishTime_, so the display follows the clock and not a count of frames.
 */
#include "hosted/screen/timer.h"

#include "engine/device/texts.h"
#include "foundation/util/log.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace hosted {

// Code that touches timePresenter tests it for null or runs only from a branch that did; text is
// used untested.
const TypeOf<Timer> Timer::type{"Features.Hosted.Timer",
                                {Base<BasePresenter>(), Optional("timePresenter", &Timer::timePresenter),
                                 Field("text", &Timer::text), Field("showsUnit", &Timer::showsUnit)}};

void Timer::Stop(Routine& routine) {
    if (routine) routine->Stop();
    // Emptied as well as stopped, because IsHostTimerActive only asks whether the slot holds a
    // task.
    routine.reset();
}

void Timer::StartGeneralTimer(double time, double spentTime, bool showInHud, Finished doneAction) {
    Stop(timerCoroutine_);
    tween_.Kill();
    allTime_ = time;
    // With time 60, spentTime 15 and the clock at 100, this is 145: 45 seconds remain and the
    // picture starts at 0.75.
    finishTime_ = Loop::Get().real.now + time - spentTime;
    generalTimerFinished_ = doneAction;
    showInHud_ = showInHud;
    // Has to precede the drawing, as RemainTime gives 0 while this is false.
    isTimerActive_ = true;
    ShowInHud(showInHud);
    if (showInHud) UpdateTimerPresenter();
    if (showInHud && timePresenter) {
        const int color = PresenterUtility::GetColor(RemainTime() / time);
        timePresenter->color = PresenterUtility::colorSequence[std::size_t(color)];
        StartTimerTween(color + 1);
    }
    timerCoroutine_ = RunCountdown(time - spentTime, std::move(doneAction));
}

void Timer::StopGeneralTimer(bool invokeDoneAction) {
    StopHUDTimerPresenter();
    // Cancelled before the report, so RunCountdown can't follow with false.
    Stop(timerCoroutine_);
    const Finished finished = generalTimerFinished_;  // a copy: the action may start the next run
    if (invokeDoneAction) finished(true);
}

void Timer::StartClientTimer(double time, Finished doneAction) {
    Stop(clientTimerCoroutine_);
    clientTimerFinished_ = doneAction;
    clientTimerCoroutine_ = RunCountdown(time, std::move(doneAction));
}

void Timer::StopClientTimer() {
    Stop(clientTimerCoroutine_);
    // The member is emptied before the call, so a client timer started inside the action keeps the
    // callback it stores.
    std::exchange(clientTimerFinished_, {})(true);
}

void Timer::StartHostTimer(double time, Done doneActions) {
    Stop(hostTimerCoroutine_);
    foundation::LogInfo("starting host timer");
    hostTimerCoroutine_ = RunHostTimer(time, std::move(doneActions));
}

void Timer::StopHostTimer() { Stop(hostTimerCoroutine_); }

void Timer::StartFixedTimer(double time, Done doneAction) {
    Stop(fixedTimer_);
    fixedTimer_ = RunWait(time, std::move(doneAction));
}

void Timer::StartRetryTimer(double time, Done doneAction) {
    Stop(retryTimer_);
    retryTimer_ = RunWait(time, std::move(doneAction));
}

Task<> Timer::RunCountdown(double seconds, Finished doneAction) {
    co_await RealSeconds(seconds);
    // Comes before the action, which may start the next general run; hiding afterwards would
    // switch that one off.
    StopHUDTimerPresenter();
    doneAction(false);
}

Task<> Timer::RunHostTimer(double seconds, Done doneAction) {
    co_await RealSeconds(seconds);
    foundation::LogInfo("HOST TIMER FINISHED");
    doneAction();
}

Task<> Timer::RunWait(double seconds, Done doneAction) {
    co_await Seconds(seconds);
    doneAction();
}

// Clamped, as the clock can pass finishTime_ before RunCountdown resumes.
double Timer::RemainTime() const { return isTimerActive_ ? std::max(0.0, finishTime_ - Loop::Get().real.now) : 0; }

void Timer::AfterFrame(double) {
    if (isTimerActive_ && showInHud_) UpdateTimerPresenter();
}

void Timer::ShowInHud(bool shown) {
    text->GetNode().SetActive(shown);
    if (timePresenter) timePresenter->GetNode().SetActive(shown);
}

void Timer::StopHUDTimerPresenter() {
    tween_.Kill();
    isTimerActive_ = false;
    ShowInHud(false);
}

void Timer::UpdateTimerPresenter() {
    if (timePresenter) timePresenter->amount = allTime_ > 0 ? RemainTime() / allTime_ : 0;
    // Rounds up, so 4.2 shows as 5. The small deduction keeps 5.0000001 from showing as 6.
    const int seconds = int(std::ceil(RemainTime() - 1e-6));
    // The text is rebuilt only when the whole second changes; the initial -1 lets the first number
    // through.
    if (std::exchange(shownSeconds_, seconds) == seconds) return;
    text->SetText(ui::NumberText(seconds) + (showsUnit ? " " + Texts::Get("Global.General.Texts.Second") : ""));
}

// Chains one tint after another, each lasting 30% of what is left: with 20 seconds to go, 6
// seconds, then 4.2 of the remaining 14. The chain ends with the last colour or in the final
// second. It runs in real time, like the countdown.
void Timer::StartTimerTween(int nextColorIndex) {
    constexpr double kShareOfRestPerColor = 0.3;
    const auto& colors = PresenterUtility::colorSequence;
    if (RemainTime() < 1 || nextColorIndex >= int(colors.size())) return;
    tween_ = Tween::Tint(*timePresenter, colors[std::size_t(nextColorIndex)], kShareOfRestPerColor * RemainTime())
                 .SetRealTime()
                 .OnComplete(this, [this, nextColorIndex] { StartTimerTween(nextColorIndex + 1); });
}

}  // namespace hosted
