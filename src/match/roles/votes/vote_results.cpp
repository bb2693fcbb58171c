#include "match/roles/votes/vote_results.h"

#include "engine/motion/tween.h"
#include "match/core/link/server_clock.h"
#include "match/core/model/gameplay_states.h"
#include "match/seats/widgets/state_views.h"

using engine::Task;
using engine::Texts;

namespace match {
namespace {

constexpr double kSecondsPerCount = 2, kCountScaleOnBanner = 1.4;
constexpr engine::Vec2 kCountOnBanner{-70, 90};  // at the portrait's edge, clear of the face

std::vector<int> CandidatesOf(const std::vector<PlayerVoteDto>& votes) {
    std::vector<int> players;
    for (auto& vote : votes)
        players.push_back(vote.PlayerId);
    return players;
}

}  // namespace

void AnnounceStartVotingPresenter::Present(const GeneralResponseModel<DefenseVotingAnnouncementResponse>&) {
    title_->SetTitle(HeaderTitleTextKey::StartVoting);
    selector_->ResetSelection();
    announcer_->PresentPhaseAnnouncerAsync(PhaseAnnouncerAssetUniqueIdentifiers::AnnounceStartVoting).Forget();
    sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::StartOfVote).Forget();
}

const engine::TypeOf<ProsecutionHammerView> ProsecutionHammerView::type{
    "Vorn.ProsecutionHammerView",
    {engine::Base<VornView>(), engine::Field("content", &ProsecutionHammerView::content)}};

/// It strikes once.
void ProsecutionHammerView::Show() {
    GetNode().SetActive(true);
    engine::Tween::Kill(*content);
    content->rect.rotation = 70;
    engine::Tween::Turn(*content, 0, 0.5).SetEase(engine::Ease::OutBounce);
}

void ProsecutionHammerPresenter::Present(const RejoinResponseModel<VoteDefendantIndicatorResponse>& defendants) {
    for (int player : defendants.response.PreviousDefendants)
        Prosecute(player);
    Prosecute(defendants.response.LastDefendantId);
}

void ProsecutionHammerPresenter::Prosecute(int player) {
    if (!model_->Players.contains(player)) return;
    auto& hammer = seats_->GetOrCreateView<ProsecutionHammerView>(player);
    hammer.Show();
    cleaner_->RegisterViewToGetClean<ProsecutionState>(hammer);
}

void VoteEliminationPresenter::Present(const MidDayEliminationVotingResponse& vote) {
    BeginVote();
    const int me = model_->MyLogicalId;
    const auto& defendants = vote.Defendants;
    if (model_->IsSpectator || !model_->IsAlive(me) || std::ranges::find(defendants, me) != defendants.end())
        return Wait(defendants);
    cleaner_->RegisterViewToGetClean<VotingTurnState>(questions_->Ask({
        .Popup = GameplayPopupIdentifier::EliminationVotePopup,
        .Players = defendants,
        .Others = SelectionHighlightMode::HideOthers,
        .Window = {vote.StartTime, vote.EndTime},
        .Answer = {this,
                   [this, defendants](int candidate, bool) {
                       MidDayEliminationVoteDemandRequest request;
                       request.Candidate = candidate;
                       server_->SendRequest(model_->FromMe(request));
                       Wait(defendants);
                   }},
    }));
}

void VoteEliminationPresenter::Present(const RejoinResponseModel<MidDayEliminationVotingResponse>& vote) {
    if (vote.response.EndTime < GameplayUtility::GetDateTimeUtc()) return;
    if (vote.response.IsVoteAvailable) return Present(vote.response);
    BeginVote();
    Wait(vote.response.Defendants);
}

void VoteEliminationPresenter::BeginVote() { title_->SetTitle(HeaderTitleTextKey::GoingToEliminationVote); }

void VoteEliminationPresenter::Wait(const std::vector<int>& defendants) {
    cleaner_->RegisterViewToGetClean<VotingTurnState>(
        notices_->Show({.Title = Texts::Get("match_roles.secret_vote.title"),
                        .Text = Texts::Get("match_roles.secret_vote.waiting"),
                        .Players = defendants}));
}

void EliminationVotingResultPresenter::Present(
    const GeneralResponseModel<MidDayEliminationVoteResultResponse>& result) {
    const auto& votes = result.response.PlayerVoteDtoCollection;
    notice_ = &notices_->Show({.Title = Texts::Get("match_roles.secret_vote.result"),
                               .Text = Texts::Get("match_roles.secret_vote.counting"),
                               .Players = CandidatesOf(votes)});
    cleaner_->RegisterViewToGetClean<VoteResultAnnouncementState>(*notice_);
    unread_ = votes.size();
    counting_ = Count(votes);
    phase_->After(*counting_, {this, [this, votes] { EndCount(votes); }});
}

Task<> EliminationVotingResultPresenter::Count(std::vector<PlayerVoteDto> votes) {
    co_await announcer_->PresentPhaseAnnouncerAsync(PhaseAnnouncerAssetUniqueIdentifiers::EliminationVotingResult);
    for (auto& vote : votes) {
        if (notice_) notice_->SetVotesCount(vote.PlayerId, vote.VoteCount);
        co_await ShowCount(vote);
        --unread_;
        co_await engine::Seconds(kSecondsPerCount);
    }
}

void EliminationVotingResultPresenter::EndCount(const std::vector<PlayerVoteDto>& votes) {
    counting_->Stop();
    if (notice_) notice_->Close();
    if (unread_ == 0) return;
    auto addCount = [votes](AnnouncedPlayerView& card, int player) {
        auto& count = engine::Templates::Build<PlayerVotesCountView>(card.portrait->GetNode());
        count.SetVotesCount(std::ranges::find(votes, player, &PlayerVoteDto::PlayerId)->VoteCount);
        count.GetNode().rect.scale = {kCountScaleOnBanner, kCountScaleOnBanner};
        count.GetNode().rect.position = kCountOnBanner;
        count.Show().Forget();
    };
    announcer_
        ->AnnouncePlayers(CandidatesOf(votes), PhaseAnnouncerAssetUniqueIdentifiers::EliminationVotingResult, addCount)
        .Forget();
}

void EliminationVotingResultPresenter::Present(const RejoinResponseModel<MidDayEliminationVoteResultResponse>& result) {
    for (auto& vote : result.response.PlayerVoteDtoCollection)
        ShowCount(vote).Forget();
}

Task<> EliminationVotingResultPresenter::ShowCount(PlayerVoteDto vote) {
    if (!model_->Players.contains(vote.PlayerId)) co_return;
    auto& count = seats_->GetOrCreateView<PlayerVotesCountView>(vote.PlayerId);
    cleaner_->RegisterViewToGetClean<VoteResultAnnouncementState>(count);
    count.SetVotesCount(vote.VoteCount);
    title_->SetTitle(HeaderTitleTextKey::VoteCountAnnouncement,
                     {ui::NumberText(vote.VoteCount), SeatNumber(vote.PlayerId)});
    co_await count.Show();
}

}  // namespace match
