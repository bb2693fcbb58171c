#pragma once
#include "engine/view/button.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/views/popup_view.h"
#include "match/flow/announcer/phase_announcer.h"
#include "match/seats/exit/player_exit_popup_view.h"
#include "match/transport/contract/flow.h"
#include "match/transport/link/game_server.h"

namespace match {

/// Lets an eliminated player leave before the match ends.
class PlayerExitButtonView final : public VornView {
public:
    static const engine::TypeOf<PlayerExitButtonView> type;
    static constexpr auto place = &MatchScreen::header;
    void Show() { GetNode().SetActive(true); }
    void SetOnButtonClickedAction(engine::Callback<void()> action);
    /// Shows it after a banner, unless it is reset before.
    void ShowAfter(engine::Task<> banner);
    void ResetView() override;

private:
    engine::Task<> WaitAndShow(engine::Task<> banner);
    engine::Ref<engine::Button> button;
    std::optional<engine::Task<>> waiting_;
};

/// Tells the server that this player leaves.
class PlayerKillRequester {
public:
    void SendRequest();

private:
    Needs<GameModel> model_;
    Needs<GameServer> server_;
};

/// Who was eliminated may watch the rest of the match, or leave it. The others stay, which the back key tells them.
class PlayerExitPresenter final : public engine::Object {
public:
    PlayerExitPresenter();
    void Present(const GeneralResponseModel<PlayerDeathResponse>&);
    void Present(const RejoinResponseModel<PlayerDeathResponse>&);

private:
    PlayerExitButtonView& ExitButton();
    void ConfirmExit();
    void Leave();
    void TellToStay();
    bool isOut_ = false;
    PlayerKillRequester requester_;
    Needs<GameModel> model_;
    Needs<MatchScreen> screen_;
    Needs<UIStateCleaner> cleaner_;
    Needs<PhaseAnnouncerViewManager> announcer_;
};

}  // namespace match
