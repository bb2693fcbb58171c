#pragma once
#include <deque>

#include "engine/view/graphics.h"
#include "match/core/entry/match_objects.h"
#include "match/core/views/match_screen.h"

namespace match {

/// A short text over the table, which fades by itself.
class ToastView final : public VornView {
public:
    static const engine::TypeOf<ToastView> type;
    engine::Event<> Closed;  // just before it ends

    /// Fades in, and begins to fade out after so many seconds.
    void Show(const std::string& message, double duration);
    /// Hides it at once, without `Closed`.
    void ResetView() override;

private:
    engine::Task<> Stay(double duration);
    engine::Ref<engine::Label> text;
    engine::Ref<engine::CanvasGroup> group;
    std::optional<engine::Task<>> showRoutine;
};

/// The match's toasts, five at a time; others wait for their turn:
///
///     Needs<ToastViewManager> toasts;
///     toasts->Show(engine::Texts::Get("match_report.sent"), 2);
class ToastViewManager final : public engine::Object {
public:
    void Show(const std::string& text, double duration);

private:
    struct ToastRequestModel {
        std::string content;
        double duration;
    };
    void ShowQueued();
    static constexpr int kMaxConcurrent = 5;
    Needs<MatchScreen> screen_;
    engine::Ref<engine::Node> column_;
    std::deque<ToastRequestModel> queue_;
    int active_ = 0;
};

}  // namespace match
