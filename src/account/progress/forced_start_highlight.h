#pragma once
#include "engine/motion/tween.h"
#include "engine/view/button.h"

namespace account {

/// Dims the home scene but for one button, which glows and breathes: nothing else can be tapped. Popups still open over
/// it.
class ForcedStartHighlight final : public engine::Component {
public:
    static const engine::TypeOf<ForcedStartHighlight> type;
    /// Lies on the canvas of `overlay_root` until Dispose, or until the button is gone.
    static ForcedStartHighlight& Show(engine::Node& button, engine::Node& overlay_root);
    /// Gives the button back as it was.
    void Dispose();

    void AfterFrame(double) override;
    void OnDestroy() override { Restore(); }

private:
    void Restore();
    void PlaceGlow();
    engine::Ref<engine::Node> target, halo;
    engine::Ref<engine::Canvas> targetCanvas;
    engine::Vec2 targetOriginalScale;
    bool addedTargetCanvas = false;
    std::tuple<bool, std::string, int> savedSorting;  // of a canvas that the button had before
    engine::Tween haloTween, breatheTween;
};

}  // namespace account
