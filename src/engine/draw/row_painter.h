#pragma once
#include "engine/draw/cutter.h"
#include "engine/draw/raster.h"

namespace engine {

/// The whole part of a place that may lie far outside the target.
inline int ToInt(double value) { return int(std::clamp(value, -1e8, 1e8)); }

/// Draws into the rows of a target. Several threads do so at once, each in rows of its own.
class RowPainter {
public:
    /// Some columns of a row.
    struct Columns {
        int row, begin, end;
    };
    /// How pixels are put on the target.
    struct Blend {
        const std::vector<Cutter>& cuts;
        Pixel factor = kFull;
    };
    /// A raster in its own size, whose upper left corner lies at (x, y). One column may be repeated `extra` times.
    struct Copied {
        const Raster& raster;
        int x, y, column, extra;
    };
    /// A turned or scaled raster, in 65536ths of its pixels.
    struct Sampled {
        /// `toRaster` gives the place in it for a pixel of the target. The column, too, is one of the raster.
        Sampled(const Raster& raster, const Affine& toRaster, double repeatedColumn, double repeats);
        const Raster& raster;
        Affine toRaster;
        std::int64_t column, extra;
        std::int64_t stepX, stepY;  // from a pixel of the target to the next
        std::int64_t endX, endY;
    };

    RowPainter(Pixel* pixels, int stride) : pixels_(pixels), stride_(stride) {}

    void Fill(const Columns& to, Pixel color) const { BlendColor(At(to.begin, to.row), to.end - to.begin, color); }
    void Draw(const Columns& to, const Copied& from, const Blend& blend) const;
    void Draw(const Columns& to, const Sampled& from, const Blend& blend) const;

private:
    Pixel* At(int x, int y) const { return pixels_ + std::ptrdiff_t(y) * stride_ + x; }
    void BlendPixels(const Columns& to, const Pixel* from, const Blend& blend) const;
    void BlendCut(const Columns& to, const Pixel* from, const Blend& blend) const;
    void DrawPart(Columns to, int x, const Pixel* from, const Raster::Row& shown, const Blend& blend) const;
    void RepeatPixel(const Columns& to, Pixel pixel, const Blend& blend) const;

    Pixel* pixels_;
    int stride_;
};

}  // namespace engine
