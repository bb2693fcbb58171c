#pragma once
#include "match/core/assets/sounds.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/flow/header/header.h"
#include "match/seats/widgets/player_timer.h"
#include "match/seats/widgets/vote_views.h"
#include "match/transport/contract/votes.h"
#include "match/transport/link/game_server.h"

namespace match {

/// The city votes on one player after another: whose turn it is, who raises a hand, and this player's own hand. The first vote finds
/// who has to defend themselves, the second who leaves; spectators see both.
class VotingTurnPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<DefenseVotePlayerTurnResponse>& turn);
    void Present(const GeneralResponseModel<NormalEliminationVotePlayerTurnResponse>& turn);
    void Present(const GeneralResponseModel<SpectatorDefenseVotePlayerTurnResponse>& turn) { Watch(turn.response); }
    void Present(const GeneralResponseModel<SpectatorNormalEliminationVotePlayerTurnResponse>& turn) { Watch(turn.response); }
    /// Told again: only a turn that still runs.
    template <class Turn> requires std::is_base_of_v<VoteTurnResponse, Turn> void Present(const RejoinResponseModel<Turn>& turn) {
        if (Runs(turn.response)) Present(GeneralResponseModel<Turn>{turn.response});
    }
    void Present(const GeneralResponseModel<VoteDemandResponse>& vote);
    void Present(const RejoinResponseModel<VoteDemandResponse>& votes);

private:
    static bool Runs(const VoteTurnResponse& turn);
    void Watch(const VoteTurnResponse& turn) { if (model_->IsSpectator) ShowTurn(turn.TurnDto); }
    template <class Request> void Vote(const VoteTurnResponse& turn);
    void ShowTurn(const PlayerTurnDto& turn);
    void HideTurn();
    void RaiseHand(int voter);
    std::string HandOf(int player) const { return model_->Players[player].ItemUrl(CosmeticItemsType::HandItem); }

    Needs<GameModel> model_;
    Needs<GameServer> server_;
    Needs<MatchScreen> screen_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<UIStateCleaner> cleaner_;
    Needs<SFXViewManager> sounds_;
    Needs<HeaderTitleViewManager> title_;
    Needs<PlayerTimerViewManager> timers_;
    int candidate_ = GameModel::kNobody;
};

}  // namespace match
