#pragma once
#include "engine/view/graphics.h"

namespace ui {

/// Gives a button and its text another look of the house style, such as "button.red".
inline void SetButtonLook(engine::Node& button, const std::string& look) {
    button.Find<engine::Panel>()->style = look;
    auto& text = *button.FindBelow<engine::Label>();
    const auto smallest = text.style.minSize;
    text.SetLook(look);
    text.style.minSize = smallest;
}

}  // namespace ui
