/*
 * Counts the popups found in the world and closes them all, with one callback at the end.
 */
#include "ui/popups/popup_registry.h"

#include "engine/kernel/world.h"
#include "ui/popups/base_popup.h"

using namespace engine;

namespace ui {

int PopupRegistry::Count() { return int(World::Get().FindAll<BasePopup>().size()); }

void PopupRegistry::CloseAll(float closeDelay, Callback<void()> onAllClosed) {
    const std::vector<BasePopup*> open = World::Get().FindAll<BasePopup>();
    if (open.empty()) return onAllClosed();

    // Starts at the full number before the first Close, so a popup that closes at once can't end
    // the count early.
    const auto countClosed = [remaining = std::make_shared<std::size_t>(open.size()), onAllClosed] {
        if (--*remaining == 0) onAllClosed();
    };
    for (BasePopup* popup : open) {
        try {
            popup->Close({popup, countClosed}, closeDelay);
        } catch (...) {
            LogException("closing a popup");
            // A popup that failed has to count too, or onAllClosed would never come.
            countClosed();
        }
    }
}

}  // namespace ui
