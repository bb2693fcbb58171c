/*
 * Places the hint below the rows on each frame, and shows it only while there are rows and enough
 * room is left under them. The hint's wished height is kept between frames and measured again only
 * when this node's width changes.
 */
#include "ui/lists/short_list_hint.h"

#include "engine/view/layout.h"
#include "ui/lists/list_view.h"

using namespace engine;

namespace ui {

const TypeOf<ShortListHint> ShortListHint::type{"Features.Lists.ShortListHint", {Field("hint", &ShortListHint::hint)}};

void ShortListHint::OnCreate() { scroll_ = GetNode().Parent()->FindBelow<ScrollView>(); }

void ShortListHint::OnFrame(double) {
    constexpr double kAir = 60;
    const Vec2 size = GetNode().rect.Size();
    const double rowsHeight = scroll_->content->rect.Size().y;
    // The new width is stored in the same step, so an unchanged one costs no layout rebuild.
    if (std::exchange(measuredWidth_, size.x) != size.x) Measure();
    hint->rect.SetOffsets({0, 0}, {0, -rowsHeight});
    // At a height of 1000 with rows of 600, a hint of 300 shows, since 400 is at least 360. This
    // also settles the active state that Measure leaves switched on.
    hint->SetActive(HasRows() && size.y - rowsHeight >= hintHeight_ + kAir);
}

/// An inactive node has no size, so it is active meanwhile.
void ShortListHint::Measure() {
    hint->SetActive(true);
    Layout::Rebuild(*hint);
    hintHeight_ = Layout::WishesOf(*hint).preferred.y;
}

bool ShortListHint::HasRows() const {
    if (!scroll_->content->Active()) return false;  // something else shows in its place
    const auto* list = GetNode().FindAbove<ListView>();
    // An active child alone doesn't prove that there are rows: a list view above must report some
    // too.
    if (list && !list->HasRows()) return false;
    return std::ranges::any_of(scroll_->content->Children(), [](const auto& row) { return row->ActiveSelf(); });
}

}  // namespace ui
