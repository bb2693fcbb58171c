#include "inventory/wallet/wallet_data_getter_request_service.h"

#include "engine/kernel/strings.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/date_time.h"
#include "foundation/util/log.h"
#include "inventory/assets/inventory_container.h"

namespace inventory {
namespace {

using engine::Json;

std::vector<std::string> ImagesOf(const WalletDataGetterResponse& holdings, CurrencyType type) {
    std::vector<std::string> images;
    for (auto& holding : holdings)
        if (holding.Type == type && !holding.ImageID.empty()) images.push_back(holding.ImageID);
    return images;
}

/// Adds the lent avatars that are new to the stored ones. What ends a loan takes it out again.
void StoreLoans(const WalletDataGetterResponse& holdings) {
    Json stored = foundation::Data<foundation::AvatarWithExpirationInventory>(),
         loans = stored.IsList() ? stored : Json::Array();
    auto known = [&](const std::string& avatar) {
        return stored.IsList() &&
               std::ranges::any_of(stored.Items(), [&](auto& loan) { return loan["avatarId"] == Json(avatar); });
    };
    for (auto& holding : holdings) {
        bool lent = !engine::IsBlank(holding.expires_at);
        if (holding.Type != CurrencyType::Avatar || !lent || holding.ImageID.empty() || known(holding.ImageID))
            continue;
        if (auto end = foundation::ParseDateTime(holding.expires_at))
            loans.Add({{"avatarId", holding.ImageID}, {"expiresAt", foundation::FormatDateTime(*end)}});
        else
            foundation::LogWarning("the loan of avatar " + holding.ImageID + " ends at no date: " + holding.expires_at);
    }
    foundation::SetData<foundation::AvatarWithExpirationInventory>(loans);
}

}  // namespace

engine::Task<bool> WalletDataGetterRequestService::Fetch() {
    const int number = ++requestsSent_;
    auto reply = co_await WalletDataGetterRequest().Send();
    if (!reply) co_return false;
    *fetchedAt_ = engine::Loop::Get().real.now;
    if (number <= newestShown_) co_return true;  // a newer list has overtaken this one
    newestShown_ = number;
    Store(*reply);
    co_return true;
}

engine::Task<bool> WalletDataGetterRequestService::RefreshIfStale() {
    if (IsFresh()) co_return true;
    auto refreshed = latest_ && !latest_->Done() ? *latest_ : Refresh();
    co_return co_await refreshed;
}

void WalletDataGetterRequestService::SendInventoryDataGetterRequest(Callback onSuccess, Callback onFailure) {
    RefreshAndTell(std::move(onSuccess), std::move(onFailure)).Forget();
}

engine::Task<> WalletDataGetterRequestService::RefreshAndTell(Callback done, Callback failed) {
    if (co_await Refresh())
        done();
    else
        failed();
}

void WalletDataGetterRequestService::PropagateResponse(const WalletDataGetterResponse& response) {
    newestShown_ = requestsSent_;
    Store(response);
}

void WalletDataGetterRequestService::Store(const WalletDataGetterResponse& response) {
    auto& data = foundation::ServiceLocator::Find<foundation::DataManager>();
    std::vector<Currency> currencies;
    for (auto& holding : response)
        currencies.push_back({holding.ID, holding.Name, holding.Amount});
    bool has_gems = std::ranges::any_of(currencies, [](auto& c) { return engine::EqualsIgnoringCase(c.name, "gem"); });
    if (!has_gems) currencies.push_back({0, "Gem", 0});
    foundation::ServiceLocator::Find<WalletInitializerService>().InitializeCurrencies(currencies);
    data.GetFieldOfType<foundation::AvatarInventory>().ReplaceValue(ImagesOf(response, CurrencyType::Avatar));
    StoreLoans(response);
    data.GetFieldOfType<foundation::StickerInventory>().ReplaceValue(ImagesOf(response, CurrencyType::Sticker));
    InventoryContainer::AppendDefaultAvatarsToInventory();
}

bool WalletDataGetterRequestService::IsFresh() const {
    return *fetchedAt_ && engine::Loop::Get().real.now - **fetchedAt_ <= MaxAge;
}

}  // namespace inventory
