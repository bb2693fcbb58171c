#pragma once
#include "hosted/screen/seats/player_info_presenter_controller.h"
#include "match/core/views/match_screen.h"

// The cards that are dealt onto the table.
namespace match {
class DescriptionButtonView;
}

namespace hosted {

using RoleNamePresenter = match::DescriptionButtonView;

/// Deals the roles, and keeps the viewer's own in sight.
class RoleCardPresenterController final : public BasePresenter {
public:
    static const engine::TypeOf<RoleCardPresenterController> type;
    /// Done when the viewer's card has been turned over and put away; without one, when the last has landed.
    engine::Task<> Deal(RoleList myRole, PlayerInfoPresenterController& seats);
    /// Without the deal, after a rejoin. Nothing for a spectator.
    void JustShowRole(RoleList role);

    engine::Event<RoleList> roleTapped;

private:
    engine::Ref<match::MatchScreen> screen;
    engine::Ref<RoleNamePresenter> roleNamePresenter;
};

struct LastMoveCardPresenterModel {
    int targetPlayerId = kNobody;
    PlayerTransformSide transformSide;
    std::vector<LastMove> avaliableLastMoves;
};

/// Shows the others how a leaving player draws a last-move card.
class LastMoveCardPresenterController final : public BasePresenter {
public:
    static const engine::TypeOf<LastMoveCardPresenterController> type;
    void ThrowCardsFrontPlayer(const LastMoveCardPresenterModel& model);
    /// Turns one of them over in the middle, once all have landed. The others vanish.
    engine::Task<> ShowSelectedLastMoveCardToOthers(LastMove lastMove);
    /// Takes away what still lies there.
    void CheckLastMoveCardsRemainsOnTable();

private:
    engine::Task<> Throw(engine::Vec2 world, int count);
    engine::Ref<match::MatchScreen> screen;
    std::vector<engine::Ref<match::LastMoveDistributeCardView>> currentLastMoveCards_;
    std::optional<engine::Task<>> throwing_;
};

}  // namespace hosted
