#include "match/roles/votes/voting_turn.h"

#include "match/core/link/server_clock.h"
#include "match/core/model/gameplay_states.h"
#include "match/core/texts/player_names.h"
#include "match/seats/widgets/seat_marks.h"

namespace match {

bool VotingTurnPresenter::IsRunning(const VoteTurnResponse& turn) {
    return turn.TurnDto.TurnEndTime >= GameplayUtility::GetDateTimeUtc();
}

void VotingTurnPresenter::Present(const GeneralResponseModel<DefenseVotePlayerTurnResponse>& turn) {
    DefenseVoteDemandRequest request;
    request.Candidate = turn.response.TurnDto.CurrentTurn;
    ShowTurn(turn.response.TurnDto, VoteKind::Defense);
    OfferOption(turn.response, {this, [this, request] { Vote(request); }});
}

void VotingTurnPresenter::Present(const GeneralResponseModel<NormalEliminationVotePlayerTurnResponse>& turn) {
    cleaner_->CleanState<GameMasterModeMessagesState>();
    cleaner_->CleanState<PlayerDefendSpeakState>();
    cleaner_->CleanState<DaySpeakingState>();
    ShowTurn(turn.response.TurnDto, VoteKind::Elimination);
    OfferOption(turn.response, {this, [this] { Vote(NormalEliminationVoteDemandRequest()); }});
    sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::AskForVote).Forget();
}

void VotingTurnPresenter::ShowTurn(const PlayerTurnDto& turn, VoteKind kind) {
    EndTurn();
    cleaner_->CleanState<VotingTurnState>();  // with the hands of the last turn
    if (!model_->Players.contains(turn.CurrentTurn)) return;
    votee_ = turn.CurrentTurn;
    title_->SetTitle(HeaderTitleTextKey::VotingForPlayer, {SeatNumber(votee_), ShownName(*model_, votee_)});

    auto& highlight = seats_->GetOrCreateView<PlayerHighlightView>(votee_);
    cleaner_->RegisterViewToGetClean<VotingTurnState>(highlight);
    highlight.SetPlayerHighlightAsset(PlayerHighLightAssetIdentifier::Yellow);
    highlight.ShowHightlight();

    const std::string texts = kind == VoteKind::Defense ? "match_roles.defense_vote." : "match_roles.elimination_vote.";
    notice_ = &notices_->Show({.Title = engine::Texts::Get(texts + "title"),
                               .Text = engine::Texts::Get(texts + (IsMe(votee_) ? "you" : "question")),
                               .Players = {votee_},
                               .ShowsHands = true});
    cleaner_->RegisterViewToGetClean<VotingTurnState>(*notice_);
    timers_->StartPlayerTimer(turn.TurnStartTime, turn.TurnEndTime, votee_, {this, &VotingTurnPresenter::EndTurn});
}

/// The hands stay up until the next phase.
void VotingTurnPresenter::EndTurn() {
    if (votee_ == GameModel::kNobody) return;
    timers_->HidePlayerTimer(votee_);
    if (auto* highlight = seats_->TryGetView<PlayerHighlightView>(votee_)) highlight->HideHightlight();
    if (notice_) notice_->Close();
    HideOption();
    votee_ = GameModel::kNobody;
}

/// Whoever is in the game raises a hand at most once a turn, and not against oneself.
void VotingTurnPresenter::OfferOption(const VoteTurnResponse& turn, engine::Callback<void()> vote) {
    const int me = model_->MyLogicalId;
    const bool plays = !model_->IsSpectator && !model_->IsGameMaster() && model_->IsAlive(me);
    if (!plays || !turn.IsVoteAvailable || votee_ == GameModel::kNobody || votee_ == me) return;
    option_ = &screen_->GetOrCreate<MyVoteOptionView>();
    cleaner_->RegisterViewToGetClean<VotingTurnState>(*option_);
    cleaner_->RegisterViewToGetClean<MyVoteOptionState>(*option_);
    option_->SetHand(HandOf(me));
    option_->SetVoteClickAction(std::move(vote));
    option_->Show();
}

void VotingTurnPresenter::Present(const GeneralResponseModel<VoteDemandResponse>& vote) {
    cleaner_->CleanState<PlayerDefendSpeakState>();
    RaiseHand(vote.response.LastVoterId);
    if (std::ranges::any_of(vote.response.PreviousVoters, [this](int voter) { return IsMe(voter); })) HideOption();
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
    hand.SetHand(HandOf(voter));
    hand.ShowVote(OtherVoteView::kFadeDuration);
    if (notice_) notice_->AddHand(voter);
    if (IsMe(voter)) HideOption();
}

std::string VotingTurnPresenter::HandOf(int player) const {
    const auto who = model_->Players.find(player);
    return who == model_->Players.end() ? "" : who->second.ItemUrl(CosmeticItemsType::HandItem);
}

}  // namespace match
