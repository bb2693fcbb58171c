#include "engine/draw/rows.h"

#include <cairo.h>

#include "engine/draw/painter.h"

namespace engine {
namespace {

/// A new pixel that covers more than so many is their mean. One that covers fewer is mixed from the two nearest, which
/// keeps pictures sharp.
constexpr double kLeastAverage = 4. / 3;

/// The whole pixels that `area` touches inside the clip.
PixelBox VisiblePixels(cairo_t* cairo, const Area& area) {
    double x0 = 0, y0 = 0, x1 = 0, y1 = 0;
    cairo_clip_extents(cairo, &x0, &y0, &x1, &y1);
    return {int(std::floor(std::max(area.x, x0))), int(std::floor(std::max(area.y, y0))),
            int(std::ceil(std::min(area.Right(), x1))), int(std::ceil(std::min(area.Top(), y1)))};
}

/// Every drawing has the pixels of its surface as units while this lives.
struct SurfaceUnits {
    explicit SurfaceUnits(cairo_t* cairo) : cairo(cairo) {
        cairo_save(cairo);
        cairo_identity_matrix(cairo);
    }
    ~SurfaceUnits() { cairo_restore(cairo); }
    cairo_t* cairo;
};

}  // namespace

// A band at a time, which stays in the processor's cache.
void PaintRows(cairo_t* cairo, const Area& area, const FillRow& fill) {
    constexpr int kBand = 32;
    const SurfaceUnits units(cairo);
    const PixelBox box = VisiblePixels(cairo, area);
    if (box.Empty()) return;
    const int width = box.x1 - box.x0;
    std::vector<Pixel> pixels(std::size_t(width) * kBand);
    auto* band = cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels.data()),
                                                     CAIRO_FORMAT_ARGB32, width, kBand, width * 4);
    for (int top = box.y0; top < box.y1; top += kBand) {
        const int bottom = std::min(top + kBand, box.y1);
        for (int y = top; y < bottom; ++y)
            fill(box.x0, y, &pixels[std::size_t(y - top) * std::size_t(width)], width);
        cairo_surface_mark_dirty(band);
        cairo_set_source_surface(cairo, band, box.x0, top);
        const double from = std::max(area.y, double(top)), to = std::min(area.Top(), double(bottom));
        // Not as cairo_rectangle: that rounds sizes apart from places, and two areas side by side would leave a gap.
        cairo_move_to(cairo, area.x, from);
        cairo_line_to(cairo, area.Right(), from);
        cairo_line_to(cairo, area.Right(), to);
        cairo_line_to(cairo, area.x, to);
        cairo_fill(cairo);
    }
    cairo_surface_destroy(band);
}

Scaling::Scaling(int size, double start, double scale, int begin, int end) : begin_(begin) {
    const double covered = 1 / scale, reach = (covered > kLeastAverage ? covered : 1) / 2;
    parts_.reserve(std::size_t(end - begin));
    for (int pixel = begin; pixel < end; ++pixel) {
        const double center = (pixel + 0.5 - start) / scale;
        Add(size, center - reach, center + reach);
    }
}

/// What lies between two places. Beyond its edges a picture repeats its last pixels.
void Scaling::Add(int size, double from, double to) {
    const double last = size - 1;
    const int first = int(std::clamp(std::floor(from), 0., last)),
              end = int(std::clamp(std::ceil(to) - 1, 0., last)) + 1;
    parts_.push_back({first, end - first, shares_.size()});
    int given = 0;
    for (int i = first; i < end; ++i) {
        const double reached = i + 1 == end ? 1 : std::clamp((i + 1 - from) / (to - from), 0., 1.);
        const int sum = int(std::lround(reached * 256));
        shares_.push_back(std::uint16_t(sum - given));
        given = sum;
    }
}

void PaintScaled(cairo_t* cairo, const Pixel* picture, int width, int height, int stride, const Area& area) {
    PixelBox box;
    {
        const SurfaceUnits units(cairo);
        box = VisiblePixels(cairo, area);
    }
    if (box.Empty()) return;
    const Scaling across(width, area.x, area.w / width, box.x0, box.x1),
        down(height, area.y, area.h / height, box.y0, box.y1);
    const auto left = across.Of(box.x0), right = across.Of(box.x1 - 1);
    const int begin = left.first, size = right.first + right.count - begin;
    // A mixed row, with its first and last pixels repeated beyond its ends
    constexpr int kBeyond = 2;
    std::vector<Pixel> mixed(std::size_t(size + 2 * kBeyond));
    Pixel* const first = &mixed[kBeyond];
    const double step = width / area.w;
    PaintRows(cairo, area, [&](int x, int y, Pixel* row, int count) {
        const auto rows = down.Of(y);
        MixRows(first, picture + std::ptrdiff_t(rows.first) * stride + begin, stride, rows.shares, rows.count, size);
        if (step > kLeastAverage) {
            for (int i = 0; i < count; ++i) {
                const auto columns = across.Of(x + i);
                row[i] = MixPixels(first + columns.first - begin, columns.shares, columns.count);
            }
            return;
        }
        std::fill_n(mixed.data(), kBeyond, first[0]);
        std::fill_n(first + size, kBeyond, first[size - 1]);
        const double at = (x + 0.5 - area.x) * step - 0.5 - begin + kBeyond;
        StretchRow(row, count, mixed.data(), std::uint32_t(at * 65536), std::uint32_t(step * 65536));
    });
}

}  // namespace engine
