#pragma once
#include "match/core/assets/sounds.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/flow/announcer/phase_announcer.h"
#include "match/flow/header/header.h"
#include "match/flow/phases/current_phase.h"
#include "match/roles/prompts/seat_question.h"
#include "match/roles/prompts/table_notice.h"
#include "match/transport/contract/votes.h"
#include "match/transport/link/game_server.h"

namespace match {

// What lies around the votes on single players: their beginning, who stands trial, the secret vote in the middle of the
// day, and what it came to.

/// The city begins to vote.
class AnnounceStartVotingPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<DefenseVotingAnnouncementResponse>&);
    void Present(const RejoinResponseModel<DefenseVotingAnnouncementResponse>&) {
        title_->SetTitle(HeaderTitleTextKey::StartVoting);
    }

private:
    Needs<SFXViewManager> sounds_;
    Needs<HeaderTitleViewManager> title_;
    Needs<PhaseAnnouncerViewManager> announcer_;
    Needs<GameMasterPlayerSelectorViewManager> selector_;
};

/// A gavel at a defendant's seat.
class ProsecutionHammerView final : public VornView {
public:
    static const engine::TypeOf<ProsecutionHammerView> type;
    static constexpr int layer = 11;
    static constexpr bool standsOut = true;
    void Show();

private:
    engine::Ref<engine::Node> content;
};

class ProsecutionHammerPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<VoteDefendantIndicatorResponse>& defendants) {
        Prosecute(defendants.response.LastDefendantId);
    }
    void Present(const RejoinResponseModel<VoteDefendantIndicatorResponse>& defendants);

private:
    void Prosecute(int player);
    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<UIStateCleaner> cleaner_;
};

/// One secret vote on all defendants together. They and those who are out only wait.
class VoteEliminationPresenter final : public engine::Object {
public:
    void Present(const MidDayEliminationVotingResponse& vote);
    /// Who has voted waits.
    void Present(const RejoinResponseModel<MidDayEliminationVotingResponse>& vote);

private:
    void BeginVote();
    void Wait(const std::vector<int>& defendants);
    Needs<GameModel> model_;
    Needs<GameServer> server_;
    Needs<UIStateCleaner> cleaner_;
    Needs<HeaderTitleViewManager> title_;
    Needs<SeatQuestions> questions_;
    Needs<TableNotices> notices_;
};

/// Counts it out, one player after another, or all at once on a banner if the next phase comes before it is through.
class EliminationVotingResultPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<MidDayEliminationVoteResultResponse>& result);
    void Present(const RejoinResponseModel<MidDayEliminationVoteResultResponse>& result);

private:
    engine::Task<> Count(std::vector<PlayerVoteDto> votes);
    void EndCount(const std::vector<PlayerVoteDto>& votes);
    engine::Task<> ShowCount(PlayerVoteDto vote);
    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<UIStateCleaner> cleaner_;
    Needs<HeaderTitleViewManager> title_;
    Needs<PhaseAnnouncerViewManager> announcer_;
    Needs<TableNotices> notices_;
    Needs<CurrentPhase> phase_;
    engine::Ref<TableNoticeView> notice_;
    std::optional<engine::Task<>> counting_;
    std::size_t unread_ = 0;  // counts that haven't been shown yet
};

}  // namespace match
