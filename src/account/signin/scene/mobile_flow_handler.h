#pragma once
#include "account/signin/behind_overlay.h"
#include "account/signin/scene/otp_verification_step.h"
#include "account/signin/scene/phone_number_entering_step.h"

namespace account {

/// What the two flows by mobile number share: the number is typed, a way for the code is chosen, and the code is typed.
class MobileFlowHandler : public engine::Component {
public:
    static const engine::TypeOf<MobileFlowHandler> type;
    void OnCreate() override;
    /// Gives the first step a back button.
    void ActivateGoBackButton(engine::Callback<void()> onBackButtonClicked);
    virtual void StartFlow();
    void OnBackButtonFromStepOne() { onBackButtonClicked_(); }
    engine::Node& FirstStep() const { return stepOne->GetNode(); }

protected:
    /// Has the server send a code. False when it didn't; the player knows why by then.
    /// The overlay has been there since the number was checked.
    virtual engine::Task<bool> RequestCode(std::string number, std::string otpMode, bool accountExists,
                                           SharedOverlay overlay) = 0;
    virtual void SetupCodeStep(OtpVerificationStep::Setup setup) = 0;

    engine::Ref<engine::Node> heroPicture, stepTwo;

private:
    bool GoBack();
    void ResolveAuthenticationMethodAndContinueFlow(const std::string& phoneNumber);
    void ChangeAuthenticationMethod() { ResolveAuthenticationMethodAndContinueFlow(phoneNumberHolder_); }
    engine::Task<> ChooseMethodAndRequestCode();
    engine::Task<bool> RequestOtpBasedOnMode(AuthenticationMethod method);
    void ProceedToVerifyOTPStep(AuthenticationMethod method);
    void OnNotCorrectMobileNumberClick();

    engine::Ref<SigninSignupPhoneNumberEnteringStep> stepOne;
    std::string phoneNumberHolder_;
    engine::Callback<void()> onBackButtonClicked_;
};

}  // namespace account
