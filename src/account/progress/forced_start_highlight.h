#pragma once
#include "engine/motion/tween.h"
#include "engine/view/button.h"

namespace account {

/// Dims the home scene but for one button, which glows and breathes: nothing else can be tapped. Popups still open over
/// it.
class ForcedStartHighlight final : public engine::Component {
public:
    static const engine::TypeOf<ForcedStartHighlight> type;
    /// Lies on the canvas of `overlayRoot` until Dispose, or until the button is gone.
    static ForcedStartHighlight& Show(engine::Node& button, engine::Node& overlayRoot);
    /// Gives the button back as it was.
    void Dispose();

    void AfterFrame(double) override;
    void OnDestroy() override { Restore(); }

private:
    void LiftAboveDim(engine::Node& button);
    void AddGlow();
    void PlaceGlow();
    void Restore();

    engine::Ref<engine::Node> target_, halo_, word_;
    engine::Ref<engine::Canvas> targetCanvas_;
    engine::Vec2 targetOriginalScale_;
    bool addedTargetCanvas_ = false;
    std::tuple<bool, std::string, int> savedSorting_;  // of a canvas that the button had before
    engine::Tween haloTween_, breatheTween_;
};

}  // namespace account
