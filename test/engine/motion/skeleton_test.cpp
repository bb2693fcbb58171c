#include "engine/kernel/resources.h"
#include "engine/kernel/template.h"
#include "engine/motion/atlas.h"
#include "engine/motion/skeleton_graphic.h"
#include "test/support/game_test.h"

namespace {
using namespace engine;

std::shared_ptr<const Texture> PlainTexture(int width, int height, std::uint32_t pixel = 0xFFFFFFFF) {
    return Texture::FromPixels(width, height, std::vector<std::uint32_t>(std::size_t(width * height), pixel));
}

const char* kAtlas = R"(
pictures.png
size: 100, 100
format: RGBA8888
body
  rotate: false
  xy: 0, 0
  size: 40, 60
  orig: 40, 60
  offset: 0, 0
hand
  rotate: true
  xy: 50, 10
  size: 20, 8
  orig: 30, 10
  offset: 5, 1

faces.png
size: 50, 50
face
bounds: 0, 0, 30, 30
)";

const char* kFigure = R"({
 "bones": [{"name": "root"}, {"name": "body", "parent": "root", "y": 30}, {"name": "arm", "parent": "body", "x": 20, "rotation": 90}],
 "slots": [{"name": "body", "bone": "body", "attachment": "body"}, {"name": "hand", "bone": "arm", "attachment": "hand", "color": "FF0000FF"}],
 "skins": [{"name": "default", "attachments": {"body": {"body": {"width": 40, "height": 60}}, "hand": {"hand": {"x": 10}, "face": {"x": 10}}}}],
 "animations": {
  "wave": {"bones": {"arm": {"rotate": [{"angle": 0}, {"time": 1, "angle": 90, "curve": "stepped"}, {"time": 2, "angle": 0}]},
                     "body": {"translate": [{"x": 0, "curve": [0.25, 0, 0.75, 1]}, {"time": 1, "x": 100}], "scale": [{"time": 0.5, "x": 2}]}},
           "slots": {"hand": {"attachment": [{"time": 0.5, "name": "face"}, {"time": 1.5, "name": null}], "color": [{"color": "FF0000FF"}, {"time": 1, "color": "FF000000"}]}},
           "drawOrder": [{"time": 1, "offsets": [{"slot": "body", "offset": 1}]}],
           "events": [{"time": 0.5, "name": "hello"}]},
  "rest": {}}})";

SkeletonData::Files FigureFiles(std::string skeleton = kFigure) {
    return {.name = "figure",
            .skeleton = std::move(skeleton),
            .atlas = kAtlas,
            .pictures = {{"faces.png", PlainTexture(50, 50)}, {"pictures.png", PlainTexture(100, 100)}}};
}

std::string Repeated(std::string_view text, int times) {
    std::string all;
    for (int i = 0; i < times; ++i)
        all += text;
    return all;
}

struct SkeletonTest : test::GameTest {
    SkeletonGraphic& Show(const std::string& animation = {}, bool loop = true) {
        auto& shown = Add<SkeletonGraphic>();
        shown.SetData(SkeletonData::Build(FigureFiles()), animation, loop);
        shown.event.Add(&shown, [this](std::string name) { heard += name + " "; });
        shown.ended.Add(&shown, [this](std::string name) { heard += "/" + name + " "; });
        return shown;
    }
    std::string heard;
};

TEST_F(SkeletonTest, ReadsAtlasesOfBothForms) {
    const Atlas atlas = Atlas::Parse(kAtlas);
    ASSERT_EQ(atlas.pages.size(), 2u);
    ASSERT_EQ(atlas.regions.size(), 3u);
    const auto& hand = *atlas.Find("hand");
    // Stored turned to the left: the kept part's upper left corner lies at the lower left of its place.
    EXPECT_EQ(hand.OnPage({5 / 30., 1 / 10.}), (Vec2{50, 30}));
    EXPECT_EQ(hand.OnPage({25 / 30., 9 / 10.}), (Vec2{58, 10}));
    EXPECT_EQ(atlas.Find("face")->page, 1u);
    EXPECT_EQ(atlas.Find("nose"), nullptr);
    for (const char* bad : {"a.png\nsize: 1,1\nx\n  size: wide, 3", "a.png\nx\n  size: 3", "a.png\nx\n",
                            "a.png\nx\n rotate: 45\n size: 1,1"})
        EXPECT_THROW(Atlas::Parse(bad), std::runtime_error) << bad;
}

TEST_F(SkeletonTest, PosesAtTimes) {
    auto data = SkeletonData::Build(FigureFiles());
    ASSERT_EQ(data->Problem(), "");
    EXPECT_EQ(data->Animations(), (std::vector<std::string>{"wave", "rest"}));
    EXPECT_EQ(data->Length("wave"), 2);
    EXPECT_FALSE(data->Has("Wave"));
    SkeletonPose pose(data);
    auto hand = [&] { return pose.bones[2].world * Vec2{10, 0}; };
    EXPECT_NEAR(hand().x, 20, 1e-9);
    EXPECT_NEAR(hand().y, 40, 1e-9);
    struct {
        double at, turn, x, scale;
        const char* shows;
        double alpha;
        std::vector<int> order;
    } table[] = {
        {0, 90, 0, 1, "hand", 1, {0, 1}},  {0.5, 135, 50, 2, "face", 0.5, {0, 1}}, {1, 180, 100, 2, "face", 0, {1, 0}},
        {1.5, 180, 100, 2, "", 0, {1, 0}}, {2, 90, 100, 2, "", 0, {1, 0}},
    };
    for (auto& row : table) {
        SCOPED_TRACE(row.at);
        pose.ApplyAnimation(*data->Find("wave"), row.at);
        EXPECT_NEAR(pose.bones[2].turn, row.turn, 1e-6);
        EXPECT_NEAR(pose.bones[1].at.x, row.x, 1e-3);
        EXPECT_NEAR(pose.bones[1].scale.x, row.scale, 1e-9);
        EXPECT_EQ(pose.slots[1].attachment, data->Find(nullptr, 1, row.shows));
        EXPECT_NEAR(pose.slots[1].color.a, row.alpha, 1e-9);
        EXPECT_EQ(pose.order, row.order);
    }
    pose.ApplyAnimation(*data->Find("wave"), 0.25);
    EXPECT_LT(pose.bones[1].at.x, 20);  // slow at first
    const Area body{-20, 0, 40, 60};
    pose.Reset();
    EXPECT_NEAR(pose.Bounds().x, body.x, 1e-9);
    EXPECT_NEAR(pose.Bounds().Top(), body.Top(), 1e-9);
}

TEST_F(SkeletonTest, CurvesOfNewerFilesAreInTimeAndValue) {
    auto data = SkeletonData::Build(FigureFiles(
        R"({"skeleton": {"spine": "4.1.20"}, "bones": [{"name": "root"}], "slots": [{"name": "s", "bone": "root"}],
        "skins": [{"name": "default", "attachments": {"s": {"body": {}}}}],
        "animations": {"a": {"bones": {"root": {
            "rotate": [{"time": 1, "curve": [1.5, 0, 2.5, 360]}, {"time": 3, "value": 360}],
            "translate": [{"curve": [1, 0, 1, 0, 1, 10, 1, 10]}, {"time": 2, "x": 10, "y": 10}]}}}}})"));
    ASSERT_EQ(data->Problem(), "");
    SkeletonPose pose(data);
    pose.ApplyAnimation(*data->Find("a"), 2);
    EXPECT_NEAR(pose.bones[0].turn, 180, 0.01);
    pose.ApplyAnimation(*data->Find("a"), 1);
    EXPECT_LT(pose.bones[0].at.x, 2);  // each value has a curve of its own
    EXPECT_GT(pose.bones[0].at.y, 8);
}

TEST_F(SkeletonTest, AMeshFollowsTheBonesThatHoldItAndBends) {
    auto data = SkeletonData::Build(FigureFiles(
        R"({"bones": [{"name": "a"}, {"name": "b", "parent": "a", "x": 100}], "slots": [{"name": "s", "bone": "a", "attachment": "face"}],
        "skins": {"default": {"s": {"face": {"type": "mesh", "uvs": [0,0, 1,0, 1,1], "triangles": [0,1,2],
            "vertices": [1, 0, 0, 10, 1,  2, 0, 50, 10, 0.5, 1, -50, 10, 0.5,  1, 1, 0, 0, 1]}}}},
        "animations": {"bend": {"bones": {"b": {"translate": [{"y": 20}]}},
            "deform": {"default": {"s": {"face": [{}, {"time": 1, "offset": 1, "vertices": [5]}]}}}}}})"));
    ASSERT_EQ(data->Problem(), "");
    SkeletonPose pose(data);
    EXPECT_EQ(pose.Corners(0), (std::vector<Vec2>{{0, 10}, {50, 10}, {100, 0}}));
    pose.ApplyAnimation(*data->Find("bend"), 0.5);
    EXPECT_EQ(pose.Corners(0), (std::vector<Vec2>{{0, 12.5}, {50, 20}, {100, 20}}));
}

TEST_F(SkeletonTest, ALinkedMeshHasAnothersFormAndItsOwnPicture) {
    for (auto parent : {"face", "nobody"}) {
        const auto data = SkeletonData::Build(FigureFiles(
            R"({"bones": [{"name": "a"}], "slots": [{"name": "s", "bone": "a", "attachment": "body"}],
            "skins": [{"name": "default", "attachments": {"s": {
                "face": {"type": "mesh", "uvs": [0,0, 1,0, 1,1], "triangles": [0,1,2], "vertices": [0,0, 10,0, 10,10]},
                "body": {"type": "linkedmesh", "parent": ")" +
            std::string(parent) + R"("}}}}]})"));
        EXPECT_EQ(data->IsStill(), parent == std::string("nobody")) << data->Problem();
        if (data->IsStill()) continue;
        EXPECT_EQ(SkeletonPose(data).Corners(0), (std::vector<Vec2>{{0, 0}, {10, 0}, {10, 10}}));
        EXPECT_EQ(data->Find(nullptr, 0, "body")->sprite.name, "body");
    }
}

TEST_F(SkeletonTest, WhatCannotBeReadShowsItsLargestPicture) {
    const std::string bones = R"("bones": [{"name": "a"}], )",
                      slots = R"("slots": [{"name": "s", "bone": "a", "attachment": "body"}], )";
    const std::string skins = R"("skins": {"default": {"s": {"body": {}}}}, )";
    auto mesh = [&](const char* members) {
        return "{" + bones + slots + R"("skins": {"default": {"s": {"body": {"type": "mesh", )" + members + "}}}}}";
    };
    const std::string bad[] = {
        "",
        "\x07\x1F binary \xFF",
        "[]",
        "{}",
        "{\"bones\": 7}",
        "{" + bones + "\"slots\": []}",
        "{" + bones + slots + "\"skins\": []}",
        R"({"bones": [{"name": "a", "parent": "a"}]})",
        R"({"bones": [{"name": "a", "x": 1e300}]})",
        "{" + bones + R"("slots": [{"name": "s", "bone": "z"}]})",
        "{" + bones + slots + R"("skins": {"default": {"s": {"unknown": {}}}}})",
        "{" + bones + slots + skins + R"("animations": {"x": {"bones": {"z": {}}}}})",
        "{" + bones + slots + skins +
            R"("animations": {"x": {"bones": {"a": {"rotate": [{"time": 2}, {"time": 1}]}}}}})",
        "{" + bones + slots + skins +
            R"("animations": {"x": {"drawOrder": [{"offsets": [{"slot": "s", "offset": 4}]}]}}})",
        mesh(R"("uvs": [0, 0, 1, 0, 1, 1], "vertices": [0, 0, 1, 0, 1, 1], "triangles": [0, 1, 9])"),
        mesh(R"("uvs": [0, 0, 1, 0, 1, 1], "vertices": [1, 77, 0, 0, 1], "triangles": [0, 1, 2])"),
        mesh(R"("uvs": [0, 0], "vertices": [1000], "triangles": [0, 0, 0])"),
        mesh(R"("triangles": [])"),
        mesh((R"("uvs": [0, 0, 1, 0, 1, 1], "vertices": [0, 0, 1, 0, 1, 1], "triangles": [0, 1, 2)" +
              Repeated(", 0, 1, 2", 100'000) + "]")
                 .c_str()),
        "{" + bones + R"("slots": [)" + Repeated(R"({"name": "t", "bone": "a"},)", 3000) +
            R"({"name": "s", "bone": "a", "attachment": "body"}], )" + skins +
            R"("animations": {"x": {"drawOrder": [)" + Repeated("{},", 100'000) + "{}]}}}",
        R"({"bones": [)" + Repeated(R"({"name": "a"},)", 100'000) + R"({"name": "a"}]})",
    };
    for (auto& text : bad) {
        SCOPED_TRACE(text.substr(0, 300));
        auto data = SkeletonData::Build(FigureFiles(text));
        EXPECT_TRUE(data->CanBuild() && data->IsStill());
        EXPECT_NE(data->Problem(), "");
        EXPECT_TRUE(data->Has("idle"));  // whoever asks for an animation gets the still picture
        EXPECT_EQ(SkeletonPose(data).Bounds(), (Area{-20, -30, 40, 60}));
    }
    auto files = FigureFiles("{}");
    files.pictures = {{"pictures.png", nullptr}, {"faces.png", PlainTexture(50, 50)}};
    EXPECT_EQ(SkeletonPose(SkeletonData::Build(files)).Bounds(), (Area{-15, -15, 30, 30})) << "the page that is there";
    files.pictures.pop_back();
    EXPECT_FALSE(SkeletonData::Build(files)->CanBuild());

    files = FigureFiles();
    files.atlas = "not an atlas: 3";
    EXPECT_EQ(SkeletonPose(SkeletonData::Build(files)).Bounds(), (Area{-25, -25, 50, 50}));  // the first texture whole
    files.pictures.clear();
    auto nothing = SkeletonData::Build(files);
    EXPECT_FALSE(nothing->CanBuild());
    auto& shown = Add<SkeletonGraphic>();
    shown.SetData(nothing, "idle");
    loop.Run(0.1);
    EXPECT_FALSE(shown.Valid() || shown.Play("idle"));
    EXPECT_EQ(shown.DrawnBounds(), Area());
}

TEST_F(SkeletonTest, OneFigureFillsTheScreenOnlySoOften) {
    constexpr int kWidth = 1080, kHeight = 1920;
    const std::string mesh = R"("type": "mesh", "uvs": [0, 0, 1, 0, 1, 1], )";
    struct Figure {
        int count;
        std::string form;
        std::size_t most = 16;
        int pageSide = 100;
    };
    const Figure figures[] = {
        {300, R"("width": 1080, "height": 1920)"},
        {300, mesh + R"("vertices": [-540, -960, 540, -960, 540, 960], "triangles": [0, 1, 2])"},
        {60, mesh + R"("vertices": [0, 0, 9, 0, 9, 9], "triangles": [0, 1, 2)" + Repeated(", 0, 1, 2", 249) + "]"},
        {300, R"("width": 1, "height": 1)", 150, 2000}};  // the whole of each is read
    for (auto& [count, form, most, pageSide] : figures) {
        std::string slots, skin;
        for (int i = 0; i < count; ++i) {
            slots += fmt::format(R"({}{{"name": "{}", "bone": "root", "attachment": "body"}})", i ? "," : "", i);
            skin += fmt::format(R"({}"{}": {{"body": {{{}}}}})", i ? "," : "", i, form);
        }
        auto& shown = Add<SkeletonGraphic>();
        auto files = FigureFiles(R"({"bones": [{"name": "root"}], "slots": [)" + slots +
                                 R"(], "skins": {"default": {)" + skin + "}}}");
        files.pictures.back().texture = PlainTexture(pageSide, pageSide);
        shown.SetData(SkeletonData::Build(files));
        ASSERT_EQ(shown.Data()->Problem(), "");
        std::vector<DrawingStep> steps;
        Painter painter(steps, kWidth, kHeight, 1);
        shown.Draw(painter);
        EXPECT_GE(steps.size(), 10u);
        EXPECT_LE(steps.size(), most);
    }
}

TEST_F(SkeletonTest, AMeshThatIsDrawnSmallerStaysSmooth) {
    constexpr int kSide = 40;
    std::vector<std::uint32_t> stripes;
    for (int i = 0; i < 100 * 100; ++i)
        stripes.push_back(i % 2 == 0 ? 0xFFFFFFFF : 0xFF000000);
    auto files = FigureFiles(
        R"({"bones": [{"name": "a"}], "slots": [{"name": "s", "bone": "a", "attachment": "body"}],
        "skins": {"default": {"s": {"body": {"type": "mesh", "uvs": [0,0, 1,0, 1,1, 0,1], "triangles": [0,1,2, 0,2,3],
            "vertices": [-6.5,10, 6.5,10, 6.5,-10, -6.5,-10]}}}}})");
    files.pictures.back().texture = Texture::FromPixels(100, 100, stripes);
    auto& shown = Add<SkeletonGraphic>();
    shown.SetData(SkeletonData::Build(files));
    std::vector<std::uint32_t> pixels(kSide * kSide);
    Painter painter(pixels.data(), kSide, kSide, kSide * 4, 1);
    shown.Draw(painter);
    for (int x = 16; x < 24; ++x)
        EXPECT_NEAR(int(pixels[kSide * kSide / 2 + std::size_t(x)] & 0xFF), 128, 20) << x;
}

TEST_F(SkeletonTest, PlaysQueuesAndAnnounces) {
    auto& shown = Show("wave", false);
    loop.Run(0.4);
    EXPECT_EQ(heard, "");
    loop.Run(0.2);
    EXPECT_EQ(heard, "hello ");
    shown.Queue("wave", false, 1);  // from the beginning of what plays now
    loop.Run(0.5);
    EXPECT_NEAR(shown.Time(), 0.1, 1e-6);
    shown.Queue("rest");  // at its end
    loop.Run(1.95);
    EXPECT_EQ(shown.Playing(), "rest");
    EXPECT_EQ(heard, "hello hello /wave /rest ");
    EXPECT_FALSE(shown.Play("Wave"));
    EXPECT_EQ(shown.Playing(), "rest");
    heard.clear();
    shown.Play("wave");
    shown.time_scale = 2;
    loop.Run(2.5);
    EXPECT_EQ(heard, "hello /wave hello /wave hello ");
    shown.frozen = true;
    loop.Run(5);
    EXPECT_NEAR(shown.Time(), 5, 1e-6);
    shown.Stop();
    EXPECT_EQ(shown.Playing(), "");
    for (double frame : {1 / 60., 0.7}) {  // a listener that starts anew
        heard.clear();
        auto& again = Show("wave", false);
        again.ended.Add(&again, [&](std::string name) {
            if (name == "wave") again.Play("rest", false);
        });
        loop.Run(2.8, frame);
        EXPECT_EQ(heard, "hello /wave /rest ");
        again.GetNode().Destroy();
        loop.Frame(0);
    }
}

TEST_F(SkeletonTest, PassesSmoothlyFromOneAnimationIntoTheNext) {
    auto& shown = Show("wave", false);
    loop.Run(1);
    shown.SetMix("wave", "rest", 0.5);
    shown.Play("rest");
    loop.Run(0.25);
    EXPECT_NEAR(shown.BoneAt("body")->x - shown.GetNode().rect.WorldPosition().x, 50, 1e-3);
    loop.Run(0.3);
    EXPECT_NEAR(shown.BoneAt("body")->x - shown.GetNode().rect.WorldPosition().x, 0, 1e-9);
}

TEST_F(SkeletonTest, BonesCanBeFoundAndHeldInTheWorld) {
    auto& shown = Show("wave");
    shown.GetNode().rect.position = {300, 0};
    shown.GetNode().rect.scale = {2, 2};
    EXPECT_FALSE(shown.MoveBone("tail", {}));
    EXPECT_EQ(shown.BoneAt("tail"), std::nullopt);
    ASSERT_TRUE(shown.MoveBone("arm", {350, 70}));
    loop.Run(0.7);
    EXPECT_NEAR(shown.BoneAt("arm")->x, 350, 1e-6);
    EXPECT_NEAR(shown.BoneAt("arm")->y, 70, 1e-6);
    const Area now = shown.DrawnBounds(), all = shown.AnimationBounds("wave");
    EXPECT_LT(all.x, -19);
    EXPECT_GT(all.Right(), 139);
    EXPECT_LT(now.w, all.w);
}

TEST_F(SkeletonTest, DrawsItsPicturesOrOthersInTheirPlace) {
    auto& shown = Show();
    auto& rect = shown.GetNode().rect;
    auto pixel = [&](int x, int y) {
        std::vector<std::uint32_t> pixels(200 * 200);
        Painter painter(pixels.data(), 200, 200, 800, 1);
        painter.Transform(rect.ToParent());
        shown.Draw(painter);
        return pixels[std::size_t((100 - y) * 200 + 100 + x)];
    };
    EXPECT_EQ(pixel(0, 20), 0xFFFFFFFF);
    EXPECT_EQ(pixel(0, -5), 0u);
    EXPECT_EQ(pixel(22, 42), 0xFFFF0000);  // the hand, in its slot's colour
    shown.SetTexture(0, PlainTexture(10, 10, 0xFF00FF00));
    EXPECT_EQ(pixel(0, 20), 0xFF00FF00);
    EXPECT_EQ(pixel(22, 42), 0xFF000000);
    shown.SetTexture(0, nullptr);
    EXPECT_EQ(pixel(0, 20), 0xFFFFFFFF);
    rect.rotation = 180;
    EXPECT_EQ(pixel(0, 20), 0u);
    EXPECT_EQ(pixel(0, -20), 0xFFFFFFFF);
}

TEST_F(SkeletonTest, EveryFigureOfTheBuildMoves) {
    for (auto& file : Resources::List("skeletons")) {
        SCOPED_TRACE(file);
        auto data = SkeletonData::Named(file.substr(10, file.size() - 15));
        for (auto& animation : data->Animations()) {
            if (data->Length(animation) == 0) continue;  // a pose
            SkeletonPose before(data), after(data);
            before.ApplyAnimation(*data->Find(animation), 0);
            after.ApplyAnimation(*data->Find(animation), data->Length(animation) * 0.3);
            EXPECT_FALSE(std::equal(before.bones.begin(), before.bones.end(), after.bones.begin(),
                                    [](auto& a, auto& b) { return a.world == b.world; }))
                << animation;
        }
    }
    EXPECT_THROW(SkeletonData::Named("nobody"), std::runtime_error);
    auto page = Template::Parse(
        R"({"name": "page", "SkeletonGraphic": {"skeleton": "narrator", "animation": "idle"}, "Particles": {"effect": "snow"}})");
    auto& shown = *page.Build(Root()).Find<SkeletonGraphic>();
    EXPECT_EQ(shown.Playing(), "idle");
    EXPECT_GT(shown.DrawnBounds().h, 200);
}

}  // namespace
