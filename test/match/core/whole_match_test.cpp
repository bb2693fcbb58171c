#include "engine/kernel/census.h"
#include "match/core/entry/match_objects.h"
#include "match/core/model/game_model.h"
#include "match/core/views/game_result_view.h"
#include "test/support/played_match_test.h"

namespace match {
namespace {

/// Each role has a series of matches. As in every test, a logged error fails it.
struct WholeMatches : test::PlayedMatchTest, testing::WithParamInterface<std::size_t> {
    const GameModel& Model() const { return *MatchObjects::TryFind<GameModel>(); }
};

TEST_P(WholeMatches, EndWithAWinnerAreHeardWholeAndLeaveNothingBehind) {
    constexpr std::size_t kMatches = 5;
    const RoleType role = practice::kRoles[GetParam()];
    std::optional<std::size_t> atHome;  // what is made once and kept, the first match has made
    for (std::size_t seed = GetParam() * kMatches + 1; seed <= (GetParam() + 1) * kMatches; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        Deal(seed, role);
        ASSERT_TRUE(PlayToTheEnd());
        EXPECT_TRUE(Referee().Winner());
        EXPECT_EQ(Model().MyRole, role);
        EXPECT_EQ(Model().EliminatedPlayers, Out());
        ASSERT_TRUE(PlayUntil([&] { return Has("دیدن نتیجه"); }, 1));
        Tap("دیدن نتیجه");
        EXPECT_TRUE(world.Find<GameResultView>());
        loop.Run(10, 0.1);

        GoHome();
        EXPECT_EQ(engine::LivingObjects(), atHome.value_or(engine::LivingObjects()));
        atHome = engine::LivingObjects();
    }
    EXPECT_EQ(Unheard(), std::set<std::string>());
}

INSTANTIATE_TEST_SUITE_P(As, WholeMatches, testing::Range(std::size_t(0), practice::kRoles.size()),
                         [](auto& row) { return engine::EnumName(practice::kRoles[row.param]); });

}  // namespace
}  // namespace match
