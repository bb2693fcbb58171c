#pragma once
#include "engine/view/button.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/views/match_screen.h"
#include "match/flow/announcer/phase_announcer.h"
#include "match/transport/contract/flow.h"
#include "match/transport/link/game_server.h"

namespace match {

/// The way home for who is out of the game, until it is over for all.
class PlayerExitButtonView final : public VornView {
public:
    static const engine::TypeOf<PlayerExitButtonView> type;
    static constexpr auto place = &MatchScreen::header;
    void Show() { GetNode().SetActive(true); }
    void SetOnButtonClickedAction(engine::Callback<void()> action);

private:
    engine::Ref<engine::Button> button;
};

/// Who was eliminated may watch the rest of the match, or leave it.
class PlayerExitPresenter final : public engine::Object {
public:
    engine::Task<> Present(GeneralResponseModel<PlayerDeathResponse>);
    void Present(const RejoinResponseModel<PlayerDeathResponse>&);

private:
    void ShowButton();
    void Ask();
    void Leave();
    Needs<GameModel> model_;
    Needs<GameServer> server_;
    Needs<MatchScreen> screen_;
    Needs<UIStateCleaner> cleaner_;
    Needs<PhaseAnnouncerViewManager> announcer_;
};

}  // namespace match
