#pragma once
#include <cstdlib>
#include <fstream>

#include "engine/app/app.h"
#include "engine/kernel/template.h"
#include "engine/view/canvas.h"
#include "engine/view/graphics.h"
#include "engine/view/layout.h"
#include "engine/view/pointer.h"
#include "engine/view/selectable.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "test/support/game_test.h"

namespace test {

/// Taps on what is there and reads what it shows, as a player would.
class PlayTest : public GameTest {
protected:
    PlayTest();

    /// Time for motions to come to rest.
    void Settle(double seconds = 0.6) { RunFor(seconds); }
    /// Touches the control where it is, then lets motions end. One that is switched off does nothing; when something
    /// else lies over it, it throws.
    void Tap(const std::string& control);
    void PressBack();
    bool Shows(const std::string& text);
    /// Whether the control can be seen.
    bool Has(const std::string& control);

    template <class T> T Result(const engine::Task<T>& task) {
        if (!RunUntil([&] { return task.Done(); })) throw std::runtime_error("no answer came");
        return task.await_resume();
    }

    /// Lets motions end, and fails on a text that can't be read whole (text_faults.h) and on a control that can't be
    /// tapped (control_faults.h). Saves the screen as NAME.png if the environment variable PICTURES names a folder:
    ///
    ///     PICTURES=/tmp build/game/tests --gtest_filter='Rate.*'
    void Picture(const std::string& name);
};

/// A whole screen, with the popup stack and the event bus, on which a test taps as a player would:
///
///     auto& popup = Open<Popup_Rate>().Setup(3);
///     auto answer = popup.Answer();
///     Tap("Send");                     // a button by its node's name or by what is written on it
///     EXPECT_EQ(Result(answer), 3);
///     EXPECT_TRUE(Shows("سپاس"));      // a text that is on the screen now, or a part of one
class ScreenTest : public PlayTest {
protected:
    struct Manager final : foundation::AbstractGameSpecificPopupAndStateManager {};

    ScreenTest();

    template <class T> T& Open() {
        T* popup = popups->OpenPopup<T>();
        if (!popup) throw std::runtime_error("there is no " + T::type.ShortName());
        return *popup;
    }

    engine::Ref<Manager> popups;
    engine::Ref<engine::Node> screen;  // put what a test needs here
};

}  // namespace test
