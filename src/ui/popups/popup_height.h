#pragma once
#include "engine/view/layout.h"

namespace ui {

/// On a popup's panel: keeps it on the screen. Where its content is too high for that, its body scrolls, and what lies
/// below the body keeps its place.
class PopupHeight final : public engine::LayoutElement {
public:
    static const engine::TypeOf<PopupHeight> type;
    void Measure() override;
    void OnResize() override;

private:
    engine::Ref<engine::Node> body;
    double margin = 64;                          // above and below the panel
    engine::Ref<engine::LayoutElement> window_;  // through which the body is seen, once it scrolls
};

}  // namespace ui
