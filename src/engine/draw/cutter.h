#pragma once
#include "engine/draw/pixels.h"
#include "engine/kernel/geometry.h"

namespace engine {

/// A clip shape other than an axis-aligned rectangle: a rounded or rotated area, or a sector of a circle.
class Cutter {
public:
    /// `space` turns the area's layout units into pixels.
    static Cutter Rounded(const Area& area, double radius, const Affine& space);
    /// A sector around the area's centre, starting at the top; `share` is the fraction of a full turn.
    static Cutter Slice(const Area& area, double share, bool clockwise, const Affine& space);

    /// The pixels of a row that may be visible, and among them those that are fully covered.
    struct Span {
        int first, wholeFirst, wholeLast, last;
        Span operator&(const Span& o) const {
            return {std::max(first, o.first), std::max(wholeFirst, o.wholeFirst), std::min(wholeLast, o.wholeLast),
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
