#pragma once
#include "account/auth/authentication_method_repository_service.h"
#include "account/signin/countdown_timer.h"
#include "engine/view/text_input.h"

namespace account {

/// The step of a sign-up in which the player types the one-time code that was sent to a mobile number. It requests
/// another code, but not before two minutes are over, and goes back for a wrong number.
class OtpVerificationStep : public engine::Component {
public:
    static const engine::TypeOf<OtpVerificationStep> type;
    struct Setup {
        std::string phoneNumber;
        AuthenticationMethod method = AuthenticationMethod::Sms;  // by which the code was sent
        engine::Callback<void()> notCorrectPhoneNumber;
        std::optional<engine::Callback<void()>> changeAuthenticationMethod;  // if there are several to choose from
    };

    // Buttons.
    void OnConfirmOTPButtonPressed();
    void OnResendOTPButtonPressed();
    void OnNotCorrectMobileNumberClick();
    void ChangeAuthenticationMethod();

    void OnCreate() override;

protected:
    void Begin(Setup setup);
    /// What differs between the flows.
    virtual engine::Task<bool> Verify(std::string number, std::string code) = 0;
    virtual engine::Task<bool> Resend(std::string number, std::string mode) = 0;
    virtual void OnVerified();  // signed in: the start-up goes on

private:
    engine::Task<> Confirm(std::string code);
    engine::Task<> RequestAnotherCode();
    void StartCountdown(double seconds);
    engine::Ref<engine::TextInput> otpInputField;
    engine::Ref<engine::Label> stepTwophoneNumberText, resendTimerCounter, stepTwoErrorMessageText;
    engine::Ref<engine::Node> resendButton, changeAuthenticationMethodContainer, titles, footer;
    Setup setup_;
};

/// Of a new account or one that comes back.
class SigninSignupOtpVerficationStep final : public OtpVerificationStep {
public:
    static const engine::TypeOf<SigninSignupOtpVerficationStep> type;
    /// `confirmSuccess` is called for a new account: it still needs a profile.
    SigninSignupOtpVerficationStep& Setup(OtpVerificationStep::Setup setup, bool isSigningup,
                                          engine::Callback<void()> confirmSuccess);

private:
    engine::Task<bool> Verify(std::string number, std::string code) override;
    engine::Task<bool> Resend(std::string number, std::string mode) override;
    void OnVerified() override;
    bool isSigningup_ = true;
    engine::Callback<void()> confirmSuccess_;
};

/// Of a guest who adds a mobile number.
class GuestMobileOtpVerficationStep final : public OtpVerificationStep {
public:
    static const engine::TypeOf<GuestMobileOtpVerficationStep> type;
    GuestMobileOtpVerficationStep& Setup(OtpVerificationStep::Setup setup);

private:
    engine::Task<bool> Verify(std::string number, std::string code) override;
    engine::Task<bool> Resend(std::string number, std::string mode) override;
};

}  // namespace account
