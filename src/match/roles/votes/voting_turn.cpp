#include "match/roles/votes/voting_turn.h"

#include "match/core/assets/cosmetics.h"
#include "match/core/model/gameplay_states.h"

namespace match {

void VotingTurnPresenter::Vote(const DefenseVotePlayerTurnResponse& turn) {
    turns_->ShowTurn(turn.TurnDto, VoteKind::Defense);
    DefenseVoteDemandRequest request;
    request.Candidate = turn.TurnDto.CurrentTurn;
    option_->Offer(turn, request);
}

void VotingTurnPresenter::Present(const GeneralResponseModel<VoteDemandResponse>& vote) {
    RaiseHand(vote.response.LastVoterId);
}

void VotingTurnPresenter::Present(const RejoinResponseModel<VoteDemandResponse>& votes) {
    for (int voter : votes.response.PreviousVoters)
        RaiseHand(voter);
    Present(GeneralResponseModel<VoteDemandResponse>{votes.response});
}

void VotingTurnPresenter::RaiseHand(int voter) {
    if (!model_->Players.contains(voter)) return;
    auto& hand = seats_->GetOrCreateView<OtherVoteView>(voter);
    cleaner_->RegisterViewToGetClean<VotingTurnState>(hand);
    hand.SetHand(HandItemResolver::GetHandUrl(*model_, voter));
    hand.ShowVote(OtherVoteView::kFadeDuration);
    turns_->AddHand(voter);
}

void NormalEliminationVotePresenter::Vote(const NormalEliminationVotePlayerTurnResponse& turn) {
    turns_->ShowTurn(turn.TurnDto, VoteKind::Elimination);
    option_->Offer(turn, NormalEliminationVoteDemandRequest());
    sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::AskForVote).Forget();
}

}  // namespace match
