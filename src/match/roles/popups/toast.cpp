#include "match/roles/popups/toast.h"

#include "engine/motion/tween.h"

using namespace engine;

namespace match {

const TypeOf<ToastView> ToastView::type{
    "Vorn.ToastView", {Base<VornView>(), Field("text", &ToastView::text), Field("group", &ToastView::group)}};

void ToastView::Show(const std::string& message, double duration) {
    text->SetText(message);
    GetNode().SetActive(true);
    showRoutine = Stay(duration);
}

Task<> ToastView::Stay(double duration) {
    constexpr double kFade = 0.5;
    group->alpha = 0;
    Tween::Fade(*group, 1, kFade);
    co_await Seconds(duration);
    Tween::Kill(*group);
    Tween::Fade(*text, 0, kFade).SetEase(Ease::OutQuad);  // faster than the panel, lest two texts mix
    Tween::Fade(*group, 0, kFade);
    co_await Seconds(kFade);
    Closed.Raise();
    GetNode().Destroy();
}

void ToastView::ResetView() {
    if (showRoutine) showRoutine->Stop();
    Tween::Kill(*group);
    GetNode().SetActive(false);
}

void ToastViewManager::Show(const std::string& text, double duration) {
    queue_.push_back({text, duration});
    ShowQueued();
}

void ToastViewManager::ShowQueued() {
    if (!column_) column_ = &Templates::Build("ToastColumn", *screen_->overlay);
    while (active_ < kMaxConcurrent && !queue_.empty()) {
        ++active_;
        auto& toast = screen_->Create<ToastView>(*column_);
        toast.Closed.Add(this, [this] {
            --active_;
            ShowQueued();
        });
        toast.Show(queue_.front().content, queue_.front().duration);
        queue_.pop_front();
    }
}

}  // namespace match
