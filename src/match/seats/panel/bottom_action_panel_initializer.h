#pragma once
#include "match/seats/notebook/notebook_presenter.h"
#include "match/seats/panel/bottom_action_panel_presenter.h"
#include "match/seats/reactions/pings.h"

namespace match {

/// Puts the bottom action panel below the player's footer and fills it, as far as the server has switched these on.
class BottomActionPanelInitializer final : public engine::Object {
public:
    BottomActionPanelInitializer();
    /// Null when the match has no panel.
    BottomActionPanelPresenter* GetPresenter() const { return presenter.get(); }

private:
    void RegisterPinging();
    void RegisterNotebook();
    void ToggleNotebook();
    void UncoverSeats();  // for whom a ping is aimed at; the notebook lies above them
    Needs<GameModel> model_;
    Needs<MatchScreen> screen_;
    Needs<UIStateCleaner> cleaner_;
    PlayerPingActionExecutor executor_;
    engine::Own<BottomActionPanelPresenter> presenter;
    engine::Own<NotebookPresenter> notebookPresenter_;
};

}  // namespace match
