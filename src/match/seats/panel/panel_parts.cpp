/*
 * Builds the panel's buttons, its tip and its segments. A segment holds its state in a few flags,
 * and UpdateButtons derives from them what is visible and what can be tapped, so a change of flags
 * has to be followed by that call. A tap on the header goes through Toggle to Expand, then
 * Animate, and FinishAnimation settles the result. The header is itself a button view, but its
 * segment decides when it can be tapped.
 */
#include "match/seats/panel/panel_parts.h"

#include "engine/kernel/template.h"
#include "engine/motion/tween.h"
#include "foundation/util/log.h"

using namespace engine;

namespace match {

const TypeOf<BottomActionButtonView> BottomActionButtonView::type{
    "Vorn.BottomActionButtonView",
    {Field("button", &BottomActionButtonView::button), Field("background", &BottomActionButtonView::background),
     Field("selectedGlow", &BottomActionButtonView::selectedGlow), Field("icon", &BottomActionButtonView::icon),
     Field("label", &BottomActionButtonView::label), Field("normalStyle", &BottomActionButtonView::normalStyle),
     Field("selectedStyle", &BottomActionButtonView::selectedStyle)}};
const TypeOf<BottomActionTipView> BottomActionTipView::type{
    "Vorn.BottomActionTipView",
    {Field("canvasGroup", &BottomActionTipView::canvasGroup), Field("label", &BottomActionTipView::label),
     Field("fadeInDuration", &BottomActionTipView::fadeInDuration),
     Field("fadeOutDuration", &BottomActionTipView::fadeOutDuration)}};
const TypeOf<ActionSegment> ActionSegment::type{
    "Vorn.ActionSegment",
    {Field("header", &ActionSegment::header), Field("animationDuration", &ActionSegment::animationDuration)}};

void BottomActionButtonView::Setup(const BottomActionButtonDefinition& definition, Callback<void()> onClick) {
    button->GetNode().name = definition.Id;
    label->SetText(definition.Label);
    icon->sprite = definition.Icon;
    icon->GetNode().SetActive(bool(definition.Icon));
    // Put together once, so the click handler needs no reference to the definition, which may be
    // gone by then.
    const std::string line = "[BottomActionPanel] Button clicked: " + definition.Id + " (" + definition.Label +
                             "), availability=" + EnumName(definition.Availability) +
                             ", selectable=" + (definition.IsSelectable ? "True" : "False");
    button->SetClick(this, [line, onClick] {
        foundation::LogInfo(line);
        onClick();
    });
    SetSelected(false);
}

void BottomActionButtonView::SetSelected(bool selected) {
    background->style = selected ? selectedStyle : normalStyle;
    selectedGlow->SetActive(selected);
}

void BottomActionTipView::Show(const std::string& text, double holdDuration) {
    // A tip that is still fading would otherwise go on and switch off the new one at its end.
    Tween::Kill(*this);
    label->SetText(text);
    canvasGroup->alpha = 0;
    GetNode().SetActive(true);
    // With the default fades and a hold of 5 seconds, the tip is gone after 0.18 + 5 + 0.22 = 5.4
    // seconds. A negative hold counts as none.
    Sequence(*this)
        .Append(Tween::Fade(*canvasGroup, 1, fadeInDuration))
        .AppendWait(std::max(holdDuration, 0.0))
        .Append(Tween::Fade(*canvasGroup, 0, fadeOutDuration))
        .Call(this, [this] { GetNode().SetActive(false); });
}

void BottomActionTipView::Hide() {
    Tween::Kill(*this);
    GetNode().SetActive(false);
}

void ActionSegment::Setup(const BottomActionSegmentDefinition& segment) {
    definition = segment;
    GetNode().name = "ActionSegment_" + segment.Id;
    // The suffix tells the header from a button with the same id in the log. The availability
    // given here shows up only in that log line, as UpdateButtons sets whether the header can be
    // tapped.
    header->Setup({.Id = segment.Id + ".segment",
                   .Label = segment.Label,
                   .Icon = segment.Icon,
                   .Availability = ActionButtonAvailability::AlwaysActive},
                  {this, &ActionSegment::Toggle});
    UpdateButtons();
}

BottomActionButtonView& ActionSegment::AddChild(const BottomActionButtonDefinition& button, Callback<void()> onClick) {
    // The first button's action also serves the header of a segment that doesn't expand. It is
    // copied here because the original is moved into the view below.
    if (children.empty()) directAction = onClick;
    auto& view = Templates::Build<BottomActionButtonView>(GetNode());
    view.Setup(button, std::move(onClick));
    children.push_back({&view, button.Availability});
    UpdateButtons();
    return view;
}

bool ActionSegment::Refresh(bool isTurnActive) {
    const bool hasAlwaysActiveChild = std::ranges::any_of(
        children, [](auto& child) { return child.availability == ActionButtonAvailability::AlwaysActive; });
    // Takes the old value while setting the new one, for the result. With turn-only buttons, the
    // calls false, true, true return false, true, false. One AlwaysActive button is enough to keep
    // the segment enabled between turns.
    const bool was = std::exchange(enabled, isFeatureActive && (hasAlwaysActiveChild || isTurnActive));
    turn_ = isTurnActive;
    if (!enabled) Collapse();
    // Needed even after Collapse, which does nothing if the segment was closed already.
    UpdateButtons();
    return enabled && !was;
}

void ActionSegment::Toggle() {
    if (!enabled || animating) return;
    if (!definition.IsExpandable)
        directAction();
    else if (expanded)
        Collapse();
    else
        Expand();
}

void ActionSegment::Expand() {
    if (!enabled || expanded) return;
    expanding.Raise();
    // The buttons grow from nothing, even if a closing animation had left them halfway.
    for (auto& child : children)
        child.view->GetNode().rect.scale = {0, 0};
    expanded = true;
    Animate();
}

void ActionSegment::Collapse() {
    // A second call finds the flag cleared and doesn't restart the closing animation.
    if (std::exchange(expanded, false)) Animate();
}

/// Towards `expanded`, from wherever the children are.
void ActionSegment::Animate() {
    Tween::Kill(*this);
    if (children.empty()) return FinishAnimation();
    animating = true;
    // Shows the buttons and hides the header before the first step. When closing, it also stops
    // taps on the buttons while they shrink.
    UpdateButtons();
    Sequence all(*this);
    for (double delay = 0; auto& child : children) {
        // At the default duration, three buttons open at 0, 0.025 and 0.05 seconds and are done
        // after 0.23. They close at 0, 0.015 and 0.03 and are done after 0.21.
        all.Insert(delay, Tween::Scale(child.view->GetNode(), expanded ? Vec2{1, 1} : Vec2{}, animationDuration)
                              .SetEase(expanded ? Ease::OutBack : Ease::InBack));
        delay += expanded ? 0.025 : 0.015;
    }
    all.OnComplete(this, [this] { FinishAnimation(); });
}

void ActionSegment::FinishAnimation() {
    animating = false;
    UpdateButtons();
}

void ActionSegment::StopAnimation() {
    Tween::Kill(*this);
    // The buttons may keep a scale from halfway, but they are hidden now, and Expand sets it to
    // zero before they show again.
    expanded = false;
    FinishAnimation();
}

void ActionSegment::UpdateButtons() {
    // A closing segment still counts as open, so the header returns only when the last button has
    // shrunk.
    const bool open = expanded || animating;
    header->GetNode().SetActive(!open);
    header->SetInteractable(enabled && !animating);
    for (auto& [view, availability] : children) {
        view->GetNode().SetActive(open);
        // An open segment can hold both kinds: between turns its turn-only buttons stay visible
        // but can't be tapped.
        view->SetInteractable(expanded && (turn_ || availability == ActionButtonAvailability::AlwaysActive));
    }
}

}  // namespace match
