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
///
/// `Picture("rate")` lets motions end and saves what is on the screen as rate.png in the folder that the environment
/// variable PICTURES names, if there is one:   PICTURES=/tmp build/tests --gtest_filter='Rate.*'
class PlayTest : public GameTest {
protected:
    PlayTest() { engine::Screen::Resize(540, 960); }

    /// Time for motions to come to rest.
    void Settle(double seconds = 0.6) { loop.Run(seconds); }

    /// Touches the control where it is, so one that is covered or off isn't pressed. Then lets motions end.
    void Tap(const std::string& control) {
        Settle();
        engine::Selectable* found = Control(control);
        if (!found) throw std::runtime_error("nothing to tap is called '" + control + "'; there are:" + Controls());
        engine::Pointer::Tap(found->GetNode());
        Settle();
    }
    void PressBack() {
        Settle();
        engine::Keyboard::Back(true);
        engine::Keyboard::Back(false);
        Settle();
    }
    bool Shows(const std::string& text) {
        loop.Frame();
        for (auto* label : world.FindAll<engine::Label>())
            if (label->Text().find(text) != std::string::npos) return true;
        return false;
    }
    /// Whether the control can be seen.
    bool Has(const std::string& control) { return Control(control); }

    template <class T> T Result(const engine::Task<T>& task) {
        if (!RunUntil([&] { return task.Done(); })) throw std::runtime_error("no answer came");
        return task.await_resume();
    }

    void Picture(const std::string& name) {
        Settle();  // with or without a picture, so that a test takes the same course
        if (const char* folder = std::getenv("PICTURES"))
            std::ofstream(std::string(folder) + "/" + name + ".png", std::ios::binary) << engine::App::Picture()->Png();
    }

private:
    static std::string Caption(const engine::Node& node) {
        std::string caption;
        for (auto* label : node.FindAll<engine::Label>(false))
            caption += (caption.empty() ? "" : " ") + label->Text();
        return caption;
    }
    /// The newest on top, so that a popup's button is found before one that it covers.
    engine::Selectable* Control(const std::string& name) {
        auto all = world.FindAll<engine::Selectable>();
        for (auto it = all.rbegin(); it != all.rend(); ++it)
            if ((*it)->GetNode().name == name || Caption((*it)->GetNode()) == name) return *it;
        return nullptr;
    }
    std::string Controls() {
        std::string names;
        for (auto* control : world.FindAll<engine::Selectable>())
            names += "\n  " + control->GetNode().name + "  " + Caption(control->GetNode());
        return names;
    }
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

    ScreenTest() {
        foundation::ServiceLocator::Init();
        foundation::ServiceLocator::Register(engine::Make<foundation::BasicEventManager>());
        popups = &world.Lasting().AddChild("Manager").Add<Manager>();
        screen = &Root().AddChild("Screen").Add<engine::Canvas>().GetNode();
        popups->canvas = screen;
        engine::Templates::Build("Background", *screen);
    }

    template <class T> T& Open() {
        T* popup = popups->OpenPopup<T>();
        if (!popup) throw std::runtime_error("there is no " + T::type.ShortName());
        return *popup;
    }

    engine::Ref<Manager> popups;
    engine::Ref<engine::Node> screen;  // put what a test needs here
};

}  // namespace test
