/*
 * Checks that a Repainter, which redraws only parts of a picture from frame to frame, leaves the
 * same pixels as drawing everything, and that it spares the work it can. The tests build a canvas,
 * change nodes, run loop.Frame() and then call Update, in that order. A Repainter relies on what
 * it drew before, so a test passes it the same pixel buffer in each frame. Savings are measured by
 * the parts that Update returns, by counters in test graphics and by the running count of rasters
 * made.
 */
#include <random>

#include "engine/app/repainter.h"
#include "engine/draw/raster.h"
#include "engine/kernel/template.h"
#include "engine/view/draw_ahead.h"
#include "engine/view/graphics.h"
#include "engine/view/layout.h"
#include "test/support/game_test.h"
#include "test/support/work_clock.h"

using namespace engine;

namespace {
struct RepainterTest : test::GameTest {
    // The screen's size outlives a test, and the tests that don't resize rely on 1080 by 1920,
    // where one canvas unit is one pixel.
    ~RepainterTest() override { Screen::Resize(1080, 1920); }
    static constexpr int kWidth = 270, kHeight = 480;
    /// Channels that aren't as drawing all of it gives them. What is turned may be rounded in another way.
    static int CountWrong(const std::vector<std::uint32_t>& kept) {
        constexpr int kRounding = 3;
        std::vector<std::uint32_t> whole(kept.size(), 0xFF000000);
        Painter painter(whole.data(), kWidth, kHeight, kWidth * 4, kWidth / 1080., {0, 0, kWidth, kHeight});
        DrawWorld(painter);
        int wrong = 0;
        for (std::size_t i = 0; i < whole.size(); ++i)
            for (int shift = 0; shift < 24; shift += 8)
                wrong += std::abs(int(kept[i] >> shift & 255) - int(whole[i] >> shift & 255)) > kRounding;
        return wrong;
    }
};
}  // namespace

// Whatever changes from frame to frame, the picture is the one that drawing all of it would give.
TEST_F(RepainterTest, DrawsOnlyWhatChangedAndMissesNothing) {
    Screen::Resize(kWidth, kHeight);
    Node& top = Template::Parse(R"({"name": "Canvas", "Canvas": {}, "children": [
        {"name": "Back", "anchor": "stretch", "Panel": {"style": "background"}},
        {"name": "Cut", "size": [800, 900], "Mask": {"radius": 90}, "Panel": {"style": "card"}}, {"name": "Free", "anchor": "stretch"}]})")
                    .Build(Root());
    // The standard fixes this generator's numbers for a seed, so a failing frame comes again in
    // the next run. That also needs the picks to keep their order: one more pick changes all that
    // follow.
    std::mt19937 random(7);
    auto pick = [&](int count) { return int(random() % unsigned(count)); };
    auto add = [&] {
        // About half of the pieces go under the rounded mask, the others lie free above it.
        Node& node = (pick(2) ? top.At("Cut") : top.At("Free")).AddChild("piece");
        node.rect.sizeDelta = {100. + pick(300), 60. + pick(200)};
        node.rect.position = {pick(900) - 450., pick(1500) - 750.};
        if (pick(4) == 0) node.rect.rotation = pick(360);
        if (int kind = pick(4); kind == 0)
            node.Add<Panel>().style = "button.gold";
        else if (kind == 1)
            node.Add<Label>().SetText("پیام " + std::to_string(pick(100)));
        else if (kind == 2) {
            auto& image = node.Add<Image>();
            image.sprite = Sprite::Named("coin");
            image.fill = Paint::Fill::Radial;
            image.amount = pick(10) / 10.;
        } else {
            auto& plain = node.Add<Panel>();
            plain.style = "plain";
            // A third of the plain panels are opaque and large enough to cover much of the screen,
            // to try the skipping of what lies behind. The others let what is below shine through.
            const bool hidesMuch = pick(3) == 0;
            plain.color = Color::Hex(random() & 0xFFFFFF, hidesMuch ? 1 : 0.5);
            if (hidesMuch) node.rect.sizeDelta = {950, 1500};
        }
    };
    for (int i = 0; i < 25; ++i)
        add();

    Repainter repainter;
    // Starts with a colour that isn't in the scene's plan, so a pixel that the first frame fails
    // to draw differs from the whole drawing.
    std::vector<std::uint32_t> kept(std::size_t(kWidth * kHeight), 0x12345678);
    std::int64_t drawn = 0;
    for (int frame = 0; frame < 150; ++frame) {
        auto pieces = top.FindAll<Graphic>();
        // Leaves out the first two graphics, the template's own Back and Cut. There must be more
        // than two, or pick would divide by zero.
        Graphic& piece = *pieces[std::size_t(2 + pick(int(pieces.size()) - 2))];
        // The first five frames change nothing, which the check at frame 4 needs. Later, picks 9
        // to 11 leave a frame unchanged too.
        switch (frame < 5 ? -1 : pick(12)) {
        case 0: piece.GetNode().rect.position.x += 30; break;
        case 1: piece.GetNode().rect.rotation += 20; break;
        case 2: piece.color.a = 0.3 + pick(7) / 10.; break;
        case 3: piece.GetNode().SetIndex(std::size_t(pick(20))); break;
        case 4: piece.GetNode().SetActive(false); break;
        case 5:
            // Stops destroying at 15 graphics, so that the scene doesn't run empty.
            if (pieces.size() > 15) piece.GetNode().Destroy();
            break;
        case 6: add(); break;
        case 7: top.At("Cut").rect.position.y += pick(40) - 20; break;
        case 8: piece.GetNode().rect.SetWidth(80. + pick(300)); break;
        default: break;
        }
        loop.Frame();
        const auto& parts = repainter.Update(kept.data(), kWidth, kHeight, kWidth * 4);
        for (auto& part : parts)
            drawn += part.Size();
        if (frame == 4) EXPECT_TRUE(parts.empty()) << "nothing moves";
        // Stops at the first wrong frame, since wrong pixels in kept would be carried into the
        // frames after it.
        ASSERT_EQ(CountWrong(kept), 0) << "frame " << frame;
    }
    // Drawing everything would take 150 * 270 * 480 = 19,440,000 pixels; less than 4,860,000 may
    // be redrawn.
    EXPECT_LT(drawn, 150 * kWidth * kHeight / 4);
}

TEST_F(RepainterTest, WhatMovesBehindAnOpaqueGraphicIsNotDrawn) {
    Node& top = Template::Parse(R"({"name": "Canvas", "Canvas": {}, "children": [
        {"name": "Piece", "size": [100, 100], "Panel": {"style": "plain"}},
        {"name": "Lid", "anchor": "stretch", "Panel": {"style": "plain", "color": "#303060"}}]})")
                    .Build(Root());
    Repainter repainter;
    std::vector<std::uint32_t> pixels(std::size_t(Screen::width * Screen::height));
    const auto drawnAfterMove = [&] {
        top.At("Piece").rect.position.x += 10;
        loop.Frame();
        return !repainter.Update(pixels.data(), Screen::width, Screen::height, Screen::width * 4).empty();
    };
    // The first update has to draw everything, so its result tells nothing.
    drawnAfterMove();
    EXPECT_FALSE(drawnAfterMove());
    top.At("Lid").Find<Panel>()->color.a = 0.5;
    // Here the lid's own change is enough to cause drawing. Only the second call shows that the
    // piece's move counts, now that the lid lets it through.
    EXPECT_TRUE(drawnAfterMove());
    EXPECT_TRUE(drawnAfterMove());
}

TEST_F(RepainterTest, WhatLiesBehindAnOpaqueGraphicIsNotDrawnWhenTheRestIs) {
    struct Counted : Graphic {
        int drawn = 0;
        void Draw(Painter& painter) override {
            ++drawn;
            painter.Fill(GetNode().rect.Local(), color);
        }
    };
    Node& top = Template::Parse(R"({"name": "Canvas", "Canvas": {}, "children": [
        {"name": "Back", "anchor": "stretch", "Panel": {"style": "plain", "color": "#303060"}},
        {"name": "Hidden", "size": [900, 900]},
        {"name": "Lid", "size": [1000, 1000], "Panel": {"style": "plain"}}]})")
                    .Build(Root());
    auto& hidden = top.At("Hidden").Add<Counted>();
    Repainter repainter;
    std::vector<std::uint32_t> pixels(std::size_t(Screen::width * Screen::height));
    const auto timesDrawn = [&] {
        const int before = hidden.drawn;
        loop.Frame();
        repainter.Update(pixels.data(), Screen::width, Screen::height, Screen::width * 4);
        return hidden.drawn - before;
    };
    EXPECT_EQ(timesDrawn(), 1) << "only its steps are recorded";
    const auto pixelAt = [&](int x, int y) { return pixels[std::size_t(y * Screen::width + x)]; };
    EXPECT_EQ(pixelAt(540, 960), 0xFFFFFFFF);
    // The lid covers x from 40 to 1040 and y from 460 to 1460, so these points lie above, left,
    // right and below it, where the back must still be drawn.
    for (auto [x, y] : {std::pair(540, 100), {20, 960}, {1060, 960}, {540, 1800}})
        EXPECT_EQ(pixelAt(x, y), 0xFF303060);
    top.At("Lid").Find<Panel>()->color.a = 0.5;
    // One call records the steps and the other paints them, now that the lid no longer hides them.
    EXPECT_EQ(timesDrawn(), 2);
}

TEST_F(RepainterTest, WhatFailsToDrawMovesNothingElse) {
    struct Failing : Graphic {
        void Draw(Painter& painter) override {
            // Throws with two states saved and a move of 500 in force. Unless the repainter undoes
            // them, the next graphic is drawn out of place.
            painter.Save();
            painter.Transform(Affine::Move({0, 500}));
            painter.Fill({0, 0, 10, 10}, kWhite);
            painter.Save();
            throw std::runtime_error("broken");
        }
    };
    Node& top = Template::Parse(R"({"name": "Canvas", "Canvas": {}, "children": [
        {"name": "Back", "anchor": "stretch", "Panel": {"style": "plain", "color": "#303060"}},
        {"name": "Failing"}, {"name": "Piece", "size": [100, 100], "Panel": {"style": "plain"}}]})")
                    .Build(Root());
    top.At("Failing").Add<Failing>();
    loop.Frame();
    std::vector<std::uint32_t> pixels(std::size_t(Screen::width * Screen::height));
    Repainter().Update(pixels.data(), Screen::width, Screen::height, Screen::width * 4);
    // Column 540, row 980: inside the piece, which covers 490 to 590 and 910 to 1010. Moved by
    // 500, it would leave the back's colour here.
    EXPECT_EQ(pixels[std::size_t(Screen::width * (Screen::height / 2 + 20) + Screen::width / 2)], 0xFFFFFFFF);
    // The exception must be reported as an error rather than leave Update.
    EXPECT_FALSE(TakeErrors().empty());
}

TEST_F(RepainterTest, WhatIsDrawnAnewInEachFrameIsDrawnOnce) {
    struct Fresh : Graphic {
        int drawn = 0;
        void Draw(Painter& painter) override {
            // Counts inside the callback, so a call of Draw that only records adds nothing.
            painter.Direct(GetNode().rect.Local(), [this](cairo_t*) { ++drawn; });
        }
    };
    Node& top = Template::Parse(R"({"name": "Canvas", "Canvas": {}, "children": [
        {"name": "Lid", "size": [1000, 1000], "Panel": {"style": "plain"}},
        {"name": "Fresh", "anchor": "stretch"}]})")
                    .Build(Root());
    auto& fresh = top.At("Fresh").Add<Fresh>();
    Repainter repainter;
    std::vector<std::uint32_t> pixels(std::size_t(Screen::width * Screen::height));
    for (int frame = 1; frame <= 3; ++frame) {
        loop.Frame();
        repainter.Update(pixels.data(), Screen::width, Screen::height, Screen::width * 4);
        EXPECT_EQ(fresh.drawn, frame);
    }
}

TEST_F(RepainterTest, WhatMovesSlowlyIsNotRasterisedInEachFrame) {
    Node& piece = Template::Parse(R"({"name": "Canvas", "Canvas": {}, "children": [
        {"name": "Piece", "size": [300, 300], "Image": {"sprite": "coin"}}]})")
                      .Build(Root())
                      .At("Piece");
    Repainter repainter;
    std::vector<std::uint32_t> pixels(std::size_t(Screen::width * Screen::height));
    const std::size_t before = Rasters::Now().made;
    for (int frame = 0; frame < 60; ++frame) {
        // Grows to 1.0177 in the last frame, from 300 to about 305 pixels. A raster for each size
        // would make 60, where one is expected for the whole movement.
        piece.rect.scale = Vec2{1, 1} * (1 + 0.0003 * frame);
        loop.Frame();
        repainter.Update(pixels.data(), Screen::width, Screen::height, Screen::width * 4);
    }
    EXPECT_EQ(Rasters::Now().made - before, 1u);
}

TEST_F(RepainterTest, WhatIsAboutToAppearIsRasterisedInParts) {
    Node& popup = Template::Parse(R"({"name": "Canvas", "Canvas": {}, "children": [
        {"name": "Popup", "anchor": "stretch", "CanvasGroup": {"alpha": 0}}]})")
                      .Build(Root())
                      .At("Popup");
    constexpr std::size_t kCards = 60;
    for (std::size_t i = 0; i < kCards; ++i) {
        Node& card = popup.AddChild("card");
        card.rect.sizeDelta = {200, 101. + double(i)};  // each height has a raster of its own
        card.Add<Panel>();
    }
    Repainter repainter;
    std::vector<std::uint32_t> pixels(std::size_t(Screen::width * Screen::height));
    const auto madeInAFrame = [&] {
        const std::size_t before = Rasters::Now().made;
        loop.Frame();
        repainter.Update(pixels.data(), Screen::width, Screen::height, Screen::width * 4);
        return Rasters::Now().made - before;
    };
    // While the popup's alpha is 0, its cards cost no rasters.
    EXPECT_EQ(madeInAFrame(), 0u);
    // Makes time depend on the work alone, so how much fits into a frame doesn't vary with the
    // machine.
    workClock = [] { return double(Rasters::Now().made); };  // a millisecond for each
    DrawAhead(popup);
    std::size_t made = 0;
    for (int frame = 0; frame < 10; ++frame) {
        const std::size_t now = madeInAFrame();
        // No frame may take half of the cards, yet ten frames together must make each exactly
        // once.
        EXPECT_LT(now, kCards / 2);
        made += now;
    }
    EXPECT_EQ(made, kCards);
    // The clock is global, so it has to be put back for the tests that follow.
    test::UseSteppedWorkClock();
    popup.Find<CanvasGroup>()->alpha = 1;
    // Showing the popup must find all its rasters ready.
    EXPECT_EQ(madeInAFrame(), 0u);
}

TEST_F(RepainterTest, WhatTurnsAlikeLeavesNothingBehind) {
    Screen::Resize(kWidth, kHeight);
    Node& top = Template::Parse(R"({"name": "Canvas", "Canvas": {}, "children": [
        {"name": "Back", "anchor": "stretch", "Panel": {"style": "plain", "color": "#303060"}}]})")
                    .Build(Root());
    const Sprite square = Sprite::Of(Texture::FromPixels(8, 8, std::vector<std::uint32_t>(64, 0xFFFFFFFF)));
    for (int i = 0; i < 6; ++i) {
        Node& piece = top.AddChild("piece");
        piece.rect.sizeDelta = {150, 150};
        // The odd fractions put each piece at another offset within a pixel, though all share one
        // angle. For i = 3 the position is (193.8, 1.8); i / 2 is a whole-number division that
        // gives the row.
        piece.rect.position = {i % 2 * 400. - 211.3 + i * 1.7, i / 2 * 400. - 400.9 + i * 0.9};
        piece.Add<Image>().sprite = square;
    }
    Repainter repainter;
    std::vector<std::uint32_t> kept(std::size_t(kWidth * kHeight));
    for (int frame = 0; frame < 40; ++frame) {
        for (auto& image : top.FindAll<Image>())
            image->GetNode().rect.rotation += 7.3;
        if (frame % 2) top.At("Back").Find<Panel>()->color.r += 0.01;  // then all is drawn, otherwise only the pieces
        loop.Frame();
        repainter.Update(kept.data(), kWidth, kHeight, kWidth * 4);
        // A piece that turned may leave edge pixels outside its new outline; any that weren't
        // cleared show up here.
        ASSERT_EQ(CountWrong(kept), 0) << "frame " << frame;
    }
}
