#include "ui/lists/short_list_hint.h"

#include "engine/view/layout.h"
#include "ui/lists/list_view.h"

using namespace engine;

namespace ui {

const TypeOf<ShortListHint> ShortListHint::type{"Features.Lists.ShortListHint", {Field("hint", &ShortListHint::hint)}};

void ShortListHint::OnCreate() { scroll_ = GetNode().Parent()->FindBelow<ScrollView>(); }

void ShortListHint::OnFrame(double) {
    const double rowsHeight = scroll_->content->rect.Size().y;
    const double room = GetNode().rect.Size().y - rowsHeight;
    hint->SetActive(HasRows() && room >= Layout::WishesOf(*hint).preferred.y);
    hint->rect.SetOffsets({0, 0}, {0, -rowsHeight});
}

bool ShortListHint::HasRows() const {
    const auto* list = GetNode().FindAbove<ListView>();
    if (list && !list->HasRows()) return false;
    return std::ranges::any_of(scroll_->content->Children(), [](const auto& row) { return row->ActiveSelf(); });
}

}  // namespace ui
