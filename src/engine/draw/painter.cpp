/*
 * Turns draw calls in layout units into pixels, or into recorded steps that stand for them. A
 * stack of levels holds the space, the opacity and the clip, and calls read the topmost. Most
 * drawings pass through Cached, which fetches a raster from Rasters, and DrawRaster, which copies
 * it if it fits pixel by pixel and otherwise samples it. Their rows go to RowWork, to be done at
 * once or, after DrawLater, in DrawNow. While recording, the same path ends at RecordStep, which
 * notes a hash and a box and touches no pixels.
 */
#include "engine/draw/painter.h"

#include <cairo.h>

#include <cstring>
#include <deque>
#include <span>

#include "engine/draw/cutter.h"
#include "engine/draw/effects.h"
#include "engine/draw/moving_texture.h"
#include "engine/draw/opaque_areas.h"
#include "engine/draw/raster.h"
#include "engine/draw/row_painter.h"
#include "engine/draw/row_work.h"
#include "engine/draw/style.h"

namespace engine {
namespace {

/// A raster's cache key: the bytes of everything that it depends on.
class RasterKey {
public:
    // All keys of a thread share one string, which spares allocations. A new key wipes the one
    // before, so finish and copy a key before starting another.
    explicit RasterKey(char kind) { text_.assign(1, kind); }
    template <class T> requires std::is_arithmetic_v<T>
    RasterKey& operator<<(T value) {
        text_.append(reinterpret_cast<const char*>(&value), sizeof value);
        return *this;
    }
    // The length goes first, or `ab` and `c` would give the same key as `a` and `bc`.
    RasterKey& operator<<(std::string_view text) {
        *this << text.size();
        text_.append(text);
        return *this;
    }
    RasterKey& operator<<(Vec2 size) {
        // In steps of 1/64 unit, so that the rounding errors of a layout don't make a new raster:
        // 10.004 and 10 both give 640.
        return *this << std::int32_t(std::lround(size.x * 64)) << std::int32_t(std::lround(size.y * 64));
    }
    const std::string& Text() const { return text_; }

private:
    static thread_local std::string text_;
};
thread_local std::string RasterKey::text_;

using Bounds = PixelBox;

// Three blur rounds of half the width reach 1.5 widths, and the shadow lies 0.6 lower, which makes
// 2.1 before rounding to pixels.
constexpr double kShadowReach = 2.5;  // how far a shadow extends, in multiples of its width

constexpr double kLargestWhole = 4096, kTileSide = 2048;  // pixels; what is larger is drawn in tiles

std::vector<PixelBox> opaqueAreas;

}  // namespace

void OpaqueAreas::Note(const PixelBox& area) {
    constexpr std::int64_t kLeastPixels = 60000;
    if (area.Size() >= kLeastPixels) opaqueAreas.push_back(area);
}
std::vector<PixelBox> OpaqueAreas::Take() { return std::exchange(opaqueAreas, {}); }

struct Painter::State {
    /// A column that is repeated `count` times: boxes are rasterised narrow and stretched to their width.
    struct Repeat {
        double column = 0, count = 0;
    };
    // Save copies the topmost level. The cutters of all levels lie in one list, and a level counts
    // the first `cutters` of them, so those of its parents come along.
    struct Level {
        Affine space;
        double alpha = 1;
        Bounds box;               // pixels that may be drawn on
        std::size_t cutters = 0;  // how many of them count
        std::uint64_t cutBy = 0;  // their hash
    };

    RowPainter rows;
    int width, height;
    double scale = 1;
    std::vector<Level> levels;
    std::vector<Cutter> cutters;
    std::vector<DrawingStep>* steps = nullptr;  // if set, steps are recorded and not drawn
    std::vector<Bounds> region;                 // boxes that don't overlap; only they are drawn on
    RowWork work;
    bool drawsLater = false;
    // A deque leaves its elements in place as it grows, so queued rows can go on using them.
    std::deque<Raster> tinted;  // until they are drawn

    /// While recording, adds a step that hashes the values and the clip, and returns true.
    template <class... T> bool RecordStep(const Bounds& part, T... values) {
        // An empty part adds no step, yet the caller still hears that it is recording and must not
        // draw.
        if (steps && !part.Empty()) steps->push_back({Hash(Current().cutBy, values...), part});
        return steps;
    }
    void NoteCover(const Bounds& area) {
        // A cutter could let what lies below show through, so an area counts only where none
        // changes it.
        if (steps && !IsCut(Current().box & area)) OpaqueAreas::Note(Current().box & area);
    }
    // The order of the values matters. Each may have up to 8 bytes, the room that the copy below
    // has.
    template <class... T> static std::uint64_t Hash(std::uint64_t stamp, T... values) {
        auto add = [&](auto value) {
            std::uint64_t bits = 0;
            std::memcpy(&bits, &value, sizeof value);
            stamp = (stamp ^ bits) * 0x9E3779B97F4A7C15;
            stamp ^= stamp >> 32;
        };
        (add(values), ...);
        return stamp;
    }
    template <class... T> void AddCutter(const Cutter& cutter, const Area& area, T... shape) {
        const Affine& s = Current().space;
        // The space belongs in it, as the same shape cuts other pixels once it has moved.
        Current().cutBy = Hash(Current().cutBy, area.x, area.y, area.w, area.h, shape..., s.a, s.b, s.c, s.d, s.x, s.y);
        // Must land right behind the level's other cutters, which holds because Restore trims the
        // list.
        cutters.push_back(cutter);
        ++Current().cutters;
    }

    /// Draws the columns of each row in the box that lie in the region, now or with all others.
    void DrawRows(const Bounds& box, int weight, RowWork::DrawColumns draw) {
        work.Add(region, box, weight, std::move(draw));
        if (!drawsLater) DrawNow();
    }
    void DrawNow() {
        work.DoAll();
        tinted.clear();
    }
    /// The cutters that count and change any of these pixels. Most of what a list shows lies far from its edges.
    std::vector<Cutter> CutsOf(const Bounds& box) {
        std::vector<Cutter> cuts;
        if (box.Empty()) return cuts;
        for (const Cutter& cutter : std::span(cutters).first(Current().cutters))
            if (!cutter.Spares(box.x0, box.y0, box.x1, box.y1)) cuts.push_back(cutter);
        return cuts;
    }
    bool IsCut(const Bounds& box) { return !CutsOf(box).empty(); }

    void SetSpace(const Bounds& seen) {
        // The origin is the middle and y points up: at scale 2 in 200 x 100 pixels, (10, 10) lands
        // on (120, 30).
        levels = {{.space = {scale, 0, 0, -scale, width / 2., height / 2.}, .box = seen}};
        region = {seen};
    }
    Level& Current() { return levels.back(); }

    /// The pixels that an area covers, rounded to the nearest edges or outwards.
    Bounds PixelsOf(const Area& area, bool outwards) { return PixelsOf(area, outwards, Current().space); }
    static Bounds PixelsOf(const Area& area, bool outwards, const Affine& space) {
        double x0 = 1e9, y0 = 1e9, x1 = -1e9, y1 = -1e9;
        for (Vec2 corner :
             {Vec2{area.x, area.y}, {area.Right(), area.y}, {area.x, area.Top()}, {area.Right(), area.Top()}}) {
            Vec2 at = space * corner;
            x0 = std::min(x0, at.x);
            x1 = std::max(x1, at.x);
            y0 = std::min(y0, at.y);
            y1 = std::max(y1, at.y);
        }
        if (outwards) return {ToInt(std::floor(x0)), ToInt(std::floor(y0)), ToInt(std::ceil(x1)), ToInt(std::ceil(y1))};
        // Areas that share an edge round it alike, so neither a gap nor an overlap appears: an
        // edge at 10.4 is 10 for both.
        return {ToInt(std::round(x0)), ToInt(std::round(y0)), ToInt(std::round(x1)), ToInt(std::round(y1))};
    }
    /// The pixels that a picture of the area may change: it is put on whole pixels, and so may reach the next ones.
    static Bounds ReachOf(const Area& area, const Affine& space) {
        const Bounds covered = PixelsOf(area, true, space);
        return {covered.x0 - 1, covered.y0 - 1, covered.x1 + 1, covered.y1 + 1};
    }
    bool IsAxisAligned() { return Current().space.b == 0 && Current().space.c == 0; }

    /// A raster as it is, with its origin on a whole pixel. One column may be repeated.
    void Copy(const Raster& raster, int x, int y, const Repeat& repeat, Pixel factor) {
        x += raster.left;
        y += raster.top;
        int column = repeat.count > 0 ? int(std::lround(repeat.column)) : 0, extra = int(std::lround(repeat.count));
        Bounds part = Current().box & Bounds{x, y, x + raster.width + extra, y + raster.height};
        if (RecordStep(part, raster.id, x, y, column, extra, factor)) {
            const Bounds& solid = raster.Solid();
            // The repeated column must be opaque itself. If the solid part goes from 4 to 36 and
            // column 20 is repeated 60 times, 4 to 96 is covered.
            const bool stretches = extra == 0 || (solid.x0 <= column && column < solid.x1);
            if (factor == kFull && stretches)
                NoteCover({x + solid.x0, y + solid.y0, x + solid.x1 + extra, y + solid.y1});
            return;
        }
        const RowPainter::Copied copied{raster, x, y, column, extra};
        // Takes the cuts by value: with DrawLater, the level and its cutters may be gone when the
        // row is drawn.
        DrawRows(part, 1, [this, copied, factor, cuts = CutsOf(part)](int row, int begin, int end) {
            rows.Draw({row, begin, end}, copied, {cuts, factor});
        });
    }

    /// A raster turned or scaled: `toRaster` gives the place in it for a pixel of the target.
    void Sample(const Raster& raster, const Affine& toRaster, const Bounds& around, const Repeat& repeat,
                Pixel factor) {
        const Bounds part = Current().box & around;
        const Affine& t = toRaster;
        if (RecordStep(part, raster.id, t.a, t.b, t.c, t.d, t.x, t.y, repeat.column, repeat.count, factor)) return;

        constexpr int kWeight = 8;
        const RowPainter::Sampled sampled(raster, toRaster, repeat.column, repeat.count);
        DrawRows(part, kWeight, [this, sampled, factor, cuts = CutsOf(part)](int row, int begin, int end) {
            rows.Draw({row, begin, end}, sampled, {cuts, factor});
        });
    }

    /// From an area's upper left corner, y down, to pixels.
    Affine TopLeftSpace(const Area& area) {
        Affine space = Current().space * Affine::Move({area.x, area.Top()});
        // Flips the y axis: a drawing's rows run downwards from its upper left corner.
        space.c = -space.c;
        space.d = -space.d;
        return space;
    }
    static std::unique_ptr<Raster> SampleAll(const Raster& raster, const Area& bounds, const Affine& shape) {
        return std::make_unique<Raster>(bounds, shape, [&](cairo_t* cairo) {
            cairo_surface_t* surface = cairo_get_target(cairo);
            const int width = cairo_image_surface_get_width(surface), height = cairo_image_surface_get_height(surface);
            // A painter state of its own whose target is the new raster. It neither records nor
            // waits, so the rows are finished before it goes.
            State target{.rows = {reinterpret_cast<Pixel*>(cairo_image_surface_get_data(surface)), width},
                         .width = width,
                         .height = height};
            target.region = {{1, 1, width - 1, height - 1}};
            target.levels.push_back({.box = target.region.front()});
            cairo_matrix_t space;
            cairo_get_matrix(cairo, &space);
            const Affine toRaster =
                raster.FromUnits() * Affine{space.xx, space.yx, space.xy, space.yy, space.x0, space.y0}.Inverse();
            target.Sample(raster, toRaster, target.Current().box, {}, kFull);
        });
    }

    /// `middle` and `extra`, in units, say where a drawing repeats itself and by how much.
    void DrawRaster(const Rasters::Found& found, const Affine& down, const Area& bounds, Pixel factor,
                    double middle = 0, double extra = 0) {
        const Raster& raster = found.raster;
        double scale = std::hypot(raster.shape.a, raster.shape.b);
        // From units to the raster's columns: a middle of 10 at scale 2, with the raster starting
        // at -4, is column 24.
        Repeat repeat{middle * scale - raster.left, extra * scale};
        if (found.exact) return Copy(raster, ToInt(std::round(down.x)), ToInt(std::round(down.y)), repeat, factor);
        if (down.b != 0 && extra == 0) {
            // Sampling costs more than copying. Recording counts how often a raster is shown at
            // the same turn, and from two uses on it is sampled once, into a raster that is then
            // copied.
            Rasters::Turned& same = Rasters::TurnedAs(raster, down);
            if (steps) ++same.uses;
            if (!steps && same.uses > 1) {
                if (!same.sampled) same.sampled = SampleAll(raster, bounds, same.shape);
                return Copy(*same.sampled, ToInt(std::round(down.x)), ToInt(std::round(down.y)), {}, factor);
            }
        }
        const Affine toRaster = raster.FromUnits() * down.Inverse();
        Sample(raster, toRaster, ReachOf({bounds.x, bounds.y, bounds.w + extra, bounds.h}, down), repeat, factor);
    }

    /// Makes only the tiles that are in sight. They meet on whole pixels.
    void DrawTiles(const std::string& key, const Area& area, const Area& bounds, const Rasters::Draw& draw,
                   Pixel factor) {
        const Affine down = TopLeftSpace(area);
        const double side = kTileSide / scale;
        // Starts on a whole pixel, and a side is 2048 of them, so the next tiles do too: at scale
        // 2 a side is 1024 units.
        for (double y = std::floor(bounds.y * scale) / scale; y < bounds.Top(); y += side)
            for (double x = std::floor(bounds.x * scale) / scale; x < bounds.Right(); x += side) {
                const Area tile{x, y, std::min(side, bounds.Right() - x), std::min(side, bounds.Top() - y)};
                if ((Current().box & ReachOf(tile, down)).Empty()) continue;
                const std::string name = (RasterKey('s') << key << Vec2{x, y}).Text();
                DrawRaster(Rasters::Get(name, tile, down, {scale}, draw), down, tile, factor);
            }
    }
};

Painter::Painter(std::uint32_t* pixels, int width, int height, int strideBytes, double scale)
    : state_(new State{.rows = {pixels, strideBytes / 4}, .width = width, .height = height, .scale = scale}) {
    state_->SetSpace({0, 0, width, height});
    Rasters::BeginFrame();
}
// Has no pixels to draw on. That works because the drawing paths ask RecordStep before they reach
// them.
Painter::Painter(std::vector<DrawingStep>& steps, int width, int height, double scale)
    : Painter(nullptr, width, height, 0, scale) {
    state_->steps = &steps;
}
// Unlike the others, this one starts no new frame in Rasters.
Painter::Painter(std::uint32_t* pixels, int width, int height, int strideBytes, double scale, const PixelBox& part)
    : state_(new State{.rows = {pixels, strideBytes / 4}, .width = width, .height = height, .scale = scale}) {
    state_->SetSpace(part & Bounds{0, 0, width, height});
}
Painter::~Painter() = default;
void Painter::SetRegion(const std::vector<PixelBox>& region) { state_->region = region; }
// From here on, pixels change only in DrawNow, which Direct calls too.
void Painter::DrawLater() { state_->drawsLater = true; }
void Painter::DrawNow() { state_->DrawNow(); }

std::size_t Painter::Save() {
    state_->levels.push_back(state_->Current());
    // The number of levels before the push, which RestoreTo goes back to: 1 for the first Save.
    return state_->levels.size() - 1;
}
void Painter::Restore() {
    if (state_->levels.size() == 1) throw std::logic_error("Painter::Restore without a Save");
    state_->levels.pop_back();
    // Drops the cutters that the level had added, or the parent's next one would land behind them
    // and a wrong one would count.
    state_->cutters.erase(state_->cutters.begin() + std::ptrdiff_t(state_->Current().cutters), state_->cutters.end());
}
void Painter::RestoreTo(std::size_t saved) {
    while (state_->levels.size() > saved)
        Restore();
}
// The new transform is applied first and the space so far after it. The clip stays, as it is in
// pixels.
void Painter::Transform(const Affine& toParent) { state_->Current().space = state_->Current().space * toParent; }
void Painter::Fade(double alpha) { state_->Current().alpha *= std::clamp(alpha, 0., 1.); }
const Affine& Painter::Space() const { return state_->Current().space; }
double Painter::Alpha() const { return state_->Current().alpha; }

void Painter::Clip(const Area& area, double radius) {
    auto& now = state_->Current();
    bool plain = state_->IsAxisAligned() && radius <= 0;
    // A plain clip ends on rounded pixels. Any other takes in each pixel that it touches, and
    // leaves those at its edge to the cutter.
    now.box = now.box & state_->PixelsOf(area, !plain);
    if (plain) return;
    state_->AddCutter(Cutter::Rounded(area, radius, now.space), area, radius);
}

void Painter::FadeEdges(const Area& area, Vec2 low, Vec2 high) {
    if (!state_->IsAxisAligned() || (low == Vec2{} && high == Vec2{})) return;
    state_->AddCutter(Cutter::Faded(area, low, high, Space()), area, low.x, low.y, high.x, high.y);
}

bool Painter::Sees(const Area& area) const {
    // Ignores the cutters and takes in a border of pixels, so it may say yes for what won't show.
    // The drawing is then merely in vain.
    return state_->Current().alpha > 0 && !(state_->Current().box & state_->ReachOf(area, Space())).Empty();
}

void Painter::Fill(const Area& area, Color color) {
    auto& now = state_->Current();
    Pixel pixel = ToPixel(color, now.alpha);
    if (pixel >> 24 == 0) return;
    const Bounds part = now.box & state_->PixelsOf(area, false);
    if (!state_->IsAxisAligned() || state_->IsCut(part))
        return Cached("fill", area, 0,
                      [&](cairo_t* cairo) {
                          // White, so that one raster serves all colours through the tint.
                          cairo_set_source_rgb(cairo, 1, 1, 1);
                          cairo_rectangle(cairo, 0, 0, area.w, area.h);  // turned, it is less than the raster
                          cairo_fill(cairo);
                      },
                      {.tint = color});
    if (state_->RecordStep(part, pixel)) {
        if (pixel >> 24 == 255) state_->NoteCover(part);
        return;
    }
    state_->DrawRows(
        part, 1, [rows = state_->rows, pixel](int row, int begin, int end) { rows.Fill({row, begin, end}, pixel); });
}

/// Leaves only the part of an area, and of what reaches over it, that an amount shows.
void Painter::ClipAmount(const Area& area, double margin, const Paint& paint) {
    // The margin goes to the side where the filling starts, so the cut lies right at the amount:
    // from 0 to 100 with a margin of 10, an amount of 0.3 filled to the right shows -10 to 30.
    double w = area.w * paint.amount + margin, h = area.h * paint.amount + margin;
    Area all = area.Grown(margin);
    switch (paint.fill) {
    case Paint::Fill::Right: return Clip({all.x, all.y, w, all.h});
    case Paint::Fill::Left: return Clip({all.Right() - w, all.y, w, all.h});
    case Paint::Fill::Up: return Clip({all.x, all.y, all.w, h});
    case Paint::Fill::Down: return Clip({all.x, all.Top() - h, all.w, h});
    default: {
        const bool clockwise = paint.fill == Paint::Fill::Radial;
        // The two directions hash apart: 0.3 gives -0.3 clockwise and -2.3 the other way.
        state_->AddCutter(Cutter::Slice(area, paint.amount, clockwise, Space()), area,
                          clockwise ? -paint.amount : -2 - paint.amount);
    }
    }
}

void Painter::Cached(const std::string& key, const Area& area, double margin, const std::function<void(cairo_t*)>& draw,
                     const Paint& paint) {
    Cached(key, area, margin, draw, paint, 0);
}

// Looks a drawing up by key, size and effects and puts its raster in place. The raster lacks
// `extra` of the width, which DrawRaster makes up by repeating the column in its middle.
void Painter::Cached(const std::string& key, const Area& area, double margin, const std::function<void(cairo_t*)>& draw,
                     const Paint& paint, double extra, double sharpest) {
    margin += paint.shadow * kShadowReach;
    if (paint.fill != Paint::Fill::All && paint.amount < 1) {
        if (!(paint.amount > 0)) return;
        Paint whole = paint;
        // Fill::All ends the recursion, and the shadow's margin is taken off again below because
        // the inner call adds its own.
        whole.fill = Paint::Fill::All;
        Save();
        ClipAmount(area, margin, paint);
        Cached(key, area, margin - paint.shadow * kShadowReach, draw, whole, extra, sharpest);
        return Restore();
    }
    Pixel factor = ToPixel(paint.tint, Alpha());
    if (factor >> 24 == 0 || !(area.w > 0 && area.h > 0) || !Sees(area.Grown(margin))) return;
    Affine down = state_->TopLeftSpace(area);
    // A flattened space has no inverse, which sampling needs.
    if (down.a * down.d == down.b * down.c) return;
    Vec2 size{area.w - extra, area.h};
    Area bounds = Area{0, 0, size.x, size.y}.Grown(margin);
    const Rasters::Scales scales{state_->scale, sharpest};
    Effects effects(paint);
    // Effects need the whole picture, since a shadow would break at the tiles' edges, and a
    // stretched raster has a column to repeat. Otherwise 3000 units at scale 2 are 6000 pixels and
    // go into tiles.
    if (std::max(size.x, size.y) * state_->scale > kLargestWhole && extra == 0 && effects.None())
        return state_->DrawTiles(key, area, bounds, draw, factor);
    auto found = effects.None() ? Rasters::Get((RasterKey('c') << key << size).Text(), bounds, down, scales, draw)
                                : Rasters::Get((RasterKey('e') << key << size << effects.Bits()).Text(), bounds, down,
                                               scales, [&](cairo_t* cairo) {
                                                   draw(cairo);
                                                   effects.Apply(cairo);
                                               });
    state_->DrawRaster(found, down, bounds, factor, size.x / 2, extra);
}

void Painter::Direct(const Area& area, const std::function<void(cairo_t*)>& draw) {
    constexpr double kMargin = 4;
    Pixel factor = ToPixel(kWhite, Alpha());
    if (factor >> 24 == 0 || !Sees(area.Grown(kMargin))) return;
    // A fresh number makes the hash differ each time, as nothing here tells whether the drawing
    // has changed.
    if (state_->RecordStep(state_->Current().box & state_->PixelsOf(area.Grown(kMargin), true), ++Raster::count))
        return;
    Affine down = state_->TopLeftSpace(area);
    Area bounds = Area{0, 0, area.w, area.h}.Grown(kMargin);
    std::vector<Pixel>& spare = Rasters::Spare();
    Raster raster(bounds, down, draw, std::move(spare));
    state_->DrawRaster({raster, true}, down, bounds, factor);
    // Also draws what was queued, to keep the order. It must be done before the raster's memory
    // goes back to the spare one.
    state_->DrawNow();
    spare = std::move(raster).TakeMemory();
}

void Painter::Box(const std::string& name, const Area& area, const Paint& paint) {
    const BoxStyle& style = HouseBox(name);
    if (style.Flat() && paint.fill == Paint::Fill::All) return Fill(area, style.fill[0] * paint.tint);
    // All boxes of one height share a raster that is as narrow as its corners and its shadow allow. Its edges lie on
    // whole pixels.
    double scale = state_->scale, height = std::max(std::round(area.h * scale), 1.) / scale,
           least = std::ceil(style.LeastWidth() * scale) / scale;
    // Only a box whose middle looks the same all along can be stretched, which stars, dissolving
    // and a shadow rule out, as does a turned or mirrored space. If 40 units are the least, a box
    // of 300 gets a raster of 40 and 260 extra.
    bool narrow = area.w > least && state_->IsAxisAligned() && Space().a > 0 && !style.stars && paint.dissolve == 0 &&
                  paint.shadow == 0;
    double width = narrow ? least : area.w;
    Cached(
        "box " + name, {area.x, area.Top() - height, area.w, height}, style.Margin(),
        [&](cairo_t* cairo) { style.Draw(cairo, width, height); }, paint, area.w - width);
}

void Painter::Picture(const Sprite& sprite, const Area& area, const Paint& paint) {
    if (!sprite || !(area.w > 0 && area.h > 0)) return;
    // A source is asked only when its picture is in sight. The frame then goes through again under
    // its own texture's Id.
    if (FrameSource* source = FrameSourceOf(sprite.texture); source && Sees(area)) {
        Sprite frame = sprite;
        frame.texture = source->FrameToDraw();
        return Picture(frame, area, paint);
    }
    Area place = area;
    if (Vec2 size = sprite.Size(); paint.keep_aspect && size.x > 0 && size.y > 0) {
        double scale = std::min(area.w / size.x, area.h / size.y);
        place = {area.x + (area.w - size.x * scale) / 2, area.y + (area.h - size.y * scale) / 2, size.x * scale,
                 size.y * scale};
    }
    std::string key =
        (RasterKey('p') << sprite.texture->Id() << sprite.part.x << sprite.part.y << sprite.part.w << sprite.part.h
                        << sprite.left << sprite.bottom << sprite.right << sprite.top << sprite.pixelsPerUnit)
            .Text();
    // The sprite's own pixels per unit of its place: 100 units of 2 pixels, shown 50 wide, give 4.
    const double sharpest = paint.moves ? sprite.Size().x * sprite.pixelsPerUnit / place.w : HUGE_VAL;
    Cached(key, place, 0, [&](cairo_t* cairo) { DrawSprite(cairo, sprite, place.w, place.h); }, paint, 0, sharpest);
}

void Painter::Text(const TextBlock& text, Vec2 upperLeft, const Paint& paint) {
    Area ink = text.Ink();  // y down
    if (!(ink.w > 0 && ink.h > 0)) return;
    // Ink counts y downwards and the area upwards: from 100, ink at 5 with a height of 20 lies
    // between 75 and 95.
    Area area{upperLeft.x + ink.x, upperLeft.y - ink.Top(), ink.w, ink.h};
    auto draw = [&](TextBlock::Layer layer) {
        return [&, layer](cairo_t* cairo) {
            cairo_translate(cairo, -ink.x, -ink.y);
            text.Draw(cairo, layer);
        };
    };
    auto key = [&](char layer) { return (RasterKey(layer) << text.Id()).Text(); };
    if (!paint.gradient) return Cached(key('t'), area, 0, draw(TextBlock::Layer::All), paint);

    // The gradient may change every frame, so the letters are cached without it.
    Cached(key('u'), area, 0, draw(TextBlock::Layer::Under), paint);
    Affine down = state_->TopLeftSpace(area);
    Pixel factor = ToPixel(paint.tint, Alpha());
    // The checks that Cached makes, repeated because the letters bypass it.
    if (factor >> 24 == 0 || !Sees(area) || down.a * down.d == down.b * down.c) return;
    Area bounds{0, 0, ink.w, ink.h};
    auto letters = Rasters::Get(key('l'), bounds, down, {state_->scale}, draw(TextBlock::Layer::Letters));
    std::uint64_t colors = 0;
    for (auto& corner : paint.corners)
        colors = State::Hash(colors, corner.r, corner.g, corner.b, corner.a);
    if (state_->steps) {  // which don't need the tinted pixels
        Save();
        // The cached letters have one id whatever the gradient, so the colours enter the step
        // through the clip's hash, and Restore takes them out.
        state_->Current().cutBy = State::Hash(state_->Current().cutBy, colors);
        state_->DrawRaster(letters, down, bounds, factor);
        return Restore();
    }
    auto boxes = text.Glyphs();
    for (auto& box : boxes) {
        box.x -= ink.x;
        box.y -= ink.y;
    }
    // A copy, as the cached letters must stay untinted for the next gradient. Its id must change
    // with its pixels.
    Raster& tinted = state_->tinted.emplace_back(letters.raster);
    tinted.TintLetters(boxes, paint.corners);
    tinted.id = State::Hash(tinted.id, colors);
    // Unless drawing waits, this ends in DrawNow, which destroys `tinted`: don't use it
    // afterwards.
    state_->DrawRaster({tinted, letters.exact}, down, bounds, factor);
}

}  // namespace engine
