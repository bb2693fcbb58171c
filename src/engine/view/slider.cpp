/*
 * Turns a value into a share of its range and lays out fill and handle by it, and turns touches
 * back into values. Both ways end in Set, which rounds, clamps, moves the parts and then reports a
 * change. Vertical drags are offered to the handlers above first. The progress bar has no such
 * state and draws itself from its image's amount.
 */
#include "engine/view/slider.h"

#include "engine/view/scroll_view.h"

namespace engine {

const TypeOf<Slider> Slider::type{
    "Engine.Slider",
    {Base<Selectable>(), Optional("fill", &Slider::fill), Optional("handle", &Slider::handle),
     Optional("fill_node", &Slider::fillNode), Field("low", &Slider::low), Field("high", &Slider::high),
     Field("whole", &Slider::whole), Field("from_right", &Slider::from_right), Field("value", &Slider::value_)}};
const TypeOf<ProgressBar> ProgressBar::type{
    "Engine.ProgressBar",
    {Base<Image>(), Field("style", &ProgressBar::style), Field("from_right", &ProgressBar::from_right)}};

void Slider::Set(double value, bool notify) {
    if (whole) value = std::round(value);
    value = std::clamp(value, std::min(low, high), std::max(low, high));
    // A range may run downwards: low 10, high 0 and value 8 give a share of 0.2, which from the
    // right puts the handle at 0.8.
    double share = high == low ? 0 : (value - low) / (high - low), x = from_right ? 1 - share : share;
    if (fill) fill->amount = share;
    if (handle) handle->rect.anchorMin.x = handle->rect.anchorMax.x = x;
    if (fillNode) {
        fillNode->rect.anchorMin.x = from_right ? x : 0;
        fillNode->rect.anchorMax.x = from_right ? 1 : x;
    }
    if (std::exchange(value_, value) != value && notify) changed.Raise(value);
}

void Slider::OnPress(Touch& t) {
    Selectable::OnPress(t);
    // Inside a scroll view the press may become a scroll, so the value waits for a click or a
    // drag.
    if (!GetNode().FindAbove<ScrollView>()) FollowTouch(t);
}

void Slider::OnDragBegin(Touch& t) {
    constexpr bool kHorizontal = true;
    constexpr bool kVertical = false;
    if (!PassDragOn(t, GetNode(), kHorizontal, kVertical)) FollowTouch(t);
}

void Slider::FollowTouch(Touch& t) {
    if (!Interactable()) return;
    const Node& way = handle && handle->Parent() ? *handle->Parent() : GetNode();
    Area area = way.rect.Local();
    double share = (t.In(way).x - area.x) / std::max(area.w, 1.0);
    Set(low + (from_right ? 1 - share : share) * (high - low));
}

void ProgressBar::Draw(Painter& painter) {
    Area area = GetNode().rect.Local();
    // At least as wide as high, so that round ends fit: 5% of a 200 by 20 bar gives 20, not 10.
    double width = amount <= 0 ? 0 : std::max(area.w * std::min(amount, 1.0), std::min(area.h, area.w));
    if (width <= 0) return;
    if (from_right) area.x += area.w - width;
    area.w = width;
    painter.Box(style, area, {.tint = color, .grey = grey});
}

}  // namespace engine
