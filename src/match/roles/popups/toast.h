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
    engine::Task<> Show(std::string message, double seconds);

private:
    engine::Ref<engine::Label> text;
    engine::Ref<engine::CanvasGroup> group;
};

/// The match's toasts, five at a time; others wait for their turn:
///
///     Needs<ToastViewManager> toasts;
///     toasts->Show(engine::Texts::Get("match_report.sent"), 2);
class ToastViewManager final : public engine::Object {
public:
    void Show(const std::string& text, double seconds);

private:
    static constexpr int kMaxConcurrent = 5;
    Needs<MatchScreen> screen_;
    engine::Ref<engine::Node> column_;
    std::deque<std::pair<std::string, double>> queue_;
    int active_ = 0;
};

}  // namespace match
