#include "account/signin/scene/otp_verification_step.h"

#include "account/auth/complaint.h"
#include "account/auth/one_time_codes.h"
#include "account/auth/user_account_manager.h"
#include "account/signin/login_signup_errors.h"
#include "engine/device/texts.h"
#include "engine/kernel/utf8.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "ui/loading/loading_overlay.h"
#include "ui/rtl/input_checks.h"
#include "ui/util/presenter_utility.h"

using namespace engine;
using namespace foundation;
using Errors = account::LoginSignupErrorMassages;

namespace account {

using Step = OtpVerificationStep;
const TypeOf<OtpVerificationStep> OtpVerificationStep::type{
    "Features.Authentication.OtpVerificationStep",
    {Field("otpInputField", &Step::otpInputField), Field("stepTwophoneNumberText", &Step::stepTwophoneNumberText),
     Field("resendTimerCounter", &Step::resendTimerCounter),
     Field("stepTwoErrorMessageText", &Step::stepTwoErrorMessageText), Field("resendButton", &Step::resendButton),
     Field("changeAuthenticationMethodContainer", &Step::changeAuthenticationMethodContainer),
     Field("titles", &Step::titles), Optional("footer", &Step::footer),
     Operation("OnConfirmOTPButtonPressed", &Step::OnConfirmOTPButtonPressed),
     Operation("OnResendOTPButtonPressed", &Step::OnResendOTPButtonPressed),
     Operation("OnNotCorrectMobileNumberClick", &Step::OnNotCorrectMobileNumberClick),
     Operation("ChangeAuthenticationMethod", &Step::ChangeAuthenticationMethod)}};
const TypeOf<SigninSignupOtpVerficationStep> SigninSignupOtpVerficationStep::type{
    "Features.Authentication.SigninSignupOtpVerficationStep", {Base<OtpVerificationStep>()}};
const TypeOf<GuestMobileOtpVerficationStep> GuestMobileOtpVerficationStep::type{
    "Features.Authentication.GuestMobileOtpVerficationStep", {Base<OtpVerificationStep>()}};

namespace {

UserAccountManager& Account() { return ServiceLocator::Find<UserAccountManager>(); }

}  // namespace

void OtpVerificationStep::OnCreate() {
    otpInputField->changed.Add(this, [this](const std::string&) { HideLine(*stepTwoErrorMessageText); });
    otpInputField->submitted.Add(this, [this](const std::string&) { OnConfirmOTPButtonPressed(); });
}

void OtpVerificationStep::Begin(Setup setup) {
    setup_ = std::move(setup);
    otpInputField->Set("");  // what is written there belongs to the code before
    for (auto& title : titles->Children())
        title->SetActive(title->name == EnumName(setup_.method));
    changeAuthenticationMethodContainer->SetActive(setup_.changeAuthenticationMethod.has_value());
    if (footer) footer->rect.sizeDelta.x = ui::PresenterUtility::CalcPresenterScale(0, -255).width;
    stepTwophoneNumberText->SetText(utf8::PersianDigits(setup_.phoneNumber));
    HideLine(*stepTwoErrorMessageText);
    StartCountdown(kSecondsBetweenCodes);
}

void OtpVerificationStep::StartCountdown(double seconds) {
    GetNode().FindOrAdd<CountdownTimer>().CountDownToResend(seconds, *resendTimerCounter, *resendButton);
}

void OtpVerificationStep::OnConfirmOTPButtonPressed() {
    HideLine(*stepTwoErrorMessageText);
    const std::string code = ui::ArabicToEnglishConvertor::toEnglishNumber(otpInputField->Text());
    if (ui::InputFieldChecker::IsInputFieldOnlyNumber(code))
        Confirm(code).Forget();
    else
        ShowError(*stepTwoErrorMessageText, Errors::OTPInvalidInput);
}

Task<> OtpVerificationStep::Confirm(std::string code) {
    otpInputField->Unfocus();
    ui::Loading loading(Texts::Get("busy.code"));
    if (!co_await Verify(setup_.phoneNumber, code)) {
        const bool isAnswered = Account().GetAuthenticationStatus() != AuthenticationStatus::Disconnected;
        const bool mayBeSpent = OneTimeCodes::Get().MayBeSpent(setup_.phoneNumber);
        if (mayBeSpent) StartCountdown(0);  // only another code helps
        const std::string refusal = mayBeSpent ? Errors::OTPSpent : Errors::OTPInvalidInput;
        co_return ShowError(*stepTwoErrorMessageText, isAnswered ? refusal : LastComplaint::Get().text);
    }
    SetData<IsUserGuest>(false);
    OnVerified();
}

void OtpVerificationStep::OnVerified() { Raise(AuthenticatedSuccessfully_GameStartupEvent(), this); }

void OtpVerificationStep::OnResendOTPButtonPressed() { RequestAnotherCode().Forget(); }

Task<> OtpVerificationStep::RequestAnotherCode() {
    ui::Loading loading(Texts::Get("busy.new_code"));
    using enum AuthenticationMethod;
    if (!co_await Resend(setup_.phoneNumber, OtpMode(setup_.method == Bale ? Bale : Sms)))
        co_return ShowError(*stepTwoErrorMessageText, LastComplaint::Get().text);
    otpInputField->Set("");
    StartCountdown(kSecondsBetweenCodes);
}

void OtpVerificationStep::OnNotCorrectMobileNumberClick() {
    otpInputField->Set("");
    HideLine(*stepTwoErrorMessageText);
    setup_.notCorrectPhoneNumber();
}

void OtpVerificationStep::ChangeAuthenticationMethod() {
    if (setup_.changeAuthenticationMethod) (*setup_.changeAuthenticationMethod)();
}

// A new account, or one that comes back

SigninSignupOtpVerficationStep& SigninSignupOtpVerficationStep::Setup(OtpVerificationStep::Setup setup,
                                                                      bool isSigningup,
                                                                      Callback<void()> confirmSuccess) {
    isSigningup_ = isSigningup;
    confirmSuccess_ = std::move(confirmSuccess);
    Begin(std::move(setup));
    return *this;
}

Task<bool> SigninSignupOtpVerficationStep::Verify(std::string number, std::string code) {
    return Account().VerifyNormalAccountOTP(number, code);
}
Task<bool> SigninSignupOtpVerficationStep::Resend(std::string number, std::string mode) {
    return isSigningup_ ? Account().SignupByMobile(number, mode) : Account().SigninByMobile(number, mode);
}

void SigninSignupOtpVerficationStep::OnVerified() {
    if (!isSigningup_) return OtpVerificationStep::OnVerified();
    SetData<IsUserOTPVerifiedButHaventEnteredInfoYet>(1);
    SetData<IsUserAuthenticatedProperly>(-1);
    SetData<IsThisUsersFirstGameplaySession>(1);  // anew, in case another account has just left with it
    confirmSuccess_();
}

// A guest who adds a number

GuestMobileOtpVerficationStep& GuestMobileOtpVerficationStep::Setup(OtpVerificationStep::Setup setup) {
    Begin(std::move(setup));
    return *this;
}

Task<bool> GuestMobileOtpVerficationStep::Verify(std::string number, std::string code) {
    return Account().VerifyGuestOtp(number, code);
}
Task<bool> GuestMobileOtpVerficationStep::Resend(std::string number, std::string mode) {
    return Account().SyncGuestMobileNumber(number, mode);
}

}  // namespace account
