#include "match/roles/votes/voting_turn_view_manager.h"

#include "match/core/link/server_clock.h"
#include "match/core/model/gameplay_states.h"
#include "match/core/texts/player_names.h"
#include "match/seats/widgets/seat_marks.h"

namespace match {

bool VotingTurnViewManager::IsRunning(const VoteTurnResponse& turn) {
    return turn.TurnDto.TurnEndTime >= GameplayUtility::GetDateTimeUtc();
}

void VotingTurnViewManager::ShowTurn(const PlayerTurnDto& turn, VoteKind kind) {
    EndTurn();
    if (!model_->Players.contains(turn.CurrentTurn)) return;
    votee_ = turn.CurrentTurn;
    title_->SetTitle(HeaderTitleTextKey::VotingForPlayer, {SeatNumber(votee_), ShownName(*model_, votee_)});

    auto& highlight = seats_->GetOrCreateView<PlayerHighlightView>(votee_);
    cleaner_->RegisterViewToGetClean<VotingTurnState>(highlight);
    highlight.SetPlayerHighlightAsset(PlayerHighLightAssetIdentifier::Yellow);
    highlight.ShowHightlight();

    const std::string texts = kind == VoteKind::Defense ? "match_roles.defense_vote." : "match_roles.elimination_vote.";
    const char* text = model_->IsMe(votee_) ? "you" : model_->TakesPart() ? "question" : "watching";
    notice_ = &notices_->Show({.Title = engine::Texts::Get(texts + "title"),
                               .Text = engine::Texts::Get(texts + text),
                               .Players = {votee_},
                               .ShowsHands = true});
    cleaner_->RegisterViewToGetClean<VotingTurnState>(*notice_);
    timers_->StartPlayerTimer(turn.TurnStartTime, turn.TurnEndTime, votee_, {this, &VotingTurnViewManager::EndTurn});
}

void VotingTurnViewManager::AddHand(int voter) {
    if (notice_) notice_->AddHand(voter);
}

/// The hands stay up until the next phase.
void VotingTurnViewManager::EndTurn() {
    if (votee_ == GameModel::kNobody) return;
    timers_->HidePlayerTimer(votee_);
    if (auto* highlight = seats_->TryGetView<PlayerHighlightView>(votee_)) highlight->HideHightlight();
    if (notice_) notice_->Close();
    votee_ = GameModel::kNobody;
    TurnEnded.Raise();
}

}  // namespace match
