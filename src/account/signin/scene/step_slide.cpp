#include "account/signin/scene/step_slide.h"

#include "engine/motion/tween.h"

using engine::Node;
using engine::Tween;

namespace account {

void FadeOutStepAndFadeInAnotherOne(Node& from, Node& to) {
    constexpr double kBelowScreen = -2000;
    constexpr double kSeconds = 0.1;

    // A slide that still runs ends first, so that both steps are where they belong.
    Tween::Kill(from, true);
    Tween::Kill(to, true);

    const double fromHeight = from.rect.position.y;
    Tween::MoveY(from, kBelowScreen, kSeconds).OnComplete(&from, [&from, fromHeight] {
        from.rect.position.y = fromHeight;
        from.SetActive(false);
    });

    const double toHeight = std::exchange(to.rect.position.y, kBelowScreen);
    to.SetActive(true);
    Tween::MoveY(to, toHeight, kSeconds);
}

}  // namespace account
