#pragma once
#include "engine/draw/sprite.h"
#include "engine/draw/text.h"

typedef struct _cairo cairo_t;
typedef struct _cairo_surface cairo_surface_t;

namespace engine {

/// How a picture is put on the screen.
struct Paint {
    Color tint;           // multiplies; white leaves the picture as it is
    double grey = 0;      // 1 takes all colour out
    double dissolve = 0;  // 0 whole, 1 gone, with a ragged edge between
    Color dissolveEdge = Color::Hex(0xFFD24A);
    double shadow = 0;  // a soft one below, this wide
    bool keep_aspect = false;
    bool moves = false;  // all the time: an enlarged picture then gets no raster of its full size
    /// The direction in which `amount` fills. Radial runs clockwise from the top, RadialBack counterclockwise.
    enum class Fill { All, Right, Left, Up, Down, Radial, RadialBack };
    Fill fill = Fill::All;
    double amount = 1;
    std::array<Color, 4> corners{};  // for texts: lower left, upper left, upper right, lower right
    bool gradient = false;           // on: each letter shows the four corners' colours
};

/// Some pixels of a raster, from its upper left corner.
struct PixelBox {
    int x0 = 0, y0 = 0, x1 = 0, y1 = 0;
    bool Empty() const { return x0 >= x1 || y0 >= y1; }
    std::int64_t Size() const { return Empty() ? 0 : std::int64_t(x1 - x0) * (y1 - y0); }
    PixelBox operator&(const PixelBox& o) const {
        return {std::max(x0, o.x0), std::max(y0, o.y0), std::min(x1, o.x1), std::min(y1, o.y1)};
    }
    bool operator==(const PixelBox&) const = default;
};

/// One draw call: a hash of its content, and its area. Frames with the same steps look the same.
struct DrawingStep {
    std::uint64_t what;
    PixelBox where;
    bool operator==(const DrawingStep&) const = default;
};

/// Draws one frame, in layout units with y upwards; the view layer traverses the scene with it. Pictures, boxes and
/// texts are rasterised once for their size on the screen, then copied from the cache.
class Painter {
public:
    /// Pixels of a surface of that size; `scale` is pixels per layout unit at the identity.
    Painter(std::uint32_t* pixels, int width, int height, int strideBytes, double scale);
    /// Records the steps instead of drawing.
    Painter(std::vector<DrawingStep>& steps, int width, int height, double scale);
    /// Draws one region of the frame whose steps were just recorded.
    Painter(std::uint32_t* pixels, int width, int height, int strideBytes, double scale, const PixelBox& part);
    ~Painter();
    /// From here on, draws only inside these boxes. They must not overlap.
    void SetRegion(const std::vector<PixelBox>& region);
    /// From here on, collects the work on the pixels for DrawNow. That is much faster where drawings overlap.
    void DrawLater();
    void DrawNow();

    /// Layout (0, 0) lies in the middle of the raster. Save gives what RestoreTo needs to undo it and all later ones.
    std::size_t Save();
    void Restore();
    void RestoreTo(std::size_t saved);
    void Transform(const Affine& toParent);
    void Fade(double alpha);
    void Clip(const Area& area, double radius = 0);
    /// Fades out over `low` towards the area's left and lower edges, and over `high` towards the right and upper ones.
    void FadeEdges(const Area& area, Vec2 low, Vec2 high);
    const Affine& Space() const;  // from here to pixels
    double Alpha() const;
    bool Sees(const Area& area) const;  // whether any of it lies in the clip

    void Fill(const Area& area, Color color);
    void Picture(const Sprite& sprite, const Area& area, const Paint& paint = {});
    /// A house-style box by its name in look/styles.json: "popup", "card", "button.gold", "well", "pill", ...
    void Box(const std::string& style, const Area& area, const Paint& paint = {});
    void Text(const TextBlock& text, Vec2 upperLeft, const Paint& paint = {});
    /// A custom drawing, cached by key and size. `draw` works in layout units from the area's upper left corner, y
    /// down, and may exceed the area by `margin`.
    void Cached(const std::string& key, const Area& area, double margin, const std::function<void(cairo_t*)>& draw,
                const Paint& paint = {});
    /// Drawn anew each frame, y down from the area's upper left corner. For small moving things only.
    void Direct(const Area& area, const std::function<void(cairo_t*)>& draw);

private:
    void ClipAmount(const Area& area, double margin, const Paint& paint);
    void Cached(const std::string& key, const Area& area, double margin, const std::function<void(cairo_t*)>& draw,
                const Paint& paint, double extra, double sharpest = HUGE_VAL);
    struct State;
    std::unique_ptr<State> state_;
};

/// Evicts the least recently used rasters down to a memory limit; called once a frame.
void TrimRasters(std::size_t mostBytes);
/// Has the memory touched that the first pages will draw into; called once a screen's size is known.
void WarmRasterMemory(int width, int height);
/// The raster cache's limit: twenty screens of pixels. One match uses about fourteen.
constexpr std::size_t RoomForRasters(int width, int height) {
    return 20 * std::size_t(width) * std::size_t(height) * 4;
}

}  // namespace engine
