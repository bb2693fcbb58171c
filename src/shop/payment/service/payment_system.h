#pragma once
#include <map>
#include <mutex>

#include "foundation/services/service_locator.h"
#include "shop/payment/contract/purchase_service.h"

namespace shop::payment {

// Faults of the set-up. They are thrown through the purchase's task.
struct PurchaseHandlerNotFoundException : std::logic_error {
    explicit PurchaseHandlerNotFoundException(const std::type_info& costType);
    std::type_index CostType;
};
struct RegistryHandlerDuplicationException : std::logic_error {
    explicit RegistryHandlerDuplicationException(const std::type_info& costType);
    std::type_index CostType;
};
struct PurchaseRequesterNotFoundException : std::logic_error {
    explicit PurchaseRequesterNotFoundException(const ShopPackageType& packageType);
    std::type_index PackageType;
};

struct PurchaseHandlerFactory {
    virtual ~PurchaseHandlerFactory() = default;
    virtual engine::Own<PurchaseHandler> Create() const = 0;
};

class PurchaseHandlerRegistryImplementation final : public engine::Object, public PurchaseHandlerRegistry {
public:
    PurchaseHandler& RetrievePurchaseHandlerForCost(const Cost& cost) const override;

private:
    void RegisterHandler(const std::type_info& costType, engine::Own<PurchaseHandler> handler) override;
    void UpdateHandler(const std::type_info& costType, engine::Own<PurchaseHandler> handler) override;

    std::map<std::type_index, engine::Own<PurchaseHandler>> handlerMapping_;
    mutable std::mutex lock_;
};

/// Hands each purchase to the handler of its cost. The caller refreshes the wallet and tells the player.
///
///     auto purchase = ServiceLocator::Find<payment::PaymentSystem>().PurchaseAsync(package);
///     if ((co_await purchase)->Is<payment::PurchaseSuccessResult>()) ...
class PaymentSystem final : public engine::Object, public PurchaseService, public foundation::Service {
public:
    void SetPurchaseHandlerRegistry(engine::Own<PurchaseHandlerRegistry> registry) override;
    engine::Task<PurchaseResultPtr> PurchaseAsync(PackagePtr shopPackage) override;
    bool IsPurchasing() const { return !running_.expired(); }
    /// Before any purchase, the currency type. Null when the last package had none.
    const ShopPackageType* GetLastShopPackageTypeInPurchasingFlow() const;

private:
    engine::Own<PurchaseHandlerRegistry> purchaseHandlerRegistry_;
    std::weak_ptr<const void> running_;  // shared by all purchases that run
    PackagePtr lastShopPackageInPurchasingFlow_ = std::make_shared<ShopPackageModel>(CurrencyPackageType());
};

/// The attribute that a purchase can't do without.
template <class T> const T& Required(const PackagePtr& shopPackage, const std::string& name) {
    if (!shopPackage) throw std::invalid_argument("shopPackage");
    const T* attribute = shopPackage->GetAttribute<T>();
    if (!attribute) throw std::logic_error("Shop package is missing required " + name + ".");
    return *attribute;
}
int IdOf(const PackagePtr& shopPackage);
const ShopPackageType& TypeOf(const PackagePtr& shopPackage);

/// Shows why a purchase for money did not go through.
void TellOfFailure(const PurchaseResultPtr& result);

/// Fetches the wallet and lets the counters follow: for goods that may have arrived without a success being reported.
void RefreshWallet();

}  // namespace shop::payment
