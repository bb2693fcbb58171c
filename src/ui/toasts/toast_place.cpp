#include "ui/toasts/toast_place.h"

#include "engine/kernel/world.h"
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "engine/view/layout.h"

using namespace engine;

namespace ui {

const TypeOf<ToastPlace> ToastPlace::type{"Features.LayerTwo.Toast.ToastPlace", {Field("usual", &ToastPlace::usual)}};

namespace {

constexpr double kStep = 12, kEdge = 20;
constexpr double kLowest = 0.75;  // of the screen: a match has room between the table and the buttons
constexpr double kGlidePerSecond = 12;
constexpr double kSecondsBetweenLooks = 0.4;
constexpr double kLargestControl = 0.25;  // of the screen; what is larger is a background
constexpr double kPriceOfDistance = 10;   // how much may be hidden rather than go one unit further
constexpr double kPriceOfTouch = 20'000;  // of hiding any of a text or control, beside the hidden area

bool IsBelow(const Node& node, const Node* above) {
    const Node* at = &node;
    while (at && at != above)
        at = at->Parent();
    return at != nullptr;
}

/// The popup that dims everything else, or null.
const Node* FrontNode() {
    const Node* front = nullptr;
    for (auto* panel : World::Get().FindAll<Panel>())
        if (panel->style == "scrim" && panel->OnScreen()) front = panel->GetNode().Parent();
    return front;
}

/// Where a label's letters stand, which may be far from its node's edges.
Area LettersOf(const Label& label) {
    const Vec2 corner = label.BlockCorner();
    double left = 0, right = 0, upper = 0, lower = 0;
    bool isFirst = true;
    for (const Area& letter : label.Block()->Glyphs()) {
        left = isFirst ? letter.x : std::min(left, letter.x);
        right = isFirst ? letter.Right() : std::max(right, letter.Right());
        upper = isFirst ? letter.y : std::min(upper, letter.y);
        lower = std::max(lower, letter.Top());
        isFirst = false;
    }
    return {corner.x + left, corner.y - lower, right - left, lower - upper};
}

double Overlap(const Area& a, const Area& b) {
    const double w = std::min(a.Right(), b.Right()) - std::max(a.x, b.x);
    const double h = std::min(a.Top(), b.Top()) - std::max(a.y, b.y);
    return std::max(0.0, w) * std::max(0.0, h);
}

/// Whether it hides all that was drawn before it, as a chat hides the list that it was opened from.
bool IsWholePage(const Graphic& graphic, const Area& screen) {
    const auto* panel = dynamic_cast<const Panel*>(&graphic);
    const Area area = graphic.GetNode().rect.Local();
    return panel && panel->style == "plain" && panel->color.a >= 1 && area.w >= screen.w && area.h >= screen.h;
}

/// An area of a node's own space, as `viewer` counts.
Area BoxFor(const Node& viewer, const Node& node, Area box) {
    const Vec2 low = ScreenToLocal(viewer, LocalToScreen(node, {box.x, box.y}));
    const Vec2 high = ScreenToLocal(viewer, LocalToScreen(node, {box.Right(), box.Top()}));
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

}  // namespace

// What opens or loads meanwhile may come to stand below the toasts, so they look around again and again.
void ToastPlace::OnFrame(double seconds) {
    if (GetNode().Children().empty()) {
        placed_ = false;
        return;
    }
    double& shown = GetNode().Find<VerticalGroup>()->top;
    untilNextLook_ -= seconds;
    if (!placed_ || untilNextLook_ <= 0) {
        if (!placed_) top_ = usual;
        top_ = LeastHidingTop();
        untilNextLook_ = kSecondsBetweenLooks;
    }
    shown = placed_ ? shown + (top_ - shown) * std::min(1.0, seconds * kGlidePerSecond) : top_;
    placed_ = true;
}

double ToastPlace::LeastHidingTop() {
    const Area screen = GetNode().rect.Local();
    const Node* front = FrontNode();
    std::vector<Area> obstacles;
    const auto note = [&](const Node& node, Area area) {
        if (IsBelow(node, &GetNode()) || (front && !IsBelow(node, front))) return;
        const Area box = BoxFor(GetNode(), node, area);
        if (box.w * box.h < screen.w * screen.h * kLargestControl) obstacles.push_back(box);
    };
    for (auto* graphic : World::Get().FindAll<Graphic>()) {  // from the back to the front
        if (!graphic->OnScreen()) continue;
        const Node& node = graphic->GetNode();
        const auto* label = dynamic_cast<const Label*>(graphic);
        if (IsWholePage(*graphic, screen))
            obstacles.clear();
        else if (label && !label->Text().empty())
            note(node, LettersOf(*label));
        else if (dynamic_cast<const Image*>(graphic) || node.Find<Button>())
            note(node, node.rect.Local());
    }

    const auto& group = *GetNode().Find<VerticalGroup>();
    const Vec2 size = Layout::WishesOf(GetNode()).preferred - Vec2{group.left + group.right, group.top + group.bottom};
    const auto priceOf = [&](double top) {
        const Area place{screen.x + (screen.w - size.x) / 2, screen.Top() - top - size.y, size.x, size.y};
        double price = std::abs(top - usual) * kPriceOfDistance;
        for (auto& obstacle : obstacles)
            if (const double hidden = Overlap(place, obstacle); hidden > 0) price += kPriceOfTouch + hidden;
        return price;
    };
    double best = top_, leastPrice = priceOf(top_) - kPriceOfTouch / 2;  // no move for little
    for (double top = kEdge; top < screen.h * kLowest; top += kStep) {
        const double price = priceOf(top);
        if (price >= leastPrice) continue;
        leastPrice = price;
        best = top;
    }
    return best;
}

}  // namespace ui
