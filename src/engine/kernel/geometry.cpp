/*
 * Computes sizes and transforms from anchors, pivot and offsets. Nothing is cached: calls walk up
 * the parents as far as they need, so a changed field counts at once.
 */
#include "engine/kernel/geometry.h"

#include "engine/kernel/node.h"

namespace engine {

const Rect* Rect::Parent() const { return node_->Parent() ? &node_->Parent()->rect : nullptr; }

void Rect::CopyFrom(const Rect& o) {
    anchorMin = o.anchorMin;
    anchorMax = o.anchorMax;
    pivot = o.pivot;
    position = o.position;
    sizeDelta = o.sizeDelta;
    scale = o.scale;
    rotation = o.rotation;
    // `notified` goes back to {-1, -1}: what was reported for the other node is not carried over.
    sizes = {o.sizes.own, o.sizes.given};
}

void Rect::Stretch(double left, double bottom, double right, double top) {
    anchorMin = {0, 0};
    anchorMax = {1, 1};
    SetOffsets({left, bottom}, {-right, -top});
}

Vec2 Rect::Size() const {
    // With equal anchors the parent's size cancels out, which also ends the walk upwards.
    if (anchorMin == anchorMax) return sizeDelta;
    const Rect* parent = Parent();
    return parent ? Size(parent->Size()) : sizeDelta;
}

// The size grows one for one with sizeDelta: stretched over a parent of 200 with sizeDelta -20 it
// is 180, and asking for 150 makes sizeDelta -50.
void Rect::SetSize(Vec2 size) { sizeDelta += size - Size(); }

Area Rect::Local() const {
    Vec2 size = Size();
    return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
}

void Rect::SetOffsets(Vec2 min, Vec2 max) {
    sizeDelta = max - min;
    // Offsets 10 and 110 with pivot 0.5 give sizeDelta 100 and position 60.
    position = min + sizeDelta * pivot;
}

Vec2 Rect::LocalPosition() const {
    const Rect* parent = Parent();
    if (!parent) return position;
    Vec2 share = anchorMin + (anchorMax - anchorMin) * pivot;
    return parent->Size() * (share - parent->pivot) + position;
}

Affine Rect::ToParent(Vec2 parent, Vec2 parentPivot) const {
    // Points are scaled first, then turned, then moved, so scale and rotation leave the pivot in
    // place.
    Affine moved = Affine::Move(parent * (anchorMin + (anchorMax - anchorMin) * pivot - parentPivot) + position);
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
    // Starting from zero would pull the origin into every box.
    Vec2 low = corners[0], high = corners[0];
    for (Vec2 c : corners) {
        low = {std::min(low.x, c.x), std::min(low.y, c.y)};
        high = {std::max(high.x, c.x), std::max(high.y, c.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

}  // namespace engine
