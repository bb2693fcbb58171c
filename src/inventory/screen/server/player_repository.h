#pragma once
#include "foundation/analytics/micro_events.h"
#include "inventory/assets/inventory_data_sorter_service.h"
#include "inventory/screen/server/inventory_sources.h"

namespace inventory {

/// The player has pinned or selected an item; its id is "Sticker:ghost".
struct InventoryGameEvent
    : foundation::NamedEvent<"Framework.Inventory.Events.InventoryGameEvent", analytics::DesignEvent> {
    using NamedEvent::NamedEvent;
};

struct SelectionEntry {
    int item = 0;
    int selectionId = kNoSelection;  // the selection that it takes over
    int index = 0;                   // the day of a table item, from 1
    FIELDS(item, selectionId, index)
};

/// Tells the server which items are in use. A task fails when the server doesn't take it, and for a kind that is
/// sorted instead of selected.
struct PlayerInventoryItemSelector {
    static engine::Task<> SelectSectionItems(ItemKind kind, std::vector<SelectionEntry> itemsToSelect);
    static engine::Task<> DeselectSectionItems(ItemKind kind, std::vector<int> selectionIds);
};

/// All that the inventory's presenters read and save.
class PlayerRepository final : public engine::Object, public PlayerInventoryItemSelector {
public:
    explicit PlayerRepository(InventorySources sources) : sources_(std::move(sources)) {}

    /// In the server's order; none after a failure. Also drops the cached items.
    engine::Task<std::vector<Tab>> GetSections();
    engine::Task<std::vector<SubTab>> GetSubSections() { return sources_.subSections->SendRequest(); }
    engine::Task<std::optional<RepositoryConfig>> GetConfig() { return sources_.config->GetConfig(); }
    void InvalidateItemCache() { sources_.items->InvalidateCache(); }

    template <class T> engine::Task<InventoryResult<std::vector<T>>> GetSectionItems() {
        auto result = co_await sources_.items->SendRequest(T::kKind);
        InventoryResult<std::vector<T>> items{result.IsSuccess, {}, result.ErrorMessage};
        if (result.IsSuccess) items.Data = std::get<std::vector<T>>(std::move(result.Data));
        co_return items;
    }

    template <class T, class Priorities> engine::Task<> SortSectionItems(Priorities priorities) {
        if (priorities.empty()) co_return;
        auto& sorter = foundation::ServiceLocator::Find<InventoryDataSorterService>();
        co_await sorter.SortSectionItems<T>(std::move(priorities));
    }

    template <class T> void SendPinEvent(const T& item) {
        foundation::Raise(InventoryGameEvent(std::string(T::kName) + ":" + item.Slug), this);
    }

private:
    InventorySources sources_;
    std::vector<Tab> tabs_;
};

}  // namespace inventory
