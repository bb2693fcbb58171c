#pragma once
#include "match/core/entry/ui_state_cleaner.h"
#include "match/roles/prompts/table_notice.h"
#include "match/transport/contract/abilities.h"
#include "match/transport/contract/flow.h"
#include "match/transport/contract/votes.h"

namespace match {

/// No message says that a day's vote put nobody out; dusk just falls. This lowers the hands then, and tells the table.
class UndecidedVotePresenter final : public engine::Object {
public:
    void Present(const DefenseVotingAnnouncementResponse&) { undecided_ = true; }
    void Present(const EliminatedPlayerAnnouncementResponse&) { undecided_ = false; }
    void Present(const MayorCancelledVotingResponse&) { undecided_ = false; }
    void Present(const GeneralResponseModel<DayToNightTransitionResponse>&);
    void Present(const RejoinResponseModel<DayToNightTransitionResponse>&) { undecided_ = false; }

private:
    Needs<UIStateCleaner> cleaner_;
    Needs<TableNotices> notices_;
    bool undecided_ = false;
};

}  // namespace match
