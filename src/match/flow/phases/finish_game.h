#pragma once
#include "match/core/assets/sounds.h"
#include "match/core/entry/ending.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/model/game_model.h"
#include "match/core/views/game_result.h"
#include "match/core/views/seat_views.h"
#include "match/flow/announcer/phase_announcer.h"
#include "match/transport/link/game_server.h"

namespace match {

/// One side has won: everybody learns that and who was who. Then a button leads players to what the match brought them, and those
/// who watched home.
class FinishGamePresenter final : public engine::Object, public ResultScreen {
public:
    void Present(const FinishGameResponse& finish) { if (!started_) Finish(finish).Forget(); }
    void Present(const SpectatorFinishGameResponse& finish);
    bool HasStartedFinishFlow() const override { return started_; }
    void OnPostMatchWindowEnded() override;

private:
    engine::Task<> Finish(FinishGameResponse finish);
    engine::Task<> AnnounceWinner(WinnerSide side);
    engine::Task<> RevealRoles(std::vector<PlayerRoleDto> players);
    void PlayCleanSheet(const FinishGameResponse& finish);
    void OpenResult();
    engine::Task<> ShowPlayers(GameResultView& result);
    static void GoHome();

    Needs<GameModel> model_;
    Needs<MatchScreen> screen_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<PhaseAnnouncerViewManager> announcer_;
    Needs<SFXViewManager> sounds_;
    Needs<UIStateCleaner> cleaner_;
    Needs<GameServer> server_;
    engine::Ref<GameResultView> result_;
    bool started_ = false, talk_is_over_ = false;
    FinishGameResponse finish_;
};

}  // namespace match
