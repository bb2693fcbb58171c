/*
 * Fills a round-cornered shape with a vertical gradient by writing straight into the pixels of a
 * Cairo image surface. FillRounded asks one Cutter per row which pixels the shape touches and
 * which it covers wholly, and another for the part to leave out. A row has a single colour, so its
 * whole pixels are blended as runs and only its ends go through a coverage buffer. Under a turned
 * or skewed matrix Cairo fills the path instead, and nothing is left out.
 */
#include "engine/draw/rounded.h"

#include <cairo.h>

#include "engine/draw/cutter.h"
#include "engine/draw/style.h"

namespace engine {
namespace {

/// Evenly spaced colours, at a share of the way from the first to the last.
Color ColorAt(const std::vector<Color>& colors, double share) {
    // `colors` must hold at least one colour, or the size less one wraps. With three colours, a
    // share of 0.75 gives place 1.5, so colours 1 and 2 are mixed half and half.
    const std::size_t last = colors.size() - 1;
    const double place = std::clamp(share, 0., 1.) * double(last);
    const std::size_t before = std::min(std::size_t(place), last);
    return Color::Mix(colors[before], colors[std::min(before + 1, last)], place - double(before));
}

/// The pixels of a row that the shape covers wholly; an empty range lies at `otherwise`.
std::pair<int, int> WholePart(const Cutter::Span& span, int otherwise) {
    if (span.wholeFirst >= span.wholeLast) return {otherwise, otherwise};
    return {span.wholeFirst, span.wholeLast};
}

/// Fills parts of rows of a surface.
struct RowFill {
    const Cutter& outline;
    std::vector<std::uint8_t> cover;
    std::vector<Pixel> edge;

    void Whole(Pixel* row, int first, int last, Pixel color) const {
        if (first < last) BlendColor(row + first, last - first, color);
    }
    void Edge(Pixel* row, int y, int first, int last, Pixel color) {
        if (first >= last) return;
        cover.assign(std::size_t(last - first), 255);
        edge.assign(std::size_t(last - first), color);
        outline.Cover(first, y, cover.data(), last - first);
        CoverRow(edge.data(), cover.data(), last - first);
        BlendRow(row + first, edge.data(), last - first);
    }
};

}  // namespace

void FillRounded(cairo_t* cairo, const RoundedArea& shape, const std::vector<Color>& colors,
                 const RoundedArea& covered) {
    const Area& area = shape.area;
    cairo_matrix_t space;
    cairo_get_matrix(cairo, &space);
    if (space.xy != 0 || space.yx != 0) {
        RoundedPath(cairo, area, shape.radius);
        SetGradient(cairo, area.y, area.Top(), colors);
        return cairo_fill(cairo);
    }
    const Affine toPixels{space.xx, 0, 0, space.yy, space.x0, space.y0};
    const Cutter outline = Cutter::Rounded(area, shape.radius, toPixels),
                 hole = Cutter::Rounded(covered.area, covered.radius, toPixels);
    double left = 0, top = 0, right = 0, bottom = 0;
    cairo_clip_extents(cairo, &left, &top, &right, &bottom);
    const Vec2 first = toPixels * Vec2{left, top}, last = toPixels * Vec2{right, bottom};
    const int begin = int(std::lround(first.x)), end = int(std::lround(last.x));

    cairo_surface_t* surface = cairo_get_target(cairo);
    // Brings drawing that Cairo still holds back into the pixels before they change here; marking
    // the surface dirty at the end tells Cairo that they did.
    cairo_surface_flush(surface);
    auto* pixels = reinterpret_cast<Pixel*>(cairo_image_surface_get_data(surface));
    const int stride = cairo_image_surface_get_stride(surface) / int(sizeof(Pixel));
    RowFill fill{outline, {}, {}};
    for (int y = int(std::lround(first.y)); y < int(std::lround(last.y)); ++y) {
        const Cutter::Span span = outline.At(y) & Cutter::Span{begin, begin, end, end};
        if (span.first >= span.last) continue;
        // The row's centre as a share of the height. It may lie just outside the area at an edge
        // row, which ColorAt clamps.
        const double down = ((y + 0.5 - space.y0) / space.yy - area.y) / area.h;
        const Pixel color = ToPixel(ColorAt(colors, down));
        Pixel* row = pixels + std::ptrdiff_t(y) * stride;
        // Without whole pixels both become span.last, so the first Edge call takes the entire row
        // and the last one nothing.
        const auto [whole, wholeEnd] = WholePart(span, span.last);
        const auto [hidden, hiddenEnd] = WholePart(hole.At(y) & span, wholeEnd);
        fill.Edge(row, y, span.first, whole, color);
        fill.Whole(row, whole, hidden, color);
        fill.Whole(row, hiddenEnd, wholeEnd, color);
        fill.Edge(row, y, wholeEnd, span.last, color);
    }
    cairo_surface_mark_dirty(surface);
}

}  // namespace engine
