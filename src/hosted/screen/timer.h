#pragma once
#include <variant>

#include "hosted/screen/presenter_base.h"

namespace hosted {

/// What a phase is answered with: nothing yet, a seat (or kNobody, kSecondAnswer), yes or no, a role, a card.
using PhaseAnswer = std::variant<std::monostate, int, bool, RoleList, LastMove>;
/// Records an answer; with the flag, delivers it at once.
using AnswerAction = engine::Callback<void(PhaseAnswer, bool)>;

/// The answer if it is a T, or else the fallback.
template <class T> T AnswerOr(const PhaseAnswer& answer, T fallback) {
    const T* value = std::get_if<T>(&answer);
    return value ? *value : fallback;
}

enum class TimerType { Default, HUD, OnPlayer, Both };

/// Where a countdown shows.
struct TimerTypePresenter {
    TimerTypePresenter(TimerType timerType, bool isMyTimer)
        : showInHud(timerType == TimerType::Both ? isMyTimer : timerType != TimerType::OnPlayer),
          showOnPlayer(timerType == TimerType::Both || timerType == TimerType::OnPlayer) {}
    bool showInHud;
    bool showOnPlayer;
};

/// Five independent countdowns, of which the general one is drawn. Starting one replaces its earlier run.
class Timer final : public BasePresenter {
public:
    static const engine::TypeOf<Timer> type;
    /// Gets false when the time has run out, true when the timer was stopped.
    using Finished = engine::Callback<void(bool)>;

    // In real time.
    void StartGeneralTimer(double time, double spentTime, bool showInHud, Finished doneAction);
    void StopGeneralTimer(bool invokeDoneAction);
    void StartHostTimer(double time, Done doneActions);
    void StopHostTimer();
    /// Also after it has fired, until it is stopped.
    bool IsHostTimerActive() const { return hostTimerCoroutine_.has_value(); }

    // In game time.
    void StartRetryTimer(double time, Done doneAction);

    bool IsTimerActive() const { return isTimerActive_; }
    /// Of the general timer, in seconds; 0 while it doesn't run.
    double RemainTime() const;
    std::int64_t GetRemainTime() const { return std::int64_t(RemainTime()); }
    void AfterFrame(double) override;

    // Kept for others. The client timer runs in real time, the fixed one in game time.
    void StartClientTimer(double time, Finished doneAction);
    void StopClientTimer();
    void StartFixedTimer(double time, Done doneAction);
    void StopFixedTimer() { Stop(fixedTimer_); }
    void StopRetryTimer() { Stop(retryTimer_); }

private:
    using Routine = std::optional<engine::Task<>>;
    static void Stop(Routine& routine);
    engine::Task<> RunCountdown(double seconds, Finished doneAction);
    engine::Task<> RunHostTimer(double seconds, Done doneAction);
    engine::Task<> RunWait(double seconds, Done doneAction);
    void StopHUDTimerPresenter();
    void UpdateTimerPresenter();
    void StartTimerTween(int nextColorIndex);
    void ShowInHud(bool shown);

    engine::Ref<engine::Image> timePresenter;  // may be null
    engine::Ref<engine::Label> text;
    bool showsUnit = true;  // writes "seconds" after the number

    bool isTimerActive_ = false;
    bool showInHud_ = false;
    double allTime_ = 0;
    double finishTime_ = 0;  // on the real clock
    int shownSeconds_ = -1;
    Routine timerCoroutine_, clientTimerCoroutine_, hostTimerCoroutine_, retryTimer_, fixedTimer_;
    Finished generalTimerFinished_, clientTimerFinished_;
    engine::Tween tween_;
};

}  // namespace hosted
