/*
 * Turns the server's sections into tabs and posts which items the player uses. GetSections loads
 * the tabs once and keeps them, but drops the cached items each time it is called. The selector's
 * two methods check the kind, build a list of JSON entries and hand it to PostSelections, which
 * makes a refused request an exception, so that awaiting the task reveals it.
 */
#include "inventory/screen/server/player_repository.h"

#include "foundation/util/log.h"
#include "net/http/main_server_request.h"

using engine::Json;
using engine::Task;

namespace inventory {
namespace {

struct SectionFactory {
    /// Nothing for a section that has no tab, such as that of the avatars.
    static std::optional<Tab> GenerateSection(const InventorySectionDto& section) {
        const auto kind = ItemKind(section.SectionType);
        // The cast accepts any number, so the range decides. It relies on the kinds being
        // consecutive: 2 to 5 have a tab, 1 and 6 don't.
        if (kind >= ItemKind::Sticker && kind <= ItemKind::TableItem)
            return Tab{kind, section.Id, section.Name, section.Priority, section.IconSlug, section.Selected};
        foundation::LogWarning("No Tab mapping found for SectionType: '{}'", section.SectionType);
        return std::nullopt;
    }
};

// Table items need no name here, since both selector methods accept them.
std::logic_error UnsupportedChange(ItemKind kind, const std::string& ability) {
    const char* items = kind == ItemKind::Sticker ? "Stickers" : kind == ItemKind::Coupon ? "Coupons" : "Decorative";
    return std::logic_error(std::string(items) + " are not " + ability + ".");
}

struct SelectionRequest : net::Request<> {
    SelectionRequest(const std::string& path, const Json& entries)
        : Request(POST, path, entries.Size() ? Json{{"data", entries}} : Json::Object()) {}
};
struct SelectDecorativeItemRequest : SelectionRequest {
    explicit SelectDecorativeItemRequest(const Json& entries)
        : SelectionRequest("/api/player/inventory/section/decorative/select-items/", entries) {}
};
struct SelectTableItemRequest : SelectionRequest {
    explicit SelectTableItemRequest(const Json& entries)
        : SelectionRequest("/api/player/inventory/section/table-item/select-items/", entries) {}
};
struct DeselectTableItemRequest : SelectionRequest {
    explicit DeselectTableItemRequest(const Json& entries)
        : SelectionRequest("/api/player/inventory/section/table-item/deselect-items/", entries) {}
};

template <class Request> Task<> PostSelections(Json entries) {
    const auto response = co_await Request(entries).Send();
    if (!response) throw std::runtime_error("the server didn't take the selection: " + response.text);
}

}  // namespace

Task<> PlayerInventoryItemSelector::SelectSectionItems(ItemKind kind, std::vector<SelectionEntry> itemsToSelect) {
    const bool onTable = kind == ItemKind::TableItem;
    if (!onTable && kind != ItemKind::Decorative) throw UnsupportedChange(kind, "Selectable");
    Json entries = Json::Array();
    // Item 7 for day 3 with no selection to take over gives wallet_item_id 7, a null selection_id
    // and the priority 3. A decorative item has no day and sends an empty configuration.
    for (auto& entry : itemsToSelect)
        entries.Add({{"wallet_item_id", entry.item},
                     {"selection_id", entry.selectionId == kNoSelection ? Json() : Json(entry.selectionId)},
                     {"selection_config", onTable ? Json{{"priority", entry.index}} : Json::Object()}});
    co_await (onTable ? PostSelections<SelectTableItemRequest>(entries)
                      : PostSelections<SelectDecorativeItemRequest>(entries));
}

Task<> PlayerInventoryItemSelector::DeselectSectionItems(ItemKind kind, std::vector<int> selectionIds) {
    if (kind != ItemKind::TableItem) throw UnsupportedChange(kind, "Deselectable");
    Json entries = Json::Array();
    for (int id : selectionIds)
        entries.Add({{"selection_id", id}});
    co_await PostSelections<DeselectTableItemRequest>(entries);
}

Task<std::vector<Tab>> PlayerRepository::GetSections() {
    // Comes before the early return, so that the items are fetched anew even when the tabs are
    // known.
    InvalidateItemCache();
    if (!tabs_.empty()) co_return tabs_;
    const auto sections = co_await sources_.sections->SendRequest();
    // Another call may have filled the list during the wait; without this its tabs would appear
    // twice. After a failure the list stays empty, and the next call asks again.
    tabs_.clear();
    for (auto& section : sections.Data)
        if (auto tab = SectionFactory::GenerateSection(section)) tabs_.push_back(*tab);
    co_return tabs_;
}

}  // namespace inventory
