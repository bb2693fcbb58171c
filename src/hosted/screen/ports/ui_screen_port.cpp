#include "hosted/screen/ports/ui_screen_port.h"

namespace hosted {

void UIScreenPort::BeginGodTurn(int targetId) {
    Manager().GodResetSelect();
    Manager().GodSelect(targetId);
}

}  // namespace hosted
