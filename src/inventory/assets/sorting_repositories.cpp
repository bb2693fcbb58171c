/*
 * Reads and writes the player's priorities through the inventory endpoints. Both fetches pass
 * through FetchSection, which picks one section by its slug; the coupon order is then taken whole
 * from the section's config, while the sticker order is put together from its items. The saves
 * build a POST request and let Save reduce the answer to a bool. The mocked fetches give fixed
 * maps and ask no server.
 */
#include "inventory/assets/sorting_repositories.h"

#include "engine/kernel/strings.h"
#include "net/http/main_server_request.h"

using engine::Json;
using engine::Task;

namespace inventory {
namespace {

struct SortedItem {
    std::string ImageId;
    int Priority = 0;
    FIELDS(kLenient, (ImageId, "currency.image.id"), (Priority, "priority"))
};

/// What the order needs of a section of the player's inventory.
struct SortedSection {
    std::string SectionSlug;
    std::vector<SortedItem> Items;
    PriorityMap CouponPriorities;
    FIELDS(kSnakeCase, kLenient, SectionSlug, Items, (CouponPriorities, "section_config.coupon_priorities"))
};
using SectionsRequest = net::Request<std::vector<SortedSection>>;

Json ConfigBody(const std::string& member, const PriorityMap& priorities) {
    // An empty order sends a bare object without "config". Otherwise {egg: 4} for coupons becomes
    // {"config": {"coupon_priorities": {"egg": 4}}}.
    if (priorities.empty()) return Json::Object();
    return {{"config", Json{{member, engine::ToJson(priorities)}}}};
}

Json ItemsBody(const PriorityByWalletItemId& priorities) {
    if (priorities.empty()) return Json::Object();
    Json items = Json::Array();
    // {7: 2, 9: 1} becomes two entries under "data", item 7 with priority 2 and then item 9 with
    // priority 1; the map's order is by id, not by priority.
    for (auto [id, priority] : priorities)
        items.Add({{"wallet_item_id", id}, {"priority", priority}});
    return {{"data", items}};
}

struct StickerPrioritiesGetterRequest : SectionsRequest {
    StickerPrioritiesGetterRequest() : Request(GET, "/api/player/inventory/?sections=sticker") {}
};

struct CouponPrioritiesGetterRequest : SectionsRequest {
    CouponPrioritiesGetterRequest() : Request(GET, "/api/player/inventory/?only_config=true") {}
};

struct UpdateStickerPrioritiesRequest : net::Request<> {
    explicit UpdateStickerPrioritiesRequest(const PriorityByWalletItemId& byId)
        : Request(POST, "/api/player/inventory/section/sticker/prioritize-items/", ItemsBody(byId)) {}
};

// Keyed by slug and sent as section config, whereas UpdateStickerPrioritiesRequest lists single
// wallet items at another endpoint.
struct UpdateStickerPrioritiesPhantomRequest : net::Request<> {
    explicit UpdateStickerPrioritiesPhantomRequest(const PriorityMap& bySlug)
        : Request(POST, "/api/player/inventory/section/sticker/update/", ConfigBody("sticker_priorities", bySlug)) {}
};

struct UpdateCouponPrioritiesRequest : net::Request<> {
    explicit UpdateCouponPrioritiesRequest(const PriorityMap& bySlug)
        : Request(POST, "/api/player/inventory/section/coupon/update/", ConfigBody("coupon_priorities", bySlug)) {}
};

/// Nothing after a failure. A section that the server doesn't have is empty.
Task<std::optional<SortedSection>> FetchSection(SectionsRequest request, std::string slug) {
    auto sections = co_await request.Send();
    // Kept apart from an empty section, so that callers can tell an unknown order from one that
    // has no entries.
    if (!sections) co_return std::nullopt;
    for (auto& section : *sections)
        if (engine::EqualsIgnoringCase(section.SectionSlug, slug)) co_return section;
    co_return SortedSection();
}

// Takes the request by value, so that it lives in the coroutine while the answer is awaited; the
// callers pass temporaries and return at once. The request types add nothing but a constructor, so
// nothing is lost in the conversion to the base.
Task<bool> Save(net::Request<> request) { co_return bool(co_await request.Send()); }

}  // namespace

Task<std::optional<PriorityMap>> CouponSortingRepositoryImplementation::GetCouponPrioritiesAsync() {
    const auto section = co_await FetchSection(CouponPrioritiesGetterRequest(), "coupon");
    if (!section) co_return std::nullopt;
    co_return section->CouponPriorities;
}

Task<bool> CouponSortingRepositoryImplementation::SaveCouponPrioritiesAsync(PriorityMap bySlug) {
    // The body is built from the map during this call, so bySlug needn't outlive it.
    return Save(UpdateCouponPrioritiesRequest(bySlug));
}

Task<std::optional<PriorityMap>> StickerSortingRepositoryImplementation::GetStickerPrioritiesAsync() {
    const auto section = co_await FetchSection(StickerPrioritiesGetterRequest(), "sticker");
    if (!section) co_return std::nullopt;
    PriorityMap priorities;
    // Items without a picture id have no key and are skipped. If two share a picture, the later
    // one wins: priorities 3 and then 5 leave 5.
    for (auto& item : section->Items)
        if (!item.ImageId.empty()) priorities[item.ImageId] = item.Priority;
    co_return priorities;
}

Task<bool> StickerSortingRepositoryImplementation::SaveStickerPrioritiesAsync(PriorityMap bySlug) {
    return Save(UpdateStickerPrioritiesPhantomRequest(bySlug));
}

Task<bool> StickerSortingRepositoryImplementation::SaveStickerPrioritiesAsync(PriorityByWalletItemId byId) {
    return Save(UpdateStickerPrioritiesRequest(byId));
}

Task<std::optional<PriorityMap>> MockedCouponSortingRepository::GetCouponPrioritiesAsync() {
    co_return PriorityMap{{"mixer", 1}, {"open_book_spray", 2}, {"shush_spray", 3}, {"egg", 4}, {"bomb", 5},
                          {"heart", 6}};
}

Task<std::optional<PriorityMap>> MockedStickerSortingRepository::GetStickerPrioritiesAsync() {
    // Priorities needn't be unique: the last four share 6, which leaves their order among
    // themselves open.
    co_return PriorityMap{{"Ax", 1},         {"spine_1056", 2}, {"spine_1057", 3}, {"spine_1058", 4}, {"spine_1059", 5},
                          {"spine_1060", 6}, {"100-Vavuz", 6},  {"Voice", 6},      {"Pokerface", 6}};
}

}  // namespace inventory
