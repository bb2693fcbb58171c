#include "test/support/played_match_test.h"

namespace match {
namespace {

struct WholeMatch : test::PlayedMatchTest {};

TEST_F(WholeMatch, ComesToItsEndAndLeavesNothingBehind) {
    std::size_t objects = 0;  // the most that lived at one time
    for (int match = 0; match < 6; ++match) {
        const int seed = 1 + match % 3;  // the same matches again need no more than before
        Deal(std::uint64_t(seed));
        ASSERT_TRUE(PlayToTheEnd()) << "seed " << seed;
        EXPECT_TRUE(Referee().Winner());
        loop.Run(60, 0.1);
        MetaNavigator::NavigateToMeta();
        loop.Run(1);
        if (match == 2) objects = engine::LifeMark::generations.size();
    }
    EXPECT_EQ(engine::LifeMark::generations.size(), objects);
}

}  // namespace
}  // namespace match
