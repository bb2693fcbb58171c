/*
 * Loads the scheduled offers and the records of bought ones from the server. Offers are kept in
 * memory for the account, after those of other stores are removed. The IDs of bought offers are
 * kept as a JSON list in the device's preferences, which both the server's records and single
 * purchases update and which IsOfferBought reads.
 */
#include "shop/pages/offers/advanced_limited_offer_manager.h"

#include "engine/device/store.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/util/log.h"
#include "net/http/main_server_request.h"
#include "ui/loading/loading_overlay.h"

namespace shop {

using engine::Json;
using engine::Preferences;

namespace {

/// Without the last slash; with it, the server sends the form of the newer page.
struct GetAdvancedLimitedOfferPackageRequest : net::Request<Json> {
    GetAdvancedLimitedOfferPackageRequest() : Request(GET, "/api/shop/package/shop/advanced-offer") {
        // Failures are left to the caller, which reports them by returning false.
        SetHandleError(false);
    }
};

struct PurchasedAdvancedLimitedOffer {
    int AdvancedOfferScheduleId = 0, Count = 0;
    FIELDS(kSnakeCase, AdvancedOfferScheduleId, Count)
};

struct GetPurchasedAdvancedLimitedOffersRecordsRequest : net::Request<std::vector<PurchasedAdvancedLimitedOffer>> {
    GetPurchasedAdvancedLimitedOffersRecordsRequest() : Request(GET, "/api/player/advanced-offer-record") {
        SetHandleError(false);
    }
};

// Keeps an offer only if its Market lists the store: for store 2, an offer with {1, 3} goes and
// one with {2, 3} stays. The list is read as a whole, so one offer that can't be read empties it
// all.
std::vector<AdvancedOfferResponse> OffersOfStore(const Json& list, int storeId) {
    try {
        auto offers = engine::FromJson<std::vector<AdvancedOfferResponse>>(list);
        std::erase_if(offers,
                      [&](auto& offer) { return !std::ranges::count(offer.AdvancedOfferShopPackage.Market, storeId); });
        return offers;
    } catch (const engine::JsonError& error) {
        foundation::LogWarning(std::string("The advanced offers can't be read: ") + error.what());
        return {};
    }
}

std::vector<int> BoughtOfferIds() {
    try {
        // A missing entry reads as "[]", so a player without purchases gets an empty list and no
        // warning.
        const std::string stored = Preferences::Text(AdvancedLimitedOfferManager::BoughtOffersDatabaseId, "[]");
        return engine::FromJson<std::vector<int>>(Json::Parse(stored));
    } catch (const engine::JsonError&) {
        foundation::LogWarning("The stored list of bought offers can't be read");
        return {};
    }
}

void StoreBoughtOfferIds(const std::vector<int>& ids) {
    Preferences::Set(AdvancedLimitedOfferManager::BoughtOffersDatabaseId, engine::ToJson(ids).Text());
}

}  // namespace

AdvancedLimitedOfferManager::AdvancedLimitedOfferManager() {
    // The stored list isn't tied to an account by its key, so it is removed when the account ends;
    // the next player would otherwise inherit it.
    foundation::WhenAccountEnds({this, [] { Preferences::Remove(BoughtOffersDatabaseId); }});
}

engine::Task<bool> AdvancedLimitedOfferManager::GetAllAdvancedLimitedOffersFromServer(Overlay overlay) {
    // Declared outside the condition so that the overlay, if asked for, lasts until the coroutine
    // ends, on failure too.
    std::optional<ui::Loading> loading;
    if (overlay == Overlay::Shown) loading.emplace("");
    auto request = GetAdvancedLimitedOfferPackageRequest().Send();
    auto response = co_await request;
    if (!response) co_return false;
    auto& build = foundation::ServiceLocator::Find<foundation::ApplicationMetaDataContainer>();
    *offers_ = OffersOfStore(*response, build.GetMarketServerId());
    co_return true;
}

engine::Task<bool> AdvancedLimitedOfferManager::GetAllPurchasedAdvancedLimitedOffersFromServer(Overlay overlay) {
    std::optional<ui::Loading> loading;
    if (overlay == Overlay::Shown) loading.emplace("");
    auto request = GetPurchasedAdvancedLimitedOffersRecordsRequest().Send();
    auto response = co_await request;
    // Leaves before the list is stored, so a failed request keeps what the device remembers.
    if (!response) co_return false;
    std::vector<int> ids;
    // Takes the schedule's ID, the same number that IsOfferBought compares with the offer's Id.
    // The record's Count isn't used.
    for (auto& record : *response)
        ids.push_back(record.AdvancedOfferScheduleId);
    StoreBoughtOfferIds(ids);
    co_return true;
}

void AdvancedLimitedOfferManager::SaveToBoughtOfferId(const AdvancedOfferResponse& offer) {
    std::vector<int> ids = BoughtOfferIds();
    // Duplicates aren't filtered: buying offer 7 twice stores [7,7], which IsOfferBought treats
    // like [7].
    ids.push_back(offer.Id);
    StoreBoughtOfferIds(ids);
    Preferences::Flush();
}

bool AdvancedLimitedOfferManager::IsOfferBought(const AdvancedOfferResponse& offer) {
    // Reads and parses the stored list on each call, so a purchase just saved counts at once.
    return std::ranges::count(BoughtOfferIds(), offer.Id) > 0;
}

}  // namespace shop
