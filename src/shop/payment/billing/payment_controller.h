#pragma once
#include "foundation/services/state_service.h"
#include "shop/payment/billing/payment_model.h"

namespace shop::payment::billing {

/// Empty after a success.
using PurchaseOutcome = std::optional<PurchaseError>;

/// Keeps one of the initialized methods active, and buys with it: purchase, verify, consume. After each failure the
/// method's switch behaviour says whether the next method takes over. It takes one purchase at a time.
class PaymentController final : public foundation::StateService<PaymentController> {
public:
    /// Takes the place of a method of the same name.
    void AddPaymentConfigurationModel(PaymentMethod method);
    /// Starts all methods side by side, also those that were started before.
    void InitializeAndSetRegisters();
    void UnRegisterListeners();
    /// Forgets all methods.
    void Clear();

    bool IsInitialized() const;
    bool UsesStore() const { return Active() && Active()->Verifier; }  // a web page leaves nothing to verify
    engine::Task<PurchaseOutcome> Purchase(PurchaseModel data);
    engine::Task<> Query(std::vector<std::string> productIds);
    std::optional<ProductInfo> GetProductInfo(const std::string& productId) const;

private:
    engine::Task<> InitializePaymentAndSetRegisters(PaymentMethod method);
    void AddToInitializedModelsBasedOnPriority(PaymentMethod method);
    engine::Task<PurchaseOutcome> PurchaseWith(PaymentMethod method, PurchaseModel data);
    PaymentMethod Active() const;
    PurchaseError Fail(PaymentProcessError error, PurchaseError told, const std::string& reason = "");
    void CheckPaymentSwitch(PaymentProcessError error);

    std::vector<PaymentMethod> addedModels_, initializedModels_;
    std::map<std::string, std::map<std::string, ProductInfo>> productInfos_;  // by method and product
    std::size_t activeConfigurationModelIndex_ = 0;
};

/// The library's facade. Making one adds the builders' methods to the controller and starts them.
class PurchaseHandler {
public:
    explicit PurchaseHandler(const std::vector<PaymentConfigurationBuilder>& builders);

    static bool IsInitialized() { return PaymentController::Get().IsInitialized(); }
    /// Whether the next purchase goes through a store, which after some failures a web page replaces.
    static bool UsesStore() { return PaymentController::Get().UsesStore(); }
    static engine::Task<PurchaseOutcome> Purchase(PurchaseModel model);
    static void Query(std::vector<std::string> productIds);
    static std::optional<ProductInfo> GetProductInfo(const std::string& productId) {
        return PaymentController::Get().GetProductInfo(productId);
    }
};

}  // namespace shop::payment::billing
