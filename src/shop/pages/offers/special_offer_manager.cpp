#include "shop/pages/offers/special_offer_manager.h"

#include "foundation/data/data_manager.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/log.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "net/http/refusal.h"
#include "shop/package/items/item_view_manager.h"
#include "shop/pages/packages/package_converter.h"
#include "shop/util/restriction.h"

namespace shop {

using engine::Json;
using foundation::LogInfo;

namespace {

struct SpecialOfferItem {
    int amount = 0;
    inventory::CurrencyType type = inventory::CurrencyType::Countable;
    std::string name, imageId, imageUrl, possessionDuration;
    FIELDS(kSnakeCase, amount, (type, "currency.type"), (name, "currency.name"), (imageId, "currency.image.id"),
           imageUrl, possessionDuration)

    bool Is(const char* word) const { return older::NameContains(name, word); }
};

struct SpecialOfferResponse : SpecialOfferData {
    std::vector<SpecialOfferItem> items;
    std::int64_t expiredAt = 0, secondsLeft = 0;
    DERIVED_FIELDS(SpecialOfferData, kSnakeCase, kLenient, items, expiredAt, (secondsLeft, "remaining_time"))

    void Add(const SpecialOfferItem& item, inventory::CurrencyType type) {
        using enum inventory::CurrencyType;
        if (const auto loan = ParseLoanDuration(item.possessionDuration))
            loans[item.imageId] = loans[item.imageUrl] = LoanItemTimerTextFormatter::Format(*loan);
        if (type == Countable && item.Is("coin")) coinAmount = item.amount;
        if (type == Countable && !item.Is("coin") && item.Is("gem")) gemAmount = item.amount;
        if (type == Avatar) avatarIds.push_back(item.imageId);
        if (type == Sticker) stickerIds.push_back(item.imageId);
        if (type == Decorative && !item.imageUrl.empty()) decorativeImageUrls.push_back(item.imageUrl);
        if (type == TableItem && !item.imageUrl.empty()) tableItemImageUrls.push_back(item.imageUrl);
    }
};

struct SpecialOfferRequest : net::Request<std::vector<SpecialOfferResponse>> {
    SpecialOfferRequest() : Request(GET, "/v1/api/shop/package/occasional/") {}
};
struct StarterPackRequest : net::Request<SpecialOfferResponse> {
    StarterPackRequest() : Request(GET, "/v1/api/shop/package/starter_pack/") {}
};

SpecialOfferData AsOccasionalOffer(SpecialOfferResponse response) {
    response.expireAt = response.remainingTime = response.expiredAt;
    for (auto& item : response.items)
        response.Add(item, item.type);
    return response;
}

/// Its items go by their names.
SpecialOfferData AsStarterPack(SpecialOfferResponse response) {
    using enum inventory::CurrencyType;
    response.expireAt = response.remainingTime = response.secondsLeft;
    for (auto& item : response.items) {
        if (item.Is("coin") || item.Is("gem"))
            response.Add(item, Countable);
        else if (item.Is("avatar") || item.Is("sticker"))
            response.Add(item, item.Is("avatar") ? Avatar : Sticker);
    }
    return response;
}

template <class LastId> void CheckFirstTime(const SpecialOfferData& offer, bool& isFirstTime) {
    LogInfo("offerId : {}, cached offer Id : {}", offer.offerId, foundation::Data<LastId>());
    if (foundation::Data<LastId>() == offer.offerId) return;
    isFirstTime = true;
    foundation::SetData<LastId>(offer.offerId);
}

}  // namespace

engine::Task<foundation::LoadOutcome> SpecialOfferManager::GetSpecialOfferItemsRequest(older::Overlay overlay) {
    if (IsRestrictedBuild()) {
        LogInfo("[SpecialOfferService]: Restricted build - skipping specialOffer Package Request");
        specialOfferData_->reset();
        co_return true;
    }
    LogInfo("[SpecialOfferService]: Sending specialOffer Package Request");
    const older::OptionalLoading loading(overlay);
    auto response = co_await SpecialOfferRequest().Send();
    if (!response) co_return net::OutcomeOf(response);
    specialOfferData_->reset();
    if (!response->empty()) {
        *specialOfferData_ = AsOccasionalOffer(response->front());
        CheckFirstTime<foundation::LastOccasionalOfferId>(
            **specialOfferData_, foundation::FlagsHolder::Get().IsFirstTimeGettingOccasionalOffer);
    }
    fetched.Raise();
    co_return true;
}

engine::Task<foundation::LoadOutcome> SpecialOfferManager::GetStarterPackItemsRequest(older::Overlay overlay) {
    LogInfo("[SpecialOfferService]: Sending starterPack Package Request");
    const older::OptionalLoading loading(overlay);
    auto response = co_await StarterPackRequest().Send();
    if (!response) co_return net::OutcomeOf(response);
    *starterPackData_ = AsStarterPack(*response);
    CheckFirstTime<foundation::LastStarterPackId>(**starterPackData_,
                                                  foundation::FlagsHolder::Get().IsFirstTimeGettingStarterPack);
    co_return true;
}

}  // namespace shop
