#include "ui/art/night_sky.h"

#include <random>

#include "engine/view/brush.h"

namespace ui {

using namespace engine;

const TypeOf<NightSky> NightSky::type{
    "Ui.NightSky",
    {Base<Graphic>(), Field("moon", &NightSky::moon), Field("moon_lift", &NightSky::moon_lift),
     Field("moon_radius", &NightSky::moon_radius), Field("horizon", &NightSky::horizon),
     Field("windows", &NightSky::windows)}};
const TypeOf<Hill> Hill::type{"Ui.Hill", {Base<Graphic>(), Field("upper", &Hill::upper), Field("lower", &Hill::lower)}};

namespace {

enum class Roof { Gable, Dome, Flat };

void DrawHouse(cairo_t* c, double x, double ground, double width, double height, Roof roof, Color wall,
               std::mt19937& random, double lit) {
    double top = ground - height;
    double middle = x + width / 2;
    SetColor(c, wall);
    cairo_rectangle(c, x, top, width, height + 4);
    if (roof == Roof::Gable) {
        cairo_move_to(c, x - 8, top);
        cairo_line_to(c, middle, top - width * 0.55);
        cairo_line_to(c, x + width + 8, top);
        cairo_close_path(c);
    } else if (roof == Roof::Dome) {
        brush::Disc(c, {middle, top + 2}, width * 0.42);
        cairo_rectangle(c, middle - 2.5, top - width * 0.62, 5, width * 0.25);
    } else {
        cairo_rectangle(c, x - 5, top - 8, width + 10, 12);
    }
    cairo_fill(c);
    for (double y = top + 22; y < ground - 34; y += 46)
        for (double left = x + 14; left < x + width - 24; left += 34) {
            if (random() % 100 >= lit * 100) continue;
            brush::Glow(c, {left + 8, y + 11}, 30, Color::Hex(0xFFC24A, 0.22));
            SetColor(c, Color::Hex(0xFFD16B, 0.92));
            RoundedPath(c, {left, y, 16, 22}, 7);
            cairo_fill(c);
        }
}

void DrawStreet(cairo_t* c, double width, double ground, Color wall, unsigned seed, double lowest, double highest,
                double lit) {
    std::mt19937 random(seed);
    for (double x = -20; x < width;) {
        double wide = 62 + random() % 70;
        double high = lowest + random() % unsigned(highest - lowest);
        DrawHouse(c, x, ground, wide, high, Roof(random() % 3), wall, random, lit);
        x += wide - 2 + (random() % 3) * 4;
    }
}

void DrawMoon(cairo_t* c, Vec2 at, double radius) {
    brush::Glow(c, at, radius * 2.3, Color::Hex(0xD9A6FF, 0.55));
    brush::BlendRound(c, at - Vec2{radius * 0.35, radius * 0.4}, at, radius,
                      {{0, Color::Hex(0xFFF6DC)}, {1, Color::Hex(0xF7C98F)}});
    brush::Disc(c, at, radius);
    cairo_fill(c);
    static constexpr double kCraters[][3] = {{-.45, -.25, .17}, {.3, -.5, .11},  {.5, .05, .2},
                                             {-.1, .38, .13},   {-.55, .3, .09}, {.1, -.12, .08}};
    SetColor(c, Color::Hex(0xDB9E6B, 0.3));
    for (auto& [x, y, r] : kCraters) {
        brush::Disc(c, at + Vec2{x, y} * radius, r * radius);
        cairo_fill(c);
    }
}

}  // namespace

void NightSky::Rasterize(cairo_t* c, const Area& area) const {
    auto [width, height] = area.Size();
    brush::Blend(c, {0, 0}, {0, height},
                 {{0, Color::Hex(0x150A3E)},
                  {0.28, Color::Hex(0x2C1876)},
                  {0.52, Color::Hex(0x5B31B8)},
                  {0.66, Color::Hex(0x9A4FD0)},
                  {0.78, Color::Hex(0x4A2796)},
                  {1, Color::Hex(0x1C0F4C)}});
    cairo_paint(c);
    brush::Stars(c, {width, height * 0.52}, 150, 0.15, 0.75);
    if (moon_radius > 0) DrawMoon(c, {width / 2 + moon.x, height * (0.5 - moon_lift) - moon.y}, moon_radius);
    double ground = height / 2 - horizon;
    DrawStreet(c, width, ground - 40, Color::Hex(0x7A43BE), 11, 70, 230, 0.12 * windows);
    DrawStreet(c, width, ground, Color::Hex(0x4B2796), 5, 60, 190, 0.28 * windows);
    SetGradient(c, ground - 10, height, {Color::Hex(0x3A1E80), Color::Hex(0x170B40)});
    cairo_move_to(c, 0, ground);
    cairo_curve_to(c, width * 0.28, ground - 70, width * 0.7, ground - 60, width, ground + 10);
    cairo_line_to(c, width, height);
    cairo_line_to(c, 0, height);
    cairo_close_path(c);
    cairo_fill(c);
}

void NightSky::Draw(Painter& painter) {
    Area area = GetNode().rect.Local();
    std::string key =
        fmt::format("night_sky:{},{},{},{},{},{}", moon.x, moon.y, moon_lift, moon_radius, horizon, windows);
    painter.Cached(key, area, 0, [&](cairo_t* c) { Rasterize(c, area); }, {.tint = color});
}

void Hill::Rasterize(cairo_t* c, const Area& area) const {
    double low = area.h * 0.48;
    brush::Blend(c, {0, 0}, {0, area.h}, {{0, upper}, {0.75, lower}, {1, lower.WithAlpha(0)}});
    cairo_move_to(c, 0, low);
    cairo_curve_to(c, area.w * 0.28, -area.h * 0.11, area.w * 0.72, -area.h * 0.11, area.w, low);
    cairo_line_to(c, area.w, area.h);
    cairo_line_to(c, 0, area.h);
    cairo_close_path(c);
    cairo_fill(c);
}

void Hill::Draw(Painter& painter) {
    Area area = GetNode().rect.Local();
    painter.Cached("hill:" + upper.Text() + lower.Text(), area, 0, [&](cairo_t* c) { Rasterize(c, area); },
                   {.tint = color});
}

}  // namespace ui
