#include "test/assets/assets_test.h"
#include "ui/util/player_golden_name.h"

using namespace ui;

namespace {

struct GoldenName : test::AssetsTest {
    engine::Label& name = Graphic<engine::Label>("Name");

    /// Clockwise from the top left, as the configuration lists them.
    std::vector<std::string> Corners() const {
        return {name.corners[1].Text(), name.corners[2].Text(), name.corners[3].Text(), name.corners[0].Text()};
    }
    static std::vector<std::string> Colors(std::vector<std::string> written) {
        for (auto& color : written)
            color = engine::Color::Parse(color).Text();
        return written;
    }
};

TEST_F(GoldenName, ItsColoursMoveOnByACornerInAQuarterOfTheTurn) {
    auto& view = name.GetNode().Add<PlayerGoldenNameVornView>();
    const PlayerGoldenNameConfig& config = view.config;
    view.config.rotationDuration = 0;
    PlayerGoldenNameTheme::Apply(name, "gold");
    loop.Run(1);
    EXPECT_EQ(Corners(), Colors({config.topLeft, config.topRight, config.bottomRight, config.bottomLeft}));

    view.config.rotationDuration = 4 * loop.game.now;
    view.OnFrame(0);
    EXPECT_EQ(Corners(), Colors({config.topRight, config.bottomRight, config.bottomLeft, config.topLeft}));
}

TEST_F(GoldenName, APlainNameGetsItsOwnStyleBack) {
    name.style.outline = 7;
    const engine::TextStyle plain = name.style;
    PlayerGoldenNameTheme::Apply(name, "gold");
    PlayerGoldenNameTheme::Apply(name, "another");
    EXPECT_TRUE(name.gradient);
    EXPECT_GT(name.style.weight, plain.weight);
    EXPECT_NE(name.style.outline, plain.outline);

    PlayerGoldenNameTheme::Apply(name, "");
    EXPECT_FALSE(name.gradient);
    EXPECT_EQ(name.style, plain);

    name.GetNode().Find<PlayerGoldenNameVornView>()->overrideMaterial = false;
    PlayerGoldenNameTheme::Apply(name, "gold");
    EXPECT_EQ(name.style.outline, plain.outline);
}

}  // namespace
