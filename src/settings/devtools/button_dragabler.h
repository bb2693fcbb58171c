#pragma once
#include "engine/view/button.h"

namespace devtools {

/// Lets the button on its node be dragged anywhere on the screen. The end of such a drag is no click.
class ButtonDragabler final : public engine::Component, public engine::DragHandler {
public:
    static const engine::TypeOf<ButtonDragabler> type;

    void OnCreate() override { button_ = GetNode().Find<engine::Button>(); }
    void OnDragBegin(engine::Touch&) override { mustCheckForDrag_ = true; }
    void OnDrag(engine::Touch& touch) override;
    void OnDragEnd(engine::Touch&) override;

private:
    double dragThreshold = 20;  // pixels

    engine::Ref<engine::Button> button_;
    bool mustCheckForDrag_ = false;
    bool isDraging_ = false;
};

}  // namespace devtools
