#pragma once
#include "engine/kernel/type.h"

namespace ui {

/// Lies on a column of toasts and moves it to where it hides the least of what the player reads or taps, near its usual
/// place in the upper half of the screen.
class ToastPlace final : public engine::Component {
public:
    static const engine::TypeOf<ToastPlace> type;
    void OnFrame(double seconds) override;

private:
    double LeastHidingTop();

    double usual = 200;  // from the screen's upper edge
    double top_ = 0;
    bool placed_ = false;
    double untilNextLook_ = 0;  // in seconds
};

}  // namespace ui
