/*
 * Checks that constructed feature classes are started in order and that a failing one ends the
 * round with an error in the log.
 */
#include "foundation/application/features_initializer_main.h"
#include "test/support/game_test.h"

namespace foundation {
namespace {

/// Tells the log that it has started.
template <char name> struct Talker : MetaFeature {
    void Initialize() override { engine::errorLog({name}); }
};
struct Broken : MetaFeature {
    void Initialize() override { throw std::runtime_error("no luck"); }
};

struct MetaFeatures : test::GameTest {};

TEST_F(MetaFeatures, AreInitialisedInOrderUntilOneFails) {
    // Constructing these is enough to enlist them. The third throws, so the fourth does not log
    // its c, yet the initializer itself stays alive.
    const MetaFeatureClass<Talker<'a'>> first;
    const MetaFeatureClass<Talker<'b'>> second;
    const MetaFeatureClass<Broken> third;
    const MetaFeatureClass<Talker<'c'>> fourth;
    EXPECT_TRUE(Add<FeaturesInitializerMain>().Alive());
    EXPECT_EQ(TakeErrors(), (std::vector<std::string>{"a", "b", "Failed to initialize features initializer: no luck"}));
}

}  // namespace
}  // namespace foundation
