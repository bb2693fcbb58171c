#pragma once
#include "foundation/services/service_locator.h"
#include "shop/payment/billing/payment_model.h"
#include "shop/payment/service/package_kinds.h"

namespace shop::payment {

enum class PurchaseVerificationStatus { Success, ShouldConsume, AlreadyConsumed, Failure };

/// Hands a store purchase to the main server, which gives the goods when it accepts it.
class DefaultPackagePurchaseVerifier final : public billing::IVerifier {
public:
    /// The request follows the marker in the payload, or else that of the last package that was bought.
    engine::Task<billing::VerificationStatus> Verify(std::string serializedPayload) override;
    /// Without a recipient the goods are the buyer's.
    static engine::Task<PurchaseVerificationStatus> SendRequest(billing::VerificationModel purchase, Shelf shelf,
                                                                std::optional<std::string> recipient);
};

/// Completes purchases that were paid but not closed, because the game ended or the server was away. The store keeps
/// product, token and marker; the device keeps only whom a gift is for.
class UnfinishedPurchases final : public engine::Object, public foundation::Service {
public:
    /// Verifies and consumes what the store still holds. False when the store could not be asked.
    engine::Task<bool> Settle();
    /// Call it after Settle and before the store is opened. False while an earlier gift of this product is open.
    bool Begin(const std::string& sku, std::optional<std::string> recipient);

private:
    engine::Task<bool> SettleAll();
    /// True when the purchase is closed.
    engine::Task<bool> SettleOne(billing::VerificationModel purchase, std::optional<std::string> recipient);

    std::optional<engine::Task<bool>> settling_;
};

}  // namespace shop::payment
