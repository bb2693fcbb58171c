/*
 * Looks for controls that a player sees but can't tap in the middle. ControlFaults passes each
 * Selectable in the world to FaultOf, which first sorts out the hidden, the offscreen and the
 * intentionally covered, and then describes what remains. Positions are compared in screen pixels,
 * and covers are found by asking which graphic a tap would hit.
 */
#include "test/support/control_faults.h"

#include "engine/kernel/world.h"
#include "engine/view/layout.h"
#include "engine/view/overlay.h"
#include "engine/view/scroll_view.h"
#include "engine/view/selectable.h"
#include "foundation/screens/page.h"

namespace test {
namespace {

using namespace engine;

Area OnScreen(const Node& node) {
    const Area all = node.rect.Local();
    // Two opposite corners are converted and then sorted, so a mirrored node still gets a positive
    // width and height.
    const Vec2 low = LocalToScreen(node, {all.x, all.y}), high = LocalToScreen(node, {all.Right(), all.Top()});
    return {std::min(low.x, high.x), std::min(low.y, high.y), std::abs(high.x - low.x), std::abs(high.y - low.y)};
}

bool IsAtOrAbove(const Node* above, const Node& node) {
    const Node* at = &node;
    while (at && at != above)
        at = at->Parent();
    // Null once the root is passed, which reads as false; a null `above` therefore gives false
    // too.
    return at;
}

const Node* CommonParent(const Node& a, const Node& b) {
    // Starts at the parent, so the result is never `a` itself; it is null if the nodes share no
    // ancestor.
    const Node* common = a.Parent();
    while (common && !IsAtOrAbove(common, b))
        common = common->Parent();
    return common;
}

/// Faded out, or cut off there by a mask.
bool IsHidden(const Node& control, Vec2 pixels) {
    for (const Node* node = &control; node; node = node->Parent()) {
        auto* group = node->Find<CanvasGroup>();
        auto* canvas = node->Find<Canvas>();
        if ((group && group->alpha <= 0) || (canvas && !canvas->SwitchedOn())) return true;
        if (node->Find<Mask>() && !OnScreen(*node).Contains(pixels)) return true;
    }
    return false;
}

/// Pages lie beside the screen and panels wait behind its edge, but all of a popup belongs on it.
bool BelongsOnScreen(const Node& control) {
    for (const Node* node = &control; node; node = node->Parent())
        if (node->name.starts_with("Popup_")) return true;
    auto* graphic = control.Find<Graphic>();
    return graphic && graphic->OnScreen();
}

/// What a tap hits instead of the control, or null.
const Node* CoverAt(const Node& control, Vec2 pixels) {
    const Graphic* hit = GraphicAt(pixels);
    // A hit on the control's own child, such as its label, doesn't count as a cover.
    return hit && !IsAtOrAbove(&control, hit->GetNode()) ? &hit->GetNode() : nullptr;
}

std::string FaultOf(const Selectable& control) {
    const Node& node = control.GetNode();
    const Area screen{0, 0, double(Screen::width), double(Screen::height)}, area = OnScreen(node);
    // Anything larger than half the screen is taken for a backdrop and not checked.
    const bool isBackdrop = area.w * area.h > screen.w * screen.h / 2;
    if (isBackdrop || area.w < 1 || IsHidden(node, area.Center())) return "";
    const auto* scroll = node.FindAbove<ScrollView>();
    if (!screen.Contains(area.Center())) return !scroll && BelongsOnScreen(node) ? "off the screen" : "";

    const Node* cover = CoverAt(node, area.Center());
    if (!cover || cover->FindAbove<Overlay>() || (scroll && !IsAtOrAbove(&scroll->GetNode(), *cover))) return "";
    const auto* popup = cover->FindAbove<foundation::Page>();
    if (popup && !IsAtOrAbove(&popup->GetNode(), node)) return "";
    const Area covered = OnScreen(*cover);
    if (covered.Contains({}) && covered.Contains({screen.w - 1, screen.h - 1})) return "";  // an open panel's backdrop
    // Corners are tried slightly inside the edge, by a tenth of the shorter side: 4 for a control
    // of 100 by 40.
    const Area inner = area.Grown(-std::min(area.w, area.h) / 10);
    const std::array<Vec2, 4> corners{
        {{inner.x, inner.y}, {inner.Right(), inner.y}, {inner.x, inner.Top()}, {inner.Right(), inner.Top()}}};
    const bool isHalfFree = std::ranges::any_of(corners, [&](Vec2 corner) { return !CoverAt(node, corner); });
    const Node* common = CommonParent(node, *cover);
    // A control covered at its middle and all four corners is reported only if it shares a layout
    // group with the cover.
    return isHalfFree || (common && common->Find<LayoutGroup>()) ? "under " + cover->Path() : "";
}

}  // namespace

std::vector<std::string> ControlFaults() {
    std::vector<std::string> faults;
    for (auto* control : World::Get().FindAll<Selectable>())
        if (const std::string fault = FaultOf(*control); !fault.empty())
            faults.push_back(control->GetNode().Path() + " is " + fault);
    return faults;
}

}  // namespace test
