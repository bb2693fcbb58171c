#pragma once
#include "match/roles/votes/voting_turn_view_manager.h"
#include "match/seats/widgets/vote_views.h"
#include "match/transport/contract/requests.h"
#include "match/transport/link/game_server.h"

namespace match {

/// This player's own hand. Whoever is in the game raises it at most once a turn, and not against oneself.
class MyVoteOptionPresenter final : public engine::Object {
public:
    MyVoteOptionPresenter();
    void Present(const VoteDemandResponse& vote);

    /// A tap sends the request, and lowers the hand.
    template <class Request> void Offer(const VoteTurnResponse& turn, const Request& request) {
        if (MayVote(turn)) Show({this, [this, request] { Vote(request); }});
    }

private:
    bool MayVote(const VoteTurnResponse& turn) const;
    void Show(engine::Callback<void()> vote);
    void Hide();
    template <class Request> void Vote(const Request& request) {
        Hide();
        server_->SendRequest(model_->FromMe(request));
    }

    Needs<GameModel> model_;
    Needs<GameServer> server_;
    Needs<MatchScreen> screen_;
    Needs<UIStateCleaner> cleaner_;
    Needs<VotingTurnViewManager> turns_;
    engine::Ref<MyVoteOptionView> option_;
};

}  // namespace match
