/*
 * Passes a press on as PointerDown if the node has a button that is interactable at that moment.
 */
#include "ui/widgets/button_pointer_down.h"

using namespace engine;

namespace ui {

const TypeOf<ButtonPointerDown> ButtonPointerDown::type{"Features.Core.UI.ButtonPointerDown", {}};

void ButtonPointerDown::OnPress(Touch&) {
    const Button* button = GetNode().Find<Button>();
    if (button && button->Interactable()) PointerDown.Raise();
}

}  // namespace ui
