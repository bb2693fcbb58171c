/*
 * Keeps two lists in step with the server: the offers, held in memory, and the ids of those
 * already bought, stored as JSON text in the device's preferences. Both fetches show their loading
 * overlay until they return, and give false without touching the old data when the request fails.
 * A purchase adds its id on the device, and the next fetch of records replaces the stored ids.
 */
#include "shop/pages/advanced_offer/advanced_limited_offer_manager.h"

#include "engine/device/store.h"
#include "foundation/util/log.h"
#include "net/http/main_server_request.h"

namespace shop::older {

using engine::Json;
using engine::Preferences;

namespace {

struct PurchasedAdvancedLimitedOffer {
    int AdvancedOfferScheduleId = 0, Count = 0;
    FIELDS(kSnakeCase, AdvancedOfferScheduleId, Count)
};
struct GetPurchasedAdvancedLimitedOffersRecordsRequest : net::Request<std::vector<PurchasedAdvancedLimitedOffer>> {
    GetPurchasedAdvancedLimitedOffersRecordsRequest() : Request(GET, "/api/player/advanced-offer-record") {}
};
/// With a slash at its end, this path gives the redesigned page's form.
struct GetAdvancedLimitedOfferPackageRequest : net::Request<std::string> {
    // The body is asked for as plain text, so that one unreadable offer can be skipped without
    // losing the rest.
    GetAdvancedLimitedOfferPackageRequest() : Request(GET, "/api/shop/package/shop/advanced-offer") {}
};

/// What can't be read is left out.
template <class T> std::vector<T> ReadListLeniently(const std::string& text) {
    std::vector<T> list;
    // Empty text and a JSON null give an empty list silently. Broken JSON, or a value such as an
    // object, gives an empty list and a warning.
    const auto json = text.empty() ? Json() : Json::TryParse(text);
    if (json && json->IsList())
        engine::ReadValue(*json, list, /*lenient=*/true);
    else if (!json || !json->IsNull())
        foundation::LogWarning("The list of advanced offers can't be read: {}", text);
    return list;
}

std::vector<int> BoughtOfferIds() {
    return ReadListLeniently<int>(Preferences::Text(AdvancedLimitedOfferManager::BoughtOffersDatabaseId));
}

void StoreBoughtOfferIds(const std::vector<int>& ids) {
    Preferences::Set(AdvancedLimitedOfferManager::BoughtOffersDatabaseId, engine::WriteValue(ids).Text());
}

}  // namespace

AdvancedLimitedOfferManager::AdvancedLimitedOfferManager() {
    // The preferences key is the same for every account, so without this the next player would
    // inherit the purchases.
    foundation::WhenAccountEnds({this, [] { Preferences::Remove(BoughtOffersDatabaseId); }});
}

engine::Task<bool> AdvancedLimitedOfferManager::GetAllAdvancedLimitedOffersFromServer(Overlay overlay) {
    const OptionalLoading loading(overlay);
    auto response = co_await GetAdvancedLimitedOfferPackageRequest().Send();
    if (!response) co_return false;
    *advancedOfferResponses_ = ReadListLeniently<AdvancedOfferResponse>(*response);
    std::erase_if(*advancedOfferResponses_, [](auto& offer) { return !IsSoldHere(offer.Package.Market); });
    co_return true;
}

engine::Task<bool> AdvancedLimitedOfferManager::GetAllPurchasedAdvancedLimitedOffersFromServer(Overlay overlay) {
    const OptionalLoading loading(overlay);
    auto response = co_await GetPurchasedAdvancedLimitedOffersRecordsRequest().Send();
    if (!response) co_return false;
    std::vector<int> ids;
    for (auto& record : *response)
        ids.push_back(record.AdvancedOfferScheduleId);
    // If the device holds 4 and 7 and the server knows only 4, just 4 remains.
    StoreBoughtOfferIds(ids);
    co_return true;
}

void AdvancedLimitedOfferManager::SaveToBoughtOfferId(const AdvancedOfferResponse& offer) {
    auto ids = BoughtOfferIds();
    // An id may be stored twice; IsOfferBought only asks whether there is at least one.
    ids.push_back(offer.Id);
    StoreBoughtOfferIds(ids);
    Preferences::Flush();
}

bool AdvancedLimitedOfferManager::IsOfferBought(const AdvancedOfferResponse& offer) const {
    // The stored text is parsed anew on each call, so a change shows at once.
    return std::ranges::count(BoughtOfferIds(), offer.Id) > 0;
}

}  // namespace shop::older
