#include "shop/payment/billing/payment_model.h"

#include "foundation/util/log.h"

namespace shop::payment::billing {

using foundation::LogInfo;

std::optional<VerificationModel> VerificationModel::Parse(const std::string& serializedPayload) {
    try {
        return engine::FromJson<VerificationModel>(engine::Json::Parse(serializedPayload));
    } catch (const engine::JsonError&) {
        return std::nullopt;
    }
}

PostVerificationStatus DefaultPostVerificationBehavior::ProcessVerification(VerificationStatus status) {
    return status == VerificationStatus::VerificationSuccessFull ? PostVerificationStatus::ContinuePurchase
                                                                 : PostVerificationStatus::CancelPurchase;
}

SwitchResult AlwaysGoNextSwitchBehavior::DetermineNextSwitchResult(PaymentProcessError) {
    LogInfo("[PaymentSwitch] Applying AlwaysGoNext behavior.");
    return SwitchResult::GoNext;
}

SwitchResult AlwaysStayCurrentSwitchBehavior::DetermineNextSwitchResult(PaymentProcessError) {
    LogInfo("[PaymentSwitch] Applying AlwaysStayCurrent behavior.");
    return SwitchResult::StayCurrent;
}

SwitchResult HealthBasedSwitchBehavior::DetermineNextSwitchResult(PaymentProcessError error) {
    using enum PaymentProcessError;
    if (error == DoesNotSupportPurchasing || error == QueryFailed) {
        LogInfo("[PaymentSwitch] Fatal error, going next...");
        return SwitchResult::GoNext;
    }
    if (error == PurchaseFailed) {
        LogInfo("[PaymentSwitch] Purchase failed, health decreased.");
        --health_;
    }
    if (error == UserCancelled) LogInfo("[PaymentSwitch] Purchase cancelled, health will not be decreased.");
    LogInfo("[PaymentSwitch] Current health is: {}", health_);
    if (health_ > 0) return SwitchResult::StayCurrent;
    Reset();
    return SwitchResult::GoNext;
}

}  // namespace shop::payment::billing
