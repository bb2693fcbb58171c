#include "shop/payment/install_payments.h"

#include "engine/kernel/enums.h"
#include "foundation/application/feature_setup.h"
#include "foundation/devtools/dev_options.h"
#include "rewards/ads/ad_presenter.h"
#include "shop/payment/billing/payment_configs.h"
#include "shop/payment/billing/store_billing.h"
#include "shop/payment/fallback/fallback_market_service.h"
#include "shop/payment/handlers/real_money_purchase_handler.h"
#include "shop/payment/handlers/virtual_money_purchase_handler.h"
#include "shop/payment/verification/store_road.h"
#include "shop/payment/verification/unfinished_purchases.h"

namespace shop::payment {

using namespace foundation;

namespace {

/// The ad manager does it all: it asks the server, shows the video and claims the package.
class WatchAdCostPurchaseHandler final : public engine::Object, public PurchaseHandler {
public:
    engine::Task<PurchaseResultPtr> PurchaseAsync(PackagePtr shopPackage) override {
        const rewards::AdResult result = co_await ServiceLocator::Find<rewards::AdManager>().ShowAd(IdOf(shopPackage));
        if (result == rewards::AdResult::WatchedSuccessfully) co_return PurchaseResultFactory::CreateSuccessResult();
        const ui::DialogDto words = rewards::MessageOf(result);
        auto failure = std::make_shared<ExplainedPurchaseFailureResult>();
        failure->title = words.Title;
        failure->message = words.Content;
        co_return failure;
    }
};

struct PurchaseHandlerRegistryFactoryImplementation {
    /// Also starts the billing of the market that holds now.
    static engine::Own<PurchaseHandlerRegistry> Create() {
        auto registry = engine::Make<PurchaseHandlerRegistryImplementation>();
        registry->RegisterHandlerForCost<CostWithInGameCurrency>(VirtualMoneyPurchaseHandlerFactory().Create());
        registry->RegisterHandlerForCost<CostWithRealCash>(
            engine::Make<RealMoneyPurchaseHandler>(std::make_shared<PaymentBuilderFactoryImplementation>()));
        registry->RegisterHandlerForCost<WatchAdCost>(engine::Make<WatchAdCostPurchaseHandler>());
        registry->RegisterHandlerForCost<FreeCost>(VirtualMoneyPurchaseHandlerFactory().Create());
        return registry;
    }
};

engine::Task<LoadOutcome> SettlePurchases() {
    co_return co_await ServiceLocator::Find<UnfinishedPurchases>().store->SettleAtStart();
}

/// Builds the handlers anew.
void ConfigurePaymentSystem() {
    billing::PaymentController::Get().Clear();
    auto& payments = ServiceLocator::Find<PaymentSystem>();
    payments.SetPurchaseHandlerRegistry(PurchaseHandlerRegistryFactoryImplementation::Create());
}

void SetStoreConnection(std::string name) {
    using Connection = billing::PracticeStoreBilling::Connection;
    ServiceLocator::Find<billing::PracticeStoreBilling>().connection =
        engine::EnumValue<Connection>(name).value_or(Connection::Ready);
    ConfigurePaymentSystem();
}

const devtools::DevelopmentOptionsDefinition kPaymentOptions{
    "Features.Payment.PaymentDevOptions",
    {{"Payments", "Pay Through", PayThrough, {"Bazaar, MYKET, Website, Fallback or ZarinpalSandBox"}},
     {"Payments", "Store Connection", SetStoreConnection, {"Ready, NotSupported or Silent"}}}};

}  // namespace

void PayThrough(std::string market) {
    billing::PaymentConfigs::Get().payThrough = std::move(market);
    ConfigurePaymentSystem();
}

void InstallPayments() {
    AddServices<FallbackMarketService, billing::PracticeStoreBilling, UnfinishedPurchases, PaymentSystem>();
    ConfigurePaymentSystem();
    AddConfigurationReader([](const CommonConfigDto& config) {
        auto& fallback = ServiceLocator::Find<FallbackMarketService>();
        fallback.ReadConfiguration(config.FallbackMarketConfig, config.FallbackMarketFlags);
        ConfigurePaymentSystem();
    });
    AddStartupTask({.name = "SettleUnfinishedPurchases", .run = SettlePurchases});
    AddStartupTask({.name = "ResumeUnfinishedPurchases", .run = Run<&UnfinishedPurchases::Resume>});
}

}  // namespace shop::payment
