/*
 * Chooses which animation a skeleton graphic plays, measures the box it draws and scales a node
 * until such a box fills an area. A box without width or height is treated as no box: measuring
 * returns nothing for it, and fitting leaves the node as it is.
 */
#include "inventory/cosmetics/cosmetic_spine.h"

using namespace engine;

namespace inventory {
namespace {

std::optional<Area> UnlessFlat(Area box) { return box.w > 0 && box.h > 0 ? std::optional(box) : std::nullopt; }

}  // namespace

void CosmeticSpine::Apply(SkeletonGraphic& graphic, const assets::CosmeticVisual& visual, Playback playback) {
    if (!visual.IsSpine()) return;
    graphic.SetData(visual.SkeletonDataAsset, PlayableAnimation(visual), playback == Playback::Loop);
}

std::string CosmeticSpine::PlayableAnimation(const assets::CosmeticVisual& visual) {
    if (!visual.IsSpine()) return "";
    const SkeletonData& skeleton = *visual.SkeletonDataAsset;
    if (!visual.Animation.empty() && skeleton.Has(visual.Animation)) return visual.Animation;
    return skeleton.animations.empty() ? "" : skeleton.animations.front().name;
}

std::optional<Area> CosmeticSpine::DrawnBounds(SkeletonGraphic& graphic) { return UnlessFlat(graphic.DrawnBounds()); }

std::optional<Area> CosmeticSpine::AnimationBounds(SkeletonGraphic& graphic) {
    const Area poses = graphic.AnimationBounds(graphic.Playing());
    return UnlessFlat({poses.x + graphic.offset.x, poses.y + graphic.offset.y, poses.w, poses.h});
}

void CosmeticSpine::FitInRect(Node& artwork, const Node& area, Area pose, double fill, double verticalOffset) {
    const Area room = area.rect.Local();
    if (!artwork.Parent() || !UnlessFlat(room) || !UnlessFlat(pose)) return;

    // A parent that is the area needs no way through the world, where a popup that opens may have the scale 0.
    const Affine toParent =
        artwork.Parent() == &area ? Affine() : artwork.Parent()->rect.ToWorld().Inverse() * area.rect.ToWorld();
    const Vec2 center = toParent * (room.Center() + Vec2{0, verticalOffset});
    // The length of each transformed axis gives the area's size in the parent's units, also when
    // the area is turned against the parent.
    const double width = room.w * Vec2{toParent.a, toParent.b}.Length();
    const double height = room.h * Vec2{toParent.c, toParent.d}.Length();

    // The smaller ratio keeps the whole pose inside: with fill 1, a room of 200 by 100 and a pose
    // of 50 by 50 give min(4, 2) = 2.
    const double scale = std::min(width / pose.w, height / pose.h) * fill;
    Rect& rect = artwork.rect;
    rect.scale = {std::copysign(scale, rect.scale.x), std::copysign(scale, rect.scale.y)};
    // Subtracting the scaled and turned centre of the pose puts that centre, not the node's
    // origin, on the target.
    rect.SetLocalPosition(center - Affine::Turn(rect.rotation) * (pose.Center() * rect.scale));
}

}  // namespace inventory
