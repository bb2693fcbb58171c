#include "engine/view/brush.h"

#include <random>

namespace engine::brush {
namespace {

void UsePattern(cairo_t* c, cairo_pattern_t* pattern, Stops stops) {
    for (auto& [place, color] : stops)
        cairo_pattern_add_color_stop_rgba(pattern, place, color.r, color.g, color.b, color.a);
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
    cairo_new_sub_path(c);
    cairo_arc(c, center.x, center.y, radius, 0, 2 * M_PI);
}

void Glow(cairo_t* c, Vec2 center, double radius, Color color) {
    UsePattern(c, cairo_pattern_create_radial(center.x, center.y, 0, center.x, center.y, radius),
               {{0, color}, {0.5, color.WithAlpha(color.a * 0.33)}, {1, color.WithAlpha(0)}});
    Disc(c, center, radius);
    cairo_fill(c);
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
