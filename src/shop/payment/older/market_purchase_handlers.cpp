#include "shop/payment/older/market_purchase_handlers.h"

#include "engine/kernel/enums.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/link_opening.h"
#include "foundation/util/log.h"
#include "net/http/path.h"
#include "shop/payment/billing/payment_configs.h"
#include "shop/payment/billing/store_billing.h"
#include "shop/payment/fallback/fallback_market_service.h"
#include "shop/payment/older/zovuv_pay_interface.h"
#include "ui/links/deep_link_manager.h"

namespace shop::payment::older {

using namespace foundation;

namespace {

/// Cafe Bazaar or Myket.
class StorePurchaseHandler : public MarketPurchaseHandler {
public:
    StorePurchaseHandler(std::string logTag, const PurchaseHandlerConfig& config) : logTag_(std::move(logTag)) {
        billing::Billing().Initialize(config.purchaseKey).Forget();
    }
    void ConsumeLastPurchase() override { Consume(lastPurchase_.sku).StopWith(callbacks_); }
    void RemoveListenerCallbacks() override { callbacks_.End(); }

private:
    void StartPurchase() override {
        Pay(lastPurchase_.sku, PayloadOf(OwnKindOn(lastPurchase_.shelf))).StopWith(callbacks_);
    }
    engine::Task<> Pay(std::string sku, std::string payload) {
        const auto [paid, error] = co_await billing::Billing().Purchase(sku, payload);
        LogInfo("{}{}", logTag_,
                paid ? "PurchaseSucceededEvent. Will trigger event for purchase verification"
                     : "Purchase failed (market).");
        if (!paid) co_return Raise(MarketPurchaseWasFailedEvent(error == billing::StoreBilling::kCancelled), this);
        Raise(MarketPurchaseWasSuccessfulEvent(paid->purchaseToken, sku, ""), this);
    }
    engine::Task<> Consume(std::string sku) {
        const auto consumed = (co_await billing::Billing().Consume(sku)).value;
        LogInfo("{}{}", logTag_, consumed ? "consumePurchaseSucceededEvent " + sku : "consumePurchaseFailedEvent");
        if (!consumed) co_return Raise(MarketConsumeWasFailedEvent(), this);
        Raise(MarketConsumeWasSuccessfulEvent(consumed->purchaseToken, sku), this);
    }

    std::string logTag_;
    engine::Lifetime callbacks_{this};
};

struct BazaarPurchaseHandler final : StorePurchaseHandler {
    explicit BazaarPurchaseHandler(const PurchaseHandlerConfig& config)
        : StorePurchaseHandler("[BazaarPurchaseHandler]: ", config) {}
};

struct MyketPurchaseHandler final : StorePurchaseHandler {
    explicit MyketPurchaseHandler(const PurchaseHandlerConfig& config)
        : StorePurchaseHandler("[MyketPurchaseHandler]: ", config) {}
};

class ZovuvPayPurchaseHandler final : public MarketPurchaseHandler {
public:
    void ConsumeLastPurchase() override {
        auto onVerified = [this](ZovuvPayInterface::VerificationSuccessResultData data) {
            Raise(MarketConsumeWasSuccessfulEvent(data.transactionToken, lastPurchase_.sku), this);
        };
        auto onFailure = [this](ZovuvPayInterface::ErrorType) { Raise(MarketConsumeWasFailedEvent(), this); };
        ZovuvPayInterface::Get().Consume(payment_, {this, onVerified}, {this, onFailure});
    }

private:
    void StartPurchase() override {
        auto onPaid = [this](ZovuvPayInterface::PaymenetSuccessResultData data) {
            payment_ = data;
            const std::string orderId = std::to_string(data.orderId);
            Raise(MarketPurchaseWasSuccessfulEvent(data.transactionToken, lastPurchase_.sku, orderId), this);
        };
        auto onFailure = [this](ZovuvPayInterface::ErrorType error) {
            Raise(MarketPurchaseWasFailedEvent(error == ZovuvPayInterface::ErrorType::CanceledByUser), this);
        };
        ZovuvPayInterface::Get().Pay(lastPurchase_.GetCost(), lastPurchase_.sku,
                                     PayloadOf(OwnKindOn(lastPurchase_.shelf)), {this, onPaid}, {this, onFailure});
    }

    ZovuvPayInterface::PaymenetSuccessResultData payment_;
};

struct PayPage {
    std::string address, packageName, market;
    ui::DeepLinkType returnType;
};

template <class KeyField> void OpenPayPage(const PayPage& page, const MarketItem& item) {
    const std::string& key = item.returnKey;
    SetData<KeyField>(key);
    auto returnLink = [&](const char* status) {
        return ui::DeepLinkManager::Get().GenerateDeepLinkUrl(page.returnType, {{"purchase", status}, {"id", key}});
    };
    ApplicationOpenUrlHelper::OpenUrl(page.address + "?deepLink=" + returnLink("OK") +
                                      "&errorDeepLink=" + returnLink("NOK") +
                                      net::Path("&userId={}&packageName={}&packageId={}&market={}", Data<ID>(),
                                                page.packageName, item.ids, page.market));
}

engine::Own<MarketPurchaseHandler> MakeMarketHandler(MarketType marketType, const PurchaseHandlerConfig& config) {
    switch (marketType) {
    case MarketType::Bazaar: return engine::Make<BazaarPurchaseHandler>(config);
    case MarketType::MYKET: return engine::Make<MyketPurchaseHandler>(config);
    case MarketType::Website:
    case MarketType::GooglePlay_VAVUZ: return engine::Make<ZovuvPayPurchaseHandler>();
    case MarketType::Fallback: return engine::Make<FallbackMarketPurchaseHandler>();
    default: throw std::invalid_argument("Unsupported Market Type");
    }
}

}  // namespace

void MarketPurchaseHandler::Purchase(ShopPackagePtr package, OnSuccess, OnFailure) {
    lastPurchase_ = dynamic_cast<const MarketItem&>(*package);
    StartPurchase();
}

engine::Own<MarketPurchaseHandler> PurchaseHandlerFactory::GetPurchaseHandler(MarketType marketType,
                                                                              const PurchaseHandlerConfig& config) {
    auto handler = MakeMarketHandler(marketType, config);
    LogInfo("PurchaseHandlerFactory : {}", engine::EnumName(marketType));
    return handler;
}

void WebPagePurchaseHandler::ConsumeLastPurchase() {
    Raise(MarketConsumeWasSuccessfulEvent("nothin", lastPurchase_.sku), this);
}

void ZarinPalPurchaseHandler::StartPurchase() {
    OpenPayPage<ZarinPalSecretKey>(
        {.address = billing::PaymentConfigs::Get().GatewayBaseUrl() + "zarinpal/pay",
         .packageName = ServiceLocator::Find<ApplicationMetaDataContainer>().GetPackageName(),
         .market = "QOX_ZARINPAL",
         .returnType = ui::DeepLinkType::ZarinpalShop},
        lastPurchase_);
    LogInfo("[ZarinPal] purchase start");
}

void FallbackMarketPurchaseHandler::StartPurchase() {
    LogInfo("[FallbackMarket] purchase start");
    const auto& market = ServiceLocator::Find<FallbackMarketService>().GetFallbackMarketApplicationMetaDataConfig();
    OpenPayPage<FallbackMarketSecretKey>({.address = market.MarketBaseUrl + "/pay",
                                          .packageName = Data<GamePackageName>(),
                                          .market = market.MarketVerificationCodeName,
                                          .returnType = ui::DeepLinkType::FallbackMarket},
                                         lastPurchase_);
}

}  // namespace shop::payment::older
