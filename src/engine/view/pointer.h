#pragma once
#include "engine/view/canvas.h"

namespace engine {

/// One touch, from press to release. The mouse counts as a finger.
struct Touch {
    int finger = 0;
    Vec2 screen, start, delta;  // pixels from the lower left
    double wheel = 0;
    bool dragging = false;
    bool over = true;            // still on the pressed node
    Ref<Node> pressed, dragged;  // the receivers of the press and the drag; a handler may change `dragged`
    double pressedAt = 0;        // real time
    Vec2 In(const Node& node) const { return ScreenToLocal(node, screen); }
};

// Implement these on a component to receive touches on its node and its descendants. Each event goes to the nearest
// node at or above the touched graphic that has such a handler. A component that is disabled during a touch misses its
// end, so OnDisable should clean up.

struct PressHandler {
    virtual ~PressHandler() = default;
    virtual void OnPress(Touch&) {}
    virtual void OnRelease(Touch&) {}  // the finger was lifted, or its drag went to another node
    virtual void OnLeave(Touch&) {}    // the finger moved off the node
    virtual void OnClick(Touch&) {}    // after OnRelease: lifted over the node, and nobody dragged
};
struct DragHandler {
    virtual ~DragHandler() = default;
    virtual void OnDragReady(Touch&) {}  // a finger landed that may begin a drag
    virtual void OnDragBegin(Touch&) {}
    virtual void OnDrag(Touch&) {}
    virtual void OnDragEnd(Touch&) {}
};
struct WheelHandler {
    virtual ~WheelHandler() = default;
    virtual void OnWheel(Touch&) = 0;
};

/// Turns the window's raw touches into events for the scene. Tests call the same functions.
class Pointer {
public:
    static void Down(Vec2 pixels, int finger = 0);
    static void Move(Vec2 pixels, int finger = 0);
    static void Up(Vec2 pixels, int finger = 0);
    static void Wheel(Vec2 pixels, double amount);
    static void Tap(Vec2 pixels) {
        Down(pixels);
        Up(pixels);
    }
    static void Tap(const Node& node);  // in the middle of it
    /// Hands a running press to another node in mid-touch: it gets a drag begin, the old one a drag end.
    static void HandOver(Touch& touch, Node& to);
    /// The running touch of a finger, or null.
    static Touch* Running(int finger = 0);
    static double dragThreshold;  // pixels
    static Event<Vec2> pressed;   // every press, whatever it hits
    static void Reset();          // ends all touches without a click, as when the game goes to the background
};

/// Keys and typed text go to the component that has the focus, if any.
struct KeyHandler {
    virtual ~KeyHandler() = default;
    virtual void OnText(std::string_view utf8) = 0;
    virtual void OnComposing(std::string_view) {}
    enum class Key {
        Backspace,
        Delete,
        Left,
        Right,
        Up,
        Down,
        Home,
        End,
        Enter,
        Escape,
        Tab,
        SelectAll,
        Copy,
        Cut,
        Paste
    };
    virtual void OnKey(Key key, bool shift) = 0;
    virtual void OnFocus(bool has) = 0;
};
class Keyboard {
public:
    static void Focus(Component* component);  // a KeyHandler, or null for none
    static KeyHandler* Focused();
    // What is typed. The window calls these; tests may too.
    static void Type(std::string_view utf8);
    static void Compose(std::string_view utf8);
    static void Press(KeyHandler::Key key, bool shift = false);
    static void Back(bool down);                             // the device's back key, or Escape
    static bool OnScreen() { return Focused() != nullptr; }  // whether a phone would show its keys
    static Event<> backPressed, backReleased;                // not while a text is typed
};

}  // namespace engine
