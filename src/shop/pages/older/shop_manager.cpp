/*
 * Loads the older shop's packages, limited offers and configuration from the server, and buys for
 * coins and gems. Replies are parsed into per-account lists that are replaced only after a usable
 * answer; callers read them through the getters once the awaited task gives true. A purchase sends
 * its request, starts a wallet refresh and then sorts the reply into one of three outcomes, which
 * tell the caller whether the player has already seen a popup.
 */
#include "shop/pages/older/shop_manager.h"

#include "foundation/application/feature_level_cache_scheduler.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "inventory/wallet/wallet_exception_handler_presenter.h"
#include "net/http/send_once.h"
#include "rewards/result/wallet_refresh.h"
#include "shop/payment/handlers/virtual_money_purchase_handler.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

namespace shop::older {

using engine::Json;
using engine::Task;
using foundation::ServiceLocator;

namespace {

constexpr const char* kPackagesCacheKey = "shop_packages_cache";
constexpr std::chrono::minutes kPackagesCacheTime(30);

struct GetShopPackagesRequest : net::Request<Json> {
    GetShopPackagesRequest() : Request(GET, "/api/shop/package/shop/") {}
};
struct GetShopConfigurationRequest : net::Request<Json> {
    GetShopConfigurationRequest() : Request(GET, "/api/shop/configuration/") {}
};
struct GetLimitedOfferPackageRequest : net::Request<std::vector<Json>> {
    GetLimitedOfferPackageRequest() : Request(GET, "/api/shop/package/shop/limited") {}
};

foundation::FeatureLevelCacheScheduler& PackagesCache() {
    return ServiceLocator::Find<foundation::FeatureLevelCacheScheduler>();
}

void ExplainShortage(const char* currency) {
    ServiceLocator::Find<inventory::WalletExceptionHandlerPresenter>().HandleNotEnoughCurrencyException(currency);
}

/// False for a code that has no popup of its own.
bool ExplainRefusal(const std::string& code) {
    using Texts = ui::MessagePopupTitleAndContentContainer;
    using ui::Popup_Message;
    if (code == "insufficient_gem")
        ExplainShortage("gem");
    else if (code == "insufficient_coin")
        ExplainShortage("coin");
    else if (code == "out_of_stock")
        Popup_Message::Show({Texts::title_outOfStock, Texts::message_outOfStock});
    else if (code == "player_usage_limit")
        Popup_Message::Show({Texts::title_playerUsageLimit, Texts::message_playerUsageLimit});
    else if (code == "expired")
        Popup_Message::Show({Texts::title_packageIsExpired, Texts::message_packageIsExpired});
    else if (code == "coming_soon")
        Popup_Message::Show({Texts::title_packageNotYetReleased, Texts::message_packageNotYetReleased});
    else
        return false;
    return true;
}

}  // namespace

// The list is assigned only after the text has been parsed, so an unreadable entry leaves items_
// as it was and counts as a miss.
bool ShopManager::ReadCache() {
    const auto cached = PackagesCache().ShouldUseCachedDataAndIfYesIncludeDataInResponse(kPackagesCacheKey);
    if (!cached) return false;
    try {
        *items_ = engine::FromJson<ShopPackages>(Json::Parse(*cached));
        return true;
    } catch (const engine::JsonError& error) {
        foundation::LogWarning("[ShopManager] unreadable cache: {}", error.what());
        return false;
    }
}

Task<bool> ShopManager::GetShopPackagesRequest(Overlay overlay) {
    // The right side runs only after a miss, so a cache hit sends no request and creates no
    // loading overlay.
    co_return ReadCache() || co_await GetPackagesForSale(overlay);
}

Task<bool> ShopManager::GetPackagesForSale(Overlay overlay) {
    const OptionalLoading loading(overlay);
    // Inside the class the bare name means the member function; the namespace is needed to reach
    // the request type.
    auto response = co_await older::GetShopPackagesRequest().Send();
    if (!response || !response->IsMap()) co_return false;
    *items_ = ReadShopPackages(*response);
    // The parsed list is cached, not the reply: it is already filtered by market, sorted and has
    // its image ids adjusted, so ReadCache can use it as it stands.
    PackagesCache().ScheduleCacheWithATimespan(kPackagesCacheTime, kPackagesCacheKey,
                                               engine::WriteValue(*items_).Text());
    co_return true;
}

Task<bool> ShopManager::GetShopConfigurationRequest(Overlay overlay) {
    const OptionalLoading loading(overlay);
    auto response = co_await older::GetShopConfigurationRequest().Send();
    if (response) foundation::SetData<foundation::StarterPackDuration>(response->Get("starter_pack_duration", ""));
    co_return bool(response);
}

Task<PurchaseOutcome> ShopManager::PurchaseWithoutCash(payment::PurchaseWithoutCashRequest request, int id,
                                                       payment::Exchange exchange, Overlay overlay) {
    // Held in an optional so that it can end before a popup opens, and not only when the coroutine
    // returns.
    std::optional<OptionalLoading> loading(overlay);
    request.SetPackageID(id);
    const net::RawReply response = co_await payment::BuyWithoutCash(request, exchange);
    auto refresh = rewards::RefreshWalletAndHud();  // also after a failure: a lost response may hide a purchase
    if (response.success) {
        co_await refresh.Finished();
        co_return PurchaseOutcome::Bought;
    }
    loading.reset();
    // The purchase may or may not have gone through. The player is told so here, and Refused keeps
    // the caller from adding a second popup.
    if (net::IsOutcomeUnknown(response)) {
        payment::TellOfFailure(payment::PurchaseResultFactory::CreateResultWithoutAnswer(response.code));
        co_return PurchaseOutcome::Refused;
    }
    // For example, "out_of_stock" opens its popup and gives Refused, while a code that isn't
    // listed gives Failed and leaves the telling to the caller.
    co_return ExplainRefusal(response.code) ? PurchaseOutcome::Refused : PurchaseOutcome::Failed;
}

Task<bool> LimitedOfferManager::GetAllLimitedOffersFromServer(Overlay overlay) {
    const OptionalLoading loading(overlay);
    auto response = co_await GetLimitedOfferPackageRequest().Send();
    // An empty list is a success too: it clears the offers, and IsThereAnyLimittedOffer then gives
    // false.
    if (response) *limitedOffers_ = ReadLimitedOffers(Json(*response));
    co_return bool(response);
}

}  // namespace shop::older
