/*
 * Scales a tab up while it is selected. The static functions add the component to the tab when it
 * is first shown, and Follow ties it to a toggle's changes. The first state is set without motion,
 * later ones are animated, and disabling jumps to the final scale.
 */
#include "ui/widgets/tab_selection_motion.h"

using namespace engine;

namespace ui {
namespace {

void MovePivotToBottom(Rect& rect) {
    // Keeps the lower edge in place: with a pivot of 0.5, a height of 100 and a scale of 1, y goes
    // from 200 to 150.
    rect.position.y -= rect.pivot.y * rect.Size().y * rect.scale.y;
    rect.pivot.y = 0;
}

}  // namespace

const TypeOf<TabSelectionMotion> TabSelectionMotion::type{
    "Features.Core.UI.TabSelectionMotion",
    {Field("selectedScale", &TabSelectionMotion::selectedScale), Field("duration", &TabSelectionMotion::duration),
     Field("ease", &TabSelectionMotion::ease)}};

void TabSelectionMotion::Show(Component* tab, bool selected, TabGrowth growth) {
    if (!tab) return;
    Node& node = tab->GetNode();
    // Must come before FindOrAdd, since a missing component is the sign that the pivot hasn't been
    // moved yet.
    if (growth == TabGrowth::FromBottom && !node.Find<TabSelectionMotion>()) MovePivotToBottom(node.rect);
    node.FindOrAdd<TabSelectionMotion>().Show(selected);
}

void TabSelectionMotion::Follow(Toggle& tab, TabGrowth growth) {
    Show(&tab, tab.On(), growth);
    tab.changed.Add(&tab, [&tab, growth](bool on) { Show(&tab, on, growth); });
}

void TabSelectionMotion::Show(bool isSelected) {
    if (selected_ == isSelected) return;
    const bool animate = selected_.has_value() && Enabled();
    selected_ = isSelected;
    tween_.Kill();
    if (animate)
        tween_ = Tween::Scale(GetNode(), RestingScale(), duration).SetEase(ease);
    else
        GetNode().rect.scale = RestingScale();
}

void TabSelectionMotion::OnDisable() {
    tween_.Kill();
    // A tween cut off halfway would otherwise leave the tab between two sizes.
    if (selected_.has_value()) GetNode().rect.scale = RestingScale();
}

// Needs selected_ to have a value, so callers set or check it first.
Vec2 TabSelectionMotion::RestingScale() const { return *selected_ ? Vec2{selectedScale, selectedScale} : Vec2{1, 1}; }

}  // namespace ui
