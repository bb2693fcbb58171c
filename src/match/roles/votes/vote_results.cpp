#include "match/roles/votes/vote_results.h"

#include "engine/motion/tween.h"
#include "match/core/link/server_clock.h"
#include "match/core/model/gameplay_states.h"
#include "match/seats/widgets/state_views.h"

using engine::Task;

namespace match {

Task<> AnnounceStartVotingPresenter::Present(GeneralResponseModel<DefenseVotingAnnouncementResponse>) {
    EndSpeaking();
    selector_->ResetSelection();
    announcer_->PresentPhaseAnnouncerAsync(PhaseAnnouncerAssetUniqueIdentifiers::AnnounceStartVoting).Forget();
    co_await sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::StartOfVote);
    cleaner_->CleanState<DaySpeakingState>();  // a turn may have begun in between
}

void AnnounceStartVotingPresenter::EndSpeaking() {
    cleaner_->CleanState<GameMasterModeMessagesState>();
    cleaner_->CleanState<DaySpeakingState>();
    cleaner_->CleanState<GameMasterActionPermissionGrantedState>();
    title_->SetTitle(HeaderTitleTextKey::StartVoting);
}

const engine::TypeOf<ProsecutionHammerView> ProsecutionHammerView::type{"Vorn.ProsecutionHammerView",
    {engine::Base<VornView>(), engine::Field("content", &ProsecutionHammerView::content)}};

/// It strikes once.
void ProsecutionHammerView::Show() {
    GetNode().SetActive(true);
    engine::Tween::Kill(*content);
    content->rect.rotation = 70;
    engine::Tween::Turn(*content, 0, 0.5).SetEase(engine::Ease::OutBounce);
}

void ProsecutionHammerPresenter::Present(const RejoinResponseModel<VoteDefendantIndicatorResponse>& defendants) {
    for (int player : defendants.response.PreviousDefendants) Prosecute(player);
    Prosecute(defendants.response.LastDefendantId);
}

void ProsecutionHammerPresenter::Prosecute(int player) {
    if (!model_->Players.contains(player)) return;
    auto& hammer = seats_->GetOrCreateView<ProsecutionHammerView>(player);
    hammer.Show();
    cleaner_->RegisterViewToGetClean<ProsecutionState>(hammer);
}

void VoteEliminationPresenter::Present(const GeneralResponseModel<MidDayEliminationVotingResponse>& vote) {
    BeginVote();
    const int me = model_->MyLogicalId;
    if (model_->IsSpectator || !model_->IsAlive(me) || std::ranges::find(vote.response.Defendants, me) != vote.response.Defendants.end())
        return title_->SetTitle(HeaderTitleTextKey::GoingToEliminationVote);
    cleaner_->RegisterViewToGetClean<VotingTurnState>(questions_->Ask({
        .Popup = GameplayPopupIdentifier::EliminationVotePopup,
        .Players = vote.response.Defendants,
        .Others = SelectionHighlightMode::HideOthers,
        .StartTime = vote.response.StartTime,
        .EndTime = vote.response.EndTime,
        .Answer = {this, [this](int candidate, bool) {
            MidDayEliminationVoteDemandRequest request;
            request.Candidate = candidate;
            server_->SendRequest(model_->FromMe(request));
        }},
    }));
}

void VoteEliminationPresenter::Present(const RejoinResponseModel<MidDayEliminationVotingResponse>& vote) {
    if (vote.response.EndTime < GameplayUtility::GetDateTimeUtc() || model_->IsAlive(model_->MyLogicalId)) return;
    BeginVote();
    title_->SetTitle(HeaderTitleTextKey::GoingToEliminationVote);
}

void VoteEliminationPresenter::BeginVote() {
    cleaner_->CleanState<PlayerDefendSpeakState>();
    cleaner_->CleanState<InGameReportState>();
    cleaner_->CleanState<GameMasterModeMessagesState>();
    cleaner_->CleanState<DaySpeakingState>();
}

Task<> EliminationVotingResultPresenter::Present(GeneralResponseModel<MidDayEliminationVoteResultResponse> result) {
    co_await announcer_->PresentPhaseAnnouncerAsync(PhaseAnnouncerAssetUniqueIdentifiers::EliminationVotingResult);
    cleaner_->CleanState<MayorAbilityState>();
    cleaner_->CleanState<ProsecutionState>();
    cleaner_->CleanState<VotingTurnState>();
    for (auto& vote : result.response.PlayerVoteDtoCollection) {
        co_await ShowCount(vote);
        co_await engine::Seconds(2);
    }
}

void EliminationVotingResultPresenter::Present(const RejoinResponseModel<MidDayEliminationVoteResultResponse>& result) {
    cleaner_->CleanState<ProsecutionState>();
    cleaner_->CleanState<VotingTurnState>();
    for (auto& vote : result.response.PlayerVoteDtoCollection) ShowCount(vote).Forget();
}

Task<> EliminationVotingResultPresenter::ShowCount(PlayerVoteDto vote) {
    if (!model_->Players.contains(vote.PlayerId)) co_return;
    auto& count = seats_->GetOrCreateView<PlayerVotesCountView>(vote.PlayerId);
    cleaner_->RegisterViewToGetClean<VoteResultAnnouncementState>(count);
    count.SetVotesCount(vote.VoteCount);
    title_->SetTitle(HeaderTitleTextKey::VoteCountAnnouncement, {ui::NumberText(vote.VoteCount), SeatNumber(vote.PlayerId)});
    co_await count.Show();
}

}  // namespace match
