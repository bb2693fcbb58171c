#pragma once
#include "match/core/assets/sounds.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/flow/header/header.h"
#include "match/roles/prompts/table_notice.h"
#include "match/seats/widgets/player_timer.h"
#include "match/seats/widgets/vote_views.h"
#include "match/transport/contract/votes.h"
#include "match/transport/link/game_server.h"

namespace match {

/// The city votes on one player after another: whose turn it is, who raises a hand, and this player's own hand. The
/// first vote finds who has to defend themselves, the second who leaves; spectators see both.
class VotingTurnPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<DefenseVotePlayerTurnResponse>& turn);
    void Present(const GeneralResponseModel<NormalEliminationVotePlayerTurnResponse>& turn);
    void Present(const GeneralResponseModel<SpectatorDefenseVotePlayerTurnResponse>& turn) {
        Watch(turn.response, VoteKind::Defense);
    }
    void Present(const GeneralResponseModel<SpectatorNormalEliminationVotePlayerTurnResponse>& turn) {
        Watch(turn.response, VoteKind::Elimination);
    }
    /// A replayed turn is shown only if it is still running.
    template <class Turn> requires std::is_base_of_v<VoteTurnResponse, Turn>
    void Present(const RejoinResponseModel<Turn>& turn) {
        if (IsRunning(turn.response)) Present(GeneralResponseModel<Turn>{turn.response});
    }
    void Present(const GeneralResponseModel<VoteDemandResponse>& vote);
    void Present(const RejoinResponseModel<VoteDemandResponse>& votes);

private:
    enum class VoteKind { Defense, Elimination };
    static bool IsRunning(const VoteTurnResponse& turn);
    void Watch(const VoteTurnResponse& turn, VoteKind kind) {
        if (model_->IsSpectator) ShowTurn(turn.TurnDto, kind);
    }
    void ShowTurn(const PlayerTurnDto& turn, VoteKind kind);
    void EndTurn();

    void OfferOption(const VoteTurnResponse& turn, engine::Callback<void()> vote);
    void HideOption() {
        if (option_) option_->Hide();
    }
    template <class Request> void Vote(const Request& request) {
        HideOption();
        server_->SendRequest(model_->FromMe(request));
    }
    void RaiseHand(int voter);
    std::string HandOf(int player) const;
    bool IsMe(int player) const { return !model_->IsSpectator && player == model_->MyLogicalId; }

    Needs<GameModel> model_;
    Needs<GameServer> server_;
    Needs<MatchScreen> screen_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<UIStateCleaner> cleaner_;
    Needs<SFXViewManager> sounds_;
    Needs<HeaderTitleViewManager> title_;
    Needs<PlayerTimerViewManager> timers_;
    Needs<TableNotices> notices_;
    engine::Ref<MyVoteOptionView> option_;
    engine::Ref<TableNoticeView> notice_;
    int votee_ = GameModel::kNobody;  // of the running turn
};

}  // namespace match
