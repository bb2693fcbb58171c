#include "match/core/views/day_and_night.h"

#include "engine/motion/tween.h"

using namespace engine;

namespace match {

const TypeOf<DayAndNightView> DayAndNightView::type{"Vorn.DayAndNightView",
    {Base<VornView>(), Field("night", &DayAndNightView::night), Field("overlayImage", &DayAndNightView::overlayImage),
     Field("fadeOutDuration", &DayAndNightView::fadeOutDuration), Field("delayBeforeFadeIn", &DayAndNightView::delayBeforeFadeIn),
     Field("fadeInDuration", &DayAndNightView::fadeInDuration), Field("transitionMixDuration", &DayAndNightView::transitionMixDuration)}};

Task<> DayAndNightView::SetTime(bool isDay) {
    Tween::Fade(*overlayImage, 1, fadeOutDuration);
    co_await Seconds(fadeOutDuration);
    SetTimeWithFastForward(isDay);
    co_await Seconds(delayBeforeFadeIn);
    Tween::Fade(*overlayImage, 0, fadeInDuration);
    co_await Seconds(fadeInDuration);
}

void DayAndNightView::SetTimeWithFastForward(bool isDay) {
    for (auto& look : night) {
        Tween::Kill(*look);
        Tween::FadeRender(*look, isDay ? 0 : 1, transitionMixDuration);
    }
}

}  // namespace match
