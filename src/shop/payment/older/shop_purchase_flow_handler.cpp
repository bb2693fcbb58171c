#include "shop/payment/older/shop_purchase_flow_handler.h"

#include "foundation/analytics/micro_events.h"
#include "foundation/util/log.h"
#include "net/http/network_availability.h"
#include "shop/payment/billing/store_billing.h"
#include "shop/payment/billing/web_gateway.h"
#include "shop/payment/fallback/fallback_market_service.h"
#include "shop/payment/handlers/virtual_money_purchase_handler.h"
#include "shop/payment/service/payment_system.h"
#include "shop/payment/verification/store_road.h"
#include "ui/links/deep_link_manager.h"

namespace shop::payment::older {

using namespace foundation;

namespace {

constexpr int kCountedCoinPackages = 5, kCountedGemPackages = 6;
constexpr std::size_t kReturnKeyLength = 20;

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
    if (!shopCenterAndPurchaseHandler_->GetPurchaseHandlerOfType<WebPagePurchaseHandler>())
        return BuyInStore(product).Forget();
    product->returnKey =
        billing::RandomKey(kReturnKeyLength, "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789");
    Begin({.id = product->returnKey, .road = PurchaseRecord::Road::PayPage, .order = packageSku});
    shopCenterAndPurchaseHandler_->Purchase(product, {}, {});
}

void ShopPurchaseFlowHandler::Begin(PurchaseRecord::Note note) {
    LetGo();
    record_ = &ServiceLocator::Find<UnfinishedPurchases>().Begin(std::move(note));
}

void ShopPurchaseFlowHandler::LetGo() {
    if (record_) record_->LetGo();
    record_ = nullptr;
}

void ShopPurchaseFlowHandler::Close(SaleOutcome outcome) {
    if (record_) ServiceLocator::Find<UnfinishedPurchases>().Close(*record_, outcome);
    record_ = nullptr;
}

engine::Task<> ShopPurchaseFlowHandler::BuyInStore(std::shared_ptr<MarketItem> product) {
    auto& unfinished = ServiceLocator::Find<UnfinishedPurchases>();
    const PurchaseRecord::Note note{
        .road = PurchaseRecord::Road::Store, .order = product->sku, .payment = {.ProductId = product->sku}};
    if (const std::string reason = co_await unfinished.WhyNotNow(note); !reason.empty()) co_return FailBecause(reason);
    {
        const billing::ConnectingOverlay overlay;
        if (!co_await unfinished.store->Settle()) co_return FailBecause("no_store");
    }
    if (const std::string reason = unfinished.store->WhyNot(product->sku); !reason.empty())
        co_return FailBecause(reason);
    Begin(note);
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
    ServiceLocator::Find<UnfinishedPurchases>().store->NotePaid(
        {packageSku, purchaseToken, PayloadOf(OwnKindOn(purchaseVerifierRequest_->shelf))});
    auto response = co_await purchaseVerifierRequest_->Send();
    const bool isKnown = response.code == kShouldConsume || response.code == kConsumedBefore;
    if (!response && !isKnown) co_return FindOut(packageSku).Forget();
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
    Close(SaleOutcome::Made);
    onPurchaseFail_ = {};
    std::exchange(onPurchaseSuccess_, {})(sku);
}

void ShopPurchaseFlowHandler::SucceedUnconsumed() {
    if (record_) ServiceLocator::Find<UnfinishedPurchases>().store->CloseUnconsumed(*record_);
    record_ = nullptr;
    Succeed(lastSku_);
}

engine::Task<> ShopPurchaseFlowHandler::FindOut(std::string sku) {
    auto& unfinished = ServiceLocator::Find<UnfinishedPurchases>();
    const SaleOutcome outcome = co_await unfinished.Await(*record_, unfinished.store->FindOut(*record_));
    if (outcome == SaleOutcome::Made) co_return Succeed(sku);
    if (outcome == SaleOutcome::Open)
        record_ = nullptr;  // it will tell the player
    else
        Close(outcome);
    FailBecause(outcome == SaleOutcome::NotMade ? "not_paid" : CodeOf(outcome));
}

void ShopPurchaseFlowHandler::FailBecause(const std::string& reason) {
    lastFailure_ = PurchaseResultFactory::CreateResultWithoutAnswer(reason);
    Fail();
}

void ShopPurchaseFlowHandler::Fail() {
    Close(SaleOutcome::NotMade);
    // What was paid but not closed would keep this product from being bought again.
    ServiceLocator::Find<UnfinishedPurchases>().store->Settle().Forget();
    onPurchaseSuccess_ = {};
    std::exchange(onPurchaseFail_, {})();
}

}  // namespace shop::payment::older
