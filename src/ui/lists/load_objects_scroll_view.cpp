/*
 * Calls an action when scrolling brings the view near the chosen end, then stays quiet until
 * FinishLoading.
 */
#include "ui/lists/load_objects_scroll_view.h"

using namespace engine;

namespace ui {

const TypeOf<LoadObjectsScrollView> LoadObjectsScrollView::type{
    "Features.Lists.LoadObjectsScrollView",
    {Field("isEndLessFromUp", &LoadObjectsScrollView::isEndLessFromUp),
     Field("isEndLessFromDown", &LoadObjectsScrollView::isEndLessFromDown)}};

void LoadObjectsScrollView::OnCreate() {
    scroll_ = GetNode().Find<ScrollView>();
    if (scroll_) scroll_->changed.Add(this, [this](Vec2) { OnScrolled(); });
}

void LoadObjectsScrollView::OnScrolled() {
    if (!canLoadMore_ || isLoading_ || !onEndReached_.Alive()) return;
    if (!isEndLessFromDown && !isEndLessFromUp) return;
    const auto distance = ScrollDistance::Of(*scroll_, isEndLessFromDown ? ListEdge::Bottom : ListEdge::Top);
    // With a range of 2000 the action runs at a distance of 500 or less; a range of 0 passes, too.
    if (distance.toEdge > kThreshold * distance.range) return;
    // Set before the call, so that an action that finishes at once can clear it.
    isLoading_ = true;
    onEndReached_();
}

}  // namespace ui
