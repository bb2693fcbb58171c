#pragma once
#include "match/flow/header/header.h"
#include "match/flow/phases/current_phase.h"
#include "match/transport/contract/cards.h"

namespace match {

/// A day begins: the board turns light, and the header counts on.
class DayAnnouncerPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<DayAnnouncementResponse>& day);
    void Present(const RejoinResponseModel<DayAnnouncementResponse>& day);

private:
    void Begin(int day);
    Needs<GameModel> model_;
    Needs<CurrentPhase> phase_;
    Needs<DayAndNightView> board_;
    Needs<HeaderTitleViewManager> title_;
    Needs<HeaderDayIndicatorViewManager> indicator_;
};

/// The insomnia card skips a night: it is the next day at once.
class InsomniaAdvanceDayPresenter final : public engine::Object {
public:
    void Present(const InsomniaAdvanceDayResponse& advance);

private:
    Needs<GameModel> model_;
    Needs<HeaderDayIndicatorViewManager> indicator_;
};

}  // namespace match
