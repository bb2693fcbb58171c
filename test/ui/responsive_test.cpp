/*
 * Checks how layouts adapt to the shape of the screen, and how numbers are written in Persian. The
 * layout tests build small node trees from JSON, resize the simulated screen and read back scales,
 * sizes or canvas settings. Sizes that depend on the camera are read only after a frame has run.
 */
#include "ui/responsive/responsive.h"
#include "engine/kernel/template.h"
#include "test/support/game_test.h"
#include "ui/util/number_text.h"

using namespace engine;
using namespace ui;

namespace {

struct ResponsiveTest : test::GameTest {
    Node& Build(const std::string& json) { return Template::Parse(json).Build(Root()); }
    // Resizes before building, so the component meets the wanted shape at once, and destroys the
    // node so that calls do not affect each other.
    double Match(const char* component, int width, int height) {
        Screen::Resize(width, height);
        Node& node = Build(R"({"name": "Node", "Canvas": {}, ")" + std::string(component) + R"(": {}})");
        const double match = node.Find<Canvas>()->match;
        node.Destroy();
        return match;
    }
};

TEST_F(ResponsiveTest, TakesTheNearestShape) {
    ScaleTargetData data;
    // Entry i gets scale 1 + 0.1 i and offset 10 i, so a result tells which entry was taken.
    for (std::size_t i = 0; i < 6; ++i)
        data.shapes[i] = {1 + 0.1 * double(i), 10.0 * double(i), 0};
    EXPECT_DOUBLE_EQ(data.At(1.78).scale, 1.2) << "9:16 as it stands";
    // 2.1 is 1.05 times the shape 2:1, so both values of entry 3, 1.3 and 30, grow by that factor.
    EXPECT_NEAR(data.At(2.1).scale, 1.3 * 1.05, 1e-9);
    EXPECT_NEAR(data.At(2.1).up, 30 * 1.05, 1e-9);
    EXPECT_NEAR(data.At(2.3).scale, 1 + (2.3 - 20 / 9.0) / (20 / 9.0), 1e-9);
    data.shapes[4].scale = data.shapes[3].scale;
    EXPECT_DOUBLE_EQ(data.At(2.1).scale, 1.3) << "its neighbour in the table is as large";
}

TEST_F(ResponsiveTest, CanvasesKeepTheirWidthOrHeight) {
    const struct {
        int width;
        double usual, gameMaster;
    } kCases[] = {{5400, 0, 0}, {5550, 0.5, 0.5}, {5625, 0.5, 0.5}, {5800, 1, 0}, {7500, 1, 1}};
    // With the height fixed at 10000 the widths read as ratios: 5625 is exactly 9:16 and gives
    // 0.5. The two components differ only at 5800.
    for (auto& [width, usual, gameMaster] : kCases) {
        EXPECT_EQ(Match("CanvasScalerMatcher", width, 10000), usual) << width;
        EXPECT_EQ(Match("GameMasterCanvasScalerMatcher", width, 10000), gameMaster) << width;
    }
    Node& margins = Build(R"({"name": "Node", "Canvas": {}, "MetaSideMargins": {}})");
    Screen::Resize(563, 1000);
    EXPECT_FALSE(margins.Find<Canvas>()->Enabled());
    Screen::Resize(600, 1000);
    EXPECT_TRUE(margins.Find<Canvas>()->Enabled());
}

TEST_F(ResponsiveTest, PagesKeepWithinWhatTheCameraSees) {
    Screen::Resize(900, 1920);
    Build(R"({"name": "Camera", "Camera": {}})");
    Node& page = Build(R"({"name": "Node", "Canvas": {"mode": "World"}, "size": [1080, 1920], "children": [
        {"name": "Block", "size": [1000, 100], "ScaleToVisiblePageWidth": {}}, {"name": "Text", "size": [1000, 100], "FitToVisiblePageWidth": {"sideMargin": 10}}]})");
    loop.Frame();
    // 868 of the block's 1000 units remain, 32 less than the visible 900. The text keeps 900 - 2 *
    // 10 = 880.
    EXPECT_NEAR(page.At("Block").rect.scale.x, 0.868, 1e-6);
    EXPECT_NEAR(page.At("Text").rect.Size().x, 880, 1e-6);
    Screen::Resize(1100, 1920);
    loop.Frame();
    EXPECT_NEAR(page.At("Block").rect.scale.x, 1, 1e-6);
    EXPECT_NEAR(page.At("Text").rect.Size().x, 1000, 1e-6);
}

TEST(NumberTextTest, GroupsDigits) {
    // Digits are grouped in threes from the right and the sign is not counted, so -100 gets no
    // separator.
    const std::pair<std::int64_t, const char*> kCases[] = {
        {0, "۰"}, {320, "۳۲۰"}, {24850, "۲۴٬۸۵۰"}, {-100, "-۱۰۰"}, {-1234567, "-۱٬۲۳۴٬۵۶۷"}};
    for (auto& [number, text] : kCases)
        EXPECT_EQ(NumberText(number), text);
}

}  // namespace
