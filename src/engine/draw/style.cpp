/*
 * Turns the named styles of look/styles.json into boxes and texts, and paints the boxes with
 * cairo. Each kind of style is read on its first lookup and then kept in a static table, from
 * which HouseBox and HouseText hand out references. BoxStyle::Draw builds a box from back to
 * front: shadow, lip, face, gloss, shine, edge. It relies on the path, shadow and colour helpers
 * at the end, which count y downwards and take the scale from the context's current matrix.
 */
#include "engine/draw/style.h"

#include <cairo.h>

#include <random>

#include "engine/draw/effects.h"
#include "engine/kernel/enums.h"
#include "engine/kernel/log.h"
#include "engine/kernel/resources.h"

namespace engine {
namespace {

// Margin, LeastWidth and SoftShadow share this, so the space kept free round a box grows with the
// mask painted there. A blur of 10 reaches 16 units.
constexpr double kBlurReach = 1.6;  // how far a blur extends, in multiples of its width

// A null value leaves the target as it is, so a default or a value taken over through "like"
// survives.
void Set(const Json& from, Color& to) {
    if (!from.IsNull()) to = Color::Parse(from.String());
}
void Set(const Json& from, double& to) {
    if (!from.IsNull()) to = from.Number();
}

void Set(const Json& from, BoxStyle& to) {
    Set(from["radius"], to.radius);
    Set(from["edge"], to.edge);
    Set(from["edge_color"], to.edgeColor);

    Set(from["shine"], to.shine);
    Set(from["gloss"], to.gloss);
    Set(from["lip"], to.lip);
    Set(from["lip_color"], to.lipColor);

    const Json& shadow = from["shadow"];
    Set(shadow["down"], to.shadowDown);
    Set(shadow["blur"], to.shadowBlur);
    Set(shadow["color"], to.shadowColor);
    to.stars = from.Get("stars", to.stars);

    // Either one colour or a list from top to bottom. The list is emptied first, or colours taken
    // over through "like" would stay in front of the new ones.
    if (const Json& fill = from["fill"]; !fill.IsNull()) {
        to.fill.clear();
        if (fill.IsString())
            to.fill = {Color::Parse(fill.String())};
        else
            for (auto& color : fill.Items())
                to.fill.push_back(Color::Parse(color.String()));
    }
}

void Set(const Json& from, TextStyle& to) {
    Set(from["size"], to.size);
    Set(from["color"], to.color);
    Set(from["min_size"], to.minSize);
    Set(from["outline"], to.outline);
    Set(from["outline_color"], to.outlineColor);
    Set(from["shadow"], to.shadow);
    Set(from["shadow_color"], to.shadowColor);
    to.weight = from.Get("weight", to.weight);
    to.maxLines = from.Get("max_lines", to.maxLines);
    if (from.Has("align")) to.align = EnumValue<Align>(from["align"].String()).value();
}

template <class Style> struct Styles {
    std::map<std::string, Style, std::less<>> known;
    std::set<std::string> missing;

    Styles(const char* kind) {
        try {
            Json all = Json::Parse(Resources::Text("look/styles.json"));
            for (auto& [name, values] : all[kind].Members()) {
                Guarded(("The style '" + name + "'").c_str(), [&] {
                    Style style;
                    // `at` throws for a name that isn't in the table yet, so the style that is
                    // taken over has to be read before this one.
                    if (values.Has("like")) style = known.at(values["like"].String());
                    Set(values, style);
                    known.emplace(name, std::move(style));
                });
            }
        } catch (...) {
            // What was read before the failure stays in the table.
            LogException("look/styles.json");
        }
    }
    // The reference stays valid as long as the table, since a map doesn't move its entries. If the
    // fallback itself is absent, `known[instead]` adds one with default values.
    const Style& Get(const std::string& name, const char* instead) {
        if (auto found = known.find(name); found != known.end()) return found->second;
        if (missing.insert(name).second) errorLog("look/styles.json has no '" + name + "'");
        return known[instead];
    }
};

/// A night sky with stars, made for 1080 x 1920 and stretched over the area.
void DrawStars(cairo_t* cairo, double width, double height) {
    // The fixed seed gives the same stars at every drawing, so the sky doesn't flicker when it is
    // painted again.
    std::minstd_rand random(7);
    auto between = [&](double low, double high) { return low + (high - low) * double(random() % 1000) / 999; };
    for (int i = 0; i < 90; ++i) {
        double x = between(0, width), y = between(0, height), radius = between(0.8, 2.6);
        SetColor(cairo, Color::Hex(0xFFF5FF, between(0.08, 0.4)));
        cairo_arc(cairo, x, y, radius, 0, 2 * M_PI);
        cairo_fill(cairo);
    }
}

}  // namespace

const BoxStyle& HouseBox(const std::string& name) {
    static Styles<BoxStyle> styles("boxes");
    return styles.Get(name, "card");
}
const TextStyle& HouseText(const std::string& name) {
    static Styles<TextStyle> styles("texts");
    return styles.Get(name, "body");
}

// The shadow may also be moved up, hence the absolute value: blur 10 and down -4 give 16 + 4 + 2 =
// 22.
double BoxStyle::Margin() const { return shadowColor.a > 0 ? shadowBlur * kBlurReach + std::abs(shadowDown) + 2 : 0; }
double BoxStyle::LeastWidth() const { return 2 * (std::min(radius, 100.) * 1.1 + shadowBlur * kBlurReach + edge + 4); }

void BoxStyle::Draw(cairo_t* cairo, double width, double height) const {
    // The lip takes at most 9.5% of the height: of a lip of 12 on a box 100 high, 9.5 remain and
    // the face gets 90.5.
    double lower = std::min(lip, height * 0.095), body = height - lower;
    // With a lip, the corners get at most a third of the height: radius 60 on a box 200 x 90
    // becomes 30, without a lip 45.
    double round = std::min({radius, width / 2, lip > 0 ? height / 3 : height / 2});
    Area whole{0, 0, width, height}, face{0, 0, width, body};
    if (stars) {
        SetGradient(cairo, 0, height, fill);
        // This fills all that the context's clip allows, not just width x height, so the caller's
        // clip bounds the sky.
        cairo_paint(cairo);
        return DrawStars(cairo, width, height);
    }

    if (shadowColor.a > 0) {
        cairo_save(cairo);
        cairo_translate(cairo, 0, shadowDown);
        SoftShadow(cairo, whole, shadowBlur, shadowColor, [&](cairo_t* to) {
            RoundedPath(to, whole, round);
            cairo_fill(to);
        });
        cairo_restore(cairo);
    }

    // The whole box is filled in the lip's colour. The face then covers it except for the strip at
    // the bottom and what its lower corners leave open.
    if (lower > 0) {
        RoundedPath(cairo, whole, round);
        SetColor(cairo, lipColor);
        cairo_fill(cairo);
    }

    RoundedPath(cairo, face, round);
    SetGradient(cairo, 0, body, fill);
    cairo_fill(cairo);

    if (gloss > 0) {
        // The clip keeps the bright field inside the face's corners; the restore lifts it again
        // for the strokes below.
        cairo_save(cairo);
        RoundedPath(cairo, face, round);
        cairo_clip(cairo);
        RoundedPath(cairo, {round * 0.3, body * 0.07, width - round * 0.6, body * 0.42}, round * 0.8);
        SetGradient(cairo, body * 0.07, body * 0.49, {kWhite.WithAlpha(gloss), kWhite.WithAlpha(gloss * 0.25)});
        cairo_fill(cairo);
        cairo_restore(cairo);
    }

    if (shine > 0) {
        RoundedPath(cairo, face.Grown(-1.5), round - 1.5);
        cairo_set_line_width(cairo, 3);
        SetGradient(cairo, 0, body * 0.6, {kWhite.WithAlpha(shine), kClear});
        cairo_stroke(cairo);
    }

    if (edge > 0) {
        RoundedPath(cairo, face.Grown(-edge / 2), round - edge / 2);
        cairo_set_line_width(cairo, edge);
        SetColor(cairo, edgeColor);
        cairo_stroke(cairo);
    }
}

void RoundedPath(cairo_t* cairo, const Area& area, double radius) {
    // Callers may pass a radius below zero, as Draw does when the edge is more than twice as wide
    // as the corner is round; it becomes a sharp corner.
    double r = std::max(0., std::min({radius, area.w / 2, area.h / 2}));
    cairo_new_sub_path(cairo);
    cairo_arc(cairo, area.Right() - r, area.y + r, r, -M_PI / 2, 0);
    cairo_arc(cairo, area.Right() - r, area.Top() - r, r, 0, M_PI / 2);
    cairo_arc(cairo, area.x + r, area.Top() - r, r, M_PI / 2, M_PI);
    cairo_arc(cairo, area.x + r, area.y + r, r, M_PI, 1.5 * M_PI);
    cairo_close_path(cairo);
}

void SoftShadow(cairo_t* cairo, const Area& area, double blur, const Color& color,
                const std::function<void(cairo_t*)>& shape) {
    // Blurred upright at the size on the screen, then laid through the turn that the drawing may have
    double x = 1, y = 0;
    cairo_user_to_device_distance(cairo, &x, &y);
    // At scale 2, an area 100 wide with blur 10 has a margin of 18 and a mask of (100 + 36) * 2 =
    // 272 pixels. The lower limit keeps the division by the scale below possible.
    double scale = std::max(std::hypot(x, y), 0.01), margin = blur * kBlurReach + 2;
    int width = int(std::ceil((area.w + 2 * margin) * scale)), height = int(std::ceil((area.h + 2 * margin) * scale));

    auto* mask = cairo_image_surface_create(CAIRO_FORMAT_A8, width, height);
    cairo_t* to = cairo_create(mask);
    cairo_scale(to, scale, scale);
    cairo_translate(to, margin - area.x, margin - area.y);
    shape(to);
    cairo_destroy(to);

    // Cairo has to finish its drawing before the bytes are changed directly, and has to be told
    // afterwards.
    cairo_surface_flush(mask);
    Blur(cairo_image_surface_get_data(mask), width, height, cairo_image_surface_get_stride(mask), blur * scale);
    cairo_surface_mark_dirty(mask);

    cairo_save(cairo);
    SetColor(cairo, color);
    cairo_translate(cairo, area.x - margin, area.y - margin);
    // Undoes the mask's scale, so that one of its pixels covers one on the screen.
    cairo_scale(cairo, 1 / scale, 1 / scale);
    PaintBlurredMask(cairo, mask, 0, 0);
    cairo_restore(cairo);
    cairo_surface_destroy(mask);
}

void SetGradient(cairo_t* cairo, double top, double bottom, const std::vector<Color>& colors) {
    auto* pattern = cairo_pattern_create_linear(0, top, 0, bottom);
    for (std::size_t i = 0; i < colors.size(); ++i) {
        const Color& c = colors[i];
        // Spreads the colours evenly: three stand at 0, 0.5 and 1. A single one stands at 0 and
        // fills everything, as cairo extends the outer colours.
        cairo_pattern_add_color_stop_rgba(pattern, colors.size() > 1 ? double(i) / double(colors.size() - 1) : 0, c.r,
                                          c.g, c.b, c.a);
    }
    cairo_set_source(cairo, pattern);
    cairo_pattern_destroy(pattern);
}

void SetColor(cairo_t* cairo, const Color& color) { cairo_set_source_rgba(cairo, color.r, color.g, color.b, color.a); }

}  // namespace engine
