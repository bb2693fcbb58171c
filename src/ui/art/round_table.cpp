#include "ui/art/round_table.h"

#include "engine/draw/rounded.h"
#include "engine/view/brush.h"

namespace ui {

using namespace engine;

const TypeOf<RoundTable> RoundTable::type{
    "Ui.RoundTable",
    {Base<Graphic>(), Field("felt", &RoundTable::felt), Field("felt_dark", &RoundTable::felt_dark),
     Field("wood", &RoundTable::wood), Field("wood_dark", &RoundTable::wood_dark), Field("light", &RoundTable::light),
     Field("rim", &RoundTable::rim), Field("corner", &RoundTable::corner)}};
const TypeOf<Banner> Banner::type{
    "Ui.Banner",
    {Base<Graphic>(), Field("left", &Banner::left), Field("middle", &Banner::middle), Field("right", &Banner::right),
     Field("light_at", &Banner::light_at), Field("radius", &Banner::radius)}};

void RoundTable::Rasterize(cairo_t* c, const Area& area) const {
    Area all{0, 0, area.w, area.h};
    const RoundedArea table{all, corner};
    const auto oval = [&](double inset, double down, Color upper, Color lower, double covered) {
        RoundedArea part = table.Grown(-inset);
        part.area.y += down;
        FillRounded(c, part, {upper, lower}, covered > 0 ? table.Grown(-covered) : RoundedArea{});
    };
    const double inside = rim * 0.3 + 2;
    Color shadow = Color::Hex(0x0B0424, 0.07);
    for (int i = 8; i > 0; --i)
        oval(-5 * i, 26, shadow, shadow, inside);
    oval(0, 18, Color::Mix(wood_dark, Color::Hex(0x200800), 0.55), Color::Mix(wood_dark, Color::Hex(0x200800), 0.75),
         inside);
    oval(0, 0, wood, wood_dark, inside);
    oval(rim * 0.3, 0, Color::Mix(wood, wood_dark, 0.48), Color::Mix(wood_dark, Color::Hex(0x200800), 0.22),
         rim * 0.65 + 2);
    oval(rim * 0.65, 0, Color::Hex(0x24125E), Color::Hex(0x1A0C48), rim * 0.8 + 2);
    oval(rim * 0.8, 0, felt, felt_dark, 0);
    brush::Glow(c, {area.w / 2, area.h / 2 - 30}, area.w * 0.47, light);
    double line = rim + 42;
    RoundedPath(c, all.Grown(-line), corner - line + 4);
    SetColor(c, Color{1, 1, 1, 0.14});
    cairo_set_line_width(c, 3);
    cairo_stroke(c);
}

void RoundTable::Draw(Painter& painter) {
    Area area = GetNode().rect.Local();
    std::string key = fmt::format("round_table:{}{}{}{}{}{},{}", felt.Text(), felt_dark.Text(), wood.Text(),
                                  wood_dark.Text(), light.Text(), rim, corner);
    painter.Cached(key, area, 70, [&](cairo_t* c) { Rasterize(c, area); }, {.tint = color});
}

void Banner::Rasterize(cairo_t* c, const Area& area) const {
    Area all{0, 0, area.w, area.h};
    cairo_save(c);
    cairo_translate(c, 0, 12);
    SoftShadow(c, all, 22, Color::Hex(0x0B0424, 0.55), [&](cairo_t* shape) {
        RoundedPath(shape, all, radius);
        cairo_fill(shape);
    });
    cairo_restore(c);
    Vec2 light{light_at < 0 ? area.w / 2 : light_at, area.h / 2};
    cairo_save(c);
    RoundedPath(c, all, radius);
    cairo_clip(c);
    brush::Blend(c, {0, 0}, {area.w, area.h}, {{0, left}, {0.5, middle}, {1, right}});
    cairo_paint(c);
    for (int i = 0; i < 14; ++i) {
        double turn = i * M_PI / 7;
        cairo_move_to(c, light.x, light.y);
        for (double t : {turn, turn + 0.2})
            cairo_line_to(c, light.x + area.w * std::cos(t), light.y + area.w * std::sin(t));
        cairo_close_path(c);
    }
    SetColor(c, Color{1, 1, 1, 0.1});
    cairo_fill(c);
    brush::Glow(c, light, 210, Color::Hex(0xFFF0B0, 0.75));
    cairo_restore(c);
    RoundedPath(c, all.Grown(-2), radius - 2);
    SetColor(c, Color{1, 1, 1, 0.35});
    cairo_set_line_width(c, 4);
    cairo_stroke(c);
}

void Banner::Draw(Painter& painter) {
    Area area = GetNode().rect.Local();
    painter.Cached(fmt::format("banner:{}{}{}{},{}", left.Text(), middle.Text(), right.Text(), light_at, radius), area,
                   50, [&](cairo_t* c) { Rasterize(c, area); }, {.tint = color});
}

}  // namespace ui
