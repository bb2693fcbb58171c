#pragma once
#include "engine/kernel/task.h"
#include "inventory/screen/model/items.h"

// Where the inventory's data come from. A failed request is a result, never an error.
namespace inventory {

template <class T> struct InventoryResult {
    bool IsSuccess = false;
    T Data{};
    std::string ErrorMessage;
};

struct InventorySectionDto {
    int Id = 0;
    std::string Name;
    int Priority = 0;
    std::string Slug;
    std::string IconSlug;
    int SectionType = 0;
    bool Selected = false;
    FIELDS(kSnakeCase, Id, Name, (Priority, "index"), Slug, (IconSlug, "config.tab_icon_slug"),
           (SectionType, "item_type"), Selected)
};

struct RepositoryConfig {
    int PinItemLimit = 0;
    int TableItemSelectionLimit = 0;
    std::string LoanTimerBannerSlug;
    std::string LoanTimerIconSlug;
    FIELDS((PinItemLimit, "pinned_items_count"), (TableItemSelectionLimit, "max_match_days_count"),
           (LoanTimerBannerSlug, "config.loan_timer_banner_slug"), (LoanTimerIconSlug, "config.loan_timer_icon_slug"))
};

using SectionItems =
    std::variant<std::vector<Sticker>, std::vector<Coupon>, std::vector<Decorative>, std::vector<TableItem>>;

struct InventorySectionRequester : engine::Object {
    virtual engine::Task<InventoryResult<std::vector<InventorySectionDto>>> SendRequest() = 0;
};

/// The sorts of decorative items; no other tab has any.
struct InventorySubSectionItemRequester : engine::Object {
    virtual engine::Task<std::vector<SubTab>> SendRequest() = 0;
};

struct InventorySectionItemRequester : engine::Object {
    virtual engine::Task<InventoryResult<SectionItems>> SendRequest(ItemKind kind) = 0;
    virtual void InvalidateCache() {}
};

struct InventoryConfigProvider : engine::Object {
    /// None after a failure.
    virtual engine::Task<std::optional<RepositoryConfig>> GetConfig() = 0;
};

struct InventorySources {
    engine::Own<InventorySectionRequester> sections;
    engine::Own<InventorySubSectionItemRequester> subSections;
    engine::Own<InventorySectionItemRequester> items;
    engine::Own<InventoryConfigProvider> config;

    static InventorySources OfServer();
    /// Fixed data, for work on the screen without a server.
    static InventorySources Mocked();
};

}  // namespace inventory
