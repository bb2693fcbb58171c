#pragma once
#include <typeinfo>

#include "engine/kernel/task.h"
#include "shop/payment/contract/purchase_results.h"
#include "shop/payment/contract/shop_package_model.h"

/// What implements one of these interfaces is an engine object too.
namespace shop::payment {

/// Runs the purchases of one kind of cost.
struct PurchaseHandler {
    virtual ~PurchaseHandler() = default;
    virtual engine::Task<PurchaseResultPtr> PurchaseAsync(PackagePtr shopPackage) = 0;
};

/// Binds one handler to each class of cost, and owns it.
class PurchaseHandlerRegistry {
public:
    virtual ~PurchaseHandlerRegistry() = default;

    template <std::derived_from<Cost> T> void RegisterHandlerForCost(engine::Own<PurchaseHandler> handler) {
        RegisterHandler(typeid(T), std::move(handler));
    }
    /// Replaces the handler that is bound to T.
    template <std::derived_from<Cost> T> void UpdateRegistryHandlerForCost(engine::Own<PurchaseHandler> handler) {
        UpdateHandler(typeid(T), std::move(handler));
    }
    /// The handler that is bound to the exact class of `cost`.
    virtual PurchaseHandler& RetrievePurchaseHandlerForCost(const Cost& cost) const = 0;

private:
    virtual void RegisterHandler(const std::type_info& costType, engine::Own<PurchaseHandler> handler) = 0;
    virtual void UpdateHandler(const std::type_info& costType, engine::Own<PurchaseHandler> handler) = 0;
};

/// Where every purchase enters, whatever it costs.
struct PurchaseService {
    virtual ~PurchaseService() = default;
    virtual void SetPurchaseHandlerRegistry(engine::Own<PurchaseHandlerRegistry> registry) = 0;
    virtual engine::Task<PurchaseResultPtr> PurchaseAsync(PackagePtr shopPackage) = 0;
};

}  // namespace shop::payment
