#include "engine/kernel/template.h"
#include "engine/view/pointer.h"
#include "test/support/game_test.h"

using namespace engine;

namespace {

struct CanvasTest : test::GameTest {
    ~CanvasTest() override { Screen::Resize(1080, 1920); }
    Node& Build(const std::string& json) { return Template::Parse(json).Build(Root()); }
    static std::string At(double x, double y) {
        Graphic* hit = GraphicAt({x, y});
        return hit ? hit->GetNode().name : "-";
    }
};

}  // namespace

TEST_F(CanvasTest, FitsTheScreenByItsAspect) {
    struct Case {
        int width, height;
        Canvas::Scaling scaling;
        double match, unitsAcross, unitsUp;
    };
    for (auto& c : std::vector<Case>{{540, 960, Canvas::Scaling::Match, 0, 1080, 1920},
                                     {540, 1170, Canvas::Scaling::Match, 0, 1080, 2340},
                                     {720, 960, Canvas::Scaling::Match, 1, 1440, 1920},
                                     {540, 960 * 4, Canvas::Scaling::Match, 0.5, 540, 3840},
                                     {720, 960, Canvas::Scaling::Expand, 0, 1440, 1920},
                                     {540, 1170, Canvas::Scaling::Expand, 0, 1080, 2340},
                                     {720, 960, Canvas::Scaling::Shrink, 0, 1080, 1440}}) {
        Screen::Resize(c.width, c.height);
        auto& canvas = Add<Canvas>("Canvas");
        canvas.scaling = c.scaling;
        canvas.match = c.match;
        Node& corner = canvas.GetNode().AddChild("Corner");
        corner.rect.anchorMin = corner.rect.anchorMax = {1, 1};
        loop.Frame();
        const Vec2 size = canvas.GetNode().rect.Size();
        EXPECT_NEAR(size.x, c.unitsAcross, 1e-6);
        EXPECT_NEAR(size.y, c.unitsUp, 1e-6);
        const Vec2 pixels = LocalToScreen(corner, {}), back = ScreenToLocal(corner, pixels - Vec2{10, 0});
        EXPECT_NEAR(pixels.x, c.width, 1e-6);
        EXPECT_NEAR(pixels.y, c.height, 1e-6);
        EXPECT_NEAR(back.x, -10 / canvas.Scale(), 1e-6);
        canvas.GetNode().Destroy();
        loop.Frame();
    }
}

TEST_F(CanvasTest, TheCameraShowsTheWorld) {
    Screen::Resize(540, 960);
    auto& camera = Add<Camera>("Camera");
    camera.size = 480;
    camera.GetNode().rect.position = {1000, 0};
    Node& page =
        Build(R"({"name": "Page", "at": [1000, 0], "size": [200, 200], "Canvas": {"mode": "world"}, "TouchArea": {}})");
    EXPECT_EQ(At(270 + 95, 480), "Page");
    EXPECT_EQ(At(270 + 105, 480), "-");
    camera.GetNode().rect.position.x = 1100;
    EXPECT_EQ(At(270 + 5, 480), "-");
    EXPECT_EQ(At(270 - 195, 480), "Page");
    EXPECT_EQ(LocalToScreen(page, {}), (Vec2{170, 480}));
    EXPECT_EQ(camera.Seen(), (Vec2{540, 960}));
}

TEST_F(CanvasTest, AListFadesOutOnlyWhereItHidesContent) {
    constexpr int kWidth = 108, kHeight = 192;
    constexpr std::uint32_t kBlack = 0xFF000000, kWhitePixel = 0xFFFFFFFF;
    Screen::Resize(kWidth, kHeight);
    Build(R"({"name": "Canvas", "Canvas": {}, "children": [
        {"name": "List", "size": [1000, 1000], "Mask": {}, "ScrollView": {"content": "Content", "fade": 100}, "children": [
            {"name": "Content", "anchor": "topstretch", "size": [0, 2000], "Panel": {"style": "plain", "color": "#FFFFFF"}},
            {"name": "Button", "anchor": "bottomleft", "size": [100, 100], "Panel": {"style": "plain", "color": "#FFFFFF"}}]}]})");
    loop.Frame();
    std::vector<std::uint32_t> pixels(kWidth * kHeight, kBlack);
    Painter painter(pixels.data(), kWidth, kHeight, kWidth * 4, kWidth / 1080.);
    DrawWorld(painter);
    const auto at = [&](int y) { return pixels[std::size_t(y * kWidth + kWidth / 2)]; };
    EXPECT_EQ(at(kHeight / 2 - 50), kWhitePixel) << "the upper edge";
    EXPECT_EQ(at(kHeight / 2 + 39), kWhitePixel);
    EXPECT_LT(at(kHeight / 2 + 45), 0xFF909090);
    EXPECT_LT(at(kHeight / 2 + 49), 0xFF101010);
    EXPECT_GT(at(kHeight / 2 + 45), kBlack);
    EXPECT_EQ(pixels[std::size_t((kHeight / 2 + 49) * kWidth + 8)], kWhitePixel) << "what lies over the content";
}

TEST_F(CanvasTest, TouchesGoToWhatIsSeenOnTop) {
    Node& top = Build(R"({"name": "Canvas", "Canvas": {}, "children": [
        {"name": "Back", "anchor": "stretch", "TouchArea": {}},
        {"name": "List", "size": [400, 400], "Mask": {}, "children": [
            {"name": "Row", "size": [300, 300], "at": [200, 0], "TouchArea": {}, "children": [
                {"name": "Raised", "anchor": "bottomright", "size": [20, 20], "Canvas": {"own_order": true, "order": -1}, "TouchArea": {}}]}]},
        {"name": "Group", "at": [0, 500], "CanvasGroup": {}, "children": [
            {"name": "Button", "TouchArea": {}},
            {"name": "Free", "at": [200, 0], "CanvasGroup": {"ignore_parents": true}, "TouchArea": {}}]}]})");
    Build(
        R"({"name": "Popup", "Canvas": {"layer": "Popup", "order": -5}, "children": [{"name": "Over", "at": [-300, 0], "TouchArea": {}}]})");
    Build(
        R"({"name": "Late", "Canvas": {}, "children": [{"name": "Under", "at": [-300, 0], "size": [200, 50], "TouchArea": {}}]})");
    loop.Frame();
    const double x = 540, y = 960;
    EXPECT_EQ(At(x + 190, y), "Row");
    EXPECT_EQ(At(x + 210, y), "Back") << "the mask cuts the row";
    EXPECT_EQ(At(x + 345, y - 145), "Back") << "a canvas of its own order is free of the mask, but lies behind here";
    top.Named("Raised")->Find<Canvas>()->order = 1;
    EXPECT_EQ(At(x + 345, y - 145), "Raised");
    top.Named("List")->rect.rotation = 45;
    EXPECT_EQ(At(x + 270, y), "Back") << "the turned mask reaches further, the turned row has left";
    EXPECT_EQ(At(x + 100, y + 100), "Row");

    EXPECT_EQ(At(x - 300, y), "Over") << "layers count before orders, and both before the place in the tree";
    EXPECT_EQ(At(x - 220, y), "Under");

    Node& group = *top.Named("Group");
    group.Find<CanvasGroup>()->blocks_touches = false;
    group.Find<CanvasGroup>()->interactable = false;
    EXPECT_EQ(At(x, y + 500), "Back");
    EXPECT_EQ(At(x + 200, y + 500), "Free");
    EXPECT_FALSE(CanvasGroup::Interactable(*top.Named("Button")));
    EXPECT_TRUE(CanvasGroup::Interactable(*top.Named("Free")));

    auto onScreen = [&](const char* name) { return top.Named(name)->Find<Graphic>()->OnScreen(); };
    EXPECT_TRUE(onScreen("Row") && onScreen("Button") && onScreen("Raised"));
    group.Find<CanvasGroup>()->alpha = 0;
    EXPECT_TRUE(!onScreen("Button") && onScreen("Free"));
    top.Named("Row")->rect.position.x = 900;
    EXPECT_FALSE(onScreen("Row")) << "moved out of its mask";
    top.Named("Free")->rect.position.x = 600;
    EXPECT_FALSE(onScreen("Free")) << "moved off the screen";

    top.Find<Canvas>()->SetEnabled(false);
    EXPECT_FALSE(onScreen("Back"));
    EXPECT_EQ(At(x, y + 700), "-") << "a canvas that is off shows nothing";
    EXPECT_TRUE(group.Active());
}
