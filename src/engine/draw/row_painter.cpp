/*
 * Draws rasters into single rows of a target, either copied pixel for pixel or sampled at turned
 * or scaled places. Both Draw methods clip the wanted columns to what the raster can give, and
 * both can stretch one raster column. BlendPixels then splits the row by the cutters, blends the
 * middle directly and sends the ends through BlendCut; an uncut copied row at full factor skips
 * this. The buffers belong to a thread and are overwritten by later calls, so nothing may keep
 * pointers into them.
 */
#include "engine/draw/row_painter.h"

#include <cstring>

namespace engine {
namespace {

constexpr double kOne = 1 << 16;

// Buffers for one row, for each thread that draws.
thread_local std::vector<Pixel> sampled, cut;
thread_local std::vector<std::uint8_t> cover;

Pixel Bilinear(Pixel a, Pixel b, Pixel c, Pixel d, std::uint64_t right, std::uint64_t down) {
    if ((a | b | c | d) == 0) return 0;
    // 16 bits for each channel.
    const auto spread = [](Pixel p) { return std::uint64_t(p & 0x00FF00FF) | std::uint64_t(p & 0xFF00FF00) << 24; };
    // The shares add up to 256, so that no channel overflows its 16 bits: 255 * 256 is 65280. For
    // right 128 and down 64 they are D 32, C 32, B 96 and A 96.
    const std::uint64_t shareD = right * down >> 8, shareC = down - shareD, shareB = right - shareD,
                        shareA = 256 - down - shareB;
    const std::uint64_t sum = spread(a) * shareA + spread(b) * shareB + spread(c) * shareC + spread(d) * shareD;
    return Pixel(sum >> 8 & 0x00FF00FF) | Pixel(sum >> 32 & 0xFF00FF00);
}

/// The pixels from `begin` to `end` whose sample points lie between 0 and `most`, when the first lies at `from`.
struct Hits {
    int begin, end;

    void Narrow(std::int64_t from, std::int64_t step, std::int64_t most) {
        if (step == 0) {
            if (from < 0 || from >= most) end = begin;
            return;
        }
        // Sample i lies at from + i * step. From -100 in steps of 40 and below 200, first is 2.5
        // and last 7.475, so samples 3 to 7 stay and end becomes 8. ToInt keeps far-off places
        // from overflowing.
        double first = -double(from) / double(step);
        double last = double(most - 1 - from) / double(step);
        if (step < 0) std::swap(first, last);
        begin = std::max(begin, ToInt(std::ceil(first)));
        end = std::min(end, ToInt(std::floor(last)) + 1);
    }
};

/// Fills `sampled` from the point (u, v) on.
void SampleRow(const RowPainter::Sampled& from, std::int64_t u, std::int64_t v) {
    const Raster& raster = from.raster;
    const int count = int(sampled.size());

    // Blocks can't repeat a column; they leave that, and the end of the row, to the loop below.
    const SampleLine line{std::uint32_t(u), std::uint32_t(v), std::uint32_t(from.stepX), std::uint32_t(from.stepY)};
    const int done = from.extra == 0 ? SampleBlocks(sampled.data(), count, raster.PixelsAt(0), raster.width, line) : 0;
    u += from.stepX * done;
    v += from.stepY * done;

    for (auto i = std::size_t(done); i < sampled.size(); ++i, u += from.stepX, v += from.stepY) {
        // Before the column u stands as it is, within the stretch it stays at the column, and
        // after it the stretch is taken off. In whole pixels, with column 10 and extra 5, u of 8,
        // 12 and 20 become 8, 10 and 15.
        const std::int64_t across = u - std::clamp<std::int64_t>(u - from.column, 0, from.extra);
        const Pixel* upper = raster.PixelsAt(int(v >> 16)) + (across >> 16);
        // Mixing reads one pixel to the right and one row below, which is why endX and endY stop
        // short of the last column and row.
        const Pixel* lower = upper + raster.width;
        sampled[i] = Bilinear(upper[0], upper[1], lower[0], lower[1], std::uint32_t(across >> 8) & 255,
                              std::uint32_t(v >> 8) & 255);

        // The repeated column needs only one sample.
        if (from.stepY != 0 || from.stepX <= 0 || across != from.column) continue;
        // How many further steps stay in the stretch without passing the row's end. v needn't
        // move, as stepY is 0 here, and the loop itself takes the one step that is left.
        const auto same =
            std::min<std::int64_t>((from.column + from.extra - u) / from.stepX, std::int64_t(sampled.size() - i - 1));
        std::fill_n(sampled.begin() + std::ptrdiff_t(i) + 1, same, sampled[i]);
        i += std::size_t(same);
        u += from.stepX * same;
    }
}

}  // namespace

RowPainter::Sampled::Sampled(const Raster& raster, const Affine& toRaster, double repeatedColumn, double repeats)
    : raster(raster),
      toRaster(toRaster),
      column(std::int64_t(repeatedColumn * kOne)),
      extra(std::int64_t(repeats * kOne)),
      stepX(std::llround(toRaster.a * kOne)),
      stepY(std::llround(toRaster.b * kOne)),
      endX((std::int64_t(raster.width - 1) << 16) + extra),  // the last row and column are clear
      endY(std::int64_t(raster.height - 1) << 16) {}

void RowPainter::Draw(const Columns& to, const Copied& from, const Blend& blend) const {
    const Raster::Row& shown = from.raster.RowAt(to.row - from.y);
    const Pixel* pixels = from.raster.PixelsAt(to.row - from.y);
    if (from.extra == 0) return DrawPart(to, from.x, pixels, shown, blend);

    // With x 100, column 20 and extra 30, the left part ends before 120, the column's pixel fills
    // 120 to 149, and the right part begins with that column again at 150.
    Raster::Row left = shown, right = shown;
    left.end = std::min(from.column, shown.end);
    right.begin = std::max(from.column, shown.begin);
    const int repeated = from.x + from.column;
    DrawPart(to, from.x, pixels, left, blend);
    // The column's pixel is read even if the stretch is out of sight, so `column` must lie in the
    // raster.
    RepeatPixel({to.row, std::max(repeated, to.begin), std::min(repeated + from.extra, to.end)}, pixels[from.column],
                blend);
    DrawPart(to, from.x + from.extra, pixels, right, blend);
}

/// Draws the shown part of a raster's row, which begins at x. Opaque runs are copied without blending.
void RowPainter::DrawPart(Columns to, int x, const Pixel* from, const Raster::Row& shown, const Blend& blend) const {
    to.begin = std::max(to.begin, x + shown.begin);
    to.end = std::min(to.end, x + shown.end);
    if (to.begin >= to.end) return;
    if (blend.factor != kFull || !blend.cuts.empty()) return BlendPixels(to, from + (to.begin - x), blend);

    // The clamps make the three pieces meet without overlap. If the solid run lies right of the
    // wanted columns, both ends become to.end and the first BlendRow does it all.
    const int solidBegin = std::clamp(x + shown.solidBegin, to.begin, to.end);
    const int solidEnd = std::clamp(x + shown.solidEnd, solidBegin, to.end);
    if (to.begin < solidBegin) BlendRow(At(to.begin, to.row), from + (to.begin - x), solidBegin - to.begin);
    if (solidBegin < solidEnd)
        std::memcpy(At(solidBegin, to.row), from + (solidBegin - x),
                    std::size_t(solidEnd - solidBegin) * sizeof(Pixel));
    if (solidEnd < to.end) BlendRow(At(solidEnd, to.row), from + (solidEnd - x), to.end - solidEnd);
}

void RowPainter::RepeatPixel(const Columns& to, Pixel pixel, const Blend& blend) const {
    if (to.begin >= to.end || pixel == 0) return;
    if (blend.cuts.empty()) return Fill(to, Multiply(pixel, blend.factor));
    sampled.assign(std::size_t(to.end - to.begin), pixel);
    BlendPixels(to, sampled.data(), blend);
}

void RowPainter::Draw(const Columns& to, const Sampled& from, const Blend& blend) const {
    // From the left edge on, so that a pixel is the same whichever part is drawn
    const Vec2 start = from.toRaster * Vec2{0.5, to.row + 0.5};
    // Taking off half a pixel makes whole values fall on raster pixels: with no turn, scale or
    // shift, column 3 gives 3 * 65536 and no fraction, so the pixel comes through unmixed.
    const std::int64_t u = std::int64_t((start.x - 0.5) * kOne) + from.stepX * to.begin;
    const std::int64_t v = std::int64_t((start.y - 0.5) * kOne) + from.stepY * to.begin;

    Hits hits{0, to.end - to.begin};
    hits.Narrow(u, from.stepX, from.endX);
    hits.Narrow(v, from.stepY, from.endY);
    if (hits.begin >= hits.end) return;

    sampled.resize(std::size_t(hits.end - hits.begin));
    SampleRow(from, u + from.stepX * hits.begin, v + from.stepY * hits.begin);
    BlendPixels({to.row, to.begin + hits.begin, to.begin + hits.end}, sampled.data(), blend);
}

/// Only pixels at a cutter's edge need their coverage computed.
void RowPainter::BlendPixels(const Columns& to, const Pixel* from, const Blend& blend) const {
    Cutter::Span span{to.begin, to.begin, to.end, to.end};
    for (auto& cutter : blend.cuts)
        span = span & cutter.At(to.row);
    // The share goes into all four channels: 128 becomes 0x80808080.
    const Pixel factor = span.share == 255 ? blend.factor : Multiply(blend.factor, span.share * 0x01010101U);
    const Blend cutBlend{blend.cuts, factor};
    if (span.wholeFirst >= span.wholeLast)
        return BlendCut({to.row, span.first, span.last}, from + (span.first - to.begin), cutBlend);

    BlendCut({to.row, span.first, span.wholeFirst}, from + (span.first - to.begin), cutBlend);
    Pixel* whole = At(span.wholeFirst, to.row);
    const int count = span.wholeLast - span.wholeFirst;
    from += span.wholeFirst - to.begin;
    if (factor == kFull)
        BlendRow(whole, from, count);
    else
        BlendRow(whole, from, count, factor);
    BlendCut({to.row, span.wholeLast, span.last}, from + count, cutBlend);
}

void RowPainter::BlendCut(const Columns& to, const Pixel* from, const Blend& blend) const {
    const int count = to.end - to.begin;
    if (count <= 0) return;
    cover.assign(std::size_t(count), 255);
    for (auto& cutter : blend.cuts)
        cutter.Cover(to.begin, to.row, cover.data(), count);
    // CoverRow changes the pixels it is given, and `from` may be the raster itself, so a copy is
    // cut.
    cut.assign(from, from + count);
    CoverRow(cut.data(), cover.data(), count);
    BlendRow(At(to.begin, to.row), cut.data(), count, blend.factor);
}

}  // namespace engine
