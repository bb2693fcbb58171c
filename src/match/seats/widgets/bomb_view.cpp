/*
 * Drives the bomb's light with two tweens: an endless slow fade, and a wait that sets off a quick
 * flicker. Show starts both, and Burst pauses the fade, flickers and arms the next wait. Hide and
 * OnDisable end everything through StopBlinking.
 */
#include "match/seats/widgets/bomb_view.h"

#include "match/seats/widgets/action_views.h"

using namespace engine;

namespace match {

const TypeOf<BombAttachedToPlayerView> BombAttachedToPlayerView::type{
    "Vorn.BombAttachedToPlayerView",
    {Base<VornView>(), Field("content", &BombAttachedToPlayerView::content),
     Field("bombLightImage", &BombAttachedToPlayerView::bombLightImage)}};

void BombAttachedToPlayerView::Show() {
    // Without this a second Show would leave two chains of bursts running.
    StopBlinking();
    BounceTo(*content, 1, 0.5);
    bombLightImage->color.a = 1;
    // One way takes 2.5 seconds, so the light is back at full after 5.
    bombLightTween = Tween::Fade(*bombLightImage, 0, 2.5).SetEase(Ease::InOutSine).SetLoops(-1, Rounds::BackAndForth);
    ScheduleBurst();
}

void BombAttachedToPlayerView::Hide() {
    StopBlinking();
    BounceTo(*content, 0, 0.5);
}

void BombAttachedToPlayerView::ScheduleBurst() {
    burstScheduleTween = Tween::Wait(*this, 4).SetRealTime().OnComplete(this, [this] { Burst(); });
}

void BombAttachedToPlayerView::Burst() {
    bombLightTween.Pause();
    // Six passes of 0.15 seconds take 0.9, well within the 4 second wait. The even number brings
    // the light back to where it was, so the slow fade resumes without a jump.
    Tween::Fade(*bombLightImage, 0, 0.15).SetLoops(6, Rounds::BackAndForth).OnComplete(this, [this] {
        bombLightTween.Resume();
    });
    ScheduleBurst();
}

void BombAttachedToPlayerView::StopBlinking() {
    burstScheduleTween.Kill();
    // Killing by target also ends the flicker, whose tween is not kept in a field.
    Tween::Kill(*bombLightImage);
}

}  // namespace match
