#include "match/roles/popups/toast.h"

#include "engine/motion/tween.h"

using namespace engine;

namespace match {

const TypeOf<ToastView> ToastView::type{"Vorn.ToastView", {Base<VornView>(), Field("text", &ToastView::text), Field("group", &ToastView::group)}};

Task<> ToastView::Show(std::string message, double seconds) {
    constexpr double kFade = 0.5;
    text->SetText(message);
    group->alpha = 0;
    Tween::Fade(*group, 1, kFade);
    co_await Seconds(seconds);
    Tween::Kill(*group);
    Tween::Fade(*group, 0, kFade);
    co_await Seconds(kFade);
    Closed.Raise();
    GetNode().Destroy();
}

void ToastViewManager::Show(const std::string& text, double seconds) {
    if (active_ >= kMaxConcurrent) return queue_.emplace_back(text, seconds), void();
    ++active_;
    if (!column_) column_ = &Templates::Build("ToastColumn", *screen_->overlay);
    auto& toast = screen_->Create<ToastView>(*column_);
    toast.Closed.Add(this, [this] {
        --active_;
        if (queue_.empty()) return;
        auto [next, time] = queue_.front();
        queue_.pop_front();
        Show(next, time);
    });
    toast.Show(text, seconds).Forget();
}

}  // namespace match
