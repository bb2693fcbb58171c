#pragma once
#include "match/flow/announcer/phase_announcer.h"
#include "match/flow/header/header.h"
#include "match/seats/table/player_elimination.h"
#include "match/transport/contract/flow.h"
#include "match/transport/contract/votes.h"

namespace match {

/// Tells the table who has left the game, by day or by night. Then graves stand at their seats.
class AnnounceEliminatedPlayersPresenter final : public engine::Object {
public:
    engine::Task<> Present(GeneralResponseModel<EliminatedPlayerAnnouncementResponse> day);
    engine::Task<> Present(GeneralResponseModel<NightEliminationResponse> night);
    void Present(const RejoinResponseModel<EliminatedPlayerAnnouncementResponse>& day);
    void Present(const RejoinResponseModel<NightEliminationResponse>& night);

    engine::Task<> Announce(std::vector<int> players, PhaseAnnouncerAssetUniqueIdentifiers banner);
    void ShowAtOnce(std::vector<int> before, const std::vector<int>& now);

private:
    void SetPlayerEliminated(int player, bool atOnce);
    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<PlayerEliminationViewManager> eliminations_;
    Needs<PhaseAnnouncerViewManager> announcer_;
    Needs<HeaderTitleViewManager> title_;
};

}  // namespace match
