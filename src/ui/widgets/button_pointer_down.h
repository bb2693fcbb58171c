#pragma once
#include "engine/view/button.h"

namespace ui {

/// Lies beside a button and reports the moment it is pressed, before any click.
class ButtonPointerDown final : public engine::Component, public engine::PressHandler {
public:
    static const engine::TypeOf<ButtonPointerDown> type;
    engine::Event<> PointerDown;

    void OnPress(engine::Touch&) override;
};

}  // namespace ui
