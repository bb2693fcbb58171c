#pragma once
#include "engine/draw/pixels.h"
#include "engine/kernel/geometry.h"

namespace engine {

/// A clip shape other than an axis-aligned rectangle: a rounded or rotated area, a sector of a circle, or an area that
/// fades out towards its edges.
class Cutter {
public:
    /// `space` turns the area's layout units into pixels.
    static Cutter Rounded(const Area& area, double radius, const Affine& space);
    /// A sector around the area's centre, starting at the top; `share` is the fraction of a full turn.
    static Cutter Slice(const Area& area, double share, bool clockwise, const Affine& space);
    /// Fades out over `low` towards the left and lower edges, and over `high` towards the right and upper ones. The
    /// space must be upright.
    static Cutter Faded(const Area& area, Vec2 low, Vec2 high, const Affine& space);

    /// The pixels of a row that may be visible, and among them those that are fully covered.
    struct Span {
        int first, wholeFirst, wholeLast, last;
        std::uint8_t share = 255;  // of the whole row that is seen
        Span operator&(const Span& o) const {
            return {std::max(first, o.first), std::max(wholeFirst, o.wholeFirst), std::min(wholeLast, o.wholeLast),
                    std::min(last, o.last), std::uint8_t(share * o.share / 255)};
        }
    };
    Span At(int y) const;
    /// Whether it changes none of the pixels in these columns and rows.
    bool Spares(int firstColumn, int firstRow, int endColumn, int endRow) const;
    /// Multiplies the coverage of the pixels from x on.
    void Cover(int x, int y, std::uint8_t* cover, int count) const;

private:
    double ShareAt(Vec2 at) const;   // without that of the row
    double Distance(Vec2 at) const;  // from the edge, in pixels; below 0 inside
    Affine toLocal_;                 // pixels to units, (0, 0) in the middle
    Vec2 half_;
    double radius_ = 0, unit_ = 1;  // pixels per unit
    bool upright_ = false, slice_ = false;
    Vec2 start_, end_;   // normals of a slice's edges
    bool wide_ = false;  // more than half a turn
    bool fades_ = false;
    Vec2 low_, high_;  // how far it fades, in units
};

}  // namespace engine
