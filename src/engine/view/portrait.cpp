/*
 * Draws a sprite cut to a circle within a shaded ring, and accepts touches inside the ring's outer
 * edge only. Draw works from back to front: a cached disc with shadow, ring and backing, then the
 * clipped sprite, then a cached line over the seam. The cached parts take only the alpha of the
 * colour, the sprite takes all of it.
 */
#include "engine/view/portrait.h"

#include "engine/view/brush.h"

namespace engine {

const TypeOf<Portrait> Portrait::type{
    "Engine.Portrait",
    {Base<Image>(), Field("ring", &Portrait::ring), Field("ring_width", &Portrait::ring_width),
     Field("top", &Portrait::top), Field("bottom", &Portrait::bottom)}};

void Portrait::Draw(Painter& painter) {
    Area all = GetNode().rect.Local();
    double size = std::min(all.w, all.h), r = size / 2, inner = r - ring_width;
    // With a ring 8 wide, a node of 16 or less has no room for a face, and nothing is drawn, not
    // even the ring.
    if (inner <= 0) return;
    Vec2 middle = all.Center();
    Area disc{middle.x - r, middle.y - r, size, size}, face{middle.x - inner, middle.y - inner, 2 * inner, 2 * inner};
    auto shade = [](Color c, double factor, double more) {
        return Color{std::min(1.0, c.r * factor + more), std::min(1.0, c.g * factor + more),
                     std::min(1.0, c.b * factor + more), c.a};
    };
    Paint paint{.tint = {1, 1, 1, color.a}};
    auto dull = [&](Color c) {
        double light = 0.3 * c.r + 0.59 * c.g + 0.11 * c.b;
        return Color::Mix(c, {light, light, light, c.a}, grey);
    };
    const Color upper = dull(top), lower = dull(bottom);
    // The key holds the colours after dulling, so a change of grey gets a picture of its own,
    // while fading goes through the paint and needs no new key.
    painter.Cached(
        fmt::format("portrait:{}{}{}{}", ring.Text(), upper.Text(), lower.Text(), ring_width), disc, 24,
        [&](cairo_t* c) {
            brush::DiscShadow(c, r, 6, 14, Color::Hex(0x0B0424, 0.55));
            SetGradient(c, 0, size, {shade(ring, 1.12, 0.06), shade(ring, 0.72, 0)});
            brush::Disc(c, {r, r}, r);
            cairo_fill(c);
            SetGradient(c, 0, size, {upper, lower});
            brush::Disc(c, {r, r}, inner);
            cairo_fill(c);
        },
        paint);
    if (sprite) {
        painter.Save();
        painter.Clip(face, inner);
        // A little larger and lower than the ring, so that shoulders reach its edge.
        Area picture = face.Grown(inner * 0.07);
        picture.y -= inner * 0.07;
        painter.Picture(sprite, picture, {.tint = color, .grey = grey, .dissolve = dissolve});
        // Drawn before Restore, so that the veil keeps to the circle too.
        if (grey > 0) painter.Fill(face, Color::Hex(0x120833, 0.45 * grey * color.a));
        painter.Restore();
    }
    painter.Cached(
        "portrait.edge:" + std::to_string(ring_width), disc, 2,
        [&](cairo_t* c) {
            // The stroke is centred on the seam: half of its 2.5 lies on the ring, half on the
            // face.
            brush::Disc(c, {r, r}, inner);
            SetColor(c, Color::Hex(0x0D0533, 0.35));
            cairo_set_line_width(c, 2.5);
            cairo_stroke(c);
        },
        paint);
}

bool Portrait::Hit(Vec2 local) {
    Area all = GetNode().rect.Local();
    // On a node of 200 by 100 the radius is 50, so the ends beside the disc let touches through.
    return (local - all.Center()).Length() <= std::min(all.w, all.h) / 2;
}

}  // namespace engine
