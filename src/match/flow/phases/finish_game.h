#pragma once
#include "match/core/assets/sounds.h"
#include "match/core/entry/ending.h"
#include "match/core/model/game_model.h"
#include "match/core/views/game_result_view.h"
#include "match/core/views/seat_views.h"
#include "match/flow/announcer/phase_announcer.h"
#include "match/flow/header/header.h"
#include "match/live/chat/match_chat_presenters.h"

namespace match {

/// One side has won: everybody learns that and who was who. Then a button leads players to what the match brought them,
/// and those who watched home.
class FinishGamePresenter final : public engine::Object, public ResultScreen {
public:
    void Present(const FinishGameResponse& finish);  // a replay doesn't restart it
    void Present(const SpectatorFinishGameResponse& finish);
    bool HasStartedFinishFlow() const override { return finish_.has_value(); }
    void OnPostMatchWindowEnded() override;

private:
    engine::Task<> Finish();
    void ClearTable();
    engine::Task<> AnnounceWinner();
    engine::Task<> RevealRoles();
    void PlayCleanSheet();
    void ShowContinueButton();
    void OpenResult();
    engine::Task<> ShowResult();
    std::vector<ResultPlayer> PlayersOf(WinnerSide side) const;
    static void GoHome();

    Needs<GameModel> model_;
    Needs<MatchScreen> screen_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<PhaseAnnouncerViewManager> announcer_;
    Needs<HeaderTitleViewManager> title_;
    Needs<HeaderTimerViewManager> timer_;
    Needs<SFXViewManager> sounds_;
    Needs<MatchChatPanelPresenter> talk_;
    engine::Ref<GameResultView> result_;
    std::optional<FinishGameResponse> finish_;
    bool talkIsOver_ = false;
};

}  // namespace match
