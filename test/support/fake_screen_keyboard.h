/*
 * Registers a screen keyboard with the service locator whose visibility is a plain flag that the
 * test sets itself.
 */
#pragma once
#include "foundation/application/screen_keyboard.h"

namespace test {

struct FakeScreenKeyboard final : engine::Object, foundation::ScreenKeyboard {
    static FakeScreenKeyboard& Install() {
        return foundation::ServiceLocator::Register(engine::Make<FakeScreenKeyboard>());
    }
    bool IsVisible() override { return visible; }
    bool visible = false;
};

}  // namespace test
