#pragma once
#include "engine/motion/tween.h"
#include "engine/view/graphics.h"
#include "match/core/views/vorn_view.h"

namespace match {

/// Lets day and night come over the table. Both looks lie over each other, the night's above.
class DayAndNightView final : public VornView {
public:
    static const engine::TypeOf<DayAndNightView> type;
    /// Behind a dark screen, on which the sun or the moon rises; done when it is light again. It hurries to be done in
    /// `atMost` seconds.
    engine::Task<> SetTime(bool isDay, std::optional<double> atMost = {});
    /// Without animation, after a rejoin.
    void SetTimeWithFastForward(bool isDay);
    /// Finishes a running change now and lifts the dark overlay.
    void GiveWay();
    void ResetView() override { SetTimeWithFastForward(true); }

private:
    engine::Tween FadeOverlay(double from, double to, double seconds);
    void SwitchBoard(double seconds);

    std::vector<engine::Ref<engine::Graphic>> night;  // the surroundings, the table
    engine::Ref<engine::Graphic> overlayImage;
    engine::Ref<engine::Image> risingImage;
    engine::Sprite sun, moon;
    double fadeOutDuration = 0.5, delayBeforeFadeIn = 1, fadeInDuration = 1.5, transitionMixDuration = 1;
    engine::Tween change_;
    bool isDay_ = true;  // what was asked for last
};

}  // namespace match
