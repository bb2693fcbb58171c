/*
 * Scrolls a content node by shifting its rect's position, and brings it back when it leaves its
 * ends. Areas are compared in the viewport's space, where Pull gives the shift that closes a gap;
 * dragging, the wheel, Reveal and the frame step build on it. A drag notes where finger and
 * content began and places the content from there, while OnFrame measures its speed; after release
 * that speed coasts or feeds the spring. AfterFrame compares the resulting areas with the last
 * ones, moves the bar and raises `changed`.
 */
#include "engine/view/scroll_view.h"

#include "engine/view/layout.h"

namespace engine {

const TypeOf<ScrollView> ScrollView::type{
    "Engine.ScrollView",
    {Field("content", &ScrollView::content), Optional("viewport", &ScrollView::viewport),
     Optional("bar", &ScrollView::bar), Field("horizontal", &ScrollView::horizontal),
     Field("vertical", &ScrollView::vertical), Field("movement", &ScrollView::movement),
     Field("elasticity", &ScrollView::elasticity), Field("deceleration", &ScrollView::deceleration),
     Field("inertia", &ScrollView::inertia), Field("fade", &ScrollView::fade),
     Field("keep_bottom", &ScrollView::keep_bottom)}};

namespace {

constexpr double kWheelStep = 120;

// The shift that closes the gap between an end of the content and its view, 0 if there is none.
// Content 0..50 in a view 0..100 with pivot 1 is widened to -50..50 and gives 50, so it rests at
// the top. After widening it is at least as long as the view, so only one end can gap.
double PullOf(double low, double high, double seenLow, double seenHigh, double pivot) {
    double spare = (seenHigh - seenLow) - (high - low);
    if (spare > 0) {
        low -= spare * pivot;
        high += spare * (1 - pivot);
    }  // shorter than its view: rests on its pivot's side
    if (low > seenLow) return seenLow - low;
    return high < seenHigh ? seenHigh - high : 0;
}

/// How far content follows a finger that pulls it past its end.
double Rubber(double pull, double view) {
    // Nears the view's size without reaching it: a pull of 100 in a view of 500 gives about 50.
    return view <= 0 ? 0 : std::copysign(view * (1 - 1 / (std::abs(pull) * 0.55 / view + 1)), pull);
}

/// Draws `off`, the distance from the goal, back to 0 without overshoot; solved exactly, so that long frames do it no
/// harm.
void Spring(double& off, double& speed, double time, double seconds) {
    // A critically damped spring: `push` is taken from the old offset and speed, so both updates
    // start from the same state. The lower limit keeps an elasticity of 0 from dividing by zero.
    double stiff = 2 / std::max(time, 1e-4), push = (speed + stiff * off) * seconds, left = std::exp(-stiff * seconds);
    off = (off + push) * left;
    speed = (speed - stiff * push) * left;
}

}  // namespace

bool PassDragOn(Touch& touch, const Node& from, bool horizontal, bool vertical) {
    Vec2 way = touch.screen - touch.start;
    bool across = std::abs(way.x) > std::abs(way.y);
    if (across ? horizontal : vertical) return false;
    for (Node* node = from.Parent(); node; node = node->Parent()) {
        auto* handler = node->Find<DragHandler>();
        if (!handler || !dynamic_cast<Component*>(handler)->Enabled()) continue;
        if (auto* view = dynamic_cast<ScrollView*>(handler); view && !(across ? view->horizontal : view->vertical))
            continue;
        Pointer::HandOver(touch, *node);
        return true;
    }
    return false;
}

// Chains the transforms from the node up to the view, leaving out the view's own. Two opposite
// corners are enough while nothing between is rotated; min and abs take care of mirrored scales.
Area ScrollView::BoundsOf(const Node& node) const {
    Affine toView;
    const Node* view = &View();
    for (const Node* n = &node; n && n != view; n = n->Parent())
        toView = n->rect.ToParent() * toView;
    Area local = node.rect.Local();
    Vec2 a = toView * Vec2{local.x, local.y}, b = toView * Vec2{local.Right(), local.Top()};
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)};
}

Vec2 ScrollView::Pull() const {
    if (movement == Movement::Unlimited) return {};
    Area contentArea = BoundsOf(*content), view = View().rect.Local();
    Vec2 pivot = content->rect.pivot;
    return {horizontal ? PullOf(contentArea.x, contentArea.Right(), view.x, view.Right(), pivot.x) : 0,
            vertical ? PullOf(contentArea.y, contentArea.Top(), view.y, view.Top(), pivot.y) : 0};
}

void ScrollView::Move(Vec2 by) { content->rect.position += by; }

Vec2 ScrollView::Normalized() const {
    if (!content) return {};
    Area all = BoundsOf(*content), view = View().rect.Local();
    auto share = [](double hidden, double room) { return room <= 0.01 ? 0 : hidden / room; };
    return {share(view.x - all.x, all.w - view.w), share(view.y - all.y, all.h - view.h)};
}

void ScrollView::SetNormalized(Vec2 to) {
    if (!content) return;
    Layout::Update();
    Area all = BoundsOf(*content), view = View().rect.Local();
    Vec2 by;
    // Solves Normalized for the content's edge: with 300 units hidden in all, 1 puts the content's
    // lower or left edge 300 before the view's.
    if (horizontal && all.w > view.w) by.x = view.x - to.x * (all.w - view.w) - all.x;
    if (vertical && all.h > view.h) by.y = view.y - to.y * (all.h - view.h) - all.y;
    Move(by);
    if (all.w <= view.w || all.h <= view.h)
        Move(Pull() * Vec2{all.w <= view.w ? 1.0 : 0.0, all.h <= view.h ? 1.0 : 0.0});
}
void ScrollView::SetVertical(double to) { SetNormalized({Normalized().x, to}); }
void ScrollView::SetHorizontal(double to) { SetNormalized({to, Normalized().y}); }

ScrollView::Fading ScrollView::FadingNow() const {
    if (!content || fade <= 0) return {};
    const Area all = BoundsOf(*content), view = View().rect.Local();
    const auto width = [this](bool scrolls, double hidden) { return scrolls ? std::clamp(hidden, 0.0, fade) : 0; };
    return {{width(horizontal, view.x - all.x), width(vertical, view.y - all.y)},
            {width(horizontal, all.Right() - view.Right()), width(vertical, all.Top() - view.Top())}};
}

void ScrollView::Reveal(const Node& node, double margin) {
    if (!content) return;
    Layout::Update();
    Area wanted = BoundsOf(node).Grown(margin), view = View().rect.Local();
    auto way = [](double low, double high, double seenLow, double seenHigh) {
        if (high - low > seenHigh - seenLow || high > seenHigh)
            return seenHigh - high;  // a tall one shows its upper end
        return low < seenLow ? seenLow - low : 0;
    };
    Stop();
    Move({horizontal ? way(wanted.x, wanted.Right(), view.x, view.Right()) : 0,
          vertical ? way(wanted.y, wanted.Top(), view.y, view.Top()) : 0});
    Move(Pull());
}

void ScrollView::OnEnable() {
    last_ = Loop::Get().real.now;
    if (!keep_bottom || !content) return;
    Rect& rect = content->rect;
    if (rect.anchorMax.y == 0 && rect.pivot.y == 0) return;
    // Read before the anchors change, because the size may hang on them; SetHeight then restores
    // it.
    double height = rect.Size().y;
    rect.anchorMin.y = rect.anchorMax.y = rect.pivot.y = rect.position.y = 0;
    rect.SetHeight(height);
}

void ScrollView::OnDisable() {
    dragging_ = false;
    Stop();
}

void ScrollView::OnDragBegin(Touch& touch) {
    if (!content || PassDragOn(touch, GetNode(), horizontal, vertical) || !(horizontal || vertical)) return;
    dragging_ = true;
    Stop();
    grabbed_ = touch.In(View());
    from_ = movedFrom_ = content->rect.position;
    dragBegan.Raise();
}

void ScrollView::OnDrag(Touch& touch) {
    if (!dragging_ || !content) return;
    Vec2 way = (touch.In(View()) - grabbed_) * Vec2{horizontal ? 1.0 : 0.0, vertical ? 1.0 : 0.0};
    // Set from the start of the drag, not added up, so the rubber effect below doesn't feed into
    // the next move.
    content->rect.position = from_ + way;
    Vec2 pull = Pull(), view = View().rect.Size();
    // Goes all the way back to the end, then out again by the softened part: 100 too far in a view
    // of 500 ends up about 50 too far. Clamped stops at the end.
    Move(pull);
    if (movement == Movement::Elastic) Move({-Rubber(pull.x, view.x), -Rubber(pull.y, view.y)});
}

void ScrollView::OnDragEnd(Touch&) {
    if (std::exchange(dragging_, false)) dragEnded.Raise();
}

void ScrollView::OnWheel(Touch& touch) {
    Area all = content ? BoundsOf(*content) : Area(), view = View().rect.Local();
    bool down = vertical && all.h > view.h, across = !vertical && horizontal && all.w > view.w;
    if (!down && !across) return;
    Stop();
    const double way = -std::exchange(touch.wheel, 0) * kWheelStep;
    Move(down ? Vec2{0, way} : Vec2{way, 0});
    Move(Pull());
}

void ScrollView::OnFrame(double) {
    // Real time, capped so that a long gap between frames counts as 0.1 seconds at most.
    double now = Loop::Get().real.now, seconds = std::min(now - std::exchange(last_, now), 0.1);
    if (!content || seconds <= 0) return;
    Vec2& at = content->rect.position;
    if (dragging_) {
        Vec2 speed = (at - std::exchange(movedFrom_, at)) * (1 / seconds);
        // Smoothed so that one uneven frame doesn't set the speed of release: a frame of 0.02
        // seconds counts for a fifth.
        velocity += (speed - velocity) * std::min(1.0, seconds * 10);
        return;
    }
    Vec2 pull = Pull();
    if (pull == Vec2{} && velocity == Vec2{}) return;
    auto step = [&](double& place, double& speed, double back) {
        if (back != 0 && movement == Movement::Elastic) {
            // `back` leads to the goal, so the distance from it is `-back`; the place becomes the
            // goal plus what is left of that distance.
            double off = -back;
            Spring(off, speed, elasticity, seconds);
            if (std::abs(off) < 0.1 && std::abs(speed) < 10) off = speed = 0;
            place += back + off;
        } else {
            // `deceleration` is the share of speed left after a second: at 0.135 a speed of 1000
            // falls to 135, whatever the frame rate.
            speed = inertia ? speed * std::pow(deceleration, seconds) : 0;
            if (std::abs(speed) < 1) speed = 0;
            place += speed * seconds;
        }
    };
    step(at.x, velocity.x, pull.x);
    step(at.y, velocity.y, pull.y);
    if (movement == Movement::Clamped) {
        pull = Pull();
        Move(pull);
        if (pull.x != 0) velocity.x = 0;
        if (pull.y != 0) velocity.y = 0;
    }
}

void ScrollView::AfterFrame(double) {
    if (!content) return;
    Area all = BoundsOf(*content), view = View().rect.Local();
    if (all == shown_ && view == seen_) return;
    bool first = shown_ == Area();
    shown_ = all;
    seen_ = view;
    if (bar) {
        bar->SetActive(all.h > view.h + 1);
        // A view of 200 over content of 1000 gives a share of 0.2; halfway, the bar spans 0.4 to
        // 0.6 of its parent.
        double share = std::clamp(view.h / std::max(all.h, 1.0), 0.08, 1.0),
               low = std::clamp(Normalized().y, 0.0, 1.0) * (1 - share);
        bar->rect.anchorMin.y = low;
        bar->rect.anchorMax.y = low + share;
    }
    if (!first) changed.Raise(Normalized());
}

}  // namespace engine
