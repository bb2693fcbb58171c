#pragma once
#include "engine/view/graphics.h"

namespace ui {

/// The table that all sit at, seen from above: felt in a wooden rim, with a light over its middle.
class RoundTable : public engine::Graphic {
public:
    static const engine::TypeOf<RoundTable> type;
    engine::Color felt = engine::Color::Hex(0x4B31B0);
    engine::Color felt_dark = engine::Color::Hex(0x33208A);
    engine::Color wood = engine::Color::Hex(0xD98B4A);
    engine::Color wood_dark = engine::Color::Hex(0x8F4A22);
    engine::Color light = engine::Color::Hex(0x9B7BFF, 0.45);
    double rim = 40;
    double corner = 340;
    void Draw(engine::Painter& painter) override;

private:
    void Rasterize(cairo_t* c, const engine::Area& area) const;
};

/// A festive strip: colours from left to right and rays around the light on which its pictures stand.
class Banner : public engine::Graphic {
public:
    static const engine::TypeOf<Banner> type;
    engine::Color left = engine::Color::Hex(0xFF8A3D);
    engine::Color middle = engine::Color::Hex(0xF43B6E);
    engine::Color right = engine::Color::Hex(0xA32BC4);
    double light_at = 200;  // from the left; negative: in the middle
    double radius = 44;
    void Draw(engine::Painter& painter) override;

private:
    void Rasterize(cairo_t* c, const engine::Area& area) const;
};

}  // namespace ui
