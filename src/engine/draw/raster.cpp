/*
 * Draws vector graphics into pixels with Cairo, notes which part of each row is visible and which
 * is opaque, and caches the results by key. Rasters::Get hands out a raster with nearly the
 * requested transform, makes one when the drawing rests, and otherwise makes do with one of
 * similar size. BeginFrame advances the frame number by which the cache tells resting from moving
 * drawings and old from recent ones; TrimRasters then evicts the drawings unused for longest. The
 * cache is shared state without a lock, so calls to it must not overlap.
 */
#include "engine/draw/raster.h"

#include <cairo.h>

#include "engine/draw/large_pages.h"
#include "engine/draw/painter.h"
#include "engine/kernel/warm_memory.h"

namespace engine {

Raster::Raster(const Area& bounds, const Affine& toPixels, const std::function<void(cairo_t*)>& draw,
               std::vector<Pixel> memory)
    : shape(toPixels), pixels_(std::move(memory)) {
    pixels_.clear();
    // The raster doesn't depend on where the drawing lies, so one raster serves it in all places.
    shape.x = shape.y = 0;
    // With a rotation, any of the four corners can be the outermost, so the box is taken around
    // all of them.
    double x0 = 1e9, y0 = 1e9, x1 = -1e9, y1 = -1e9;
    for (Vec2 corner : {Vec2{bounds.x, bounds.y},
                        {bounds.Right(), bounds.y},
                        {bounds.x, bounds.Top()},
                        {bounds.Right(), bounds.Top()}}) {
        Vec2 at = shape * corner;
        x0 = std::min(x0, at.x);
        x1 = std::max(x1, at.x);
        y0 = std::min(y0, at.y);
        y1 = std::max(y1, at.y);
    }
    constexpr double kRounding = 1e-6, kMaxSide = 8192;
    // What is too large shrinks to an empty box, which still gives a valid raster of 2 by 2 clear
    // pixels: left is -1 and width is 0 + 1 + 1.
    if (!(x1 - x0 < kMaxSide && y1 - y0 < kMaxSide)) x1 = x0 = y1 = y0 = 0;  // also for NaN
    // One more pixel on each side makes the clear border. From -3.2 to 5.5, left is -4 - 1 = -5
    // and width is 6 + 5 + 1 = 12, so columns -5 and 6 stay clear. kRounding keeps a tiny error
    // from adding another column.
    left = int(std::floor(x0 + kRounding)) - 1;
    top = int(std::floor(y0 + kRounding)) - 1;
    width = int(std::ceil(x1 - kRounding)) - left + 1;
    height = int(std::ceil(y1 - kRounding)) - top + 1;
    ResizeInLargePages(pixels_, std::size_t(width) * std::size_t(height));

    auto* surface = cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels_.data()),
                                                        CAIRO_FORMAT_ARGB32, width, height, width * 4);
    cairo_t* cairo = cairo_create(surface);
    // Set before the matrix, so the clip counts in pixels; it keeps `draw` off the border.
    cairo_rectangle(cairo, 1, 1, width - 2, height - 2);
    cairo_clip(cairo);
    cairo_matrix_t matrix{shape.a, shape.b, shape.c, shape.d, double(-left), double(-top)};
    cairo_set_matrix(cairo, &matrix);
    draw(cairo);
    cairo_destroy(cairo);
    // Cairo may hold back drawing until the surface is flushed or finished, so the rows are
    // searched only after this.
    cairo_surface_finish(surface);
    cairo_surface_destroy(surface);
    FindRows();
    FindSolid();
}

void Raster::FindRows() {
    constexpr int kBlock = 8;  // pixels that are looked at together, most of the time
    constexpr Pixel kAlpha = 0xFF000000;
    rows_.reserve(std::size_t(height));
    for (int y = 0; y < height; ++y) {
        const Pixel* row = PixelsAt(y);
        const auto blockIs = [row](int x, auto join, Pixel start, Pixel wanted) {
            for (int i = 0; i < kBlock; ++i)
                start = join(start, row[x + i]);
            return start == wanted;
        };
        const auto clear = [&](int x) { return blockIs(x, std::bit_or(), 0, 0); };
        // Starting from kAlpha masks out the colours; the result equals kAlpha only if all eight
        // alphas are 255.
        const auto solid = [&](int x) { return blockIs(x, std::bit_and(), kAlpha, kAlpha); };
        const auto solidPixels = [row](int x) {
            int count = 0;
            for (int i = 0; i < kBlock; ++i)
                count += row[x + i] >= kAlpha;
            return count;
        };
        Row found{0, 0, 0, width};
        // Narrows the row from both ends, first by blocks, then by single pixels. In a clear row,
        // begin reaches width and meets end there.
        while (found.begin + kBlock <= found.end && clear(found.begin))
            found.begin += kBlock;
        while (found.begin < found.end && row[found.begin] == 0)
            ++found.begin;
        while (found.end - kBlock >= found.begin && clear(found.end - kBlock))
            found.end -= kBlock;
        while (found.begin < found.end && row[found.end - 1] == 0)
            --found.end;
        // An empty run at the end, which stays if the row has no opaque pixel.
        found.solidBegin = found.solidEnd = found.end;
        // The longest run without holes
        for (int x = found.begin, start = x; x <= found.end; ++x) {
            // The loop also runs for x == found.end, which closes a run that reaches the end of
            // the visible part.
            while (x + kBlock <= found.end && solid(x))
                x += kBlock;
            if (x < found.end && row[x] >> 24 == 255) continue;
            if (x - start > found.solidEnd - found.solidBegin) {
                found.solidBegin = start;
                found.solidEnd = x;
            }
            start = x + 1;
            // After a hole, blocks without a single opaque pixel can't start a run and are passed
            // over.
            while (start + kBlock <= found.end && solidPixels(start) == 0)
                start += kBlock;
            // The loop's ++x brings x back to start.
            x = start - 1;
        }
        rows_.push_back(found);
    }
}

/// Grows from the middle up and down, as long as that costs little of the width.
void Raster::FindSolid() {
    const int middle = height / 2;
    const Row& row = RowAt(middle);
    // A row that would leave less than 7/8 of the middle row's run stops the growth in its
    // direction: from 80 pixels, at least 70 must remain. The limit holds for the total loss, as
    // the box narrows with each row it takes in.
    const int least = (row.solidEnd - row.solidBegin) * 7 / 8;
    solid_ = {row.solidBegin, middle, row.solidEnd, middle + 1};
    const auto grows = [&](int y) {
        const int begin = std::max(solid_.x0, RowAt(y).solidBegin), end = std::min(solid_.x1, RowAt(y).solidEnd);
        if (end - begin < least) return false;
        solid_.x0 = begin;
        solid_.x1 = end;
        return true;
    };
    while (solid_.y0 > 0 && grows(solid_.y0 - 1))
        --solid_.y0;
    while (solid_.y1 < height && grows(solid_.y1))
        ++solid_.y1;
}

void Raster::TintLetters(const std::vector<TextBlock::Glyph>& boxes, const std::array<Color, 4>& corners) {
    // For each line, a column's relative position within the nearest glyph.
    struct Line {
        double top, bottom;
        std::vector<std::uint32_t> shares;
        std::vector<double> distances;
    };
    std::vector<Line> lines;
    auto columns = std::size_t(width);
    constexpr std::uint32_t kKeep = 1000;  // the share for columns that stay as they are
    for (auto& box : boxes) {
        if (box.w <= 0) continue;
        // The glyph fills only the middle half of its line.
        Vec2 from = shape * Vec2{box.x, box.y + box.h * 0.25}, to = shape * Vec2{box.Right(), box.Top() - box.h * 0.25};
        // A box whose middle lies outside the last line starts a new one, so the boxes must come
        // line by line, from top to bottom.
        if (double middle = (from.y + to.y) / 2;
            lines.empty() || middle < lines.back().top || middle > lines.back().bottom)
            lines.push_back({from.y, to.y, std::vector<std::uint32_t>(columns), std::vector<double>(columns, 1e9)});
        for (std::size_t x = 0; x < columns; ++x) {
            // Measured from the pixel's centre; 0 for columns within the glyph. Columns between
            // two glyphs go to the nearer one, and on a tie to the earlier.
            double at = double(x) + left + 0.5, distance = std::max({from.x - at, at - to.x, 0.});
            if (distance >= lines.back().distances[x]) continue;
            lines.back().distances[x] = distance;
            // For a glyph from 10 to 30, the centre 15 gives 0.25 * 256 = 64. kKeep lies outside
            // the range from 0 to 256 that Mix takes, so it can't be mistaken for a share.
            lines.back().shares[x] =
                box.picture ? kKeep : std::uint32_t(std::clamp((at - from.x) / (to.x - from.x), 0., 1.) * 256);
        }
    }
    if (lines.empty()) return;
    std::array<Pixel, 4> color;
    std::transform(corners.begin(), corners.end(), color.begin(), [](auto& c) { return ToPixel(c); });
    auto line = lines.begin();
    for (int y = 0; y < height; ++y) {
        double at = y + top + 0.5;
        // Rows between two lines already belong to the next one; those below the last line stay
        // with it.
        while (std::next(line) != lines.end() && at > line->bottom)
            ++line;
        auto down = std::uint32_t(std::clamp((at - line->top) / (line->bottom - line->top), 0., 1.) * 256);
        // `down` is 0 at the top, where the colours run from color[1] to color[2], and 256 at the
        // bottom, where they run from color[0] to color[3].
        Pixel from = Mix(color[1], color[0], down), to = Mix(color[2], color[3], down);
        Row& row = rows_[std::size_t(y)];
        Pixel* pixels = pixels_.data() + std::size_t(y) * columns;
        for (int x = row.begin; x < row.end; ++x)
            if (auto share = line->shares[std::size_t(x)]; share != kKeep)
                pixels[x] = Multiply(pixels[x], Mix(from, to, share));
        // The colours may be translucent, so no pixel may count as opaque any more.
        row.solidBegin = row.solidEnd = row.end;
    }
    solid_ = {};
}

namespace {

constexpr std::size_t kMaxRastersPerDrawing = 4;
constexpr double kMaxPixelError = 0.2;
constexpr double kMaxRestingError = 0.01;       // less than what breathes moves in a frame
constexpr double kMaxRestingPixels = 16 << 20;  // what reaches far beyond the screen would take 256 MB in full size

struct Drawing {
    std::vector<std::unique_ptr<Raster>> rasters;
    Affine asked, askedBefore;               // the transforms requested in the last two frames
    std::uint64_t used = 0, usedBefore = 0;  // those frames
};

std::unordered_map<std::string, Drawing> drawings;
std::uint64_t frame = 0;
Rasters::Figures figures;
std::vector<std::unique_ptr<Raster>> replaced;  // in this frame, which may still draw them
std::vector<Rasters::Turned> turned;            // in this frame
std::vector<Pixel> spare;
std::uint64_t spareUsed = 0;  // the frame

/// Of its longer side: what is seen almost from its edge keeps its size.
double SizeOf(const Affine& shape) { return std::max(std::hypot(shape.a, shape.b), std::hypot(shape.c, shape.d)); }

/// Whether no point of the bounds would move by more than a part of a pixel.
bool NearlySame(const Affine& a, const Affine& b, const Area& bounds, double most = kMaxPixelError) {
    // No coordinate exceeds `reach`, so a point moves by at most the summed differences times it.
    // With a reach of 100, a difference of 0.001 in one factor moves points by up to 0.1 pixels:
    // the same for kMaxPixelError, but not at rest.
    double reach = std::max({std::abs(bounds.x), std::abs(bounds.y), std::abs(bounds.Right()), std::abs(bounds.Top())});
    return (std::abs(a.a - b.a) + std::abs(a.c - b.c)) * reach < most &&
           (std::abs(a.b - b.b) + std::abs(a.d - b.d)) * reach < most;
}

}  // namespace

void Rasters::BeginFrame() {
    ++frame;
    replaced.clear();
    turned.clear();
}

Rasters::Turned& Rasters::TurnedAs(const Raster& raster, const Affine& down) {
    const Affine shape{down.a, down.b, down.c, down.d, 0, 0};
    const auto found =
        std::ranges::find_if(turned, [&](auto& other) { return other.raster == raster.id && other.shape == shape; });
    // The reference holds only until another call adds an entry, as the vector may then move its
    // contents.
    return found != turned.end() ? *found : turned.emplace_back(raster.id, shape);
}

std::vector<Pixel>& Rasters::Spare() {
    spareUsed = frame;
    return spare;
}
Rasters::Figures Rasters::Now() { return figures; }

Rasters::Found Rasters::Get(const std::string& key, const Area& bounds, const Affine& shape, const Scales& scales,
                            const Draw& draw) {
    Drawing& drawing = drawings[key];
    // Only the first request in a frame moves the history on; a second one for the same key must
    // not pass for the frame before.
    if (drawing.used != frame) {
        drawing.usedBefore = drawing.used;
        drawing.askedBefore = drawing.asked;
    }
    drawing.used = frame;
    drawing.asked = shape;
    for (auto& raster : drawing.rasters)
        if (NearlySame(raster->shape, shape, bounds)) return {*raster, true};
    const double pixels = bounds.w * bounds.h * std::abs(shape.a * shape.d - shape.b * shape.c);
    // At rest means requested in the previous frame too, with almost this transform. Only then is
    // a raster made for the exact shape, so a moving drawing doesn't cost a new one in each frame.
    bool rests = drawing.usedBefore + 1 == frame && pixels < kMaxRestingPixels &&
                 NearlySame(drawing.askedBefore, shape, bounds, kMaxRestingError);
    Affine make = shape;
    if (!rests) {
        // It may be moving: take the raster that comes nearest in size, or start with one in the size where it will
        // probably rest.
        Raster* nearest = nullptr;
        // The distance is the logarithm of the ratio of sizes: 0.75 accepts rasters up to about
        // 2.1 times larger or smaller.
        double size = std::min(SizeOf(shape), scales.sharpest), distance = 0.75;
        for (auto& raster : drawing.rasters)
            if (double off = std::abs(std::log(std::max(size, 1e-6) / SizeOf(raster->shape))); off < distance) {
                distance = off;
                nearest = raster.get();
            }
        if (nearest) return {*nearest, false};
        // With a usual size of 2, a drawing first seen at 2.6 is made at 2, if `sharpest` allows.
        if (size > scales.usual * 0.5 && size < scales.usual * 1.5) size = std::min(scales.usual, scales.sharpest);
        make = {size, 0, 0, size, 0, 0};
    }
    if (drawing.rasters.size() >= kMaxRastersPerDrawing) {
        for (auto& old : drawing.rasters) {
            figures.bytes -= old->Bytes();
            --figures.count;
        }
        // Moved rather than destroyed, because references from earlier calls in this frame may
        // point to them. BeginFrame frees them, though the figures leave them out from now on.
        std::ranges::move(drawing.rasters, std::back_inserter(replaced));
        drawing.rasters.clear();
    }
    auto& made = drawing.rasters.emplace_back(std::make_unique<Raster>(bounds, make, draw));
    figures.bytes += made->Bytes();
    figures.madeBytes += made->Bytes();
    ++figures.count;
    ++figures.made;
    // Even a new raster is inexact if it was made upright in another size than requested.
    return {*made, NearlySame(make, shape, bounds)};
}

/// Has free memory touched in place of what new rasters have taken.
static void ReplaceWarmMemory(std::size_t mostBytes) {
    static std::size_t replaced = 0;
    // Waits until new rasters have taken more than a twentieth of the limit: 20 MB of 400. This
    // `replaced` is a count of bytes and hides the list of the same name; it advances only when
    // WarmMemory returns true, so otherwise the next call tries again.
    if (figures.madeBytes - replaced <= mostBytes / 20) return;
    if (WarmMemory(mostBytes, mostBytes / 5)) replaced = figures.madeBytes;
}

void WarmRasterMemory(int width, int height) {
    const std::size_t room = RoomForRasters(width, height);
    WarmMemory(room, room / 2);
}

void TrimRasters(std::size_t mostBytes) {
    if (mostBytes > 0) ReplaceWarmMemory(mostBytes);
    // The exchange gives the memory back, which clear() would not.
    if (spareUsed < frame) std::exchange(spare, {});
    if (figures.bytes <= mostBytes) return;
    std::vector<std::pair<std::uint64_t, const std::string*>> byAge;
    // Drawings used in this frame are spared, even if the total then stays above the limit. The
    // pointers to the keys stay valid while other entries are erased.
    for (auto& [key, drawing] : drawings)
        if (drawing.used < frame) byAge.emplace_back(drawing.used, &key);
    std::sort(byAge.begin(), byAge.end());
    for (auto& [used, key] : byAge) {
        if (figures.bytes <= mostBytes / 4 * 3) break;  // evicts a quarter, so that it isn't needed again at once
        auto found = drawings.find(*key);
        for (auto& raster : found->second.rasters) {
            figures.bytes -= raster->Bytes();
            --figures.count;
        }
        drawings.erase(found);
    }
}

}  // namespace engine
