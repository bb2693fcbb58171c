#pragma once
#include "match/flow/header/header.h"
#include "match/transport/contract/votes.h"

namespace match {

/// Says in the header who is voted on. It hears no message in a match; only the console drives it.
class EliminationVoteAnnouncementPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<NormalEliminationVotePlayerTurnResponse>& turn) { Announce(turn.response); }
    void Present(const RejoinResponseModel<NormalEliminationVotePlayerTurnResponse>& turn);

private:
    void Announce(const VoteTurnResponse& turn);

    Needs<HeaderTitleViewManager> title_;
};

}  // namespace match
