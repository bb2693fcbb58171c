#pragma once
#include "match/flow/phases/eliminations.h"
#include "match/roles/popups/toast.h"
#include "match/transport/contract/game_master.h"

namespace match {

/// The game master has put a player out on the spot. Afterwards the players are asked whether that was fair.
class GameMasterInstantEliminationPresenter final : public engine::Object {
public:
    engine::Task<> Present(GeneralResponseModel<GameMasterInstantEliminationResponse> live);
    void Present(const RejoinResponseModel<GameMasterInstantEliminationResponse>& replayed) {
        eliminations_->ShowAtOnce(replayed.response.DeadPlayerIds, {replayed.response.Target});
    }

private:
    void OpenSurvey(int eliminated);
    engine::Task<> ReportAsUnfair();
    Needs<AnnounceEliminatedPlayersPresenter> eliminations_;
    Needs<PlayerEliminationViewManager> seats_;
    Needs<GameModel> model_;
    Needs<ToastViewManager> toasts_;
};

/// The morning tells whom the game master has put out the day before.
class GameMasterNightEliminationPresenter final : public engine::Object {
public:
    engine::Task<> Present(const GeneralResponseModel<GameMasterNightEliminationResponse>& live) {
        return eliminations_->Announce(live.response.Targets,
                                       PhaseAnnouncerAssetUniqueIdentifiers::GameMasterNightElimination);
    }
    void Present(const RejoinResponseModel<GameMasterNightEliminationResponse>& replayed) {
        eliminations_->ShowAtOnce(replayed.response.Targets, replayed.response.DeadPlayerIds);
    }

private:
    Needs<AnnounceEliminatedPlayersPresenter> eliminations_;
};

}  // namespace match
