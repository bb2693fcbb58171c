/*
 * Adds a resend button with a countdown to the entry popup. Setup hands the code callback to the
 * base class, connects the button and starts the wait; ResetCountDown starts it again after a
 * resend or a spent code.
 */
#include "account/signin/linking/popup_enter_otp.h"

#include "account/signin/countdown_timer.h"
#include "ui/rtl/input_checks.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace account {

const TypeOf<Popup_EnterOtp> Popup_EnterOtp::type{
    "Features.Authentication.Popup_EnterOtp",
    {Base<AccountEntryPopup>(), Field("resendTimerCounter", &Popup_EnterOtp::resendTimerCounter),
     Field("resendOtpButton", &Popup_EnterOtp::resendOtpButton)}};

bool Popup_EnterOtp::IsValidOtp(const std::string& text) {
    // Three to nine Latin digits: "0123" passes, "12" doesn't.
    return ui::InputFieldChecker::IsInputFieldMatchedWithRegex(text, "^[0-9]{3,9}$");
}

void Popup_EnterOtp::Setup(const EntryPrompt& prompt, Callback<void()> onResendOtp, Entered onOtpEntered) {
    AccountEntryPopup::Setup(prompt, std::move(onOtpEntered));
    DisableBackgroundClose();  // a stray tap would cost the code
    resendOtpButton->clicked.Add(std::move(onResendOtp));
    ResetCountDown();
}

/// The button works a second after 0 has shown.
void Popup_EnterOtp::ResetCountDown(int seconds) {
    // Disabled first even for 0 seconds, so only onComplete enables the button.
    resendOtpButton->interactable = false;
    auto onTick = [this](int left) {
        // Shows one less than what is left: 30 gives 29, and 1 gives 0. A tick at 0 is skipped, as
        // it would show -1.
        if (left > 0) resendTimerCounter->SetKey("account_entry.seconds", {ui::NumberText(left - 1)});
    };
    auto onComplete = [this] {
        resendTimerCounter->SetKey("account_entry.may_resend");
        resendOtpButton->interactable = true;
    };
    GetNode().FindOrAdd<CountdownTimer>().StartCountdown(seconds, {this, onTick}, {this, onComplete});
}

}  // namespace account
