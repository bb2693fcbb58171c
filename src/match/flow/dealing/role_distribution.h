#pragma once
#include "match/core/assets/sounds.h"
#include "match/core/model/game_model.h"
#include "match/core/views/seat_views.h"
#include "match/flow/announcer/phase_announcer.h"
#include "match/flow/dealing/dealt_cards.h"
#include "match/flow/dealing/role_description.h"
#include "match/transport/contract/flow.h"

namespace match {

/// Everybody gets a role: cards fly around the table, and the own one turns over. Afterwards the players put on the
/// table what they have brought along.
class RoleDistributionPresenter final : public engine::Object {
public:
    engine::Task<> Present(GeneralResponseModel<RoleDistributionResponse> dealt);
    void Present(const RejoinResponseModel<RoleDistributionResponse>& dealt);

private:
    /// From the bottom of the deck, where the player's own card lies.
    using Cards = std::vector<engine::Ref<TableDistributionRoleCardView>>;
    static void HideLoading();
    void RecordRole(RoleType role);
    engine::Task<> DistributeTableRoleCards(RoleType role);
    engine::Task<> Reveal(engine::Task<> landed, RoleType role, Cards cards);
    engine::Task<> SetTableItems(bool oneByOne);
    std::vector<engine::Vec2> CardPlaces() const;

    Needs<MatchScreen> screen_;
    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<RoleDescriptionPresenter> description_;
    Needs<PhaseAnnouncerViewManager> announcer_;
    Needs<SFXViewManager> sounds_;
};

}  // namespace match
