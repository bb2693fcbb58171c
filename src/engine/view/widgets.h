#pragma once
#include "engine/view/graphics.h"
#include "engine/view/pointer.h"

namespace engine {

/// What all controls share: it can be switched off, and shows how it is touched.
class Selectable : public Component, public PressHandler {
public:
    static const TypeOf<Selectable> type;
    bool Interactable() const;  // also by the groups above
    bool interactable = true;
    bool feedback = true;       // shrinks a little while pressed, and fades when off
};

class Button : public Selectable {
public:
    static const TypeOf<Button> type;
    Event<> clicked;
    std::string click;  // an operation of the nearest component above that has it: "Close"
    std::string sound = "ButtonClick";
    /// Drops all listeners and sets one.
    template <class O, class F> void SetClick(O* owner, F function) { clicked.Clear(); clicked.Add(owner, std::move(function)); }
    void Click();       // as a tap would; nothing when it is off
    void OnClick(Touch&) override { Click(); }
};

class ToggleGroup;
class Toggle : public Selectable {
public:
    static const TypeOf<Toggle> type;
    Ref<Node> mark, unmark;  // shown while on, while off
    Ref<ToggleGroup> group;
    Event<bool> changed;
    bool On() const { return on_; }
    void Set(bool on, bool notify = true);
    void OnClick(Touch&) override;
protected:
    bool on_ = false;
    friend class ToggleGroup;
};
/// At most one of its toggles is on.
class ToggleGroup : public Component {
public:
    static const TypeOf<ToggleGroup> type;
    bool allow_none = false;
    std::vector<Toggle*> Toggles() const;
    Toggle* FirstOn() const;
    void AllOff(bool notify = true);
};

class Slider : public Selectable, public DragHandler {
public:
    static const TypeOf<Slider> type;
    Ref<Image> fill;
    Ref<Node> handle, fill_node;
    double low = 0, high = 1;
    bool whole = false;       // whole numbers only
    bool from_right = true;
    Event<double> changed;
    double Value() const { return value_; }
    void Set(double value, bool notify = true);
    void OnPress(Touch& t) override;
    void OnDrag(Touch& t) override;
private:
    double value_ = 0;
};

class DropDown : public Selectable {
public:
    static const TypeOf<DropDown> type;
    struct Option { std::string text; Sprite picture; };
    std::vector<Option> options;
    Ref<Label> caption;
    Ref<Image> picture;
    Event<int> changed;
    int Value() const { return value_; }
    void Set(int index, bool notify = true);
    void Show();
    void Hide();
    void OnClick(Touch&) override;
private:
    int value_ = 0;
    Ref<Node> list_;
};

/// Moves its content behind its viewport.
class ScrollView : public Component, public DragHandler, public WheelHandler {
public:
    static const TypeOf<ScrollView> type;
    Ref<Node> content, viewport;  // the viewport is the own node when not set
    bool horizontal = false, vertical = true;
    enum class Movement { Unlimited, Elastic, Clamped };
    Movement movement = Movement::Elastic;
    double elasticity = 0.1, deceleration = 0.135;
    bool inertia = true;
    Event<Vec2> changed;
    Event<> drag_began, drag_ended;
    /// 0 at the lower or left end, 1 at the upper or right one.
    Vec2 Normalized() const;
    void SetNormalized(Vec2 to);
    double Vertical() const { return Normalized().y; }
    void SetVertical(double to);
    void SetHorizontal(double to);
    Vec2 velocity;
    void Stop() { velocity = {}; }
    /// Brings a node of the content into view.
    void Reveal(const Node& node);
    bool Dragging() const { return dragging_; }
    void OnDragBegin(Touch&) override;
    void OnDrag(Touch&) override;
    void OnDragEnd(Touch&) override;
    void OnWheel(Touch&) override;
    void AfterFrame(double seconds) override;
private:
    bool dragging_ = false;
    Vec2 start_content_, start_touch_, last_;
};

/// One line or several of typed text.
class TextInput : public Selectable, public KeyHandler, public DragHandler {
public:
    static const TypeOf<TextInput> type;
    enum class Content { Standard, Integer, Decimal, Alphanumeric, Name, Email, Password, Pin };
    Ref<Label> label, placeholder;
    Content content = Content::Standard;
    int limit = 0;            // in 16-bit units; 0 for none
    bool multiline = false;
    bool read_only = false;
    double caret_blink = 0.85;  // changes a second
    Event<std::string> changed, submitted, ended;
    const std::string& Text() const { return text_; }
    void Set(std::string text, bool notify = true);
    std::size_t caret = 0, selection = 0;  // bytes; the selection runs between them
    void Focus();
    void Unfocus();
    bool Focused() const;

    void OnText(std::string_view utf8) override;
    void OnKey(Key key, bool shift) override;
    void OnFocus(bool has) override;
    void OnPress(Touch& t) override;
    void OnDrag(Touch& t) override;
private:
    std::string text_;
};

/// Keeps rows made from one template, and gives them out again.
class RowPool : public Object {
public:
    RowPool(Node& parent, std::string template_name) : parent_(&parent), template_(std::move(template_name)) {}
    Node& Take();             // active, as the last child
    void Give(Node& row);     // switched off until it is taken again
    void GiveAll();
    const std::vector<Ref<Node>>& InUse() const { return used_; }
private:
    Ref<Node> parent_;
    std::string template_;
    std::vector<Ref<Node>> used_, free_;
};

}  // namespace engine
