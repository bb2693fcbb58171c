#include "match/roles/votes/elimination_vote_announcement_presenter.h"

#include "match/core/link/server_clock.h"
#include "match/core/model/gameplay_states.h"
#include "match/core/texts/seat_number.h"

namespace match {

void EliminationVoteAnnouncementPresenter::Present(
    const RejoinResponseModel<NormalEliminationVotePlayerTurnResponse>& turn) {
    if (turn.response.TurnDto.TurnEndTime >= GameplayUtility::GetDateTimeUtc()) Announce(turn.response);
}

void EliminationVoteAnnouncementPresenter::Announce(const VoteTurnResponse& turn) {
    title_->SetTitle(HeaderTitleTextKey::GoingToPlayerVote, {SeatNumber(turn.TurnDto.CurrentTurn)});
}

}  // namespace match
