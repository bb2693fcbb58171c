#include "ui/toasts/toast_place.h"

#include "engine/kernel/world.h"
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "engine/view/layout.h"
#include "ui/lists/short_list_hint.h"

using namespace engine;

namespace ui {

const TypeOf<ToastPlace> ToastPlace::type{"Features.LayerTwo.Toast.ToastPlace", {Field("usual", &ToastPlace::usual)}};

namespace {

constexpr double kStep = 12, kEdge = 20, kSide = 60;
constexpr double kLowest = 0.82;  // of the screen: there is often room above the buttons at its end
constexpr double kGlidePerSecond = 12;
constexpr double kSecondsBetweenLooks = 0.4;
constexpr double kLargestControl = 0.25;  // of the screen; what is larger is a background
constexpr double kGap = 10;               // kept free around a toast
constexpr double kPriceOfDistance = 10;   // how much may be hidden rather than go one unit further
constexpr double kPriceOfTouch = 20'000;  // of hiding any of a text or control, beside the hidden area
constexpr double kPriceOfMove = 3'000;    // no move for little

// What hiding something counts, beside a text or control.
constexpr double kHeading = 3;
constexpr double kControl = 1;
constexpr double kFrame = 0.25;  // a card, or the edge of a popup
constexpr double kHint = 0.15;   // below a short list
constexpr double kToast = 50;

// Of a pile.
constexpr double kReadingSeconds = 1.5;  // before a toast may be covered
constexpr double kRise = 18;             // how much of the covered one shows above
constexpr double kNarrower = 70;         // than the one that lies on it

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

/// A bold text that stands on the page itself, or in a popup's head, and not on a card.
bool IsHeading(const Label& label, const Area& screen) {
    constexpr double kLeastSize = 34;
    constexpr int kLeastWeight = 800;
    if (label.style.size < kLeastSize || label.style.weight < kLeastWeight) return false;
    for (const Node* node = &label.GetNode(); node; node = node->Parent()) {
        const Vec2 size = node->rect.Size();
        if (node->Find<Panel>() && size.x * size.y < screen.w * screen.h * kLargestControl) return false;
    }
    return true;
}

double WeightOf(const Node& node, double usual) {
    if (node.FindAbove<ToastPlace>()) return kToast;  // of a match, which has its own
    if (node.FindAbove<ShortListHint>()) return kHint;
    return usual;
}

/// Of a popup or another large box: the player sees when a toast lies across.
std::array<Area, 2> UpperAndLowerEdge(const Area& box) {
    return {Area{box.x, box.Top() - 1, box.w, 2}, Area{box.x, box.y - 1, box.w, 2}};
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
    std::erase_if(toasts_, [](const Toast& toast) { return !toast.node; });
    const bool hasNew = TakeIn();
    if (toasts_.empty()) return;
    untilNextLook_ -= seconds;
    const Node* front = FrontNode();
    if (hasNew || front != front_ || untilNextLook_ <= 0) {
        front_ = front;
        Look();
        untilNextLook_ = kSecondsBetweenLooks;
    }
    for (Toast& toast : toasts_)
        Glide(toast, seconds);
}

void ToastPlace::Glide(Toast& toast, double seconds) {
    const double share = toast.IsNew() ? 1 : std::min(1.0, seconds * kGlidePerSecond);
    toast.shown = std::lerp(toast.shown, toast.isCovered ? toast.top - kRise : toast.top, share);
    toast.age += seconds;
    Rect& rect = toast.node->rect;
    rect.position = {0, -toast.shown};
    const double scale = std::lerp(rect.scale.x, toast.scale, share);
    rect.scale = {scale, scale};
}

/// Gives new toasts their size; tells whether there are any.
bool ToastPlace::TakeIn() {
    bool hasNew = false;
    for (const auto& child : GetNode().Children()) {
        const auto* element = child->Find<LayoutElement>();
        const bool isPlacedByItself = element && element->ignore;
        const bool isKnown = std::ranges::any_of(toasts_, [&](const Toast& toast) { return toast.node == &*child; });
        if (isPlacedByItself || isKnown || !child->ActiveSelf()) continue;
        Rect& rect = child->rect;
        rect.anchorMin = rect.anchorMax = {0.5, 1};
        rect.pivot = {0.5, 1};
        rect.SetWidth(std::min(Layout::WishesOf(*child).preferred.x, GetNode().rect.Size().x - 2 * kSide));
        Layout::Rebuild(*child);  // the text's height follows its width
        rect.SetHeight(Layout::WishesOf(*child).preferred.y);
        toasts_.push_back({.node = &*child, .top = usual});
        hasNew = true;
    }
    return hasNew;
}

Area ToastPlace::AreaOf(const Toast& toast, double top) const {
    const Area screen = GetNode().rect.Local();
    const Vec2 size = toast.node->rect.Size();
    return {screen.x + (screen.w - size.x) / 2, screen.Top() - top - size.y, size.x, size.y};
}

/// The older toasts choose first, and stay where they are when a newer one comes.
void ToastPlace::Look() {
    std::vector<Obstacle> obstacles = Obstacles();
    Toast* older = nullptr;
    for (Toast& toast : toasts_) {
        toast.scale = 1;
        toast.isCovered = false;
        const double price = MoveToBestPlace(toast, obstacles);
        if (price >= kPriceOfTouch && older && older->age >= kReadingSeconds &&
            PriceOf(toast, older->top, std::span(obstacles).first(obstacles.size() - 1)) < price + kPriceOfTouch) {
            const double olderWidth = older->node->rect.Size().x;
            older->isCovered = true;
            older->scale = std::min(1.0, (toast.node->rect.Size().x - kNarrower) / olderWidth);
            toast.top = older->top;
        }
        obstacles.push_back({AreaOf(toast, toast.top), kToast});
        older = &toast;
    }
}

double ToastPlace::PriceOf(const Toast& toast, double top, std::span<const Obstacle> obstacles) const {
    const Area place = AreaOf(toast, top).Grown(kGap);
    double price = std::abs(top - usual) * kPriceOfDistance;
    for (const auto& [area, weight] : obstacles)
        if (const double hidden = Overlap(place, area); hidden > 0) price += (kPriceOfTouch + hidden) * weight;
    return price;
}

double ToastPlace::MoveToBestPlace(Toast& toast, std::span<const Obstacle> obstacles) const {
    double leastPrice = PriceOf(toast, toast.top, obstacles) - (toast.IsNew() ? 0 : kPriceOfMove);
    const double lowest = GetNode().rect.Size().y * kLowest;
    for (double top = kEdge; top < lowest; top += kStep) {
        const double price = PriceOf(toast, top, obstacles);
        if (price >= leastPrice) continue;
        leastPrice = price;
        toast.top = top;
    }
    return leastPrice;
}

std::vector<ToastPlace::Obstacle> ToastPlace::Obstacles() const {
    const Area screen = GetNode().rect.Local();
    const Node* front = FrontNode();
    std::vector<Obstacle> obstacles;
    for (auto* graphic : World::Get().FindAll<Graphic>()) {  // from the back to the front
        const Node& node = graphic->GetNode();
        if (!graphic->OnScreen() || IsBelow(node, &GetNode())) continue;
        const bool isToast = node.FindAbove<ToastPlace>() != nullptr;
        if (front && !isToast && !IsBelow(node, front)) continue;
        if (IsWholePage(*graphic, screen)) {
            obstacles.clear();
            continue;
        }
        const auto* label = dynamic_cast<const Label*>(graphic);
        const auto* panel = dynamic_cast<const Panel*>(graphic);
        const bool isControl = dynamic_cast<const Image*>(graphic) || node.Find<Selectable>();
        if (label ? label->Text().empty() : !panel && !isControl) continue;
        const Area box = BoxFor(GetNode(), node, label ? LettersOf(*label) : node.rect.Local());
        const double usual = label && IsHeading(*label, screen) ? kHeading : label || isControl ? kControl : kFrame;
        if (box.w * box.h < screen.w * screen.h * kLargestControl)
            obstacles.push_back({box, WeightOf(node, usual)});
        else if (panel && panel->style != "scrim")
            for (const Area& edge : UpperAndLowerEdge(box))
                obstacles.push_back({edge, kFrame});
    }
    return obstacles;
}

}  // namespace ui
