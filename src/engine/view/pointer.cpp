#include "engine/view/pointer.h"

#include "engine/kernel/world.h"
#include "engine/view/double_tap.h"
#include "engine/view/layout.h"

namespace engine {
namespace {

std::map<int, std::shared_ptr<Touch>> touches;
Ref<Component> focused;
bool backTaken = false;  // by a text input that closed; the release belongs to it too

/// The nearest node at or above `from` that has a running handler of that kind.
template <class H> Node* HandlerAt(Node* from) {
    for (; from; from = from->Parent())
        for (auto& c : from->Components())
            if (c->Enabled() && dynamic_cast<H*>(c.get())) return from;
    return nullptr;
}

Node* NodeAt(Vec2 pixels) {
    Graphic* hit = GraphicAt(pixels);
    return hit ? &hit->GetNode() : nullptr;
}

bool IsBelow(const Node* node, const Node* top) {
    while (node && node != top)
        node = node->Parent();
    return node && top;
}

/// The last click. What appears under the finger right after it isn't meant by the second tap of a double tap, and what
/// appears there when a server has answered isn't meant by an impatient one.
struct LastClick {
    Ref<Node> node;
    Vec2 screen;
    double at = -1e9;         // real time
    double changedAt = -1e9;  // since when another node would be pressed there
    Ref<Node> under;          // that node
    double lookedAt = -1e9;
    std::vector<std::pair<Ref<Node>, double>> jumps;  // what has moved since, and when

    bool IsDoubledOnto(const Node* other, Vec2 pixels) const {
        constexpr double kSeconds = 0.4, kDrags = 3;
        const double passed = Loop::Get().real.now - changedAt;
        return other && other != node.Get() && passed >= 0 && passed < kSeconds &&
               (pixels - screen).Length() <= kDrags * Pointer::dragThreshold;
    }
    bool HasJustJumped(const Node* pressed) const {
        return std::ranges::any_of(
            jumps, [&](auto& jump) { return IsRecent(jump.second) && IsBelow(pressed, jump.first.Get()); });
    }
    void AddJump(Node& node) {
        std::erase_if(jumps, [](auto& jump) { return !IsRecent(jump.second); });
        jumps.push_back({&node, Loop::Get().real.now});
    }
    /// Nobody sees and aims anew within this time.
    static bool IsRecent(double jumpedAt) {
        constexpr double kReaction = 0.3;
        const double passed = Loop::Get().real.now - jumpedAt;
        return passed >= 0 && passed < kReaction;
    }
    void Look() {
        constexpr double kLongestAnswer = 3;
        const double now = Loop::Get().real.now;
        lookedAt = now;
        if (now > at + kLongestAnswer) return;
        Node* pressed = HandlerAt<PressHandler>(NodeAt(screen));
        if (pressed == under.Get()) return;
        under = pressed;
        changedAt = now;
    }
    /// Now and then, since a look takes about a tenth of a millisecond.
    void Watch() {
        constexpr double kPause = 0.1;
        if (Loop::Get().real.now >= lookedAt + kPause) Look();
    }
} lastClick;

void WatchClicks() {
    static LifeMark watched;
    World& world = World::Get();
    if (watched == world.Life()) return;
    watched = world.Life();
    Loop::Get().lateUpdate.Add(&world, [](double) { lastClick.Watch(); });
}

// By index and over a handle, since a handler may do anything to the node.
template <class H> void Dispatch(Ref<Node> node, void (H::*what)(Touch&), Touch& touch) {
    for (std::size_t i = 0; node && i < node->Components().size(); ++i) {
        Component& c = *node->Components()[i];
        if (!c.Enabled()) continue;
        if (H* handler = dynamic_cast<H*>(&c)) Guarded("touch handler", [&] { (handler->*what)(touch); });
    }
}

// A press that another node drags away is over, and no click.
void LosePress(Touch& touch) {
    if (!touch.pressed || touch.pressed == touch.dragged) return;
    Dispatch(std::exchange(touch.pressed, nullptr), &PressHandler::OnRelease, touch);
}

void EndTouch(Touch& touch, bool mayClick) {
    const bool click = mayClick && !touch.dragging && touch.pressed &&
                       IsBelow(NodeAt(touch.screen), touch.pressed.Get()) &&
                       !lastClick.HasJustJumped(touch.pressed.Get());
    Dispatch(touch.pressed, &PressHandler::OnRelease, touch);
    if (click) {
        const double now = Loop::Get().real.now;
        lastClick = {.node = touch.pressed,
                     .screen = touch.screen,
                     .at = now,
                     .changedAt = now,
                     .under = touch.pressed,
                     .jumps = std::move(lastClick.jumps)};
        WatchClicks();
        Dispatch(touch.pressed, &PressHandler::OnClick, touch);
    }
    if (touch.dragging) Dispatch(touch.dragged, &DragHandler::OnDragEnd, touch);
}

}  // namespace

double Pointer::dragThreshold = 10;
Event<Vec2> Pointer::pressed;

Touch* Pointer::Running(int finger) {
    auto found = touches.find(finger);
    return found == touches.end() ? nullptr : found->second.get();
}

void Pointer::Down(Vec2 pixels, int finger) {
    if (auto lost = touches.extract(finger)) EndTouch(*lost.mapped(), false);
    auto touch = std::make_shared<Touch>(
        Touch{.finger = finger, .screen = pixels, .start = pixels, .pressedAt = Loop::Get().real.now});
    touches[finger] = touch;
    pressed.Raise(pixels);
    Node* node = NodeAt(pixels);
    if (focused && !IsBelow(node, &focused->GetNode())) Keyboard::Focus(nullptr);
    touch->pressed = HandlerAt<PressHandler>(node);
    lastClick.Look();
    if (lastClick.IsDoubledOnto(touch->pressed.Get(), pixels) || lastClick.HasJustJumped(touch->pressed.Get()))
        touch->pressed = nullptr;
    touch->dragged = HandlerAt<DragHandler>(node);
    Dispatch(touch->pressed, &PressHandler::OnPress, *touch);
    Dispatch(touch->dragged, &DragHandler::OnDragReady, *touch);
}

void Pointer::Move(Vec2 pixels, int finger) {
    auto found = touches.find(finger);
    if (found == touches.end() || found->second->screen == pixels) return;
    const std::shared_ptr<Touch> touch = found->second;
    touch->delta = pixels - touch->screen;
    touch->screen = pixels;
    if (touch->pressed) {
        const bool over = IsBelow(NodeAt(pixels), touch->pressed.Get());
        if (std::exchange(touch->over, over) && !over) Dispatch(touch->pressed, &PressHandler::OnLeave, *touch);
    }
    if (!touch->dragging && touch->dragged && (pixels - touch->start).Length() > dragThreshold) {
        touch->dragging = true;
        lastClick = {};
        Dispatch(touch->dragged, &DragHandler::OnDragBegin, *touch);
        LosePress(*touch);
    }
    if (touch->dragging) Dispatch(touch->dragged, &DragHandler::OnDrag, *touch);
}

void Pointer::Up(Vec2 pixels, int finger) {
    Move(pixels, finger);
    auto found = touches.find(finger);
    if (found == touches.end()) return;
    const std::shared_ptr<Touch> touch = found->second;
    touches.erase(found);
    EndTouch(*touch, true);
}

void ForgetClicked(const Node& node) {
    if (!IsBelow(lastClick.node.Get(), &node)) return;
    lastClick.node = nullptr;
    lastClick.changedAt = Loop::Get().real.now;
}

void NoteJump(Node& node) { lastClick.AddJump(node); }

void Pointer::Reset() {
    for (auto& [finger, touch] : std::exchange(touches, {}))
        EndTouch(*touch, false);
    lastClick = {};
}

/// A handler that uses the wheel sets it to 0; otherwise the next one above gets it. On a wide window lists keep to a
/// column: beside it the wheel turns what lies at that height in the middle.
void Pointer::Wheel(Vec2 pixels, double amount) {
    lastClick = {};  // what it brings under the pointer is meant
    Touch touch{.screen = pixels, .start = pixels, .wheel = amount};
    for (const Vec2 at : {pixels, Vec2{Screen::width / 2.0, pixels.y}}) {
        Ref<Node> node = HandlerAt<WheelHandler>(NodeAt(at));
        while (node && touch.wheel != 0) {
            Dispatch(node, &WheelHandler::OnWheel, touch);
            node = node ? HandlerAt<WheelHandler>(node->Parent()) : nullptr;
        }
    }
}

void Pointer::Tap(const Node& node) {
    lastClick = {};
    Layout::Update();
    Tap(LocalToScreen(node, node.rect.Local().Center()));
}

void Pointer::HandOver(Touch& touch, Node& to) {
    const Ref<Node> before = std::exchange(touch.dragged, Ref<Node>(&to));
    if (std::exchange(touch.dragging, true) && before != touch.dragged)
        Dispatch(before, &DragHandler::OnDragEnd, touch);
    LosePress(touch);
    Dispatch(touch.dragged, &DragHandler::OnDragBegin, touch);
}

Event<> Keyboard::backPressed, Keyboard::backReleased;

void Keyboard::Focus(Component* component) {
    if (component == focused.Get()) return;
    KeyHandler* before = Focused();
    focused = component;
    if (before) Guarded("losing the focus", [&] { before->OnFocus(false); });
    if (KeyHandler* now = Focused(); now && focused.Get() == component)
        Guarded("getting the focus", [&] { now->OnFocus(true); });
}

KeyHandler* Keyboard::Focused() { return dynamic_cast<KeyHandler*>(focused.Get()); }

void Keyboard::Type(std::string_view utf8) {
    if (auto* handler = Focused()) Guarded("typing", [&] { handler->OnText(utf8); });
}

void Keyboard::Compose(std::string_view utf8) {
    if (auto* handler = Focused()) Guarded("composing", [&] { handler->OnComposing(utf8); });
}

void Keyboard::Press(KeyHandler::Key key, bool shift) {
    if (auto* handler = Focused()) Guarded("key", [&] { handler->OnKey(key, shift); });
}

void Keyboard::Back(bool down) {
    if (down) backTaken = Focused() != nullptr;
    if (down && backTaken) Press(KeyHandler::Key::Escape);
    if (backTaken) {
        backTaken = down;
        return;
    }
    (down ? backPressed : backReleased).Raise();
}

}  // namespace engine
