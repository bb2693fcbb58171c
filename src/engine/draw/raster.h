#pragma once
#include "engine/draw/painter.h"
#include "engine/draw/pixels.h"
#include "engine/draw/text.h"
#include "engine/kernel/geometry.h"

namespace engine {

/// A drawing rasterised for one scale and rotation. Its border pixels are always transparent.
class Raster {
public:
    /// `draw` works in layout units, y down, inside `bounds`; `shape` turns these units into pixels (its x and y don't
    /// count).
    /// `memory` is used again, whatever it holds.
    Raster(const Area& bounds, const Affine& shape, const std::function<void(cairo_t*)>& draw,
           std::vector<Pixel> memory = {});
    std::vector<Pixel> TakeMemory() && { return std::move(pixels_); }

    int left = 0, top = 0;  // where its corner lies, in pixels from the drawing's (0, 0)
    int width = 0, height = 0;
    Affine shape;
    /// From the drawing's units to its pixels.
    Affine FromUnits() const { return Affine::Move({double(-left), double(-top)}) * shape; }
    static inline std::uint64_t count = 0;
    std::uint64_t id = ++count;  // unique

    /// The visible part of a row, and the opaque part within it.
    struct Row {
        int begin, solidBegin, solidEnd, end;
    };
    const Row& RowAt(int y) const { return rows_[std::size_t(y)]; }
    const Pixel* PixelsAt(int y) const { return pixels_.data() + std::size_t(y) * std::size_t(width); }
    /// Multiplies with colours that run over each letter, from corner to corner (as in Paint). The boxes are in units,
    /// y down.
    void TintLetters(const std::vector<TextBlock::Glyph>& boxes, const std::array<Color, 4>& corners);
    /// A large part, if there is one, in which all pixels are opaque.
    const PixelBox& Solid() const { return solid_; }
    std::size_t Bytes() const { return pixels_.size() * sizeof(Pixel) + rows_.size() * sizeof(Row); }

private:
    void FindRows();
    void FindSolid();
    std::vector<Pixel> pixels_;
    std::vector<Row> rows_;
    PixelBox solid_;
};

/// The raster cache. While a drawing is scaled or rotated, it is sampled from the nearest cached raster.
struct Rasters {
    using Draw = std::function<void(cairo_t*)>;
    /// `exact`: it has the requested transform. It stays until the frame is drawn.
    struct Found {
        const Raster& raster;
        bool exact;
    };
    /// Pixels for a unit: where the drawing will probably rest, and the most that a moving one needs.
    struct Scales {
        double usual, sharpest = HUGE_VAL;
    };
    static Found Get(const std::string& key, const Area& bounds, const Affine& shape, const Scales& scales,
                     const Draw& draw);
    static void BeginFrame();
    /// What several graphics of a frame show turned alike, such as the lights behind rewards. It is sampled once.
    struct Turned {
        std::uint64_t raster;
        Affine shape;
        int uses = 0;  // as the frame was recorded
        std::unique_ptr<Raster> sampled;
    };
    static Turned& TurnedAs(const Raster& raster, const Affine& down);
    /// Memory for a raster that is drawn anew in each frame. TrimRasters frees it when a frame didn't need it.
    static std::vector<Pixel>& Spare();
    /// Those that were made count since the start.
    struct Figures {
        std::size_t bytes = 0, count = 0, made = 0, madeBytes = 0;
    };
    static Figures Now();
};

}  // namespace engine
