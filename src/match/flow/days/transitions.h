#pragma once
#include "match/core/assets/sounds.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/flow/announcer/phase_announcer.h"
#include "match/flow/header/header.h"
#include "match/flow/phases/current_phase.h"
#include "match/seats/selectors/player_selectors.h"
#include "match/transport/contract/votes.h"

namespace match {

// What lies between day and night: the narrator speaks. The board turns dark or light with the announcement that
// follows.

/// Night falls.
class DayToNightTransitionPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<DayToNightTransitionResponse>&);
    void Present(const RejoinResponseModel<DayToNightTransitionResponse>&) {}

private:
    Needs<GameModel> model_;
    Needs<SFXViewManager> sounds_;
};

/// The night ends.
class NightToDayTransitionPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<NightToDayTransitionResponse>&);
    void Present(const RejoinResponseModel<NightToDayTransitionResponse>&);

private:
    void EndNight();
    Needs<CurrentPhase> phase_;
    Needs<PlayerSingleSelectorViewManager> selector_;
    Needs<UIStateCleaner> cleaner_;
    Needs<SFXViewManager> sounds_;
    Needs<HeaderTitleViewManager> title_;
    Needs<HeaderTimerViewManager> timer_;
};

/// The city sleeps for a moment by day, before it votes on who leaves.
class MidDaySleepAnnouncementPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<MidDayEliminationVoteAnnouncementResponse>&);
    void Present(const RejoinResponseModel<MidDayEliminationVoteAnnouncementResponse>&) {}

private:
    Needs<SFXViewManager> sounds_;
    Needs<PhaseAnnouncerViewManager> announcer_;
};

}  // namespace match
