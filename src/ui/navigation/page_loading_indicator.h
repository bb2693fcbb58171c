#pragma once
#include "engine/kernel/node.h"

namespace ui {

/// A spinner over a page that has nothing to show yet.
class PageLoadingIndicator final : public engine::Component {
public:
    static const engine::TypeOf<PageLoadingIndicator> type;
    static constexpr double VisualScale = 1.4;
    /// Makes a hidden one in the middle of the parent.
    static PageLoadingIndicator& Attach(engine::Node& parent);
    void SetVisible(bool visible);
    bool IsVisible() const { return GetNode().ActiveSelf(); }
};

}  // namespace ui
