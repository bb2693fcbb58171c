#pragma once
#include "engine/motion/tween.h"
#include "engine/view/graphics.h"
#include "match/core/views/vorn_view.h"

namespace match {

/// A bomb before a player. Its light breathes, and flickers every few seconds.
class BombAttachedToPlayerView final : public VornView {
public:
    static const engine::TypeOf<BombAttachedToPlayerView> type;
    void Show();
    void Hide();
    void ResetView() override { Hide(); }
    void OnEnable() override { bombLightImage->color.a = 1; }
    void OnDisable() override { StopBlinking(); }

private:
    void ScheduleBurst();
    void Burst();
    void StopBlinking();
    engine::Ref<engine::Node> content;
    engine::Ref<engine::Image> bombLightImage;
    engine::Tween bombLightTween, burstScheduleTween;
};

}  // namespace match
