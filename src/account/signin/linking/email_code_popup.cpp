/*
 * Takes an address and then its code in a single field, switching between two sections of one
 * window. The active section decides what submitting the field does. Subclasses supply SendCode,
 * VerifyCode and OnVerified; the address kept in email_ joins the steps, as the field is emptied
 * for the code. The deadline for another code lives in stored data rather than in the popup, so a
 * reopened window continues the same wait.
 */
#include "account/signin/linking/email_code_popup.h"

#include "account/auth/one_time_codes.h"
#include "account/signin/countdown_timer.h"
#include "account/signin/linking/contact_flow_presenter.h"
#include "account/signin/linking/popup_enter_email.h"
#include "account/signin/login_signup_errors.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/utility.h"

using namespace engine;
using namespace foundation;

namespace account {

using StaticTexts = RegisterEmailStaticTexts;
const TypeOf<EmailCodePopup> EmailCodePopup::type{
    "Features.Authentication.EmailCodePopup",
    {Base<ui::BasePopup>(), Field("inputField", &EmailCodePopup::inputField),
     Field("errorText", &EmailCodePopup::errorText), Field("placeHolderText", &EmailCodePopup::placeHolderText),
     Field("resendTimerCounter", &EmailCodePopup::resendTimerCounter),
     Field("registerEmailSection", &EmailCodePopup::registerEmailSection),
     Field("OtpSection", &EmailCodePopup::OtpSection), Field("resendOtpButton", &EmailCodePopup::resendOtpButton),
     Operation("OnEmailConfirmButtonClick", &EmailCodePopup::OnEmailConfirmButtonClick),
     Operation("OnResendOtpButtonClick", &EmailCodePopup::OnResendOtpButtonClick),
     Operation("OnOtpConfirmButtonClick", &EmailCodePopup::OnOtpConfirmButtonClick)}};

namespace {

/// The seconds until the stored deadline; a new deadline is set when that one has passed.
std::int64_t GetRemainTimeToResend() {
    const std::int64_t now = Utility::GetCurrentUnixTime();
    // A deadline that is still ahead is kept: at 1000 with 1030 stored, the result is 30. With 990
    // or 1000 stored it has passed, so a new one is set and the full kSecondsBetweenCodes is
    // returned.
    if (Data<NextCodeResendTime>() <= now) SetData<NextCodeResendTime>(now + kSecondsBetweenCodes);
    return Data<NextCodeResendTime>() - now;
}

}  // namespace

void EmailCodePopup::OnCreate() {
    BasePopup::OnCreate();
    inputField->changed.Add(this, [this](const std::string&) { HideLine(*errorText); });
    inputField->submitted.Add(this, [this](const std::string&) {
        // OtpSection alone tells the two steps apart, so it has to be switched together with
        // registerEmailSection.
        if (OtpSection->ActiveSelf())
            OnOtpConfirmButtonClick();
        else
            OnEmailConfirmButtonClick();
    });
    SetupRegisterEmailState();
}

void EmailCodePopup::SetupRegisterEmailState() {
    HideLine(*errorText);
    registerEmailSection->SetActive(true);
    OtpSection->SetActive(false);
    placeHolderText->SetKey(StaticTexts::placeHolderForEnterEmail.Key());
}

void EmailCodePopup::OnEmailConfirmButtonClick() {
    // Kept in the member because resending and verifying need the address after the field has been
    // cleared.
    email_ = EnteredText(*inputField);
    if (!Popup_EnterEmail::IsValidEmail(email_)) return ShowError(*errorText, StaticTexts::emailFormatIsInvalid);
    RequestCode().Forget();
}

// Serves both the first request and the resend button. A failure leaves the window in the step it
// was in; success enters the code step, again if need be, which clears the field and starts the
// countdown.
Task<> EmailCodePopup::RequestCode() {
    inputField->Unfocus();
    if (co_await Succeeds(SendCode(email_))) SetupOtpState();
}

void EmailCodePopup::SetupOtpState() {
    DisableBackgroundClose();  // a stray tap would cost the code
    inputField->Set("");
    registerEmailSection->SetActive(false);
    OtpSection->SetActive(true);
    placeHolderText->SetKey(StaticTexts::placeHolderForEnterOtp.Key());
    GetNode().FindOrAdd<CountdownTimer>().CountDownToResend(double(GetRemainTimeToResend()), *resendTimerCounter,
                                                            *resendOtpButton);
}

void EmailCodePopup::OnOtpConfirmButtonClick() {
    // Held in a local so that email_ keeps the address the code belongs to.
    const std::string code = EnteredText(*inputField);
    if (!Popup_EnterOtp::IsValidOtp(code)) return ShowError(*errorText, StaticTexts::enteredOtpIsNotValid);
    ConfirmCode(code).Forget();
}

Task<> EmailCodePopup::ConfirmCode(std::string code) {
    inputField->Unfocus();
    if (co_await Succeeds(VerifyCode(email_, code))) co_return OnVerified();
    // If the code can still be used, the player may correct it and the countdown runs on.
    if (!OneTimeCodes::Get().MayLastBeSpent()) co_return;
    // Clearing the stored deadline matters as well as stopping the countdown: the next
    // SetupOtpState then finds it passed and begins a full wait, instead of picking up the rest of
    // the old one.
    SetData<NextCodeResendTime>(0);  // only another code helps
    GetNode().FindOrAdd<CountdownTimer>().CountDownToResend(0, *resendTimerCounter, *resendOtpButton);
}

}  // namespace account
