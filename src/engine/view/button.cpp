/*
 * A click raises its listeners first and then runs the operation named in `click`.
 */
#include "engine/view/button.h"

namespace engine {

const TypeOf<Button> Button::type{"Engine.Button", {Base<Selectable>(), Field("click", &Button::click)}};

void (*Button::playSound)(const std::string&) = nullptr;

void Button::Click() {
    if (!Interactable()) return;
    PlaySound();
    clicked.Raise();
    // A listener may have destroyed the button, so Alive() is asked before its node is used.
    if (!click.empty() && Alive()) Guarded("button", [&] { RunOperation(GetNode(), click); });
}

}  // namespace engine
