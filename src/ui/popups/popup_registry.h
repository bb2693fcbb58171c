// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/kernel/callback.h"

namespace ui {

/// The popups that are enabled now.
struct PopupRegistry {
    static int Count();
    /// Closes them all with their animations, and calls `onAllClosed` after the last one.
    static void CloseAll(float closeDelay, engine::Callback<void()> onAllClosed = {});
    static void CloseAllImmediate(engine::Callback<void()> onAllClosed = {}) { CloseAll(0, std::move(onAllClosed)); }
};

}  // namespace ui
