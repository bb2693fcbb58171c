#pragma once
#include "engine/view/graphics.h"

namespace ui {

/// The village at night: sky, stars, a moon and lit windows. Places are seen from the middle of the screen.
class NightSky : public engine::Graphic {
public:
    static const engine::TypeOf<NightSky> type;
    engine::Vec2 moon{0, 110};
    double moon_lift = 0;      // how much higher it stands, as a share of the sky's height
    double moon_radius = 296;  // 0 leaves it out
    double horizon = -270;     // how high the village stands
    double windows = 1;        // share of the usual lights
    void Draw(engine::Painter& painter) override;

private:
    void Rasterize(cairo_t* c, const engine::Area& area) const;
};

/// The hill in front of the village. Figures are drawn between the two.
class Hill : public engine::Graphic {
public:
    static const engine::TypeOf<Hill> type;
    engine::Color upper = engine::Color::Hex(0x4A2A9C);
    engine::Color lower = engine::Color::Hex(0x351B77);
    Hill() { catches_touches = false; }
    void Draw(engine::Painter& painter) override;

private:
    void Rasterize(cairo_t* c, const engine::Area& area) const;
};

}  // namespace ui
