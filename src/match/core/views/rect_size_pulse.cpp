/*
 * Runs two endless tweens side by side while the component is on, one on the node's size and one
 * on its image's alpha, if it has an image. Enabling remembers the size in `base_`, and disabling
 * puts it back.
 */
#include "match/core/views/rect_size_pulse.h"

#include "engine/motion/tween.h"

using namespace engine;

namespace match {

const TypeOf<RectSizePulse> RectSizePulse::type{
    "Vorn.RectSizePulse",
    {Field("amplitude", &RectSizePulse::amplitude), Field("duration", &RectSizePulse::duration),
     Field("minAlpha", &RectSizePulse::minAlpha)}};

void RectSizePulse::OnEnable() {
    base_ = GetNode().rect.Size();
    // With the default 0.12 a node 100 wide swings between 100 and 112.
    Tween::Size(GetNode(), base_ * (1.0 + amplitude), duration)
        .SetEase(Ease::InOutSine)
        .SetLoops(-1, Rounds::BackAndForth);
    if (auto* image = GetNode().Find<Image>()) {
        image->color.a = minAlpha;
        Tween::Fade(*image, 1, duration).SetEase(Ease::InOutSine).SetLoops(-1, Rounds::BackAndForth);
    }
}

void RectSizePulse::OnDisable() {
    // Killed first, as a running tween would overwrite the size set next.
    Tween::Kill(GetNode());
    GetNode().rect.SetSize(base_);
    if (auto* image = GetNode().Find<Image>()) {
        Tween::Kill(*image);
        image->color.a = 1;
    }
}

}  // namespace match
