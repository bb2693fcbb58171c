#include "ui/widgets/button_blocker.h"

using namespace engine;

namespace ui {

const TypeOf<ButtonBlocker> ButtonBlocker::type{
    "Features.Core.UI.ButtonBlocker",
    {Optional("button", &ButtonBlocker::button), Field("delay", &ButtonBlocker::delay)}};

void ButtonBlocker::OnCreate() {
    if (!button) button = GetNode().Find<Button>();
    if (button) button->clicked.Add(this, [this] { Block().Forget(); });
}

// Runs on while the node is hidden, or the button would come back switched off for good.
Task<> ButtonBlocker::Block() {
    button->interactable = false;
    co_await Seconds(delay);
    if (button) button->interactable = true;
}

}  // namespace ui
