#pragma once
#include "match/roles/prompts/seat_question.h"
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

    /// Portraits open the menu while somebody speaks. In votes and nights a tap on them is meant for a choice.
    void BeginPhase(const Message&) {
        constexpr Phases kChoices{Phase::VoteCall, Phase::HandVote, Phase::SecretVote, Phase::Night};
        if (kSpeeches.Has(model_->Phase)) SetAvatarTaps(true);
        if (kChoices.Has(model_->Phase) && !questions_->IsAsking()) SetAvatarTaps(false);
    }

private:
    void ShowBubbleOptionMenu(int id);
    void SetAvatarTaps(bool opensMenu);

    Needs<GameModel> model_;
    Needs<UIStateCleaner> cleaner_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<PlayerInfoPresenter> players_;
    Needs<BottomActionPanelInitializer> panel_;
    Needs<InGameProfilePresenter> profiles_;
    Needs<InGameReportPresenter> reports_;
    Needs<SeatQuestions> questions_;
    InGameBubbleOptionPopupVornViewFactory factory_;
    engine::Ref<InGameBubbleOptionPopupView> lastOptionPopup_;
};

}  // namespace match
