/*
 * Moves a floating copy of an item under the pointer and lets it stick to a target on the way.
 * Show makes it visible and touchable, OnPress notes where it was grabbed, and OnDrag moves it
 * unless SnapCenterTo has fixed it to a target. It stays there until the pointer leaves the
 * target's padded area. Release shrinks it away through Cancel. The movements and scalings are
 * tweens on the one node, so a step that takes over kills the running ones first.
 */
#include "inventory/screen/views/ghost_view.h"

using namespace engine;

namespace inventory {

const TypeOf<GhostView> GhostView::type{
    "Features.Inventory.Framework.Views.GhostView",
    {Field("face", &GhostView::face), Field("canvasGroup", &GhostView::canvasGroup),
     Field("animation", &GhostView::animation), Field("ghostPickupScale", &GhostView::ghostPickupScale),
     Field("ghostPickupDuration", &GhostView::ghostPickupDuration),
     Field("ghostDropDuration", &GhostView::ghostDropDuration),
     Field("magnetTargetPadding", &GhostView::magnetTargetPadding)}};

void GhostView::Show(const ItemVornView& item) {
    // A shrinking started by Cancel may still run, and its last step would hide the ghost again.
    // Scale and alpha are reset because it can be stopped halfway.
    Tween::Kill(GetNode());
    GetNode().rect.scale = {1, 1};
    hasPickUpScale_ = false;
    canvasGroup->alpha = 1;
    canvasGroup->blocks_touches = true;
    GetNode().SetActive(true);
    item.DrawOn(*face, ItemFace::Frames::All);
    animation->Restart();
}

void GhostView::SetPickUpScale() {
    // Repeated calls don't restart the tween. Show and SnapCenterTo clear the flag, as both bring
    // the scale back to 1.
    if (std::exchange(hasPickUpScale_, true)) return;
    Tween::Scale(GetNode(), {ghostPickupScale, ghostPickupScale}, ghostPickupDuration).SetEase(Ease::OutBack);
}

void GhostView::SnapCenterTo(Node& target, double duration) {
    // Lets the caller repeat the call during a drag without restarting the tween.
    if (snappedTarget_.Get() == &target) return;
    snappedTarget_ = &target;
    hasPickUpScale_ = false;
    Node& ghost = GetNode();
    // The way is measured between the centers and added to the position, so it also fits a node
    // whose position isn't its center.
    const Vec2 way = target.rect.WorldBounds().Center() - ghost.rect.WorldBounds().Center();
    Tween::Kill(ghost);
    Tween::MoveWorld(ghost, ghost.rect.WorldPosition() + way, duration).SetEase(Ease::OutQuart);
    Tween::Scale(ghost, {1, 1}, duration).SetEase(Ease::OutQuart);
}

void GhostView::Cancel() {
    // Otherwise SnapCenterTo would ignore the same target in the next drag.
    snappedTarget_ = nullptr;
    canvasGroup->blocks_touches = false;
    animation->Rewind();
    Node& ghost = GetNode();
    Tween::Kill(ghost);
    if (!ghost.ActiveSelf()) return;
    Sequence(ghost)
        .Append(Tween::Scale(ghost, {0, 0}, ghostDropDuration).SetEase(Ease::InBack))
        .Join(Tween::Fade(*canvasGroup, 0, ghostDropDuration))
        .Call(this, [this] { GetNode().SetActive(false); });
}

void GhostView::OnPress(Touch& touch) {
    canvasGroup->blocks_touches = false;
    SetPickUpScale();
    // Keeps the grabbed point under the pointer: with the ghost at (100, 40) and a touch at (90,
    // 30) the offset is (10, 10), and a touch at (150, 30) puts the ghost at (160, 40).
    dragOffset_ = GetNode().rect.LocalPosition() - touch.In(*GetNode().Parent());
}

void GhostView::OnDrag(Touch& touch) {
    if (snappedTarget_ && !IsPointerOver(*snappedTarget_, touch)) {
        snappedTarget_ = nullptr;
        // The snap tween would go on pulling toward the target, against the position set below.
        Tween::Kill(GetNode());
    }
    if (!snappedTarget_) GetNode().rect.SetLocalPosition(touch.In(*GetNode().Parent()) + dragOffset_);
    Dragged.Raise();
}

void GhostView::OnRelease(Touch&) {
    // Comes before the event, so a listener that calls Show again isn't overruled by the
    // shrinking.
    Cancel();
    PointerUp.Raise();
}

bool GhostView::IsPointerOver(const Node& target, const Touch& touch) const {
    const Area slot = target.rect.Local();
    // Measured in the target's own coordinates. A slot 80 wide with a padding of 10 holds the
    // ghost up to 50 from its center, the edge included.
    const Vec2 distance = touch.In(target) - slot.Center();
    return std::abs(distance.x) <= slot.w / 2 + magnetTargetPadding.x &&
           std::abs(distance.y) <= slot.h / 2 + magnetTargetPadding.y;
}

}  // namespace inventory
