/*
 * Draws progress rings, pulses, sound bars and spinners, and moves a node up and down. Motion is
 * computed from the clock at each call instead of being counted up, so drawing twice in a frame
 * changes nothing and skipped frames cause no lag. Parts that stay the same go through the
 * painter's Cached under a text key, and moving parts through Direct.
 */
#include "engine/view/indicators.h"

#include "engine/view/brush.h"

namespace engine {

const TypeOf<Ring> Ring::type{"Engine.Ring",
                              {Base<Image>(), Field("width", &Ring::width), Field("track", &Ring::track),
                               Field("dish", &Ring::dish), Field("edge", &Ring::edge)}};
const TypeOf<Pulse> Pulse::type{"Engine.Pulse",
                                {Base<Graphic>(), Field("seconds", &Pulse::seconds), Field("largest", &Pulse::largest),
                                 Field("rings", &Pulse::rings)}};
const TypeOf<SoundBars> SoundBars::type{
    "Engine.SoundBars", {Base<Graphic>(), Field("bars", &SoundBars::bars), Field("level", &SoundBars::level)}};
const TypeOf<Spinner> Spinner::type{"Engine.Spinner", {Base<Graphic>(), Field("seconds", &Spinner::seconds)}};
const TypeOf<Bob> Bob::type{
    "Engine.Bob", {Field("height", &Bob::height), Field("seconds", &Bob::seconds), Field("phase", &Bob::phase)}};

namespace {

double Now() { return Loop::Get().real.now; }

// The largest square centred in the rectangle: in one of 200 x 100 it is 100 wide and starts 50
// from the left.
Area Square(const Rect& rect) {
    Area all = rect.Local();
    double size = std::min(all.w, all.h);
    return {all.Center().x - size / 2, all.Center().y - size / 2, size, size};
}

}  // namespace

void Ring::Draw(Painter& painter) {
    Area area = Square(GetNode().rect);
    // `line` is the radius of the stroke's middle. With r 50 and width 10 it is 45 without an
    // edge, so the stroke spans 40 to 50; with an edge it is 36, spanning 31 to 41.
    double r = area.w / 2, line = edge.a > 0 ? r - 4 - width : r - width / 2;
    // The key has to name each property that the painting below reads. `color` and `amount` are
    // left out because the arc is drawn separately and the alpha comes in through the tint, so
    // progress and fading keep the cached picture.
    painter.Cached(fmt::format("ring:{}{}{}{}", dish.Text(), edge.Text(), track.Text(), width), area, 24,
                   [&](cairo_t* c) {
                       if (edge.a > 0) {
                           brush::DiscShadow(c, r, 8, 16, Color::Hex(0x0B0424, 0.6));
                           SetColor(c, edge);
                           brush::Disc(c, {r, r}, r);
                           cairo_fill(c);
                       }
                       if (dish.a > 0) {
                           SetColor(c, dish);
                           brush::Disc(c, {r, r}, edge.a > 0 ? r - 6 : r);
                           cairo_fill(c);
                       }
                       SetColor(c, track);
                       brush::Disc(c, {r, r}, line);
                       cairo_set_line_width(c, width);
                       cairo_stroke(c);
                   },
                   {.tint = {1, 1, 1, color.a}});
    // With round caps, an arc of no length could still show as a dot.
    if (amount <= 0) return;
    painter.Direct(area, [&](cairo_t* c) {
        SetColor(c, color);
        cairo_set_line_width(c, width);
        cairo_set_line_cap(c, CAIRO_LINE_CAP_ROUND);
        // Starts a quarter turn before cairo's zero angle, so an amount of 0.25 ends exactly at
        // zero. Amounts above 1 stay a full circle.
        cairo_arc(c, r, r, line, -M_PI / 2, -M_PI / 2 + 2 * M_PI * std::min(amount, 1.0));
        cairo_stroke(c);
    });
}

void Pulse::Draw(Painter& painter) {
    Area area = Square(GetNode().rect);
    double r = area.w / 2;
    painter.Cached("pulse.glow:" + color.Text(), area, 60,
                   [&](cairo_t* c) { brush::Glow(c, {r, r}, r + 56, color.WithAlpha(0.9)); },
                   {.tint = {1, 1, 1, color.a}});
    for (int i = 0; i < rings; ++i) {
        // Spreads the rings evenly over the cycle: three of them are a third apart. A ring's alpha
        // falls to nothing as its share nears 1, so the jump back to 0 isn't seen.
        double share = std::fmod(Now() / seconds + double(i) / rings, 1);
        double reach = r * (1.02 + share * (largest - 1.02));
        // The area grows with the ring, which keeps the centre at (reach, reach) in its own
        // coordinates.
        painter.Direct(area.Grown(reach - r), [&](cairo_t* c) {
            SetColor(c, color.WithAlpha(color.a * (1 - share) * 0.85));
            brush::Disc(c, {reach, reach}, reach);
            cairo_set_line_width(c, 7);
            cairo_stroke(c);
        });
    }
}

void SoundBars::Draw(Painter& painter) {
    Area area = GetNode().rect.Local();
    // At least 1 in the divisor, as `bars` may be 0; the loop then draws nothing.
    double step = area.w / std::max(bars, 1), middle = (bars - 1) / 2.0;
    for (int i = 0; i < bars; ++i) {
        // Outer bars swing less: of five, the middle one has the full swing and the outermost half
        // of it. At level 0 all rest at a fifth of the height.
        double swing = std::abs(std::sin(i * 1.7 + Now() * 6.25)) * (1 - std::abs(i - middle) / (middle + 2)),
               height = area.h * (0.2 + 0.8 * level * swing);
        // A gap of 0.22 on either side of 0.56 centres the bar in its step.
        painter.Fill({area.x + step * (i + 0.22), area.Center().y - height / 2, step * 0.56, height}, color);
    }
}

void Spinner::Draw(Painter& painter) {
    Area area = Square(GetNode().rect);
    // One turn takes `seconds`. The stroke's middle lies one line width inside the square, so the
    // stroke isn't cut at the border.
    double r = area.w / 2, line = r * 0.16, start = Now() / seconds * 2 * M_PI;
    painter.Direct(area, [&](cairo_t* c) {
        cairo_set_line_width(c, line);
        cairo_set_line_cap(c, CAIRO_LINE_CAP_ROUND);
        SetColor(c, color.WithAlpha(color.a * 0.18));
        brush::Disc(c, {r, r}, r - line);
        cairo_stroke(c);
        SetColor(c, color);
        cairo_arc(c, r, r, r - line, start, start + 1.7);
        cairo_stroke(c);
    });
}

void Bob::OnFrame(double) {
    // Set from `home_` and not from the current position, so errors don't add up; a position set
    // elsewhere is overwritten at the next frame. `phase` is a share of a cycle: 0.25 shifts the
    // motion by a quarter.
    GetNode().rect.position = home_ + Vec2{0, std::sin((Now() / seconds + phase) * 2 * M_PI) * height};
}

}  // namespace engine
