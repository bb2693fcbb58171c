#pragma once
#include "match/core/views/day_and_night.h"
#include "match/flow/announcer/phase_announcer.h"
#include "match/transport/contract/message.h"

namespace match {

/// The server doesn't wait for our animations. This gets every message that begins a phase (a turn, a vote, a night)
/// before the presenters do. It hides the last phase's overlay and its banner, unless that carries a result, and runs
/// that phase's pending callbacks.
///
///     phase_->After(board_->SetTime(true), {this, [this] { ShowHeader(); }});  // has to happen, and in its order
///
///     const int phase = phase_->Number();                                      // isn't worth showing later
///     co_await banner;
///     if (phase_->Lasts(phase)) ShowCounts();
class CurrentPhase final : public engine::Object {
public:
    void Present(const Response&);

    int Number() const { return number_; }
    bool Lasts(int number) const { return number == number_; }
    /// Runs this right before the next phase is presented.
    void AtEnd(engine::Callback<void()> rest) { pending_[++lastId_] = std::move(rest); }
    /// The same, or as soon as the show is over. Once.
    void After(engine::Task<> show, engine::Callback<void()> rest);

private:
    engine::Task<> RunAfter(engine::Task<> show, int rest);
    Needs<PhaseAnnouncerViewManager> announcer_;
    Needs<DayAndNightView> board_;
    std::map<int, engine::Callback<void()>> pending_;
    int number_ = 0, lastId_ = 0;
};

}  // namespace match
