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

/// For the two answers to a question: what is wanted is green and on the right. Staying always is.
inline void ArrangeAnswers(engine::Node& wanted, engine::Node& other, const std::string& otherLook) {
    SetButtonLook(wanted, "button.green");
    SetButtonLook(other, otherLook);
    wanted.MakeFirst();  // rows begin on the right
}

}  // namespace ui
