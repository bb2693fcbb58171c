/*
 * Supplies the address check that the e-mail popups share.
 */
#include "account/signin/linking/popup_enter_email.h"

#include "ui/rtl/input_checks.h"

namespace account {

const engine::TypeOf<Popup_EnterEmail> Popup_EnterEmail::type{"Features.Authentication.Popup_EnterEmail",
                                                              {engine::Base<AccountEntryPopup>()}};

bool Popup_EnterEmail::IsValidEmail(const std::string& text) {
    return ui::InputFieldChecker::IsInputFieldMatchedWithRegex(text,
                                                               "^[a-zA-Z0-9._%+-]+@[a-zA-Z0-9.-]+\\.[a-zA-Z]{2,}$");
}

}  // namespace account
