#include "engine/motion/particles.h"

#include "engine/kernel/resources.h"
#include "test/support/game_test.h"

namespace {
using namespace engine;

struct ParticlesTest : test::GameTest {
    Particles& Start(const char* effect) {
        auto& made = Add<Particles>();
        made.effect = Effect::Parse(Json::Parse(effect));
        made.over.Add(&made, [this] { ++overs; });
        made.Play();
        return made;
    }
    int overs = 0;
};

TEST_F(ParticlesTest, ComeForTheirTimeAndAreOverWithTheLast) {
    auto& made = Start(R"({"burst": 10, "rate": 20, "seconds": 1, "life": 0.5})");
    EXPECT_EQ(made.Count(), 10u);
    loop.Run(0.4);
    EXPECT_NEAR(double(made.Count()), 18, 1);
    loop.Run(0.5);
    EXPECT_NEAR(double(made.Count()), 10, 1);
    EXPECT_TRUE(made.Emitting());
    loop.Run(0.3);
    EXPECT_FALSE(made.Emitting());
    EXPECT_GT(made.Count(), 0u);
    EXPECT_EQ(overs, 0);
    loop.Run(0.4);
    EXPECT_EQ(made.Count(), 0u);
    loop.Run(1);
    EXPECT_EQ(overs, 1);
}

TEST_F(ParticlesTest, LoopsUntilStoppedThenLetsThemFinish) {
    auto& made = Start(R"({"burst": 5, "seconds": 1, "life": 0.8})");
    made.loop = made.destroy_when_over = true;
    Ref<Particles> ref = &made;
    loop.Run(3.5);
    EXPECT_EQ(made.Count(), 5u);
    made.StopEmitting();
    loop.Run(0.2);
    EXPECT_EQ(made.Count(), 5u);
    loop.Run(0.5);
    EXPECT_FALSE(ref);
    EXPECT_EQ(overs, 1);
}

TEST_F(ParticlesTest, FallAndAreClearedWithTheirNode) {
    auto& made = Start(R"({"burst": 1, "life": 9, "gravity": 100, "speed": 50, "direction": 90, "size": 10})");
    loop.Run(1);
    EXPECT_NEAR(made.Reach().Center().y, 0, 2);  // 50 up, 50 down
    EXPECT_NEAR(made.Reach().w, 20, 1e-9);
    made.GetNode().SetActive(false);
    EXPECT_EQ(made.Count(), 0u);
    made.GetNode().SetActive(true);  // plays by itself
    EXPECT_EQ(made.Count(), 1u);
    for (const char* bad : {R"({"place": [1]})", R"({"sise": 3})", R"({"colors": ["red"]})", R"({"fade": [[1]]})"})
        EXPECT_THROW(Start(bad), std::runtime_error) << bad;
}

TEST_F(ParticlesTest, EveryEffectOfTheBuildRunsAndDraws) {
    auto files = Resources::List("effects");
    EXPECT_GE(files.size(), 5u);
    for (auto& file : files) {
        SCOPED_TRACE(file);
        auto& made = Add<Particles>();
        made.GetNode().rect.SetSize({400, 400});
        made.effect = Effect::Named(file.substr(8, file.size() - 13));
        made.Play();
        loop.Run(1);
        EXPECT_GE(made.Count(), 3u);  // how many of a thin effect still live is left to chance
        std::vector<std::uint32_t> pixels(300 * 300);
        Painter painter(pixels.data(), 300, 300, 1200, 0.5);
        made.Draw(painter);
        EXPECT_GT(std::count_if(pixels.begin(), pixels.end(), [](auto p) { return p != 0; }), 50);
    }
}

}  // namespace
