#pragma once
#include "engine/view/graphics.h"
#include "match/core/views/vorn_view.h"

namespace match {

/// Lets day and night come over the table. Both looks lie over each other, the night's above.
class DayAndNightView final : public VornView {
public:
    static const engine::TypeOf<DayAndNightView> type;
    /// Behind a dark screen; done when it is light again.
    engine::Task<> SetTime(bool isDay);
    /// At once, for who comes later.
    void SetTimeWithFastForward(bool isDay);
    void ResetView() override { SetTimeWithFastForward(true); }

private:
    std::vector<engine::Ref<engine::Graphic>> night;  // the surroundings, the chairs, the table
    engine::Ref<engine::Graphic> overlayImage;
    float fadeOutDuration = 0.5f, delayBeforeFadeIn = 1, fadeInDuration = 1.5f, transitionMixDuration = 1;
};

}  // namespace match
