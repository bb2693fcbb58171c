/*
 * Switches toggles on and off, alone or in groups where turning one on turns the others off, and
 * slides their knobs. Set, SetSilently and clicks go through Choose, which applies the rule of the
 * group, to Change, which stores the state and tells the listeners. `on_` changes at once, while
 * `knobAt_`, from 0 for off to 1 for on, follows it frame by frame.
 */
#include "engine/view/toggle.h"

#include "engine/view/canvas.h"

namespace engine {

constexpr double kSlideSeconds = 0.4;
constexpr double kUnseenSeconds = 0.25;  // without a frame: it has only just been opened

const TypeOf<Toggle> Toggle::type{
    "Engine.Toggle",
    {Base<Selectable>(), Field("on", &Toggle::on_), Optional("mark", &Toggle::mark),
     Optional("unmark", &Toggle::unmark), Optional("knob", &Toggle::knob), Optional("group", &Toggle::group)}};
const TypeOf<ToggleGroup> ToggleGroup::type{"Engine.ToggleGroup", {Field("allow_none", &ToggleGroup::allow_none)}};

void Toggle::Set(bool on) { Choose(on, Listeners::Told); }
void Toggle::SetSilently(bool on) { Choose(on, Listeners::NotTold); }

void Toggle::Choose(bool on, Listeners listeners) {
    if (group && on) {
        for (Toggle* other : group->Toggles())
            if (other != this) other->Change(false, listeners);
    } else if (group && on_ && !group->allow_none) {
        return;
    }
    Change(on, listeners);
}

void Toggle::Change(bool on, Listeners listeners) {
    if (std::exchange(on_, on) == on) return;
    // `last_` is the time of the last frame. Without a recent one the knob jumps to its end
    // instead of sliding.
    if (Loop::Get().real.now - last_ > kUnseenSeconds) knobAt_ = on;
    Show();
    if (listeners == Listeners::Told) changed.Raise(on);
}

void Toggle::Show() {
    // With a knob the mark stays until the slide back is over, so that it can fade out.
    if (mark) mark->SetActive(knob ? knobAt_ > 0 : on_);
    if (unmark) unmark->SetActive(!on_);
    if (!knob) return;
    // Anchor and pivot move together, which keeps the knob inside at both ends: on is at the left,
    // off at the right.
    knob->rect.anchorMin.x = knob->rect.anchorMax.x = knob->rect.pivot.x = 1 - knobAt_;
    if (auto* filler = mark ? mark->Find<Graphic>() : nullptr) filler->render_alpha = knobAt_;
}

/// The way left shrinks with the square of the time left, so that the knob slows down, also after turning back halfway.
void Toggle::OnFrame(double seconds) {
    Selectable::OnFrame(seconds);
    const double now = Loop::Get().real.now, passed = now - std::exchange(last_, now), goal = on_;
    if (!knob || knobAt_ == goal) return;
    // Turned on from 0, after 0.1 seconds the root is 1 - 0.25 = 0.75 and the knob at 1 - 0.5625 =
    // 0.4375. Stopping at 0 lands it exactly on the goal, which ends the slide.
    const double rest = std::max(0.0, std::sqrt(std::abs(goal - knobAt_)) - passed / kSlideSeconds);
    knobAt_ = on_ ? 1 - rest * rest : rest * rest;
    Show();
}

void Toggle::OnClick(Touch&) {
    if (!Interactable()) return;
    PlaySound();
    Set(!on_);
}

std::vector<Toggle*> ToggleGroup::Toggles() const {
    // Searches from the root, as members needn't be below the group.
    const Node* top = &GetNode();
    while (top->Parent())
        top = top->Parent();
    std::vector<Toggle*> mine = top->FindAll<Toggle>();
    std::erase_if(mine, [this](Toggle* toggle) { return toggle->group.Get() != this; });
    return mine;
}

Toggle* ToggleGroup::FirstOn() const {
    for (Toggle* toggle : Toggles())
        if (toggle->On()) return toggle;
    return nullptr;
}

void ToggleGroup::AllOff(bool notify) {
    for (Toggle* toggle : Toggles())
        toggle->Change(false, notify ? Toggle::Listeners::Told : Toggle::Listeners::NotTold);
}

}  // namespace engine
