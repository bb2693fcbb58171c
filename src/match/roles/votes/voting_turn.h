#pragma once
#include "match/core/assets/sounds.h"
#include "match/roles/votes/my_vote_option_presenter.h"

namespace match {

// The city votes on one player after another. The first vote finds who has to defend themselves, the second who leaves.
// A replayed turn is shown only if it is still running.

/// The turns of the first vote, and in both votes the hands that go up.
class VotingTurnPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<DefenseVotePlayerTurnResponse>& turn) { Vote(turn.response); }
    void Present(const RejoinResponseModel<DefenseVotePlayerTurnResponse>& turn) {
        if (turns_->IsRunning(turn.response)) Vote(turn.response);
    }
    void Present(const GeneralResponseModel<VoteDemandResponse>& vote);
    void Present(const RejoinResponseModel<VoteDemandResponse>& votes);

private:
    void Vote(const DefenseVotePlayerTurnResponse& turn);
    void RaiseHand(int voter);
    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<UIStateCleaner> cleaner_;
    Needs<VotingTurnViewManager> turns_;
    Needs<MyVoteOptionPresenter> option_;
};

/// The turns of the second vote.
class NormalEliminationVotePresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<NormalEliminationVotePlayerTurnResponse>& turn) { Vote(turn.response); }
    void Present(const RejoinResponseModel<NormalEliminationVotePlayerTurnResponse>& turn) {
        if (turns_->IsRunning(turn.response)) Vote(turn.response);
    }

private:
    void Vote(const NormalEliminationVotePlayerTurnResponse& turn);
    Needs<UIStateCleaner> cleaner_;
    Needs<SFXViewManager> sounds_;
    Needs<VotingTurnViewManager> turns_;
    Needs<MyVoteOptionPresenter> option_;
};

/// The turns of both votes, for who only watches.
class SpectatorVotingTurnPresenter final : public engine::Object {
public:
    template <class Turn> requires std::is_base_of_v<VoteTurnResponse, Turn>
    void Present(const GeneralResponseModel<Turn>& turn) {
        constexpr bool isDefense = std::is_same_v<Turn, SpectatorDefenseVotePlayerTurnResponse>;
        if (model_->IsSpectator)
            turns_->ShowTurn(turn.response.TurnDto, isDefense ? VoteKind::Defense : VoteKind::Elimination);
    }
    template <class Turn> requires std::is_base_of_v<VoteTurnResponse, Turn>
    void Present(const RejoinResponseModel<Turn>& turn) {
        if (turns_->IsRunning(turn.response)) Present(GeneralResponseModel<Turn>{turn.response});
    }

private:
    Needs<GameModel> model_;
    Needs<VotingTurnViewManager> turns_;
};

}  // namespace match
