#pragma once
#include "account/signin/scene/mobile_flow_handler.h"

namespace account {

/// Gives the guest account of this device a mobile number. Before a code is sent, the player confirms what that will
/// mean: a new number keeps the guest account, a known one leads to its own.
class GuestSyncMobileFlowHandler final : public MobileFlowHandler {
public:
    static const engine::TypeOf<GuestSyncMobileFlowHandler> type;

private:
    engine::Task<bool> RequestCode(std::string number, std::string otpMode, bool accountExists,
                                   SharedOverlay overlay) override;
    void SetupCodeStep(OtpVerificationStep::Setup setup) override;
};

}  // namespace account
