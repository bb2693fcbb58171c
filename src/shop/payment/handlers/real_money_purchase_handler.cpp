#include "shop/payment/handlers/real_money_purchase_handler.h"

#include "engine/kernel/enums.h"
#include "foundation/analytics/analytics_services.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "shop/payment/billing/payment_configs.h"
#include "shop/payment/billing/store_billing.h"
#include "shop/payment/billing/store_methods.h"
#include "shop/payment/billing/web_gateway.h"
#include "shop/payment/fallback/fallback_market_service.h"
#include "shop/payment/handlers/virtual_money_purchase_handler.h"
#include "shop/payment/verification/package_purchase_verifier.h"
#include "shop/payment/verification/pay_page_road.h"
#include "shop/payment/verification/store_road.h"
#include "shop/payment/verification/unfinished_purchases.h"
#include "shop/payment/verification/wallet_road.h"

namespace shop::payment {

using namespace foundation;

namespace {

bool IsMarketOverridden() { return ServiceLocator::Find<FallbackMarketService>().ShouldApplyOverride(); }

bool PaysThroughStore() {
    const MarketType market = billing::PaymentConfigs::Get().Market();
    return (market == MarketType::Bazaar || market == MarketType::MYKET) && !IsMarketOverridden();
}

billing::PaymentConfigurationBuilder MarketSpecificBuilder() {
    const MarketType market = IsMarketOverridden() ? MarketType::Fallback : billing::PaymentConfigs::Get().Market();
    switch (market) {
    case MarketType::Bazaar: return billing::CafeBazaarPaymentBuilder();
    case MarketType::MYKET: return billing::MyketPaymentBuilder();
    case MarketType::Website:
    case MarketType::GooglePlay_VAVUZ: return billing::ZarinPalPaymentForBoardgameBuilder("");
    case MarketType::Fallback: return billing::FallbackMarketPaymentForBoardgameBuilder("");
    case MarketType::ZarinpalSandBox: return billing::ZarinPalSandBoxPaymentForBoardgameBuilder("");
    }
    throw std::runtime_error("Market " + engine::EnumName(market) + " not supported");
}

void LogDiagnostic(const std::string& eventName, const std::string& reason) {
    LogWarning("[PurchaseInit] {}: {}", eventName, reason);
    analytics::CallService(analytics::AnalyticsService::Firebase, "Event",
                           {{"name", eventName}, {"parameters", {{"reason", reason}}}});
}

billing::PurchaseModel PurchaseModelOf(const PackagePtr& package) {
    const PackageKind& kind = KindOf(TypeOf(package));
    return {.ProductId = PaysThroughStore() ? Required<ShopPackageSkuAttribute>(package, "ShopPackageSkuAttribute").Sku
                                            : std::to_string(IdOf(package)),
            .PriceInToman = Required<ShopPackageCostAttribute>(package, "ShopPackageCostAttribute").Cost->Amount,
            .DeveloperPayload = PayloadOf(kind, kind.isGift ? Data<GiftedPlayerZolvaneId>() : "")};
}

}  // namespace

std::vector<billing::PaymentConfigurationBuilder> PaymentBuilderFactoryImplementation::Create() const {
    std::vector builders{MarketSpecificBuilder()};
    if (PaysThroughStore()) builders[0].SetVerifier(engine::Make<DefaultPackagePurchaseVerifier>());
    if (ServiceLocator::Find<FallbackMarketService>().IsOverrideActiveOnError())
        builders.push_back(billing::FallbackMarketPaymentForBoardgameBuilder(""));
    const int health = billing::PaymentConfigs::Get().health;
    for (auto& builder : builders)
        builder.SetSwitchPaymentBehavior(engine::Make<billing::HealthBasedSwitchBehavior>(health));
    return builders;
}

void PackagePaymentBuilderFactoryRetrieverImplementation::Add(const ShopPackageType& packageType,
                                                              PaymentBuilderFactoryPtr factory) {
    if (!factories_.try_emplace(packageType.Type(), std::move(factory)).second)
        throw std::logic_error("Factory already registered for " + KindOf(packageType).name);
}

const PaymentBuilderFactory& PackagePaymentBuilderFactoryRetrieverImplementation::Retrieve(
    const ShopPackageType& packageType) const {
    const auto found = factories_.find(packageType.Type());
    if (found == factories_.end())
        throw std::logic_error("No PaymentBuilderFactory registered for " + KindOf(packageType).name);
    return *found->second;
}

InAppPaymentInitializationGuard::InAppPaymentInitializationGuard(PaymentBuilderFactoryPtr builders)
    : builders_(std::move(builders)) {
    StartBilling();
}

void InAppPaymentInitializationGuard::StartBilling() {
    initTimeout_ = engine::RealSeconds(InitTimeoutMilliseconds / 1000.0);
    const billing::PurchaseHandler started(builders_->Create());
}

engine::Task<bool> InAppPaymentInitializationGuard::EnsureInitializedAsync() {
    if (billing::PurchaseHandler::IsInitialized()) co_return true;
    const billing::ConnectingOverlay overlay;
    if (IsInitInFlight()) {
        if (co_await WaitForInitializationAsync()) {
            LogDiagnostic("purchase_init_late", "waited");
            co_return true;
        }
    }
    if (!TryReinitialize()) co_return false;
    const bool isReady = co_await WaitForInitializationAsync();
    if (isReady)
        LogDiagnostic("purchase_init_late", "reinitialized");
    else
        LogDiagnostic("purchase_init_fail", "reinit_timeout");
    co_return isReady;
}

engine::Task<bool> InAppPaymentInitializationGuard::WaitForInitializationAsync() {
    while (IsInitInFlight() && !billing::PurchaseHandler::IsInitialized())
        co_await engine::RealSeconds(PollIntervalMilliseconds / 1000.0);
    co_return billing::PurchaseHandler::IsInitialized();
}

bool InAppPaymentInitializationGuard::TryReinitialize() {
    LogWarning("[PurchaseInit] Billing is not initialized, initializing the payment handler again.");
    try {
        StartBilling();
        return true;
    } catch (const std::exception&) {
        engine::LogException("starting the billing");
        LogDiagnostic("purchase_init_fail", "reinit_exception");
        return false;
    }
}

engine::Task<PurchaseResultPtr> RealMoneyPurchaseHandler::PurchaseAsync(PackagePtr shopPackage) {
    if (running_ && !running_->Done()) co_return PurchaseResultFactory::CreateCancelledResult();  // it will tell itself
    auto purchase = requester_->RequestToPurchaseAsync(std::move(shopPackage));
    purchase.StopWith(AccountLifetime());
    running_ = purchase;
    co_return co_await purchase;
}

engine::Task<PurchaseResultPtr> DefaultPackagePurchaseWithRealMoneyRequester::RequestToPurchaseAsync(
    PackagePtr shopPackageModel) {
    using Results = PurchaseResultFactory;
    if (!co_await initializationGuard_->EnsureInitializedAsync()) co_return Results::CreateExplainedResult("no_store");

    auto& unfinished = ServiceLocator::Find<UnfinishedPurchases>();
    billing::PurchaseModel model = PurchaseModelOf(shopPackageModel);
    const bool isInStore = billing::PurchaseHandler::UsesStore(), isGift = KindOf(TypeOf(shopPackageModel)).isGift;
    PurchaseRecord::Note note{.road = isInStore ? PurchaseRecord::Road::Store : PurchaseRecord::Road::PayPage,
                              .order = model.ProductId + model.DeveloperPayload,
                              .payment = {.ProductId = model.ProductId, .DeveloperPayload = model.DeveloperPayload}};
    if (!isGift) note.exchange = ExchangeIn(shopPackageModel);
    if (const std::string reason = co_await unfinished.WhyNotNow(note); !reason.empty())
        co_return Results::CreateResultWithoutAnswer(reason);
    if (isInStore) {
        const billing::ConnectingOverlay overlay;
        if (!co_await unfinished.store->Settle()) co_return Results::CreateExplainedResult("no_store");
        const std::string reason = unfinished.store->WhyNot(model.ProductId);
        if (!reason.empty()) co_return Results::CreateExplainedResult(reason);
    } else {
        const std::optional<Holdings> holdings = co_await HoldingsBeforePurchase();
        if (!holdings) co_return Results::CreateExplainedResult(kNoConnection);
        note.before = *holdings;
    }

    // The store may have got ready only now.
    if (billing::PurchaseHandler::UsesStore() != isInStore) co_return co_await RequestToPurchaseAsync(shopPackageModel);

    const engine::Ref<PurchaseRecord> record = &unfinished.Begin(note);
    if (auto* delivery = shopPackageModel->GetAttribute<ShopPackageDeliveryAttribute>())
        record->isDelivered = delivery->IsDelivered;
    model.PurchaseId = record->GetNote().id;
    const billing::PurchaseOutcome error = co_await billing::PurchaseHandler::Purchase(model);
    const bool isLeftInStore = isInStore && error == billing::PurchaseError::ConsumeFailed;
    if (!error || isLeftInStore) {
        if (isLeftInStore)
            unfinished.store->CloseUnconsumed(*record);
        else
            unfinished.Close(*record, SaleOutcome::Made);
        co_return Results::CreateSuccessResult();
    }
    if (error == billing::PurchaseError::UserCancelled) {
        unfinished.Close(*record, SaleOutcome::NotMade);
        co_return Results::CreateCancelledResult();
    }
    LogDiagnostic("purchase_fail", engine::EnumName(*error));
    if (error == billing::PurchaseError::DontSupportPurchasing) {
        unfinished.Close(*record, SaleOutcome::NotMade);
        co_return Results::CreateExplainedResult(isInStore ? "no_store" : "no_page");
    }

    // The money may be gone although the good news was lost on its way.
    const SaleOutcome outcome = co_await unfinished.Await(
        *record, isInStore ? unfinished.store->FindOut(*record) : unfinished.pages->FindOut(*record));
    if (outcome == SaleOutcome::Open) co_return Results::CreateCancelledResult();
    unfinished.Close(*record, outcome);
    if (outcome == SaleOutcome::Made) co_return Results::CreateSuccessResult();
    co_return Results::CreateExplainedResult(outcome == SaleOutcome::NotMade ? "not_paid" : CodeOf(outcome));
}

}  // namespace shop::payment
