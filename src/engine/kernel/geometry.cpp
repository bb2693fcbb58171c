#include "engine/kernel/geometry.h"

#include "engine/kernel/node.h"

namespace engine {

const Rect* Rect::Parent() const { return node_->Parent() ? &node_->Parent()->rect : nullptr; }

void Rect::CopyFrom(const Rect& o) {
    anchor_min = o.anchor_min;
    anchor_max = o.anchor_max;
    pivot = o.pivot;
    position = o.position;
    size_delta = o.size_delta;
    scale = o.scale;
    rotation = o.rotation;
    sizes = {o.sizes.own, o.sizes.given};
}

void Rect::Stretch(double left, double bottom, double right, double top) {
    anchor_min = {0, 0};
    anchor_max = {1, 1};
    SetOffsets({left, bottom}, {-right, -top});
}

Vec2 Rect::Size() const {
    if (anchor_min == anchor_max) return size_delta;
    const Rect* parent = Parent();
    return parent ? Size(parent->Size()) : size_delta;
}

void Rect::SetSize(Vec2 size) { size_delta += size - Size(); }

Area Rect::Local() const {
    Vec2 size = Size();
    return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
}

void Rect::SetOffsets(Vec2 min, Vec2 max) {
    size_delta = max - min;
    position = min + size_delta * pivot;
}

Vec2 Rect::LocalPosition() const {
    const Rect* parent = Parent();
    if (!parent) return position;
    Vec2 share = anchor_min + (anchor_max - anchor_min) * pivot;
    return parent->Size() * (share - parent->pivot) + position;
}

Affine Rect::ToParent(Vec2 parent, Vec2 parent_pivot) const {
    Affine moved = Affine::Move(parent * (anchor_min + (anchor_max - anchor_min) * pivot - parent_pivot) + position);
    if (rotation != 0) moved = moved * Affine::Turn(rotation);
    return scale == Vec2{1, 1} ? moved : moved * Affine::Scale(scale);
}

Affine Rect::ToWorld() const {
    Affine all = ToParent();
    for (const Rect* r = Parent(); r; r = r->Parent())
        all = r->ToParent() * all;
    return all;
}

void Rect::SetWorldPosition(Vec2 to) {
    const Rect* parent = Parent();
    SetLocalPosition(parent ? parent->FromWorld(to) : to);
}

std::array<Vec2, 4> Rect::WorldCorners() const {
    Affine world = ToWorld();
    Area a = Local();
    return {world * Vec2{a.x, a.y}, world * Vec2{a.x, a.Top()}, world * Vec2{a.Right(), a.Top()},
            world * Vec2{a.Right(), a.y}};
}

Area Rect::WorldBounds() const {
    auto corners = WorldCorners();
    Vec2 low = corners[0], high = corners[0];
    for (Vec2 c : corners) {
        low = {std::min(low.x, c.x), std::min(low.y, c.y)};
        high = {std::max(high.x, c.x), std::max(high.y, c.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

}  // namespace engine
