/*
 * Makes the entry popup accept only mobile numbers, by supplying its check and its error text.
 */
#pragma once
#include "account/signin/linking/account_entry_popup.h"

namespace account {

class Popup_EnterMobile final : public AccountEntryPopup {
public:
    static const engine::TypeOf<Popup_EnterMobile> type;
    // Needs no popup instance, so the number rule can be applied elsewhere too.
    static bool IsValidMobileNumber(const std::string& text);

private:
    bool IsValid(const std::string& text) const override { return IsValidMobileNumber(text); }
    ui::LocalizedText Error() const override { return {"account_entry.", "wrong_mobile"}; }
};

}  // namespace account
