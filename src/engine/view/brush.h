#pragma once
#include <cairo.h>

#include "engine/draw/style.h"

/// More shapes and colours for drawing art with Cairo, inside `Painter::Cached` and `Painter::Direct`; y grows
/// downwards there.
namespace engine::brush {

using Stops = std::initializer_list<std::pair<double, Color>>;

/// The next shapes are filled with colours that change from the first point to the second.
void Blend(cairo_t* c, Vec2 from, Vec2 to, Stops stops);
/// The same from one point outwards, up to a circle's edge.
void BlendRound(cairo_t* c, Vec2 from, Vec2 center, double radius, Stops stops);
void Disc(cairo_t* c, Vec2 center, double radius);
/// A soft light that fades out towards its edge.
void Glow(cairo_t* c, Vec2 center, double radius, Color color);

/// The soft shadow of a disc that fills the drawing.
void DiscShadow(cairo_t* c, double radius, double down, double blur, Color color);
/// Strewn over an area, always in the same way; from faint to bright.
void Stars(cairo_t* c, Vec2 area, int count, double faint, double bright);
/// The same stars, for whoever draws them in another way.
using StarAction = std::function<void(Vec2 at, double radius, Color light)>;
void ForEachStar(Vec2 area, int count, double faint, double bright, const StarAction& action);

}  // namespace engine::brush
