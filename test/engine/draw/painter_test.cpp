/*
 * Paints into a small picture in memory and compares single pixels with what geometry and blending
 * should give. Begin blackens the shared pixels and hands out a painter on them, so a result must
 * be checked or copied before the next Begin. Layout has its origin in the middle and y upwards,
 * while pixels count from the upper left. At the usual scale of 2, the layout point (x, y)
 * therefore lies at pixel (50 + 2x, 40 - 2y). Some tests paint several frames, because rasters are
 * kept and later frames may take another path than the first.
 */
#include "engine/draw/painter.h"

#include "engine/draw/raster.h"
#include "engine/draw/style.h"
#include "engine/kernel/resources.h"
#include "test/support/game_test.h"

using namespace engine;

namespace {

constexpr std::uint32_t kBlack = 0xFF000000, kRed = 0xFFFF0000, kGreen = 0xFF00FF00, kBlue = 0xFF0000FF,
                        kPlain = 0xFFFFFFFF;

/// A black picture of 100 x 80 pixels, with two pixels for a layout unit.
struct Painting : test::GameTest {
    static constexpr int kWidth = 100, kHeight = 80;
    std::vector<std::uint32_t> pixels = std::vector<std::uint32_t>(kWidth * kHeight, kBlack);

    // The row length is given in bytes, four for each pixel. The painter keeps pointing into
    // pixels, which must not be resized meanwhile.
    Painter Begin(double scale = 2) {
        std::fill(pixels.begin(), pixels.end(), kBlack);
        return Painter(pixels.data(), kWidth, kHeight, kWidth * 4, scale);
    }
    std::uint32_t At(int x, int y) const { return pixels[std::size_t(y * kWidth + x)]; }
    /// Red, green, blue and white quarters: upper left, upper right, lower left, lower right.
    static Sprite Quarters(int side = 8) {
        std::vector<std::uint32_t> colors;
        // With an odd side the left and upper parts are one pixel smaller: 65 and 66 of 131.
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x)
                colors.push_back(y < side / 2 ? (x < side / 2 ? kRed : kGreen) : (x < side / 2 ? kBlue : kPlain));
        return Sprite::Of(Texture::FromPixels(side, side, std::move(colors)));
    }
    // Compares alpha and each color channel on its own, as rounding may shift every one of them a
    // little.
    static bool Near(std::uint32_t a, std::uint32_t b, int by = 3) {
        for (int shift : {0, 8, 16, 24})
            if (std::abs(int(a >> shift & 255) - int(b >> shift & 255)) > by) return false;
        return true;
    }
};
// Works only inside the fixture, whose At and Near it uses. More text can be streamed after it.
#define EXPECT_PIXEL(x, y, color)                                            \
    EXPECT_PRED2([](auto a, auto b) { return Near(a, b); }, At(x, y), color) \
        << std::hex << At(x, y) << " at " << std::dec << x << ", " << y

TEST_F(Painting, PlacesPicturesFromTheMiddleUpwards) {
    Begin().Picture(Quarters(), {0, 0, 20, 10});  // pixels 50 to 90, 20 to 40
    EXPECT_PIXEL(52, 22, kRed);
    EXPECT_PIXEL(88, 22, kGreen);
    EXPECT_PIXEL(52, 38, kBlue);
    EXPECT_PIXEL(88, 38, kPlain);
    // One pixel beyond each of the four edges.
    for (auto [x, y] : {std::pair{49, 30}, {90, 30}, {70, 19}, {70, 40}})
        EXPECT_PIXEL(x, y, kBlack);
}

TEST_F(Painting, TurnsScalesTintsAndFades) {
    Sprite sprite = Quarters();
    for (int frame = 0; frame < 3; ++frame) {  // first from the upright raster, then from one of its own
        Painter painter = Begin();
        painter.Save();
        // A quarter turn against the clock brings green from the upper right to the upper left.
        // The scale makes 20 units 18, which is 36 pixels from 32 to 68, so column 31 is black and
        // 33 is painted.
        painter.Transform(Affine::Turn(90) * Affine::Scale({0.9, 0.9}));
        painter.Picture(sprite, {-10, -10, 20, 20});
        painter.Restore();
        EXPECT_PIXEL(40, 30, kGreen) << "frame " << frame;
        EXPECT_PIXEL(60, 30, kPlain);
        EXPECT_PIXEL(40, 50, kRed);
        EXPECT_PIXEL(31, 30, kBlack);
        EXPECT_PIXEL(33, 30, kGreen);
    }
    Painter painter = Begin();
    painter.Fade(0.5);
    painter.Picture(sprite, {-10, -10, 20, 20}, {.tint = Color::Hex(0xFF8000)});
    // White times the tint is FF8000, and half of that over black is 804000.
    EXPECT_PIXEL(60, 50, 0xFF804000);
    EXPECT_PIXEL(40, 50, kBlack) << "blue has nothing of the tint";
}

TEST_F(Painting, SamplesWhatTurnsAlikeOnlyOnce) {
    const Sprite sprite = Quarters();
    const auto paint = [&](Painter& painter, double turn, const std::vector<double>& places) {
        for (const double x : places) {
            painter.Save();
            painter.Transform(Affine::Move({x, 3}) * Affine::Turn(turn));
            painter.Picture(sprite, {-6, -6, 12, 12}, {.tint = kWhite.WithAlpha(0.7)});
            painter.Restore();
        }
    };
    for (const double turn : {30., 37., 44.}) {  // it never rests
        // The same calls go first to a painter that has a list of steps in place of pixels, then
        // to the real one. The result is a copy, since the next frame paints over the pixels.
        const auto frame = [&](const std::vector<double>& places) {
            std::vector<DrawingStep> steps;
            Painter recorder(steps, kWidth, kHeight, 2);
            paint(recorder, turn, places);
            Painter painter = Begin();
            paint(painter, turn, places);
            return pixels;
        };
        // The middles lie at columns 20 and 74, and a corner reaches 6 * 1.41 * 2 = 17 pixels from
        // its middle. The pictures thus end near 37 and begin near 57, and column 47 parts them:
        // left of it the frame with both must look like the left one alone, right of it like the
        // right one.
        const auto left = frame({-15}), right = frame({12}), both = frame({-15, 12});
        for (std::size_t i = 0; i < both.size(); ++i)
            ASSERT_PRED2([](auto a, auto b) { return Near(a, b); }, both[i], i % kWidth < 47 ? left[i] : right[i])
                << turn << ": " << i % kWidth << ", " << i / kWidth;
    }
}

TEST_F(Painting, KeepsFlatColorsAtEverySize) {
    // Colors are already multiplied by their alpha: over black, 402010 stays as it is and isn't
    // halved again.
    const std::uint32_t half = 0x80402010;
    const Sprite sprite = Sprite::Of(Texture::FromPixels(7, 7, std::vector<std::uint32_t>(49, half)));
    for (double size : {0.7, 1.3, 3.3, 3.5, 4.2, 17., 19.9}) {
        Begin().Picture(sprite, {0, 0, size, size});
        // The picture grows right and up from pixel (50, 40). For 3.3 units the end is 50 + 6 = 56
        // and the middle row 40 - 4 = 36. The loop leaves out the edge pixels, which may be partly
        // covered. At 0.7 it has no pixel to check, and only the two outside remain.
        const int end = 50 + int(size * 2), middle = 40 - int(std::ceil(size));
        for (int x = 51; x < end - 1; ++x)
            ASSERT_EQ(At(x, middle), 0xFF402010) << size << ": " << x;
        EXPECT_EQ(At(48, middle), kBlack) << size;
        EXPECT_EQ(At(end + 2, middle), kBlack) << size;
    }
}

TEST_F(Painting, ShrinksByAverages) {
    // Columns of black and white: the mean of both is seen, wherever the edges fall.
    std::vector<std::uint32_t> colors;
    for (int i = 0; i < 64 * 64; ++i)
        colors.push_back(i % 2 ? kPlain : kBlack);
    // 64 columns fall on 16 pixels. Each pixel covers four of them, two black and two white, so it
    // must be middle gray.
    Begin().Picture(Sprite::Of(Texture::FromPixels(64, 64, std::move(colors))), {0, 0, 8, 8});
    for (int x = 51; x < 65; ++x)
        EXPECT_PIXEL(x, 30, 0xFF808080);
}

TEST_F(Painting, ScalesAllRowsAlike) {
    // At three quarters of the size, a pattern of four rows becomes one of three.
    std::vector<std::uint32_t> colors;
    for (int i = 0; i < 64 * 64; ++i)
        colors.push_back(i / 64 % 4 == 0 ? kPlain : kBlack);
    // 64 rows become 48, so what repeats every 4 rows repeats every 3 pixels. Rows that were
    // sampled unevenly would differ from those three below them.
    Begin().Picture(Sprite::Of(Texture::FromPixels(64, 64, std::move(colors))), {-12, -12, 24, 24});
    for (int y = 17; y < 60; ++y)
        EXPECT_PRED2([](auto a, auto b) { return Near(a, b); }, At(50, y), At(50, y + 3)) << y;
}

TEST_F(Painting, KeepsNineSliceBorders) {
    Sprite sprite = Quarters(30);
    sprite.left = sprite.right = sprite.top = sprite.bottom = 10;
    sprite.pixelsPerUnit = 2;  // borders of 5 units, 10 pixels
    // Covers columns 10 to 90 and rows 20 to 60. Between the borders, the sprite's columns 10 to
    // 20 are spread over pixels 20 to 80, so the change from red to green at 15 falls on 50.
    Begin().Picture(sprite, {-20, -10, 40, 20});
    EXPECT_PIXEL(20, 30, kRed);
    EXPECT_PIXEL(11, 21, kRed);
    EXPECT_PIXEL(89, 21, kGreen);
    EXPECT_PIXEL(45, 25, kRed) << "the middle is stretched evenly";
    EXPECT_PIXEL(55, 25, kGreen);
    EXPECT_PIXEL(55, 55, kPlain);
}

TEST_F(Painting, NineSlicesMeet) {
    // The color is half transparent so that mistakes show: slices that overlap would blend twice,
    // and a gap between them would let the black through.
    Sprite sprite = Sprite::Of(Texture::FromPixels(30, 30, std::vector<std::uint32_t>(900, 0x80402010)));
    sprite.left = sprite.right = sprite.top = sprite.bottom = 10;
    // A border ends almost in the middle of a pixel.
    for (auto [width, pixelsPerUnit] : {std::pair{34.58416, 3.0004}, {31.7812, 3.95233}}) {
        sprite.pixelsPerUnit = pixelsPerUnit;
        Begin().Picture(sprite, {-width / 2, -10, width, 20});
        for (int x = 52 - int(width); x < 48 + int(width); ++x)
            EXPECT_EQ(At(x, 40), 0xFF402010) << x << " of " << width;
    }
}

TEST_F(Painting, ShowsTheSameFromAQuarterOfThePixels) {
    constexpr int kSide = 131;  // odd: the last column and row stand alone
    Sprite whole = Quarters(kSide), sliced = whole, part = whole;
    sliced.left = sliced.right = sliced.top = sliced.bottom = 30;
    sliced.pixelsPerUnit = 10;
    part.part = {80, 0, 40, 51};  // nothing but white
    for (Sprite sprite : {whole, sliced, part}) {
        const auto paint = [&] {
            Begin().Picture(sprite, {-20, -10, 40, 20});
            return pixels;
        };
        const auto full = paint();
        // Half the screen in both directions makes FitToScreen keep about a quarter of the pixels.
        // The limit is shared by all textures, so it is set back right after.
        Texture::SetLargestScreen(540, 960);
        sprite.texture = sprite.texture->FitToScreen();
        Texture::SetLargestScreen(1080, 1920);
        // A third leaves room for the odd side: halves rounded up give 66 * 66 = 4356 of 17161
        // pixels.
        ASSERT_LT(sprite.texture->Bytes(), whole.texture->Bytes() / 3);
        // The fitted texture still reports its old size, so borders and parts given in the old
        // pixels keep their meaning.
        EXPECT_EQ(sprite.texture->Width(), kSide);
        const auto fitted = paint();
        for (int y = 0; y < kHeight; ++y)
            for (int x = 0; x < kWidth; ++x)
                if (std::abs(x - 50) > 3 && std::abs(y - 40) > 3)  // where the quarters meet, they mix a little more
                    ASSERT_PRED2([](auto a, auto b) { return Near(a, b); }, fitted[std::size_t(y * kWidth + x)],
                                 full[std::size_t(y * kWidth + x)])
                        << x << ", " << y;
    }
    EXPECT_EQ(whole.texture->FitToScreen(), whole.texture) << "a large screen shows every pixel";
}

TEST_F(Painting, FillsAPart) {
    using Fill = Paint::Fill;
    struct Case {
        Fill fill;
        double amount;
        bool upperLeft, upperRight, lowerLeft, lowerRight;
    };
    // A straight fill is named for the direction it grows in: half of Right shows the left half,
    // half of Up the lower one. Radial starts at the top and goes with the clock, so a quarter
    // shows the upper right and three quarters leave out the upper left. RadialBack goes the other
    // way round.
    for (auto& c :
         {Case{Fill::Right, 0.5, true, false, true, false}, Case{Fill::Left, 0.5, false, true, false, true},
          Case{Fill::Up, 0.5, false, false, true, true}, Case{Fill::Down, 0.5, true, true, false, false},
          Case{Fill::Radial, 0.25, false, true, false, false}, Case{Fill::Radial, 0.75, false, true, true, true},
          Case{Fill::RadialBack, 0.25, true, false, false, false}, Case{Fill::Radial, 0, false, false, false, false},
          Case{Fill::Radial, 1, true, true, true, true}}) {
        Begin().Picture(Quarters(), {-10, -10, 20, 20}, {.fill = c.fill, .amount = c.amount});
        // Looks at the middle of each quarter. None of the sprite's colors is black, so anything
        // else there counts as painted.
        bool shown[] = {At(40, 30) != kBlack, At(60, 30) != kBlack, At(40, 50) != kBlack, At(60, 50) != kBlack};
        bool wanted[] = {c.upperLeft, c.upperRight, c.lowerLeft, c.lowerRight};
        EXPECT_TRUE(std::equal(shown, shown + 4, wanted)) << int(c.fill) << " " << c.amount;
    }
}

TEST_F(Painting, ClipsRoundedAndTurned) {
    auto paint = [&](double turn, double radius) {
        Painter painter = Begin();
        painter.Save();
        painter.Transform(Affine::Turn(turn));
        painter.Clip({-10, -10, 20, 20}, radius);
        painter.Save();
        painter.Clip({-15, -15, 15, 30});  // and only the left half
        // Ends only the inner clip. The fill must then reach the whole outer square again, not
        // just its left half.
        painter.Restore();
        painter.Fill({-30, -30, 60, 60}, kWhite);
        painter.Restore();
        // Covers pixels 94 to 100 and 0 to 6, far outside the clip that has just ended.
        painter.Fill({22, 17, 3, 3}, Color::Hex(0x00FF00));
        EXPECT_PIXEL(97, 3, kGreen) << "the clip ends with Restore";
        EXPECT_PIXEL(50, 40, kPlain);
    };
    paint(0, 0);
    EXPECT_PIXEL(30, 20, kPlain);
    EXPECT_PIXEL(29, 40, kBlack);
    paint(0, 10);
    // The radius turns the square into a circle of 20 pixels around (50, 40). This corner is 19
    // off in both directions, nearly 27 away and outside; the point (37, 27) is 13 off in both,
    // about 18 away and inside.
    EXPECT_PIXEL(31, 21, kBlack);
    EXPECT_PIXEL(31, 40, kPlain);
    EXPECT_PIXEL(37, 27, kPlain);
    // The corners of the turned square now point up and sideways, 28 pixels from the middle. Row
    // 13 and column 24 are just inside, while the old corner is cut off.
    paint(45, 0);
    EXPECT_PIXEL(31, 21, kBlack);
    EXPECT_PIXEL(50, 13, kPlain);
    EXPECT_PIXEL(24, 40, kPlain);
}

TEST_F(Painting, FadesOutTowardsEdges) {
    const Area all{-25, -20, 50, 40};  // all pixels
    const Sprite white = Sprite::Of(Texture::FromPixels(8, 8, std::vector<std::uint32_t>(64, kPlain)));
    for (const bool isPicture : {false, true}) {
        Painter painter = Begin();
        painter.Save();
        painter.FadeEdges(all, {0, 10}, {5, 0});  // the lower 20 pixels, and 10 at the right
        if (isPicture)
            painter.Picture(white, all);
        else
            painter.Fill(all, kWhite);
        for (auto [x, y] : {std::pair{0, 0}, {0, 59}, {89, 0}, {89, 59}})
            EXPECT_PIXEL(x, y, kPlain);
        // The fade isn't linear. The values fit the smooth curve 3t² - 2t³, where t is the
        // distance of the pixel's middle from the edge as a share of the fade. Here t is 10.5 / 20
        // = 0.525, which gives 0.537 * 255 = 137, or 0x89.
        EXPECT_PIXEL(40, 69, 0xFF898989);
        EXPECT_PIXEL(40, 79, kBlack);
        // 5.5 of 10 pixels from the edge: t is 0.55, which gives 0.575 * 255 = 146, or 0x92.
        EXPECT_PIXEL(94, 30, 0xFF929292);
        EXPECT_PIXEL(99, 30, kBlack);
        // Where both fades meet they are multiplied: 137 * 146 / 255 = 78, or 0x4E.
        EXPECT_PIXEL(94, 69, 0xFF4E4E4E);
        painter.Restore();
        painter.Fill(all, Color::Hex(0x00FF00));
        EXPECT_PIXEL(99, 79, kGreen);
    }
}

TEST_F(Painting, BoxesAreAsWideAsWanted) {
    for (int frame = 0; frame < 3; ++frame)
        for (double turn : {0., 90.}) {
            Painter painter = Begin(0.2);
            painter.Transform(Affine::Turn(turn));
            painter.Box("row", {-150, -40, 300, 80});  // 60 x 16 pixels
            // Measures from the middle along the box's length and across it, so the same numbers
            // serve both turns. The box reaches 30 pixels along and 8 across.
            auto shown = [&](int along, int across) {
                return (turn == 0 ? At(50 + along, 40 + across) : At(50 + across, 40 + along)) != kBlack;
            };
            EXPECT_TRUE(shown(-28, 0) && shown(0, 0) && shown(28, 0) && shown(0, 6) && shown(0, -7)) << turn;
            EXPECT_FALSE(shown(-32, 0) || shown(31, 0) || shown(0, 9) || shown(0, -10)) << turn;
        }
}

TEST_F(Painting, DrawsNothingAnewWhileAllRests) {
    auto frame = [&](double turn) {
        Painter painter = Begin();
        painter.Box("button.gold", {-20, -10, 40, 20});
        painter.Text(*TextBlock::Shape("سلام", {.size = 12}), {-20, 10});
        painter.Transform(Affine::Turn(turn));
        painter.Picture(Sprite::Named("coin"), {-5, -5, 10, 10});
    };
    // The first frames may make rasters; the count is taken only after them.
    for (int i = 0; i < 3; ++i)
        frame(30);
    std::size_t made = Rasters::Now().made;
    for (int i = 0; i < 10; ++i)
        frame(30);
    EXPECT_EQ(Rasters::Now().made, made) << "in a steady frame";
    // The angles run from 40 to 103 degrees, none of them painted before, and still no new raster
    // may be made.
    for (int i = 0; i < 10; ++i)
        frame(40 + i * 7);
    EXPECT_EQ(Rasters::Now().made, made) << "while something turns";
    EXPECT_GT(Rasters::Now().bytes, 0u);
    Begin();
    TrimRasters(0);
    EXPECT_EQ(Rasters::Now().bytes, 0u);
}

TEST_F(Painting, LettersTakeTheColorsOfTheirCorners) {
    Color red = Color::Hex(0xFF0000), blue = Color::Hex(0x0000FF);
    // The middle two colors belong to the upper corners, the first and last to the lower ones: row
    // 15 is reddish and row 57 bluish.
    Begin().Text(*TextBlock::Shape("██", {.size = 30}), {-25, 23},
                 {.corners = {blue, red, red, blue}, .gradient = true});
    int reddish = 0, bluish = 0;
    for (int x = 0; x < kWidth; ++x) {
        reddish += (At(x, 15) >> 16 & 255) > 200;
        bluish += (At(x, 57) & 255) > 200;
    }
    EXPECT_GT(reddish, 20);
    EXPECT_GT(bluish, 20);
}

TEST_F(Painting, ATextOfAnyLengthShowsWhatIsInSight) {
    std::string line;  // without a gap
    for (int i = 0; i < 2000; ++i)
        line += "█";
    const auto text = TextBlock::Shape(line, {.size = 30});
    const double width = text->Size().x;
    ASSERT_GT(width, 10'000);
    // A step of 39 units is 78 pixels, less than the width of the picture, so no stretch of the
    // text goes unseen. The end of the line never comes into sight, as the loop stops 100 units
    // before it and only 50 are visible.
    for (double shift = 0; shift < width - kWidth; shift += 39) {
        Begin().Text(*text, {-25 - shift, 23});
        // A gap or seam anywhere in the row would differ from column 1, which must not be black
        // itself.
        for (int x = 2; x < kWidth; ++x)
            ASSERT_PRED2([](auto a, auto b) { return Near(a, b); }, At(x, 40), At(1, 40)) << x << " after " << shift;
        ASSERT_NE(At(1, 40), kBlack) << shift;
    }
    // The blocks are all in one line, so memory for rasters must not grow with the length of the
    // text.
    EXPECT_LT(Rasters::Now().bytes, 100'000'000u);
}

TEST_F(Painting, HouseStyleIsWhole) {
    Json styles = Json::Parse(Resources::Text("look/styles.json"));
    // The small scale brings a box of 200 x 100 units to 40 x 20 pixels, which fits the picture.
    Painter painter = Begin(0.2);
    for (auto& [name, values] : styles["boxes"].Members())
        painter.Box(name, {-100, -50, 200, 100});
    for (auto& [name, values] : styles["texts"].Members())
        EXPECT_GE(HouseText(name).size, 25) << name << " can't be read on a phone";
    // An unknown name gets the card style and logs an error. That this is the only error also
    // proves that every listed style was drawn or read without one.
    EXPECT_EQ(HouseBox("no such box").radius, HouseBox("card").radius);
    EXPECT_EQ(TakeErrors().size(), 1u);
}

}  // namespace
