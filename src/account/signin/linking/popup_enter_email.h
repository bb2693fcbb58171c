/*
 * Makes the entry popup accept only e-mail addresses, by supplying its check and its error text.
 */
#pragma once
#include "account/signin/linking/account_entry_popup.h"

namespace account {

class Popup_EnterEmail final : public AccountEntryPopup {
public:
    static const engine::TypeOf<Popup_EnterEmail> type;
    // Static so that EmailCodePopup can apply the same rule without this popup.
    static bool IsValidEmail(const std::string& text);

private:
    bool IsValid(const std::string& text) const override { return IsValidEmail(text); }
    ui::LocalizedText Error() const override { return {"account_entry.", "wrong_email"}; }
};

}  // namespace account
