#include "match/flow/days/table_items.h"

#include "match/core/assets/cosmetics.h"
#include "match/seats/widgets/item_views.h"

using engine::Task;

namespace match {

/// All go together, and come back together.
Task<> RotationalCosmeticItemsPresenter::Rotate(int day) {
    std::vector<std::pair<int, std::string>> items;
    std::vector<Task<>> hiding;
    for (auto& [player, who] : model_->Players) {
        auto* view = seats_->TryGetView<TableItemView>(player);
        const std::string url = who.ItemUrl(CosmeticItemsType::TableItem, std::size_t(std::max(0, day - 1)));
        if (!view || url.empty() || player == model_->GameMasterId) continue;
        items.emplace_back(player, url);
        hiding.push_back(view->HideWithAnimation());
    }
    co_await engine::WhenAll(std::move(hiding));
    for (auto& [player, url] : items) {
        auto& view = seats_->GetView<TableItemView>(player);
        view.LoadItem(url).Forget();
        view.ShowWithAnimation().Forget();
    }
}

}  // namespace match
