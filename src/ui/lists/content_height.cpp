#include "ui/lists/content_height.h"

#include "ui/lists/list_view.h"

using namespace engine;

namespace ui {

const TypeOf<ContentHeight> ContentHeight::type{
    "Features.Lists.ContentHeight",
    {Base<LayoutElement>(), Field("least", &ContentHeight::least), Field("greatest", &ContentHeight::greatest),
     Field("withoutRows", &ContentHeight::withoutRows)}};

void ContentHeight::Measure() {
    const auto* list = GetNode().Find<ListView>();
    const auto* scroll = list ? list->scroll.Get() : GetNode().Find<ScrollView>();
    if (!scroll || !scroll->content) return;
    const bool hasRows = !list || list->HasRows();
    const double height = hasRows ? Layout::WishesOf(*scroll->content).preferred.y : withoutRows;
    min.y = preferred.y = std::clamp(height, least, greatest);
}

}  // namespace ui
