#include "engine/view/backdrop.h"

#include "engine/view/brush.h"

namespace engine {

const TypeOf<Backdrop> Backdrop::type{
    "Engine.Backdrop",
    {Base<Graphic>(), Field("stars", &Backdrop::stars), Field("glow", &Backdrop::glow),
     Field("glow_at", &Backdrop::glow_at), Field("glow_radius", &Backdrop::glow_radius)}};

void Backdrop::Draw(Painter& painter) {
    Area area = GetNode().rect.Local();
    painter.Cached("backdrop:" + std::to_string(stars) + glow.Text() + std::to_string(glow_at.x) + "," +
                       std::to_string(glow_at.y) + "," + std::to_string(glow_radius),
                   area, 0,
                   [&](cairo_t* c) {
                       brush::Blend(c, {0, 0}, {0, area.h},
                                    {{0, Color::Hex(0x1B0E4C)},
                                     {0.4, Color::Hex(0x3A2196)},
                                     {0.7, Color::Hex(0x2F1A7C)},
                                     {1, Color::Hex(0x150A3E)}});
                       cairo_paint(c);
                       brush::Stars(c, area.Size(), stars, 0.08, 0.41);
                       if (glow.a > 0)
                           brush::Glow(c, {area.w / 2 + glow_at.x, area.h / 2 - glow_at.y}, glow_radius, glow);
                   },
                   {.tint = color});
}

}  // namespace engine
