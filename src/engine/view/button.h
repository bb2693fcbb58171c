#pragma once
#include "engine/view/selectable.h"

namespace engine {

class Button : public Selectable {
public:
    static const TypeOf<Button> type;
    Event<> clicked;
    std::string click;  // an operation of the nearest component above that has it, after the listeners: "Close"
    /// Drops all listeners and sets one.
    template <class O, class F> void SetClick(O* owner, F function) {
        clicked.Clear();
        clicked.Add(owner, std::move(function));
    }
    void Click();  // as a tap would; nothing when it is off
    void OnClick(Touch&) override { Click(); }

    /// How all controls make their sounds, by name; the game sets it.
    static void (*playSound)(const std::string& name);
};

}  // namespace engine
