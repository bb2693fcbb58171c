#pragma once
#include "engine/motion/skeleton_graphic.h"
#include "engine/view/graphics.h"
#include "match/core/views/match_screen.h"
#include "match/core/views/role_views.h"

namespace match {

/// One of the cards that fly to the players, face down.
class TableDistributionRoleCardView final : public VornView {
public:
    static const engine::TypeOf<TableDistributionRoleCardView> type;
    static constexpr auto place = &MatchScreen::table;
    /// Appears in the deck, on top of so many others.
    void LieInDeck(int below);
    engine::Task<> FlyTo(engine::Vec2 world);
    void DestroyRoleCard();

private:
    engine::Ref<engine::Image> roleCard;
    float startingScale = 2, endingScale = 1, startingAlpha = 0;
    float rotateDuration = 0.6f, scaleDuration = 0.5f, moveDuration = 0.6f, fadeInDuration = 0.25f;
};

/// The player's own card. It rises from the table, turns over, and leaves when its role has been read.
class RevealedRoleCardView final : public VornView {
public:
    static const engine::TypeOf<RevealedRoleCardView> type;
    static constexpr auto place = &MatchScreen::announcer;
    /// Takes the place of the card that was dealt. Done when it has gone.
    engine::Task<> Reveal(RoleType role, engine::Ref<engine::Node> dealt, engine::Vec2 leavesTo);

private:
    void SetRole(RoleType role);
    engine::Task<> RiseFrom(const engine::Rect& dealt);
    engine::Task<> TurnOver();
    engine::Task<> Close(engine::Vec2 leavesTo);

    engine::Ref<engine::SkeletonGraphic> card;
    engine::Ref<engine::Graphic> dark, rays;
    engine::Ref<engine::CanvasGroup> face;  // all that shows once the card has turned
    engine::Ref<engine::Label> roleName, roleDescription;
    engine::Ref<SideView> side;
    engine::Ref<engine::Node> secret;
    std::string animationName = "reveal";
    float revealRoleCardDuration = 0.6f, closeRoleCardDuration = 0.5f, closeDelayDuration = 6.5f;
};

}  // namespace match
