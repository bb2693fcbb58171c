#pragma once
#include "shop/payment/billing/payment_model.h"
#include "shop/payment/service/package_kinds.h"

namespace shop::payment {

enum class PurchaseVerificationStatus { Success, ShouldConsume, AlreadyConsumed, Failure, Unanswered };

/// Hands a store purchase to the main server, which gives the goods when it accepts it.
class DefaultPackagePurchaseVerifier final : public billing::IVerifier {
public:
    /// The request follows the marker in the payload, or else that of the last package that was bought.
    engine::Task<billing::VerificationStatus> Verify(std::string serializedPayload) override;
    /// A gift goes to the recipient in the payload, whoever verifies it.
    static engine::Task<PurchaseVerificationStatus> SendRequest(billing::VerificationModel purchase,
                                                                const PackageKind& kind);
};

}  // namespace shop::payment
