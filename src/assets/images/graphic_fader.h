#pragma once
#include "engine/motion/tween.h"
#include "engine/view/canvas.h"

namespace assets {

/// Hides a graphic and lets it appear again, apart from its colour.
class GraphicFader {
public:
    static constexpr double Duration = 0.3;
    explicit GraphicFader(engine::Graphic& graphic) : graphic_(&graphic) {}

    void Hide() {
        Stop();
        hidden_ = true;
        graphic_->render_alpha = 0;
    }
    void Show() {
        if (!hidden_ && !fade_.Running()) return;
        Stop();
        hidden_ = false;
        graphic_->render_alpha = restingAlpha_;
    }
    void FadeIn() {
        Stop();
        hidden_ = false;
        graphic_->render_alpha = 0;
        fade_ =
            engine::Tween::FadeRender(*graphic_, restingAlpha_, Duration).SetEase(engine::Ease::OutQuad).SetRealTime();
    }

private:
    /// Remembers the resting opacity, unless the graphic is hidden or fading.
    void Stop() {
        if (!hidden_ && !fade_.Running()) restingAlpha_ = graphic_->render_alpha;
        fade_.Kill();
    }
    engine::Ref<engine::Graphic> graphic_;
    engine::Tween fade_;
    double restingAlpha_ = 1;
    bool hidden_ = false;
};

}  // namespace assets
