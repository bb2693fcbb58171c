#pragma once
#include "engine/draw/color.h"
#include "engine/kernel/geometry.h"

typedef struct _cairo cairo_t;

namespace engine {

/// An area with round corners, y down.
struct RoundedArea {
    Area area;
    double radius = 0;
    RoundedArea Grown(double by) const { return {area.Grown(by), radius + by}; }
};

/// Fills it with colours from top to bottom. Much faster than Cairo, but knows only rectangular clips. What lies inside
/// `covered` is left out, as something later will cover it.
void FillRounded(cairo_t* cairo, const RoundedArea& shape, const std::vector<Color>& colors,
                 const RoundedArea& covered = {});

}  // namespace engine
