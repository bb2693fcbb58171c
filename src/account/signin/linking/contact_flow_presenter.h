#pragma once
#include "account/signin/behind_overlay.h"
#include "account/signin/linking/popup_choose_email_or_mobile.h"
#include "account/signin/linking/popup_enter_otp.h"

namespace account {

/// The steps that linking and switching share: an address or a number is typed, a code is sent there, and the code is
/// typed. Each of the two says what its popups show and which requests are sent.
class ContactFlowPresenter : public engine::Component {
protected:
    /// What to tell the player about a request that failed; nothing when it went well.
    using Outcome = engine::Task<std::string>;

    /// Goes on with what the player chooses.
    engine::Task<> FollowChoice(engine::Task<ContactKind> choice);
    void OpenEmailEnterPopup();
    void OpenMobileEnterPopup();
    static void CloseMobileEnterPopup();
    /// Opens the code popup, in place of the one for the number. It stays open until `verify` accepts a code.
    void OpenOtpPopup(const EntryPrompt& prompt, engine::Callback<Outcome()> resend,
                      engine::Callback<Outcome(std::string)> verify);

    virtual EntryPrompt EmailPrompt() const = 0;
    virtual EntryPrompt MobilePrompt() const = 0;
    virtual Outcome SendEmailCode(std::string email) = 0;
    virtual void OpenEnterEmailOtpPopup(const std::string& email) = 0;
    virtual engine::Task<> ContinueWithNumber(std::string phoneNumber, std::string otpMode, bool accountExists,
                                              SharedOverlay overlay) = 0;

private:
    engine::Task<> OnEmailEntered(AccountEntryPopup& popup, std::string email);
    engine::Task<> OnMobileEntered(std::string phoneNumber);
};

/// Waits behind the loading overlay, and shows the failure if there is one. True when the request went well.
engine::Task<bool> Succeeds(engine::Task<std::string> outcome);

}  // namespace account
