#include "engine/draw/cutter.h"

namespace engine {

Cutter Cutter::Rounded(const Area& area, double radius, const Affine& space) {
    Cutter cutter;
    cutter.unit_ = std::sqrt(std::abs(space.a * space.d - space.b * space.c));
    cutter.toLocal_ = (space * Affine::Move(area.Center())).Inverse();
    cutter.half_ = area.Size() * 0.5;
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
    cutter.start_ = {side, 0};
    cutter.end_ = {-side * std::cos(angle), std::sin(angle)};
    return cutter;
}

double Cutter::Distance(Vec2 at) const {
    Vec2 p = toLocal_ * at;
    if (slice_) {
        double fromStart = -(p.x * start_.x + p.y * start_.y), fromEnd = -(p.x * end_.x + p.y * end_.y);
        return (wide_ ? std::min(fromStart, fromEnd) : std::max(fromStart, fromEnd)) * unit_;
    }
    double x = std::abs(p.x) - half_.x + radius_, y = std::abs(p.y) - half_.y + radius_;
    const double outX = std::max(x, 0.), outY = std::max(y, 0.);
    return (std::sqrt(outX * outX + outY * outY) + std::min(std::max(x, y), 0.) - radius_) * unit_;
}

Cutter::Span Cutter::At(int y) const {
    constexpr int kFar = 1 << 28;
    if (!upright_) return {-kFar, 0, 0, kFar};
    Vec2 row = toLocal_ * Vec2{0, y + 0.5};  // the row's start, seen from the middle
    // The row within the same shape grown by a part of a pixel: the middles of its first and last pixel
    auto reach = [&](double grown) -> std::pair<int, int> {
        double round = std::max(radius_ + grown / unit_, 0.), straight = half_.x - radius_,
               over = std::abs(row.y) - (half_.y - radius_);
        if (radius_ == 0) {
            round = 0;
            straight += grown / unit_;
            over -= grown / unit_;
        }
        if (over > round) return {0, 0};
        double half = straight + (over > 0 ? std::sqrt(round * round - over * over) : round);
        return {int(std::ceil((-row.x - half) * unit_ - 0.5)), int(std::floor((-row.x + half) * unit_ - 0.5)) + 1};
    };
    auto [first, last] = reach(0.5);
    auto [wholeFirst, wholeLast] = reach(-0.5);
    return {first, wholeFirst, wholeLast, last};
}

void Cutter::Cover(int x, int y, std::uint8_t* cover, int count) const {
    for (int i = 0; i < count; ++i) {
        if (cover[i] == 0) continue;
        double share = std::clamp(0.5 - Distance({x + i + 0.5, y + 0.5}), 0., 1.);
        cover[i] = std::uint8_t(std::lround(cover[i] * share));
    }
}

}  // namespace engine
