// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/view/scroll_view.h"

namespace foundation {

/// Scrolls a list to its top each time it is shown.
class ScrollbarResetPositionHandler : public engine::Component {
public:
    static const engine::TypeOf<ScrollbarResetPositionHandler> type;
    engine::Ref<engine::ScrollView> scrollRect;

    void ResetScrollPosition() { ResetTwice().StopWith(WhileEnabled()); }
    void OnEnable() override { ResetScrollPosition(); }

private:
    virtual void ScrollToStart(engine::ScrollView& view) { view.SetVertical(1); }
    engine::Task<> ResetTwice();
};

/// The same to its left end.
class ScrollbarResetPositionHorizentallyHandler final : public ScrollbarResetPositionHandler {
public:
    static const engine::TypeOf<ScrollbarResetPositionHorizentallyHandler> type;

private:
    void ScrollToStart(engine::ScrollView& view) override { view.SetHorizontal(0); }
};

}  // namespace foundation
