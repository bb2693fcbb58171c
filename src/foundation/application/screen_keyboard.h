#pragma once
#include "foundation/services/service_locator.h"

namespace foundation {

/// A phone's on-screen keyboard. A desktop has none, and so doesn't register this service.
struct ScreenKeyboard : Service {
    static ScreenKeyboard* Find() { return ServiceLocator::TryFind<ScreenKeyboard>(); }
    /// It appears a while after a field got the focus, and the player can hide it at any time.
    virtual bool IsVisible() = 0;
};

}  // namespace foundation
