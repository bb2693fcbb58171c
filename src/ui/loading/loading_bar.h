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
    /// True: shows that something is loading, but not how far it is.
    void ShowLoading(bool activationState);

    void OnCreate() override;

private:
    engine::Ref<engine::Node> loadingContainer, progressbarContainer, rectTransform, bullet;
    engine::Ref<engine::Image> loadingbarImage;
    float offsetBulletX = 10, loadingBarWidth = 0, currentAmount = 0;
    engine::Tween fill_, move_;
    bool isCompleted = false;
};

}  // namespace ui
