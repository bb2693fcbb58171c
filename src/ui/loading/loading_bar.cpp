/*
 * Brings a fill image and the bullet on its end to the same progress, either at once or by two
 * tweens of equal duration and easing. OnCreate has to measure the track before SetProgress can
 * place the bullet. currentAmount holds the target, not what the screen shows during a tween, so
 * completion is tracked apart from it in isCompleted.
 */
#include "ui/loading/loading_bar.h"

#include <limits>

using namespace engine;

namespace ui {

const TypeOf<LoadingBar> LoadingBar::type{
    "Features.LayerOne.Loading.LoadingBar",
    {Field("loadingContainer", &LoadingBar::loadingContainer),
     Field("progressbarContainer", &LoadingBar::progressbarContainer),
     Field("rectTransform", &LoadingBar::rectTransform), Field("bullet", &LoadingBar::bullet),
     Field("loadingbarImage", &LoadingBar::loadingbarImage), Field("offsetBulletX", &LoadingBar::offsetBulletX)}};

void LoadingBar::OnCreate() {
    foundation::ServiceLocator::Register(this);
    // The offset is taken off here and added back in SetProgress: with a width of 410 and an
    // offset of 10 the track is 400, and progress 0.5 puts the bullet at 210.
    loadingBarWidth = float(rectTransform->rect.Size().x) - offsetBulletX;
    loadingbarImage->amount = 0;
    bullet->rect.position = {offsetBulletX, 0};
}

void LoadingBar::SetProgress(float progress, float duration) {
    progress = std::clamp(progress, 0.f, 1.f);
    // Relative to the larger amount, with a tiny floor: when both are 0, a tolerance of 0 would
    // fail the strict comparison below.
    const float tolerance =
        std::max(1e-6f * std::max(progress, currentAmount), 8 * std::numeric_limits<float>::denorm_min());
    if (duration <= 0 && std::abs(progress - currentAmount) < tolerance) return;

    for (auto& tween : {fill_, move_})
        tween.Kill();
    currentAmount = progress;
    const double bulletX = progress * loadingBarWidth + offsetBulletX;
    if (duration <= 0) {
        isCompleted = currentAmount >= 1;
        loadingbarImage->amount = progress;
        bullet->rect.position.x = bulletX;
        return;
    }
    isCompleted = false;
    fill_ = Tween::FillTo(*loadingbarImage, progress, duration).SetEase(Ease::OutCubic);
    // One callback is enough, as both tweens run equally long. The check keeps a stop at 0.7, say,
    // from counting as completed.
    move_ = Tween::MoveX(*bullet, bulletX, duration).SetEase(Ease::OutCubic).OnComplete(this, [this] {
        isCompleted = currentAmount >= 1;
    });
}

void LoadingBar::ShowLoading(bool activationState) {
    loadingContainer->SetActive(activationState);
    progressbarContainer->SetActive(!activationState);
}

}  // namespace ui
