#pragma once
#include "engine/view/button.h"

namespace ui {

/// Guards against double taps: after each click its button is off for `delay` seconds.
class ButtonBlocker final : public engine::Component {
public:
    static const engine::TypeOf<ButtonBlocker> type;
    engine::Ref<engine::Button> button;  // the one on the same node, unless set
    double delay = 1;

    void OnCreate() override;

private:
    engine::Task<> Block();
};

}  // namespace ui
