/*
 * Computes how much of each pixel remains when a drawing is cut to a rounded rectangle, a slice or
 * a rectangle with fading edges. The factories store the shape around its own middle, with a
 * transform from pixels to that space. ShareAt answers for one point and At for a whole row; Cover
 * and Spares build on them.
 */
#include "engine/draw/cutter.h"

namespace engine {
namespace {

/// How much is seen at a distance from an edge towards which all fades out over `width`.
double FadedShare(double distance, double width) {
    if (distance >= width) return 1;
    const double way = std::max(distance, 0.) / width;
    // A smooth step: a quarter of the way gives 0.156, half gives 0.5.
    return way * way * (3 - 2 * way);
}

}  // namespace

Cutter Cutter::Rounded(const Area& area, double radius, const Affine& space) {
    Cutter cutter;
    // Pixels for one local unit, averaged over both axes: scales of 2 and 8 give 4.
    cutter.unit_ = std::sqrt(std::abs(space.a * space.d - space.b * space.c));
    cutter.toLocal_ = (space * Affine::Move(area.Center())).Inverse();
    cutter.half_ = area.Size() * 0.5;
    // An area of 100 by 40 limits the radius to 20.
    cutter.radius_ = std::clamp(radius, 0., std::min(cutter.half_.x, cutter.half_.y));
    cutter.upright_ = space.b == 0 && space.c == 0 && space.a > 0;
    return cutter;
}

Cutter Cutter::Slice(const Area& area, double share, bool clockwise, const Affine& space) {
    Cutter cutter = Rounded(area, 0, space);
    double angle = std::clamp(share, 0., 1.) * 2 * M_PI, side = clockwise ? 1 : -1;
    cutter.slice_ = true;
    cutter.upright_ = false;
    cutter.wide_ = angle > M_PI;
    // start_ and end_ point into the slice, at right angles to its two edges. A clockwise quarter
    // has (1, 0) and (0, 1) and keeps points where x and y are positive. The area gives only the
    // middle, no outer bound.
    cutter.start_ = {side, 0};
    cutter.end_ = {-side * std::cos(angle), std::sin(angle)};
    return cutter;
}

Cutter Cutter::Faded(const Area& area, Vec2 low, Vec2 high, const Affine& space) {
    Cutter cutter = Rounded(area, 0, space);
    cutter.fades_ = true;
    cutter.low_ = low;
    cutter.high_ = high;
    return cutter;
}

double Cutter::Distance(Vec2 at) const {
    Vec2 p = toLocal_ * at;
    if (slice_) {
        double fromStart = -(p.x * start_.x + p.y * start_.y), fromEnd = -(p.x * end_.x + p.y * end_.y);
        // Up to half a turn a point must lie within both edges; beyond that, one is enough.
        return (wide_ ? std::min(fromStart, fromEnd) : std::max(fromStart, fromEnd)) * unit_;
    }
    // Negative inside, positive outside, in pixels. Folding to one corner makes one formula do for
    // all four: with halves 50 and 20 and radius 10, the point (60, 0) gives 20 - 10 = 10.
    double x = std::abs(p.x) - half_.x + radius_, y = std::abs(p.y) - half_.y + radius_;
    const double outX = std::max(x, 0.), outY = std::max(y, 0.);
    return (std::sqrt(outX * outX + outY * outY) + std::min(std::max(x, y), 0.) - radius_) * unit_;
}

double Cutter::ShareAt(Vec2 at) const {
    if (!fades_) return std::clamp(0.5 - Distance(at), 0., 1.);
    // Only the sides fade here; the fading of rows is in the share that At returns.
    const double x = (toLocal_ * at).x;
    return FadedShare(half_.x + x, low_.x) * FadedShare(half_.x - x, high_.x);
}

Cutter::Span Cutter::At(int y) const {
    constexpr int kFar = 1 << 28;
    // No whole part between far ends: such a row must be decided pixel by pixel.
    if (!upright_) return {-kFar, 0, 0, kFar};
    Vec2 row = toLocal_ * Vec2{0, y + 0.5};  // the row's start, seen from the middle
    if (fades_) {
        const double share = FadedShare(half_.y + row.y, low_.y) * FadedShare(half_.y - row.y, high_.y);
        const auto column = [&](double x) { return int(std::lround((x - row.x) * unit_)); };
        return {column(-half_.x), column(-half_.x + low_.x), column(half_.x - high_.x), column(half_.x),
                std::uint8_t(std::lround(255 * share))};
    }
    // The row within the same shape grown by a part of a pixel: the middles of its first and last pixel
    auto reach = [&](double grown) -> std::pair<int, int> {
        double round = std::max(radius_ + grown / unit_, 0.), straight = half_.x - radius_,
               over = std::abs(row.y) - (half_.y - radius_);
        // Growing a sharp corner by its radius would round it, so the sides move instead.
        if (radius_ == 0) {
            round = 0;
            straight += grown / unit_;
            over -= grown / unit_;
        }
        if (over > round) return {0, 0};
        double half = straight + (over > 0 ? std::sqrt(round * round - over * over) : round);
        // Counts pixels whose middle is inside, the end excluded: a middle at 50 and a half of 10
        // give 40 and 60.
        return {int(std::ceil((-row.x - half) * unit_ - 0.5)), int(std::floor((-row.x + half) * unit_ - 0.5)) + 1};
    };
    // Half a pixel out ShareAt reaches 0, and half a pixel in it reaches 1.
    auto [first, last] = reach(0.5);
    auto [wholeFirst, wholeLast] = reach(-0.5);
    return {first, wholeFirst, wholeLast, last};
}

bool Cutter::Spares(int firstColumn, int firstRow, int endColumn, int endRow) const {
    const auto spares = [&](int y) {
        const Span span = At(y);
        return span.share == 255 && span.wholeFirst <= firstColumn && endColumn <= span.wholeLast;
    };
    return spares(firstRow) && spares(endRow - 1);  // upright shapes are convex
}

void Cutter::Cover(int x, int y, std::uint8_t* cover, int count) const {
    for (int i = 0; i < count; ++i) {
        // What is empty stays empty, so the distance needn't be computed.
        if (cover[i] == 0) continue;
        cover[i] = std::uint8_t(std::lround(cover[i] * ShareAt({x + i + 0.5, y + 0.5})));
    }
}

}  // namespace engine
