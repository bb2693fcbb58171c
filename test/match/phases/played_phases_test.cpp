#include "engine/view/indicators.h"
#include "match/core/views/game_result_view.h"
#include "match/flow/dealing/dealt_cards.h"
#include "match/flow/dealing/role_description.h"
#include "match/seats/widgets/state_views.h"
#include "test/support/played_match_test.h"

namespace match {
namespace {

struct PlayedPhases : test::PlayedMatchTest {};

/// The scenes as the rules time them: none cuts another short.
TEST_F(PlayedPhases, EachSceneHasItsTime) {
    Deal(4, RoleType::NormalVavuzRoleType);
    ASSERT_TRUE(PlayUntil([&] { return !world.FindAll<RevealedRoleCardView>().empty(); }));
    Picture("played_dealing");
    ASSERT_TRUE(PlayUntil([&] { return world.FindAll<RevealedRoleCardView>().empty(); }));
    EXPECT_FALSE(Shows("شب معارفه"));
    ASSERT_TRUE(PlayUntil([&] { return Shows("شب معارفه"); }));
    loop.Run(2);
    Picture("played_intro_night");
    ASSERT_TRUE(PlayUntil([&] { return Shows("شب اول"); }));
    Picture("played_night");
    ASSERT_TRUE(PlayUntil([&] { return Shows("شب گذشته در شهر"); }));
    Picture("played_report");
    loop.Run(3);
    EXPECT_FALSE(world.Find<engine::Ring>());  // the night's time counts no longer
    Picture("played_after_report");
    ASSERT_TRUE(PlayUntil([&] { return Shows("روز دوم"); }));
    loop.Run(3);
    Picture("played_day");

    EnterMatch();  // falls out of the game, and comes back
    loop.Run(3);
    EXPECT_TRUE(Has("BackgroundButton"));
    Picture("played_return");

    ASSERT_TRUE(PlayUntil([&] { return world.Find<OpenGameResultButtonView>(); }));
    Picture("played_roles");
    Tap("دیدن نتیجه");
    loop.Run(4);
    Picture("played_result");
    EXPECT_TRUE(world.Find<GameResultView>());
}

}  // namespace
}  // namespace match
