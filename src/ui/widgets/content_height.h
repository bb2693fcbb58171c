#pragma once
#include "engine/view/layout.h"
#include "engine/view/scroll_view.h"

namespace ui {

/// Lets a scroll view be as high as its content, within limits, so that a popup ends where its rows do:
///
///     {"name": "Form", "template": "Scroll_List", "ContentHeight": {"greatest": 1000}}
class ContentHeight final : public engine::LayoutElement {
public:
    static const engine::TypeOf<ContentHeight> type;
    void Measure() override {
        const double content = GetNode().Find<engine::ScrollView>()->content->rect.Size().y;
        min.y = preferred.y = std::clamp(content, least, greatest);
    }

private:
    double least = 0, greatest = 1090;
};

}  // namespace ui
