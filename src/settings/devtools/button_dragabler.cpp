/*
 * Once armed by the begin of a drag, the distance check passes a single time; from then on the
 * node follows the touch until the end resets both flags.
 */
#include "settings/devtools/button_dragabler.h"

using namespace engine;

namespace devtools {

const TypeOf<ButtonDragabler> ButtonDragabler::type{"Ostrel.Presentation.ButtonDragabler",
                                                    {Field("dragThreshold", &ButtonDragabler::dragThreshold)}};

void ButtonDragabler::OnDrag(Touch& touch) {
    // With the default threshold of 20, a move by (12, 16) has length 20 and starts the drag.
    if (mustCheckForDrag_ && (touch.screen - touch.start).Length() >= dragThreshold) {
        mustCheckForDrag_ = false;
        isDraging_ = true;
        button_->SetEnabled(false);
    }
    if (!isDraging_) return;
    const Vec2 onScreen{std::clamp<double>(touch.screen.x, 0, Screen::width),
                        std::clamp<double>(touch.screen.y, 0, Screen::height)};
    GetNode().rect.SetLocalPosition(ScreenToLocal(*GetNode().Parent(), onScreen));
}

void ButtonDragabler::OnDragEnd(Touch&) {
    mustCheckForDrag_ = false;
    isDraging_ = false;
    button_->SetEnabled(true);
}

}  // namespace devtools
