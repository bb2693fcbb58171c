/*
 * Fetches the inventory's sections, decorative sorts, items and configuration from the server and
 * turns the answers into the records that the tabs show. For items, the shared response comes
 * first, then the order of the coupons if they are asked for, and then a new InventoryModelAdapter
 * converts the one section. SharedResponse keeps the answers for items and configuration, while
 * sections and sorts are requested at each call. A failed request ends as an unsuccessful result,
 * an empty list or no value, depending on the source.
 */
#include "inventory/screen/server/inventory_sources.h"

#include "assets/images/image_url_by_slug_provider.h"
#include "engine/kernel/strings.h"
#include "foundation/util/log.h"
#include "inventory/assets/inventory_data_sorter_service.h"
#include "inventory/screen/server/emote_catalogue.h"
#include "net/http/main_server_request.h"

using engine::EqualsIgnoringCase;
using engine::Task;

namespace inventory {
namespace {

struct InventorySubSectionDto {
    std::string Name;
    std::string Slug;
    FIELDS(kSnakeCase, Name, Slug)
};

// For a table item the priority is the day it stands on; Complete copies it into Indexes.
struct SelectionConfig {
    int Priority = 0;
    FIELDS(kSnakeCase, kIgnoreCase, Priority)
};

// Either member may be missing, so the Complete methods test each one before they use it.
struct SelectionData {
    std::optional<SelectionConfig> selectionConfig;
    std::optional<int> SelectionId;
    FIELDS(kSnakeCase, kIgnoreCase, selectionConfig, SelectionId)
};

// Type holds the number of an ItemKind. SecondaryTypeSlug becomes a decorative item's SubType,
// which is compared with the slugs of the sub-tabs.
struct CurrencyUnit {
    int Id = 0;
    int Type = 0;
    std::string Name, ImageId, ImageUrl, SecondaryTypeSlug;
    FIELDS(kSnakeCase, kIgnoreCase, Id, Type, Name, (ImageId, "image.id"), ImageUrl,
           (SecondaryTypeSlug, "secondary_type_id"))
};

struct PlayerInventoryItemDto {
    int Id = 0;
    CurrencyUnit Currency;
    int Amount = 0;
    // Kept as text, so that a malformed time is found in Generate and costs one item instead of
    // the whole response.
    std::string ExpiresAt;
    std::vector<SelectionData> Selections;
    int Priority = 0;
    FIELDS(kSnakeCase, kIgnoreCase, kLenient, Id, Currency, Amount, ExpiresAt, Selections, Priority)
};

struct PlayerInventoryResponseDto {
    std::string SectionSlug;
    // Without a list the section counts as lacking, while an empty list is a valid section that
    // holds nothing.
    std::optional<std::vector<PlayerInventoryItemDto>> Items;
    FIELDS(kSnakeCase, kIgnoreCase, SectionSlug, Items)
};
using PlayerInventoryGetterResponse = std::vector<PlayerInventoryResponseDto>;

struct InventorySectionGetterRequest : net::Request<std::vector<std::optional<InventorySectionDto>>> {
    InventorySectionGetterRequest() : Request(GET, "/api/inventory-section/") {}
};

struct GetInventorySubSectionRequest : net::Request<std::vector<InventorySubSectionDto>> {
    GetInventorySubSectionRequest() : Request(GET, "/api/inventory-section/decorative/secondary-type/") {}
};

struct PlayerInventoryGetterRequest : net::Request<PlayerInventoryGetterResponse> {
    PlayerInventoryGetterRequest() : Request(GET, "/api/player/inventory/") {}
};

struct GetInventoryConfigRequest : net::Request<RepositoryConfig> {
    GetInventoryConfigRequest() : Request(GET, "/api/inventory-config/") {}
};

/// Turns the items of a response into records, and registers the URLs of their pictures.
class InventoryModelAdapter {
public:
    /// Throws when the response lacks the section.
    SectionItems Convert(const PlayerInventoryGetterResponse& sections, ItemKind kind) const {
        if (kind == ItemKind::Sticker) return Generate<Sticker>(ItemsOf(sections, "sticker"));
        if (kind == ItemKind::Decorative) return Generate<Decorative>(ItemsOf(sections, "decorative"));
        if (kind == ItemKind::TableItem) return Generate<TableItem>(ItemsOf(sections, "table-item"));
        // Coupons need the raw entries a second time, to tell which emotes have no coupon among
        // them.
        const Entries& entries = ItemsOf(sections, "coupon");
        auto coupons = Generate<Coupon>(entries);
        FillNonInventoryCoupons(entries, coupons);
        return coupons;
    }

private:
    using Entry = PlayerInventoryItemDto;
    using Entries = std::vector<Entry>;

    // The result refers into `sections`, so the response has to outlive its use. The exception
    // ends in SendRequest, which turns it into an error message.
    static const Entries& ItemsOf(const PlayerInventoryGetterResponse& sections, const std::string& slug) {
        for (auto& section : sections)
            if (EqualsIgnoringCase(section.SectionSlug, slug) && section.Items) return *section.Items;
        throw std::runtime_error("the inventory has no section '" + slug + "'");
    }

    template <class T> std::vector<T> Generate(const Entries& entries) const {
        std::vector<T> items;
        for (auto& entry : entries) {
            // An entry of another kind is left out even if it lies in this section: for Coupon
            // only type 3 passes.
            if (entry.Currency.Type != int(T::kKind)) continue;
            try {
                // The slug starts as the currency's name. Decorative and table items keep it,
                // while Complete replaces it for stickers and coupons.
                T item{{entry.Id, entry.Currency.Type, entry.Currency.Name, Expiration::FromTimestamp(entry.ExpiresAt),
                        entry.Currency.ImageUrl}};
                Complete(entry, item);
                // Has to follow Complete, because the picture is registered under the final slug.
                assets::ImageUrlBySlugProvider::AddImageUrlBySlug(item.Slug, item.ImageUrl);
                items.push_back(std::move(item));
            } catch (const engine::JsonError& error) {
                // Only this item is lost; the loop goes on with the next one.
                foundation::LogWarning("Skipped the inventory item {}: {}", entry.Currency.Name, error.what());
            }
        }
        return items;
    }

    static void Complete(const Entry& entry, Sticker& sticker) {
        sticker.Slug = entry.Currency.ImageId;
        sticker.CurrencyId = entry.Currency.Id;
        sticker.CurrencyName = entry.Currency.Name;
        sticker.Priority = entry.Priority;
    }

    void Complete(const Entry& entry, Coupon& coupon) const {
        coupon.Slug = GetCouponSlug(entry.Currency.Name);
        coupon.Priority = GetPriorityFromPhantomSort(coupon.Slug);
        coupon.Quantity = entry.Amount;
    }

    static void Complete(const Entry& entry, Decorative& item) {
        item.SubType = entry.Currency.SecondaryTypeSlug;
        item.IsSelected = !entry.Selections.empty();
        // Only the first selection counts. One without an id leaves kNoSelection, though the item
        // is still selected.
        if (item.IsSelected) item.SelectionId = entry.Selections.front().SelectionId.value_or(kNoSelection);
    }

    // Selections with the priorities 2 and 5 and the ids 31 and 32 give Indexes {2, 5} and
    // SelectionIds {31, 32}. A list that stays empty doesn't replace the default, so an unused
    // item keeps {kNoSelection} in both.
    static void Complete(const Entry& entry, TableItem& item) {
        std::vector<int> indexes, selectionIds;
        for (auto& selection : entry.Selections) {
            if (selection.selectionConfig) indexes.push_back(selection.selectionConfig->Priority);
            if (selection.SelectionId) selectionIds.push_back(*selection.SelectionId);
        }
        if (!indexes.empty()) item.Indexes = indexes;
        if (!selectionIds.empty()) item.SelectionIds = selectionIds;
    }

    // Adds a coupon with id 0 and quantity 0 for each emote that has a currency but no entry, so
    // that the tab also shows what the player lacks.
    void FillNonInventoryCoupons(const Entries& entries, std::vector<Coupon>& coupons) const {
        for (auto& emote : emotes_) {
            const auto isItsCoupon = [&](const Entry& entry) {
                return entry.Currency.Type == int(ItemKind::Coupon) &&
                       EqualsIgnoringCase(entry.Currency.Name, emote.couponCurrency);
            };
            // Looks through the entries and not the finished coupons: one that Generate skipped
            // for its time is still held and mustn't appear as lacking.
            if (engine::IsBlank(emote.couponCurrency) || std::ranges::any_of(entries, isItsCoupon)) continue;
            coupons.push_back({{0, int(ItemKind::Coupon), emote.name}, GetPriorityFromPhantomSort(emote.name)});
        }
    }

    // The blank test keeps a nameless currency from matching an emote whose couponCurrency is
    // empty. A currency that no emote uses gives an empty slug.
    std::string GetCouponSlug(const std::string& currency) const {
        for (auto& emote : emotes_)
            if (!engine::IsBlank(currency) && EqualsIgnoringCase(emote.couponCurrency, currency)) return emote.name;
        return "";
    }

    // The slug is looked up in lower case, so the map's keys have to be lower case too. An emote
    // without a place in the order gets 0.
    int GetPriorityFromPhantomSort(const std::string& slug) const {
        const auto found = couponOrder_.find(engine::Lower(slug));
        return found == couponOrder_.end() ? 0 : found->second;
    }

    // The callback may have no provider at this time; then no emote is known, and no coupon is
    // added for a missing one.
    static std::vector<EmoteCatalogue::Emote> KnownEmotes() {
        const auto& list = EmoteCatalogue::Get().list;
        return list.Alive() ? list() : std::vector<EmoteCatalogue::Emote>();
    }

    // Loaded once when the adapter is made, which is why SendRequest waits for the coupon order
    // before it constructs one.
    PriorityMap couponOrder_ = foundation::ServiceLocator::Find<InventoryDataSorterService>().LoadSortedData<Coupon>();
    std::vector<EmoteCatalogue::Emote> emotes_ = KnownEmotes();
};

/// One request for all callers. A successful response is kept; after a failure the next caller sends it again.
template <class Request> class SharedResponse {
public:
    using Response = decltype(Request().Send());
    Response Get() {
        // A request still under way isn't a failure, so callers that come meanwhile get the same
        // one.
        if (!response_ || HasFailed(*response_)) response_ = Request().Send();
        return *response_;
    }
    void Forget() { response_.reset(); }

private:
    // Done is tested first, because await_resume may only fetch the result of a finished task. A
    // cancelled request counts as failed; otherwise every later caller would be handed the
    // cancellation.
    static bool HasFailed(const Response& response) {
        try {
            return response.Done() && !response.await_resume();
        } catch (const engine::Cancelled&) {
            return true;
        }
    }
    std::optional<Response> response_;
};

struct InventorySectionRequesterImplementation final : InventorySectionRequester {
    Task<InventoryResult<std::vector<InventorySectionDto>>> SendRequest() override {
        auto response = co_await InventorySectionGetterRequest().Send();
        InventoryResult<std::vector<InventorySectionDto>> result{bool(response), {}, response ? "" : response.text};
        if (response)
            for (auto& section : *response)
                if (section) result.Data.push_back(*section);
        co_return result;
    }
};

struct InventorySubSectionItemRequesterImplementation final : InventorySubSectionItemRequester {
    Task<std::vector<SubTab>> SendRequest() override {
        static constexpr std::string_view kKnownSlugs[] = {"chair", "frame", "hand", "speaker", "grave"};
        auto response = co_await GetInventorySubSectionRequest().Send();
        std::vector<SubTab> subTabs;
        if (!response) co_return subTabs;
        int priority = 0;
        for (auto& entry : *response) {
            if (std::ranges::count(kKnownSlugs, entry.Slug)) subTabs.push_back({entry.Slug, priority, entry.Name});
            // Counts unknown sorts as well, so a priority is the place in the server's list: after
            // chair, an unknown one and hand, chair has 0 and hand has 2.
            ++priority;
        }
        co_return subTabs;
    }
};

/// One response holds the items of all kinds.
class InventorySectionItemRequesterImplementation final : public InventorySectionItemRequester {
public:
    Task<InventoryResult<SectionItems>> SendRequest(ItemKind kind) override {
        using Result = InventoryResult<SectionItems>;
        auto response = co_await response_.Get();
        if (!response) co_return Result{.ErrorMessage = response.text};
        auto& sorter = foundation::ServiceLocator::Find<InventoryDataSorterService>();
        // The other kinds don't depend on this order and load without it.
        if (kind == ItemKind::Coupon && !co_await sorter.KnowsCouponOrder())
            co_return Result{.ErrorMessage = "the order of the coupons is unknown"};
        try {
            co_return Result{true, InventoryModelAdapter().Convert(*response, kind)};
        } catch (const std::runtime_error& error) {
            // SharedResponse would keep this response, since the request itself succeeded.
            InvalidateCache();  // so that a retry asks the server
            co_return Result{.ErrorMessage = error.what()};
        }
    }
    void InvalidateCache() override { response_.Forget(); }

private:
    // Serves all four kinds, so loading every tab takes one request until InvalidateCache is
    // called.
    SharedResponse<PlayerInventoryGetterRequest> response_;
};

class InventoryConfigProviderImplementation final : public InventoryConfigProvider {
public:
    Task<std::optional<RepositoryConfig>> GetConfig() override {
        const auto response = co_await response_.Get();
        co_return response.data;
    }

private:
    SharedResponse<GetInventoryConfigRequest> response_;
};

}  // namespace

// Each call makes new objects with empty caches, so two sets of sources don't share responses.
InventorySources InventorySources::OfServer() {
    return {engine::Make<InventorySectionRequesterImplementation>(),
            engine::Make<InventorySubSectionItemRequesterImplementation>(),
            engine::Make<InventorySectionItemRequesterImplementation>(),
            engine::Make<InventoryConfigProviderImplementation>()};
}

}  // namespace inventory
