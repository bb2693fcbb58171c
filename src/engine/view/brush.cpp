/*
 * Sets up Cairo sources and paths for art: gradients, discs, a glow, a disc's shadow and a
 * repeatable field of stars. Blend and BlendRound only set the source and Disc only adds to the
 * path, so the caller still has to fill; Glow, DiscShadow and Stars paint at once, and ForEachStar
 * leaves the drawing to its action.
 */
#include "engine/view/brush.h"

#include <random>

#include "engine/draw/rows.h"

namespace engine::brush {
namespace {

void UsePattern(cairo_t* c, cairo_pattern_t* pattern, Stops stops) {
    for (auto& [place, color] : stops)
        cairo_pattern_add_color_stop_rgba(pattern, place, color.r, color.g, color.b, color.a);
    // The context takes a reference of its own, so the creator's can be given up here.
    cairo_set_source(c, pattern);
    cairo_pattern_destroy(pattern);
}

}  // namespace

void Blend(cairo_t* c, Vec2 from, Vec2 to, Stops stops) {
    UsePattern(c, cairo_pattern_create_linear(from.x, from.y, to.x, to.y), stops);
}

void BlendRound(cairo_t* c, Vec2 from, Vec2 center, double radius, Stops stops) {
    UsePattern(c, cairo_pattern_create_radial(from.x, from.y, 0, center.x, center.y, radius), stops);
}

void Disc(cairo_t* c, Vec2 center, double radius) {
    // Without this, the arc would be joined by a line to the current point.
    cairo_new_sub_path(c);
    cairo_arc(c, center.x, center.y, radius, 0, 2 * M_PI);
}

// Computed here, since Cairo takes ten times as long for each pixel.
void Glow(cairo_t* c, Vec2 center, double radius, Color color) {
    cairo_matrix_t space, back;
    cairo_get_matrix(c, &space);
    // Half the width and height of the transformed circle in device pixels: radius 100 at scale 2
    // gives 200.
    const double reachX = radius * std::hypot(space.xx, space.xy), reachY = radius * std::hypot(space.yx, space.yy);
    cairo_user_to_device(c, &center.x, &center.y);
    back = space;
    if (!(radius > 0) || cairo_matrix_invert(&back)) return;
    constexpr double kMiddle = 0.33;  // half-way out, of the light at the centre
    std::vector<Pixel> shades(std::size_t(std::clamp(4 * reachX, 64., 1024.)));  // by the square of the distance
    for (std::size_t i = 0; i < shades.size(); ++i) {
        // 0 at the centre, 1 half-way and 2 at the edge, where the light has fallen from 1 over
        // 0.33 to 0.
        const double out = 2 * std::sqrt((double(i) + 0.5) / double(shades.size()));
        shades[i] = ToPixel(color, out < 1 ? std::lerp(1, kMiddle, out) : kMiddle * (2 - out));
    }
    PaintRows(c, {center.x - reachX, center.y - reachY, 2 * reachX, 2 * reachY},
              [&](int x, int y, Pixel* row, int count) {
                  double right = x + 0.5 - center.x, down = y + 0.5 - center.y;
                  cairo_matrix_transform_distance(&back, &right, &down);
                  const auto [u, v, across, up] =
                      std::array{right / radius, down / radius, back.xx / radius, back.yx / radius};
                  const auto size = double(shades.size());
                  // Along a row the squared distance is quadratic in the pixel's index, so its
                  // start and two factors describe it. In a table of 400, half the radius is entry
                  // 0.25 * 400 = 100.
                  ShadeRow(row, count, shades.data(), int(shades.size()), (u * u + v * v) * size,
                           2 * (u * across + v * up) * size, (across * across + up * up) * size);
              });
}

void DiscShadow(cairo_t* c, double radius, double down, double blur, Color color) {
    cairo_save(c);
    cairo_translate(c, 0, down);
    SoftShadow(c, {0, 0, 2 * radius, 2 * radius}, blur, color, [&](cairo_t* shape) {
        Disc(shape, {radius, radius}, radius);
        cairo_fill(shape);
    });
    cairo_restore(c);
}

void ForEachStar(Vec2 area, int count, double faint, double bright, const StarAction& action) {
    // The fixed seed and the order of the four draws for each star make the pattern: changing
    // either moves the stars, while a higher count leaves the earlier ones in place.
    std::mt19937 random(7);
    auto share = [&] { return double(random() % 1000) / 1000; };
    for (int i = 0; i < count; ++i) {
        Vec2 at{share() * area.x, share() * area.y};
        double radius = 0.8 + share() * 1.8;
        action(at, radius, {1, 0.96, 1, faint + share() * (bright - faint)});
    }
}

void Stars(cairo_t* c, Vec2 area, int count, double faint, double bright) {
    ForEachStar(area, count, faint, bright, [c](Vec2 at, double radius, Color light) {
        SetColor(c, light);
        Disc(c, at, radius);
        cairo_fill(c);
    });
}

}  // namespace engine::brush
