#include "match/roles/votes/my_vote_option_presenter.h"

#include "match/core/assets/cosmetics.h"
#include "match/core/model/gameplay_states.h"

namespace match {

constexpr double kRestSeconds = 0.7;  // in which a tap may still be meant for the candidate before

MyVoteOptionPresenter::MyVoteOptionPresenter() { turns_->TurnEnded.Add(this, &MyVoteOptionPresenter::Hide); }

void MyVoteOptionPresenter::Present(const VoteDemandResponse& vote) {
    const int me = model_->MyLogicalId;
    if (vote.LastVoterId == me || std::ranges::count(vote.PreviousVoters, me)) Hide();
}

bool MyVoteOptionPresenter::MayVote(const VoteTurnResponse& turn) const {
    const int votee = turn.TurnDto.CurrentTurn;
    return model_->TakesPart() && turn.IsVoteAvailable && model_->Players.contains(votee) && !model_->IsMe(votee);
}

void MyVoteOptionPresenter::Show(engine::Callback<void()> vote) {
    option_ = &screen_->GetOrCreate<MyVoteOptionView>();
    cleaner_->RegisterViewToGetClean<VotingTurnState>(*option_);
    cleaner_->RegisterViewToGetClean<MyVoteOptionState>(*option_);
    option_->SetHand(HandItemResolver::GetHandUrl(*model_, model_->MyLogicalId));
    option_->SetVoteClickAction(std::move(vote));
    option_->Show();
    option_->StartCoolDown(kRestSeconds);
}

void MyVoteOptionPresenter::Hide() {
    if (option_) option_->Hide();
}

}  // namespace match
