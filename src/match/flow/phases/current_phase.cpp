#include "match/flow/phases/current_phase.h"

#include "match/core/link/server_clock.h"
#include "match/transport/contract/flow.h"

namespace match {

void CurrentPhase::BeginPhase(const Message& phase) {
    if (IsOutdated(phase)) return;
    ++number_;
    announcer_->GiveWay();
    board_->GiveWay();
    for (auto& [key, rest] : std::exchange(pending_, {}))
        rest();
    cleaner_->BeginPhase(phase.Phase());
    model_->Phase = phase.Phase();
    model_->CurrentSpeakerId = SpeakerOf(phase);
}

/// A day or night that was over when this client came back.
bool CurrentPhase::IsOutdated(const Message& phase) const {
    if (phase.kind.envelope != Envelope::Rejoin) return false;
    const int now = model_->ProgressionRank();
    if (auto* day = phase.Body<DayAnnouncementResponse>())
        return now > GameModel::ProgressionRank(DayTimeSection::Day, day->Day);
    if (auto* night = phase.Body<NightAnnouncementResponse>())
        return now > GameModel::ProgressionRank(DayTimeSection::Night, night->NightNumber);
    return phase.Phase() == Phase::IntroNight && now > GameModel::ProgressionRank(DayTimeSection::Night, 0);
}

int CurrentPhase::SpeakerOf(const Message& phase) {
    const PlayerTurnDto* turn = phase.Turn();
    if (!turn || !kSpeeches.Has(phase.Phase())) return GameModel::kNobody;
    const bool isOver =
        phase.kind.envelope == Envelope::Rejoin && turn->TurnEndTime < GameplayUtility::GetDateTimeUtc();
    return isOver ? GameModel::kNobody : turn->CurrentTurn;
}

void CurrentPhase::After(engine::Task<> show, engine::Callback<void()> rest) {
    AtEnd(std::move(rest));
    RunAfter(std::move(show), lastId_).Forget();
}

engine::Task<> CurrentPhase::RunAfter(engine::Task<> show, int rest) {
    co_await show.Finished();
    if (auto open = pending_.extract(rest)) open.mapped()();
}

}  // namespace match
