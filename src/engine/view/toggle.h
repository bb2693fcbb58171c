#pragma once
#include "engine/view/selectable.h"

namespace engine {

class ToggleGroup;
class Toggle : public Selectable {
public:
    static const TypeOf<Toggle> type;
    Ref<Node> mark, unmark;  // shown while on, while off
    Ref<Node> knob;          // of a switch: slides from the right end of its parent to the left one
    Ref<ToggleGroup> group;
    Event<bool> changed;
    bool On() const { return on_; }
    /// One that its group needs stays on.
    void Set(bool on);
    void SetSilently(bool on);  // without `changed`
    void OnClick(Touch&) override;
    void OnEnable() override {
        knobAt_ = on_;
        Show();
    }
    void OnFrame(double seconds) override;

protected:
    bool on_ = false;
    friend class ToggleGroup;

private:
    enum class Listeners { Told, NotTold };
    void Choose(bool on, Listeners listeners);
    void Change(bool on, Listeners listeners);
    void Show();
    double knobAt_ = 0, last_ = 0;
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

}  // namespace engine
