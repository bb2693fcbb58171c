#include "engine/draw/rounded.h"

#include <cairo.h>
#include <gtest/gtest.h>

#include "engine/draw/pixels.h"
#include "engine/draw/style.h"

using namespace engine;

namespace {

constexpr int kSide = 60;

std::vector<Pixel> Draw(const std::function<void(cairo_t*)>& draw) {
    std::vector<Pixel> pixels(kSide * kSide, 0xFF203040);
    auto* surface = cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels.data()),
                                                        CAIRO_FORMAT_ARGB32, kSide, kSide, kSide * 4);
    cairo_t* cairo = cairo_create(surface);
    cairo_rectangle(cairo, 1, 1, kSide - 2, kSide - 2);
    cairo_clip(cairo);
    cairo_scale(cairo, 1.5, 1.5);
    draw(cairo);
    cairo_destroy(cairo);
    cairo_surface_destroy(surface);
    return pixels;
}

}  // namespace

TEST(Rounded, ARoundedAreaIsFilledAsCairoDoesIt) {
    const std::vector<Color> colors{Color::Hex(0xFF8000), Color::Hex(0x00FF80, 0.5), Color::Hex(0x4000FF, 0.9)};
    const RoundedArea hidden{{12, 12, 9, 12}, 4};
    constexpr int kEdge = 20;  // the two differ a little in the pixels of an edge
    for (auto& shape : {RoundedArea{{3.3, 4.1, 30, 28}, 9},
                        {{5, 5, 20, 30}, 100},
                        {{2, 3, 25.5, 20.2}, 3},
                        {{-10, -10, 70, 70}, 5},
                        {{50, 3, 9, 9}, 2}}) {
        const auto mine = Draw([&](cairo_t* cairo) { FillRounded(cairo, shape, colors, hidden); });
        const auto cairos = Draw([&](cairo_t* cairo) {
            RoundedPath(cairo, shape.area, shape.radius);
            SetGradient(cairo, shape.area.y, shape.area.Top(), colors);
            cairo_fill(cairo);
        });
        for (int y = 0; y < kSide; ++y)
            for (int x = 0; x < kSide; ++x) {
                const auto at = std::size_t(y * kSide + x);
                const bool isHidden = hidden.Grown(1).area.Contains({(x + 0.5) / 1.5, (y + 0.5) / 1.5});
                for (int shift : {0, 8, 16})
                    if (!isHidden)
                        ASSERT_NEAR(mine[at] >> shift & 255, cairos[at] >> shift & 255, kEdge)
                            << shape.area.x << ": " << x << ", " << y;
            }
        if (shape.area.Contains({16, 18}))
            EXPECT_EQ(mine[27 * kSide + 24], 0xFF203040) << "what is covered is left out";
    }
}
