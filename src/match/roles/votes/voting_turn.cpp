#include "match/roles/votes/voting_turn.h"

#include "match/core/link/server_clock.h"
#include "match/core/model/gameplay_states.h"
#include "match/seats/widgets/seat_marks.h"

namespace match {

bool VotingTurnPresenter::Runs(const VoteTurnResponse& turn) { return turn.TurnDto.TurnEndTime >= GameplayUtility::GetDateTimeUtc(); }

void VotingTurnPresenter::Present(const GeneralResponseModel<NormalEliminationVotePlayerTurnResponse>& turn) {
    cleaner_->CleanState<GameMasterModeMessagesState>();
    cleaner_->CleanState<PlayerDefendSpeakState>();
    cleaner_->CleanState<DaySpeakingState>();
    Vote<NormalEliminationVoteDemandRequest>(turn.response);
    sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::AskForVote).Forget();
}

/// Whoever is in the game raises a hand at most once a turn, and not against oneself.
template <class Request> void VotingTurnPresenter::Vote(const VoteTurnResponse& turn) {
    const int candidate = turn.TurnDto.CurrentTurn, me = model_->MyLogicalId;
    ShowTurn(turn.TurnDto);
    auto& option = screen_->GetOrCreate<MyVoteOptionView>();
    cleaner_->RegisterViewToGetClean<VotingTurnState>(option);
    cleaner_->RegisterViewToGetClean<MyVoteOptionState>(option);
    const bool may = turn.IsVoteAvailable && candidate != me && model_->IsAlive(me) && !model_->IsGameMaster() && !model_->IsSpectator;
    if (may) {
        option.SetHand(HandOf(me));
        option.SetClickAction({this, [=, this] {
            Request request;
            if constexpr (requires { request.Candidate; }) request.Candidate = candidate;
            server_->SendRequest(model_->FromMe(request));
            screen_->GetOrCreate<MyVoteOptionView>().SetButtonVisibility(false);
        }});
    }
    option.SetButtonVisibility(may);
}

void VotingTurnPresenter::Present(const GeneralResponseModel<DefenseVotePlayerTurnResponse>& turn) { Vote<DefenseVoteDemandRequest>(turn.response); }

void VotingTurnPresenter::ShowTurn(const PlayerTurnDto& turn) {
    HideTurn();
    cleaner_->CleanState<VotingTurnState>();  // with the hands of the last turn
    candidate_ = turn.CurrentTurn;
    title_->SetTitle(HeaderTitleTextKey::VotingForPlayer, {SeatNumber(candidate_), model_->Players[candidate_].Name});
    auto& highlight = seats_->GetOrCreateView<PlayerHighlightView>(candidate_);
    cleaner_->RegisterViewToGetClean<VotingTurnState>(highlight);
    highlight.SetPlayerHighlightAsset(PlayerHighLightAssetIdentifier::Yellow);
    highlight.ShowHightlight();
    timers_->StartPlayerTimer(turn.TurnStartTime, turn.TurnEndTime, candidate_, {this, [this] {
        HideTurn();
        screen_->GetOrCreate<MyVoteOptionView>().SetButtonVisibility(false);
    }});
}

void VotingTurnPresenter::HideTurn() {
    if (candidate_ == GameModel::kNobody) return;
    timers_->HidePlayerTimer(candidate_);
    if (auto* highlight = seats_->TryGetView<PlayerHighlightView>(candidate_)) highlight->HideHightlight();
    candidate_ = GameModel::kNobody;
}

void VotingTurnPresenter::Present(const GeneralResponseModel<VoteDemandResponse>& vote) {
    cleaner_->CleanState<PlayerDefendSpeakState>();
    RaiseHand(vote.response.LastVoterId);
    for (int voter : vote.response.PreviousVoters)
        if (voter == model_->MyLogicalId) screen_->GetOrCreate<MyVoteOptionView>().SetButtonVisibility(false);
}

void VotingTurnPresenter::Present(const RejoinResponseModel<VoteDemandResponse>& votes) {
    for (int voter : votes.response.PreviousVoters) RaiseHand(voter);
    Present(GeneralResponseModel<VoteDemandResponse>{votes.response});
}

void VotingTurnPresenter::RaiseHand(int voter) {
    if (!model_->Players.contains(voter)) return;
    auto& hand = seats_->GetOrCreateView<OtherVoteView>(voter);
    cleaner_->RegisterViewToGetClean<VotingTurnState>(hand);
    hand.SetHand(HandOf(voter));
    hand.ShowVote(0.5);
    if (voter == model_->MyLogicalId) screen_->GetOrCreate<MyVoteOptionView>().SetButtonVisibility(false);
}

}  // namespace match
