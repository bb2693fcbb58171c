#pragma once
#include "engine/draw/pixels.h"
#include "engine/kernel/geometry.h"

typedef struct _cairo cairo_t;

namespace engine {

/// Gives `count` pixels from (x, y) on, in pixels of the drawing's surface.
using FillRow = std::function<void(int x, int y, Pixel* row, int count)>;
/// Paints pixels that are computed row by row. `area` is in pixels of the surface; its edges may lie between two.
void PaintRows(cairo_t* cairo, const Area& area, const FillRow& fill);

/// One direction of a scaled picture: which of its pixels make up each new one, and with what share.
class Scaling {
public:
    /// The picture's first pixel begins at `start`, and each is `scale` wide.
    Scaling(int size, double start, double scale, int begin, int end);

    struct Sources {
        int first, count;
        const std::uint16_t* shares;  // 256 in all
    };
    Sources Of(int pixel) const {
        const Part& part = parts_[std::size_t(pixel - begin_)];
        return {part.first, part.count, &shares_[part.shares]};
    }

private:
    struct Part {
        int first, count;
        std::size_t shares;
    };
    void Add(int size, double from, double to);

    int begin_;
    std::vector<Part> parts_;
    std::vector<std::uint16_t> shares_;
};

/// Paints a picture of that size over the area, in pixels of the surface. Much faster than Cairo, and as smooth.
void PaintScaled(cairo_t* cairo, const Pixel* picture, int width, int height, int stride, const Area& area);

}  // namespace engine
