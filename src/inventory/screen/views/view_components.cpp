/*
 * Animates small pieces of a view by writing alpha, size, place, rotation or scale to nodes. The
 * fader and the idle motion each hold one tween and kill it before starting another, so two tweens
 * of the same component do not write the same values at once. The overlay copies its layout from
 * the content after the frame and leaves its fading to a CanvasGroupFader.
 */
#include "inventory/screen/views/view_components.h"

using namespace engine;

namespace inventory {

const TypeOf<CanvasGroupFader> CanvasGroupFader::type{
    "Features.Common.Animation.CanvasGroupFader",
    {Field("fadeDuration", &CanvasGroupFader::fadeDuration),
     Field("disableInteractionWhenHidden", &CanvasGroupFader::disableInteractionWhenHidden)}};

void CanvasGroupFader::HideInstant(double alpha) {
    fade_.Kill();
    Apply(alpha);
}

// Starts from the alpha the group has now, so a fade-out that interrupts a fade-in at 0.5 runs
// from 0.5 to 0 without a jump, still over the whole fadeDuration. On an inactive node the old
// fade is stopped, the alpha stays and onComplete is not called.
void CanvasGroupFader::FadeTo(double alpha, Callback<void()> onComplete) {
    fade_.Kill();
    if (!GetNode().Active()) return;
    const double start = GetNode().FindOrAdd<CanvasGroup>().alpha;
    fade_ = Tween::Number(*this, start, alpha, fadeDuration, [this](double now) { Apply(now); });
    fade_.SetRealTime().OnComplete(this, [onComplete] { onComplete(); });
}

void CanvasGroupFader::Apply(double alpha) {
    constexpr double kFaintest = 0.01;
    auto& group = GetNode().FindOrAdd<CanvasGroup>();
    group.alpha = alpha;
    // Controls switch at the faintest alpha, not at the end of a fade: they work once alpha is
    // above 0.01 and stop at 0.01 or less. With the flag off, both settings stay as they were.
    if (disableInteractionWhenHidden) group.interactable = group.blocks_touches = alpha > kFaintest;
}

const TypeOf<DimOverlayFollow> DimOverlayFollow::type{
    "Features.Inventory.Framework.DimOverlayFollow",
    {Field("dimOverlay", &DimOverlayFollow::dimOverlay), Field("content", &DimOverlayFollow::content),
     Field("canvasGroup", &DimOverlayFollow::canvasGroup), Field("yOffset", &DimOverlayFollow::yOffset)}};

void DimOverlayFollow::AfterFrame(double) {
    constexpr double kExtraHeight = 500;
    Rect& overlay = dimOverlay->rect;
    // The taller of the content and this node decides, so a short list still gets a full layer:
    // 800 and 1200 give 1700.
    overlay.SetHeight(std::max(content->rect.Size().y, GetNode().rect.Size().y) + kExtraHeight);
    // Only the height on the screen follows the content; x stays the overlay's own.
    overlay.SetWorldPosition({overlay.WorldPosition().x, content->rect.WorldPosition().y - yOffset});
    overlay.rotation = content->rect.rotation;
    overlay.scale = content->rect.scale;
}

const TypeOf<IdleMotion> IdleMotion::type{"Features.Inventory.Framework.IdleMotion",
                                          {Field("degrees", &IdleMotion::degrees), Field("growth", &IdleMotion::growth),
                                           Field("period", &IdleMotion::period)}};

void IdleMotion::Restart(double delay) {
    constexpr int kForever = -1;
    // Stops the old motion and puts the node upright at scale 1, so it rests in that pose during
    // the delay.
    Rewind();
    motion_ = Tween::Steps(*this, period, [this](double time) {
        // The sine returns to 0 each time `time` grows by 1, so loops join without a jump. With
        // growth 0.1 the scale is 1.1 at time 0.25 and 0.9 at 0.75.
        const double swing = std::sin(2 * M_PI * time);
        GetNode().rect.rotation = degrees * swing;
        GetNode().rect.scale = Vec2{1, 1} * (1 + growth * swing);
    });
    motion_.SetDelay(delay).SetLoops(kForever);
}

void IdleMotion::Rewind() {
    motion_.Kill();
    GetNode().rect.rotation = 0;
    GetNode().rect.scale = {1, 1};
}

}  // namespace inventory
