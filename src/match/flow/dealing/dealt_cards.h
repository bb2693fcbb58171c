#pragma once
#include "engine/motion/skeleton_graphic.h"
#include "engine/view/graphics.h"
#include "match/core/views/match_screen.h"
#include "match/transport/contract/types.h"

namespace match {

/// One of the cards that fly to the players, face down.
class TableDistributionRoleCardView final : public VornView {
public:
    static const engine::TypeOf<TableDistributionRoleCardView> type;
    static constexpr auto place = &MatchScreen::table;
    engine::Task<> FlyTo(engine::Vec2 world);
    void DestroyRoleCard();

private:
    engine::Ref<engine::Image> roleCard;
    float startingScale = 0.4f, endingScale = 1, startingAlpha = 0;
    float rotateDuration = 0.6f, scaleDuration = 0.5f, moveDuration = 0.6f, fadeInDuration = 0.25f;
};

/// The player's own card. It rises from the table, turns over, and leaves when its role has been read.
class RevealedRoleCardView final : public VornView {
public:
    static const engine::TypeOf<RevealedRoleCardView> type;
    static constexpr auto place = &MatchScreen::announcer;
    /// Done when the card has gone.
    engine::Task<> Reveal(RoleType role, engine::Vec2 dealt_at, double dealt_turn, engine::Vec2 leaves_to);

private:
    engine::Ref<engine::SkeletonGraphic> card;
    engine::Ref<engine::Node> words;
    engine::Ref<engine::Label> roleName, roleSide;
    engine::Ref<engine::Graphic> dark;
    std::string animationName = "reveal";
    float revealRoleCardDuration = 0.6f, closeRoleCardDuration = 0.5f, closeDelayDuration = 2.4f;
};

}  // namespace match
