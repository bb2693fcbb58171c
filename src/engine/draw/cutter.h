#pragma once
#include "engine/draw/pixels.h"
#include "engine/kernel/geometry.h"

namespace engine {

/// What cuts a drawing other than an upright rectangle: a rounded or turned area, or a slice of a circle.
class Cutter {
public:
    /// `space` turns the area's layout units into pixels.
    static Cutter Rounded(const Area& area, double radius, const Affine& space);
    /// A slice round the area's centre, from the top, with the clock (or against it); `share` of the full turn.
    static Cutter Slice(const Area& area, double share, bool with_clock, const Affine& space);

    /// Where a row may show anything, and within that the pixels that are surely whole.
    struct Span {
        int first, whole_first, whole_last, last;
        Span operator&(const Span& o) const {
            return {std::max(first, o.first), std::max(whole_first, o.whole_first), std::min(whole_last, o.whole_last),
                    std::min(last, o.last)};
        }
    };
    Span At(int y) const;
    /// Multiplies the coverage of the pixels from x on.
    void Cover(int x, int y, std::uint8_t* cover, int count) const;

private:
    double Distance(Vec2 at) const;  // from the edge, in pixels; below 0 inside
    Affine toLocal_;                 // pixels to units, (0, 0) in the middle
    Vec2 half_;
    double radius_ = 0, unit_ = 1;  // pixels per unit
    bool upright_ = false, slice_ = false;
    Vec2 start_, end_;   // normals of a slice's edges
    bool wide_ = false;  // more than half a turn
};

}  // namespace engine
