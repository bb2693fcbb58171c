#pragma once
#include "match/core/entry/ui_state_cleaner.h"
#include "match/roles/prompts/table_notice.h"
#include "match/transport/contract/abilities.h"
#include "match/transport/packet/packet.h"

namespace match {

/// No message says that a day's vote put nobody out; dusk just falls. This tells the table then.
class UndecidedVotePresenter final : public engine::Object {
public:
    void BeginPhase(const Message& phase);
    void Present(const MayorCancelledVotingResponse&) { isVoting_ = false; }

private:
    Needs<UIStateCleaner> cleaner_;
    Needs<TableNotices> notices_;
    bool isVoting_ = false;
};

}  // namespace match
