/*
 * Supplies the check behind the mobile number popup.
 */
#include "account/signin/linking/popup_enter_mobile.h"

#include "ui/rtl/input_checks.h"

namespace account {

const engine::TypeOf<Popup_EnterMobile> Popup_EnterMobile::type{"Features.Authentication.Popup_EnterMobile",
                                                                {engine::Base<AccountEntryPopup>()}};

// The rule itself is in the shared input checker; the text arrives trimmed and with Latin digits
// from EnteredText.
bool Popup_EnterMobile::IsValidMobileNumber(const std::string& text) {
    return ui::InputFieldChecker::IsPhoneNumberValid(text);
}

}  // namespace account
