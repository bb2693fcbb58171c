/*
 * Scales and fades in the rows of a scroll view as they come into view, and hides them again when
 * they leave, so that they can play once more. A change of the children only sets a flag; once the
 * layout has settled, SyncItems matches the item map to the children and schedules a staggered
 * Evaluate. Evaluate picks the rows that start, and AfterFrame moves them on through Step.
 * Disabling puts the rows back to full size.
 */
#include "ui/lists/list_appear_animation.h"

#include "engine/motion/tween.h"
#include "engine/view/layout.h"

using namespace engine;

namespace ui {

const TypeOf<ListItemsAppearAnimator> ListItemsAppearAnimator::type{
    "Features.Core.UI.ListItemsAppearAnimator", {Optional("itemsParent", &ListItemsAppearAnimator::itemsParent)}};

void ListAppearAnimation::Apply(Node& target, CanvasGroup* group, double t) {
    // The size is 0.85 at t = 0 and 1 at t = 1; OutBack goes past 1 on the way, and the size with
    // it.
    const double size = HiddenScale + (1 - HiddenScale) * Eased(Ease::OutBack, t);
    target.rect.scale = {size, size};
    if (group) group->alpha = 1 - (1 - t) * (1 - t);
}

void ListItemsAppearAnimator::OnCreate() {
    scrollRect = GetNode().Find<ScrollView>();
    if (!itemsParent && scrollRect) itemsParent = scrollRect->content;
    if (itemsParent) itemsParent->childrenChanged.Add(this, [this] { itemsChanged_ = true; });
    // A list that opens or changes also moves; its rows wait for their turn all the same.
    if (scrollRect)
        scrollRect->changed.Add(this, [this](Vec2) {
            // A pending staggered check or a change not yet synced comes first; otherwise
            // scrolling would start the new rows together, without a delay.
            if (Enabled() && evaluateOnFrame < 0 && !itemsChanged_) Evaluate(false);
        });
}

void ListItemsAppearAnimator::OnEnable() {
    // Once for all rows that came in this frame, also from a list that draws them last; none is seen before its turn.
    Layout::settled.Add(&WhileEnabled(), [this] {
        if (itemsChanged_) SyncItems();
    });
    SyncItems();
    for (auto& [node, item] : items)
        if (node->Active()) SetHidden(item);
}

void ListItemsAppearAnimator::OnDisable() {
    for (auto& [node, item] : items)
        Restore(item);
    animating = false;
}

void ListItemsAppearAnimator::Restore(Item& item) {
    item.shown = true;
    item.appearing = false;
    if (item.row) ListAppearAnimation::Apply(*item.row, item.group.Get(), 1);
}

void ListItemsAppearAnimator::SetHidden(Item& item) {
    item.shown = false;
    item.appearing = false;
    if (item.row) ListAppearAnimation::Apply(*item.row, item.group.Get(), 0);
}

void ListItemsAppearAnimator::SyncItems() {
    itemsChanged_ = false;
    evaluateOnFrame = frame_ + 1;  // when the new rows have their places
    if (!itemsParent) return;
    for (auto at = items.begin(); at != items.end();) {
        Item& item = at->second;
        // An entry whose row is gone or has moved is dropped before the children are read, since a
        // new node may have the address that is its key.
        const bool stays = item.row && item.row->Parent() == itemsParent.Get();
        if (!stays) Restore(item);
        at = stays ? std::next(at) : items.erase(at);
    }
    for (auto& row : itemsParent->Children()) {
        auto [at, added] = items.try_emplace(row.get());
        if (!added) continue;
        at->second = {
            .row = row.get(), .group = row->Find<CanvasGroup>() ? nullptr : &row->Add<CanvasGroup>(), .shown = true};
        if (row->Active()) SetHidden(at->second);
    }
}

void ListItemsAppearAnimator::Evaluate(bool stagger) {
    if (!itemsParent || !scrollRect) return;
    const Area view = (scrollRect->viewport ? *scrollRect->viewport : scrollRect->GetNode()).rect.WorldBounds();
    int order = 0;
    for (auto& row : itemsParent->Children()) {
        auto found = items.find(row.get());
        if (found == items.end() || !row->Active()) continue;
        Item& item = found->second;
        const Area area = row->rect.WorldBounds();
        const bool visible =
            view.Right() > area.x && view.x < area.Right() && view.Top() > area.y && view.y < area.Top();
        if (visible == item.shown) continue;
        // A row that has left stays hidden; one that has entered starts from the same hidden
        // state.
        SetHidden(item);
        if (!visible) continue;
        item.shown = true;
        item.appearing = true;
        animating = true;
        item.elapsed = 0;
        item.delay = stagger ? ListAppearAnimation::StaggerDelay(order++) : 0;
    }
}

void ListItemsAppearAnimator::Step(double seconds) {
    animating = false;
    for (auto& [node, item] : items) {
        if (!item.appearing || !item.row) continue;
        item.elapsed += seconds;
        // With order 2 the delay is about 0.06 s: t stays 0 until then, is 0.5 at 0.185 s and 1 at
        // 0.31 s.
        const double t = std::clamp((item.elapsed - item.delay) / ListAppearAnimation::Duration, 0.0, 1.0);
        ListAppearAnimation::Apply(*item.row, item.group.Get(), t);
        item.appearing = t < 1;
        animating |= item.appearing;
    }
}

void ListItemsAppearAnimator::AfterFrame(double) {
    const double step = step_.Next();
    if (animating) Step(step);
    ++frame_;
    // A sync at frame_ 10 sets 11: the next call reaches 11 and waits, the one after it reaches 12
    // and runs the check.
    if (evaluateOnFrame >= 0 && frame_ > evaluateOnFrame) {
        evaluateOnFrame = -1;
        Evaluate(true);
    } else if (frame_ % SweepInterval == 0) {
        Evaluate(false);
    }
}

}  // namespace ui
