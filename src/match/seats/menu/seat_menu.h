#pragma once
#include "match/seats/menu/bubble_option_views.h"
#include "match/seats/panel/bottom_action_panel_initializer.h"
#include "match/seats/profile/in_game_profile_presenter.h"
#include "match/seats/report/in_game_report_presenter.h"
#include "match/seats/table/player_info_presenter.h"

namespace match {

/// Opens the menu of another player's seat: from the small button beside it, and while somebody speaks from its
/// portrait. A button of the bottom panel that waits for a target gets the tap first.
class SeatMenu final : public engine::Object {
public:
    SeatMenu();
    void ShowBubbleOption(int playerLogicalId, const engine::Type& form = PlayerActionCardVornView::type);

    /// At each turn to speak, since the selectors take the portraits' taps away in between.
    void BeginPhase(const Message&) {
        if (kSpeeches.Has(model_->Phase)) SetAvatarTaps();
    }

private:
    void ShowBubbleOptionMenu(int id);
    void SetAvatarTaps();

    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<UIStateCleaner> cleaner_;
    Needs<PlayerInfoPresenter> players_;
    Needs<BottomActionPanelInitializer> panel_;
    Needs<InGameProfilePresenter> profiles_;
    Needs<InGameReportPresenter> reports_;
    InGameBubbleOptionPopupVornViewFactory factory_;
    engine::Ref<InGameBubbleOptionPopupView> lastOptionPopup_;
};

}  // namespace match
