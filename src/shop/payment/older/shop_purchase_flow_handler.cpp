#include "shop/payment/older/shop_purchase_flow_handler.h"

#include "foundation/analytics/micro_events.h"
#include "foundation/util/log.h"
#include "net/http/network_availability.h"
#include "shop/payment/billing/store_billing.h"
#include "shop/payment/fallback/fallback_market_service.h"
#include "shop/payment/handlers/virtual_money_purchase_handler.h"
#include "shop/payment/service/payment_system.h"
#include "ui/links/deep_link_manager.h"

namespace shop::payment::older {

using namespace foundation;

namespace {

constexpr int kCountedCoinPackages = 5, kCountedGemPackages = 6;

}  // namespace

ShopPurchaseFlowHandler::ShopPurchaseFlowHandler(const std::vector<std::string>& skus, const std::vector<int>& prices,
                                                 MarketType marketType, const std::vector<int>& ids)
    : marketType_(marketType) {
    OverrideFallbackMarket();
    for (std::size_t i = 0; i < skus.size(); ++i)
        shopCenterAndPurchaseHandler_->AddPackage(std::make_shared<MarketItem>(skus[i], prices.at(i), ids.at(i)));
    const auto& application = ServiceLocator::Find<ApplicationMetaDataContainer>().GetMetaDataConfig();
    shopCenterAndPurchaseHandler_->AssignPurchaseHandler<MarketItem>(GetHandlerWithFallback({application.purchaseKey}));
    ServiceLocator::Find<EventManager>().Register(this);
}

void ShopPurchaseFlowHandler::OverrideFallbackMarket() {
    auto& fallback = ServiceLocator::Find<FallbackMarketService>();
    if (!fallback.ShouldApplyOverride()) return;
    marketType_ = fallback.GetFallbackMarketApplicationMetaDataConfig().MarketType;
    fallback.OverrideFallbackMarket();
}

engine::Own<MarketPurchaseHandler> ShopPurchaseFlowHandler::GetHandlerWithFallback(
    const PurchaseHandlerConfig& config) {
    try {
        return PurchaseHandlerFactory::GetPurchaseHandler(marketType_, config);
    } catch (const std::exception&) {
        if (!ServiceLocator::Find<FallbackMarketService>().IsOverrideActiveOnError()) throw;
    }
    OverrideFallbackMarket();
    return PurchaseHandlerFactory::GetPurchaseHandler(marketType_, config);
}

MarketPurchaseHandler& ShopPurchaseFlowHandler::Market() const {
    return *shopCenterAndPurchaseHandler_->GetPurchaseHandlerOfType<MarketPurchaseHandler>();
}

void ShopPurchaseFlowHandler::Purchase(PurchaseVerifierRequest verifier, const std::string& packageSku, int price,
                                       engine::Callback<void(std::string)> onPurchaseSuccess,
                                       engine::Callback<void()> onPurchaseFail, int id) {
    const Shelf shelf = verifier.shelf;
    purchaseVerifierRequest_ = std::move(verifier);
    onPurchaseSuccess_ = std::move(onPurchaseSuccess);
    onPurchaseFail_ = std::move(onPurchaseFail);
    lastSku_ = packageSku;
    lastFailure_ = nullptr;
    if (net::NetworkAvailability::IsOffline()) return FailBecause(kNoConnection);
    const auto product = std::make_shared<MarketItem>(packageSku, price, id, shelf);
    if (shopCenterAndPurchaseHandler_->GetPurchaseHandlerOfType<WebPagePurchaseHandler>())
        shopCenterAndPurchaseHandler_->Purchase(product, {}, {});
    else
        BuyInStore(product).Forget();
}

engine::Task<> ShopPurchaseFlowHandler::BuyInStore(std::shared_ptr<MarketItem> product) {
    auto& unfinished = ServiceLocator::Find<UnfinishedPurchases>();
    if (const std::string reason = co_await unfinished.WhyNotNow(product->sku); !reason.empty())
        co_return FailBecause(reason);
    {
        const billing::ConnectingOverlay overlay;
        if (!co_await unfinished.Settle()) co_return FailBecause("no_store");
    }
    sale_ = unfinished.Begin(product->sku, std::nullopt);
    if (!sale_) co_return FailBecause("still_held");
    shopCenterAndPurchaseHandler_->Purchase(product, {}, {});
}

template <class Handler> void ShopPurchaseFlowHandler::OnWebReturn(const std::string& logLine) {
    LogInfo(logLine);
    auto* handler = shopCenterAndPurchaseHandler_->GetPurchaseHandlerOfType<Handler>();
    if (!handler) return;
    RefreshWallet();
    handler->ConsumeLastPurchase();
}

void ShopPurchaseFlowHandler::OnEvent(const GameEvent& event, engine::Object*) {
    if (auto* paid = event.As<MarketPurchaseWasSuccessfulEvent>()) {
        VerifyPurchaseWithMiddleware(paid->purchaseToken, paid->sku, paid->orderID).Forget();
    } else if (auto* consumed = event.As<MarketConsumeWasSuccessfulEvent>()) {
        Succeed(consumed->sku);
    } else if (auto* failed = event.As<MarketPurchaseWasFailedEvent>()) {
        if (failed->isCancelled) return Fail();
        FindOut(lastSku_).Forget();
    } else if (event.As<MarketConsumeWasFailedEvent>()) {
        SucceedUnconsumed();
    } else if (event.As<ui::ZarinPalPurchaseSuccessEvent>()) {
        OnWebReturn<ZarinPalPurchaseHandler>("[ZarinPal] success event called ");
    } else if (event.As<ui::FallbackMarketPurchaseSuccessEvent>()) {
        OnWebReturn<FallbackMarketPurchaseHandler>("[FallbackMarket] success event called ");
    } else if (event.As<ui::ZarinPalPurchaseFailedEvent>()) {
        LogInfo("[ZarinPal] fail event called ");
        Fail();
    } else if (event.As<ui::FallbackMarketPurchaseFailureEvent>()) {
        LogInfo("[Fallback] fail event called ");
        Fail();
    }
}

engine::Task<> ShopPurchaseFlowHandler::VerifyPurchaseWithMiddleware(std::string purchaseToken, std::string packageSku,
                                                                     std::string orderID) {
    if (!purchaseVerifierRequest_) co_return;
    const auto& application = ServiceLocator::Find<ApplicationMetaDataContainer>();
    purchaseVerifierRequest_->SetRequestData(application.GetMetaDataConfig().marketVerificationCodeName, packageSku,
                                             purchaseToken, application.GetPackageName(), orderID);
    auto response = co_await purchaseVerifierRequest_->Send();
    if (!response && response.code != kShouldConsume) co_return FindOut(packageSku).Forget();
    if (sale_) sale_->verifiedToken = purchaseToken;
    Market().ConsumeLastPurchase();
    RefreshWallet();
    if (response) SendAnalyticEvents(*response, packageSku);
}

void ShopPurchaseFlowHandler::SendAnalyticEvents(const VerifyPurchaseResponseData& response, const std::string& sku) {
    const int number = sku.empty() ? 0 : sku.back() - '0';
    auto isFirstOf = [&](const char* currency, int counted) {
        return response.isPackageFirstPurchase && sku.find(currency) != sku.npos && number >= 1 && number <= counted;
    };
    if (isFirstOf("coin", kCountedCoinPackages))
        Raise(analytics::ShopFirstPurchaseCoin(number), this);
    else if (isFirstOf("gem", kCountedGemPackages))
        Raise(analytics::ShopFirstPurchaseGem(number), this);
    if (response.isCoinFirstPurchase) Raise(analytics::ShopFirstPurchaseCoinTotal(), this);
    if (response.isGemFirstPurchase) Raise(analytics::ShopFirstPurchaseGemTotal(), this);
}

void ShopPurchaseFlowHandler::Succeed(const std::string& sku) {
    sale_ = nullptr;
    onPurchaseFail_ = {};
    std::exchange(onPurchaseSuccess_, {})(sku);
}

void ShopPurchaseFlowHandler::SucceedUnconsumed() {
    const std::string token = sale_ ? sale_->verifiedToken : "";
    Succeed(lastSku_);
    ServiceLocator::Find<UnfinishedPurchases>().CloseDelivered(token);
}

engine::Task<> ShopPurchaseFlowHandler::FindOut(std::string sku) {
    sale_ = nullptr;
    auto& unfinished = ServiceLocator::Find<UnfinishedPurchases>();
    const SaleOutcome outcome = co_await unfinished.Await(sku, OutcomeOf(unfinished.WasDelivered(sku)));
    if (outcome == SaleOutcome::Made) co_return Succeed(sku);
    FailBecause(outcome == SaleOutcome::Open ? kUnsettled : "not_paid");
}

void ShopPurchaseFlowHandler::FailBecause(const std::string& reason) {
    lastFailure_ = PurchaseResultFactory::CreateResultWithoutAnswer(reason);
    Fail();
}

void ShopPurchaseFlowHandler::Fail() {
    sale_ = nullptr;
    // What was paid but not closed would keep this product from being bought again.
    ServiceLocator::Find<UnfinishedPurchases>().Settle().Forget();
    onPurchaseSuccess_ = {};
    std::exchange(onPurchaseFail_, {})();
}

}  // namespace shop::payment::older
