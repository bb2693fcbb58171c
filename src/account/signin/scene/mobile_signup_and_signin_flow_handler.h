#pragma once
#include "account/signin/scene/mobile_flow_handler.h"
#include "account/signin/scene/profile_setting_step.h"

namespace account {

/// Signs in to the account of a mobile number. A number without one gets a new account, and then a profile.
class MobileSignupAndSigninFlowHandler final : public MobileFlowHandler {
public:
    static const engine::TypeOf<MobileSignupAndSigninFlowHandler> type;
    /// Resumes at the profile when an earlier sign-up ended there.
    void StartFlow() override;

private:
    engine::Task<bool> RequestCode(std::string number, std::string otpMode, bool accountExists,
                                   SharedOverlay overlay) override;
    void SetupCodeStep(OtpVerificationStep::Setup setup) override;
    void ProceedToSetprofileSettings();

    engine::Ref<SigninSignupProfileSettingaStep> stepThree;
    bool isSigningup_ = true;
};

}  // namespace account
