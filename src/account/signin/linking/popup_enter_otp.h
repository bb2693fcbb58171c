#pragma once
#include "account/signin/linking/account_entry_popup.h"

namespace account {

/// Takes a one-time code, and offers another one after a wait.
class Popup_EnterOtp final : public AccountEntryPopup {
public:
    static const engine::TypeOf<Popup_EnterOtp> type;
    static constexpr int kSecondsToWait = 60;
    void Setup(const EntryPrompt& prompt, engine::Callback<void()> onResendOtp, Entered onOtpEntered);
    /// Until another code may be requested.
    void ResetCountDown(int seconds = kSecondsToWait + 1);
    static bool IsValidOtp(const std::string& text);

private:
    bool IsValid(const std::string& text) const override { return IsValidOtp(text); }
    ui::LocalizedText Error() const override { return {"account_entry.", "wrong_code"}; }

    engine::Ref<engine::Label> resendTimerCounter;
    engine::Ref<engine::Button> resendOtpButton;
};

}  // namespace account
