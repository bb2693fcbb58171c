#pragma once
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/views/day_and_night.h"
#include "match/flow/announcer/phase_announcer.h"
#include "match/transport/packet/packet.h"

namespace match {

/// Hears every message that begins a phase (a turn, a vote, a night) before the presenters do, and ends the last one:
/// its banner goes, unless that carries a result, its pending callbacks run, and the views whose state it closes are
/// put back. Then the model names the new phase and who has the floor.
///
/// The server doesn't wait for our animations:
///
///     phase_->After(board_->SetTime(true), {this, [this] { ShowHeader(); }});  // has to happen, and in its order
///
///     const int phase = phase_->Number();                                      // isn't worth showing later
///     co_await banner;
///     if (phase_->Lasts(phase)) ShowCounts();
class CurrentPhase final : public engine::Object {
public:
    void BeginPhase(const Message& phase);

    int Number() const { return number_; }
    bool Lasts(int number) const { return number == number_; }
    /// Runs this right before the next phase is presented.
    void AtEnd(engine::Callback<void()> rest) { pending_[++lastId_] = std::move(rest); }
    /// The same, or as soon as the show is over. Once.
    void After(engine::Task<> show, engine::Callback<void()> rest);

private:
    bool IsOutdated(const Message& phase) const;
    static int SpeakerOf(const Message& phase);
    engine::Task<> RunAfter(engine::Task<> show, int rest);
    Needs<GameModel> model_;
    Needs<UIStateCleaner> cleaner_;
    Needs<PhaseAnnouncerViewManager> announcer_;
    Needs<DayAndNightView> board_;
    std::map<int, engine::Callback<void()>> pending_;
    int number_ = 0, lastId_ = 0;
};

}  // namespace match
