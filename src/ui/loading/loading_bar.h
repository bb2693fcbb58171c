#pragma once
#include "engine/motion/tween.h"
#include "engine/view/graphics.h"
#include "foundation/services/service_locator.h"

namespace ui {

/// The bar that fills while the game starts, with a light that rides on its end.
class LoadingBar final : public engine::Component, public foundation::Service {
public:
    static const engine::TypeOf<LoadingBar> type;
    /// 0 to 1; takes `duration` seconds to get there.
    void SetProgress(float progress, float duration);
    void CompleteLoadingBar(float duration) { SetProgress(1, duration); }
    bool IsCompleted() const { return isCompleted; }
    /// True shows a spinner in place of the bar.
    void ShowLoading(bool activationState);

    void OnCreate() override;

private:
    engine::Ref<engine::Node> loadingContainer;
    engine::Ref<engine::Node> progressbarContainer;
    engine::Ref<engine::Node> rectTransform;
    engine::Ref<engine::Node> bullet;
    engine::Ref<engine::Image> loadingbarImage;
    float offsetBulletX = 10;
    float loadingBarWidth = 0;
    float currentAmount = 0;
    engine::Tween fill_;
    engine::Tween move_;
    bool isCompleted = false;
};

}  // namespace ui
