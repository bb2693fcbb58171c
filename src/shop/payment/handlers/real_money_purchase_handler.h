#pragma once
#include "shop/payment/billing/payment_controller.h"
#include "shop/payment/service/payment_system.h"

namespace shop::payment {

struct PaymentBuilderFactory {
    virtual ~PaymentBuilderFactory() = default;
    /// In the order of their priority.
    virtual std::vector<billing::PaymentConfigurationBuilder> Create() const = 0;
};
using PaymentBuilderFactoryPtr = std::shared_ptr<const PaymentBuilderFactory>;

/// The method of the build's market, and the fallback market where the server's flags ask for it.
struct PaymentBuilderFactoryImplementation final : PaymentBuilderFactory {
    std::vector<billing::PaymentConfigurationBuilder> Create() const override;
};

/// For builds in which the types of packages are paid in different ways.
class PackagePaymentBuilderFactoryRetrieverImplementation {
public:
    template <std::derived_from<ShopPackageType> T> void Register(PaymentBuilderFactoryPtr factory) {
        Add(T(), std::move(factory));
    }
    const PaymentBuilderFactory& Retrieve(const ShopPackageType& packageType) const;

private:
    void Add(const ShopPackageType& packageType, PaymentBuilderFactoryPtr factory);
    std::map<std::type_index, PaymentBuilderFactoryPtr> factories_;
};

/// Starts the billing, makes a purchase wait for it, and starts it once more when it doesn't get ready.
class InAppPaymentInitializationGuard final : public engine::Object {
public:
    static constexpr int InitTimeoutMilliseconds = 6000, PollIntervalMilliseconds = 250;

    explicit InAppPaymentInitializationGuard(PaymentBuilderFactoryPtr builders);
    engine::Task<bool> EnsureInitializedAsync();

private:
    void StartBilling();
    bool TryReinitialize();
    engine::Task<bool> WaitForInitializationAsync();
    bool IsInitInFlight() const { return !initTimeout_.Done(); }

    PaymentBuilderFactoryPtr builders_;
    engine::Moment initTimeout_ = engine::RealSeconds(0);
};

/// Takes one package through the billing, the store or the gateway, and the server's verification.
class DefaultPackagePurchaseWithRealMoneyRequester final : public engine::Object {
public:
    explicit DefaultPackagePurchaseWithRealMoneyRequester(PaymentBuilderFactoryPtr builders)
        : initializationGuard_(engine::Make<InAppPaymentInitializationGuard>(std::move(builders))) {}
    engine::Task<PurchaseResultPtr> RequestToPurchaseAsync(PackagePtr shopPackageModel);

private:
    engine::Own<InAppPaymentInitializationGuard> initializationGuard_;
};

/// Buys packages that cost money, one at a time: a purchase that comes while another runs fails at once.
class RealMoneyPurchaseHandler final : public engine::Object, public PurchaseHandler {
public:
    explicit RealMoneyPurchaseHandler(PaymentBuilderFactoryPtr builders)
        : requester_(engine::Make<DefaultPackagePurchaseWithRealMoneyRequester>(std::move(builders))) {}
    engine::Task<PurchaseResultPtr> PurchaseAsync(PackagePtr shopPackage) override;

private:
    engine::Own<DefaultPackagePurchaseWithRealMoneyRequester> requester_;
    std::optional<engine::Task<PurchaseResultPtr>> running_;
};

}  // namespace shop::payment
