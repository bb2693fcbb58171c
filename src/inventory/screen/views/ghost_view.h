#pragma once
#include "inventory/screen/views/item_views.h"

namespace inventory {

/// The floating copy of a coupon or sticker that the player drags onto a pin.
class GhostView final : public engine::Component, public engine::PressHandler, public engine::DragHandler {
public:
    static const engine::TypeOf<GhostView> type;

    void Show(const ItemVornView& item);
    void SetPickUpScale();
    void SnapCenterTo(engine::Node& target, double duration = 0.15);
    /// Shrinks it away without an event.
    void Cancel();

    void OnPress(engine::Touch& touch) override;
    void OnDrag(engine::Touch& touch) override;
    void OnRelease(engine::Touch& touch) override;

    engine::Event<> Dragged;
    engine::Event<> PointerUp;

    engine::Ref<ItemFace> face;
    engine::Ref<engine::CanvasGroup> canvasGroup;
    engine::Ref<IdleMotion> animation;
    double ghostPickupScale = 1.25;
    double ghostPickupDuration = 0.2;
    double ghostDropDuration = 0.25;
    engine::Vec2 magnetTargetPadding;

private:
    bool IsPointerOver(const engine::Node& target, const engine::Touch& touch) const;

    engine::Vec2 dragOffset_;
    engine::Ref<engine::Node> snappedTarget_;
    bool hasPickUpScale_ = false;
};

}  // namespace inventory
