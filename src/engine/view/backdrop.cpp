#include "engine/view/backdrop.h"

#include "engine/view/brush.h"

namespace engine {

const TypeOf<Backdrop> Backdrop::type{
    "Engine.Backdrop",
    {Base<Graphic>(), Field("stars", &Backdrop::stars), Field("glow", &Backdrop::glow),
     Field("glow_at", &Backdrop::glow_at), Field("glow_radius", &Backdrop::glow_radius)}};

namespace {

constexpr const char* kSkyStyle = "sky.plain";
constexpr double kFaintestStar = 0.08, kBrightestStar = 0.41;

/// A narrow gradient that is stretched, and a few tiny discs. A raster of the whole screen would cost the first page
/// that shows it several frames.
void DrawPlainSky(Painter& painter, const Area& area, int stars, Color tint) {
    painter.Box(kSkyStyle, area, {.tint = tint});
    brush::ForEachStar(area.Size(), stars, kFaintestStar, kBrightestStar, [&](Vec2 at, double radius, Color light) {
        const double width = std::round(2 * radius);  // so that stars share their rasters
        const auto draw = [width](cairo_t* c) {
            SetColor(c, kWhite);
            brush::Disc(c, {width / 2, width / 2}, width / 2);
            cairo_fill(c);
        };
        painter.Cached("star", {area.x + at.x, area.Top() - at.y, width, width}, 0, draw, {.tint = light * tint});
    });
}

}  // namespace

// A glow is too large to be blended in each frame, so a sky with one is a single raster.
void Backdrop::Draw(Painter& painter) {
    const Area area = GetNode().rect.Local();
    if (glow.a == 0) return DrawPlainSky(painter, area, stars, color);
    painter.Cached(fmt::format("backdrop:{}{}{},{},{}", stars, glow.Text(), glow_at.x, glow_at.y, glow_radius), area, 0,
                   [&](cairo_t* c) {
                       SetGradient(c, 0, area.h, HouseBox(kSkyStyle).fill);
                       cairo_paint(c);
                       brush::Stars(c, area.Size(), stars, kFaintestStar, kBrightestStar);
                       brush::Glow(c, {area.w / 2 + glow_at.x, area.h / 2 - glow_at.y}, glow_radius, glow);
                   },
                   {.tint = color});
}

}  // namespace engine
