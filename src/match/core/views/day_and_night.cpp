#include "match/core/views/day_and_night.h"

using namespace engine;

namespace match {
namespace {
constexpr double kSecondsToLiftDark = 0.2, kSunAndMoonRise = 140;
}

const TypeOf<DayAndNightView> DayAndNightView::type{
    "Vorn.DayAndNightView",
    {Base<VornView>(), Field("night", &DayAndNightView::night), Field("overlayImage", &DayAndNightView::overlayImage),
     Field("risingImage", &DayAndNightView::risingImage), Field("sun", &DayAndNightView::sun),
     Field("moon", &DayAndNightView::moon), Field("fadeOutDuration", &DayAndNightView::fadeOutDuration),
     Field("delayBeforeFadeIn", &DayAndNightView::delayBeforeFadeIn),
     Field("fadeInDuration", &DayAndNightView::fadeInDuration),
     Field("transitionMixDuration", &DayAndNightView::transitionMixDuration)}};

Task<> DayAndNightView::SetTime(bool isDay, std::optional<double> atMost) {
    const double usual = fadeOutDuration + delayBeforeFadeIn + fadeInDuration;
    const double share = std::clamp(atMost.value_or(usual) / usual, 0.1, 1.0);
    isDay_ = isDay;
    Node& rising = risingImage->GetNode();
    risingImage->sprite = isDay ? sun : moon;
    rising.rect.position.y = -kSunAndMoonRise;
    Tween::Kill(rising);
    Tween::MoveY(rising, 0, usual * share).SetEase(Ease::OutCubic);

    Tween::Kill(*overlayImage);
    change_ = Sequence(*overlayImage)
                  .Append(FadeOverlay(overlayImage->render_alpha, 1, fadeOutDuration * share))
                  .Call(this, [this, share] { SwitchBoard(transitionMixDuration * share); })
                  .AppendWait(delayBeforeFadeIn * share)
                  .Append(FadeOverlay(1, 0, fadeInDuration * share));
    return change_.Finished();
}

void DayAndNightView::SetTimeWithFastForward(bool isDay) {
    isDay_ = isDay;
    SwitchBoard(transitionMixDuration);
}

void DayAndNightView::GiveWay() {
    if (!change_.Running()) return;
    change_.Kill();
    SwitchBoard(kSecondsToLiftDark);
    FadeOverlay(overlayImage->render_alpha, 0, kSecondsToLiftDark);
}

Tween DayAndNightView::FadeOverlay(double from, double to, double seconds) {
    return Tween::Number(*overlayImage, from, to, seconds, [this](double dark) {
        overlayImage->render_alpha = dark;
        risingImage->render_alpha = dark * dark;  // gone before the table shows through it
    });
}

void DayAndNightView::SwitchBoard(double seconds) {
    for (auto& look : night) {
        Tween::Kill(*look);
        Tween::FadeRender(*look, isDay_ ? 0 : 1, seconds);
    }
}

}  // namespace match
