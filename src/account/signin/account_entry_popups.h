/*
 * Declares a chooser and three entry popups with a common base. Each entry popup's setup methods
 * differ in whether they pass a reward or null to the base's Setup. On a confirm the base asks the
 * derived class through IsValid, and shows its Error or calls the stored callback. A setup method
 * must therefore run before the player can confirm. The code popup adds a timed button for another
 * code.
 */
#pragma once
#include "account/signin/countdown_timer.h"
#include "account/signin/reward_dto.h"
#include "engine/view/text_input.h"
#include "ui/popups/base_popup.h"
#include "ui/texts/localized_text.h"

/// The popups of the two account flows: linking an e-mail address or a mobile number to this account, which earns a
/// reward, and going over to another account. They check what is typed and hand it on; the flows open and close them.
namespace account {

/// Which of the two. Linking shows the rewards, and what is linked already can't be chosen again.
class Popup_ChooseEmailOrMobile final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_ChooseEmailOrMobile> type;
    // Returns the popup itself, so that the caller can go on with it in the same expression.
    Popup_ChooseEmailOrMobile& SetupForSyncAccount(const std::string& title, const std::string& message,
                                                   const RewardDto& emailReward, const RewardDto& mobileReward,
                                                   engine::Callback<void()> onEmail, engine::Callback<void()> onMobile);
    // Shows no rewards and leaves both buttons usable, whatever is linked already.
    Popup_ChooseEmailOrMobile& SetupForChangeAccount(const std::string& title, const std::string& message,
                                                     engine::Callback<void()> onEmail,
                                                     engine::Callback<void()> onMobile);

private:
    engine::Ref<engine::Label> titleText, messageText;
    engine::Ref<engine::Button> emailButton, mobileButton;
};

/// One field and a button.
class AccountEntryPopup : public ui::BasePopup {
public:
    static const engine::TypeOf<AccountEntryPopup> type;
    // Bound by name as an operation in the type table, so the name there has to change along with
    // this one.
    void OnConfirm();

protected:
    using Entered = engine::Callback<void(std::string)>;
    /// Without a reward there is no line for it.
    void Setup(const std::string& title, const std::string& message, const RewardDto* reward, Entered onEntered);
    // Gets the text after OnConfirm has trimmed it and converted its digits, and must accept it in
    // that form.
    virtual bool IsValid(const std::string& text) const = 0;
    // Asked for only after IsValid has said no; the text goes into errorText.
    virtual ui::LocalizedText Error() const = 0;

private:
    // Bound by name in the type table of AccountEntryPopup, which the derived popups take over
    // through Base.
    engine::Ref<engine::Label> titleText, messageText, errorText, rewardText;
    engine::Ref<engine::Image> rewardIcon;
    // Switched off as a whole when Setup gets no reward; rewardText and rewardIcon then keep their
    // old content.
    engine::Ref<engine::Node> rewardContainer;
    engine::Ref<engine::TextInput> inputField;
    // Set by Setup and not cleared after use, so each valid confirm calls it again. The flow has
    // to cope with a second call while the popup is still open.
    Entered onEntered_;
};

class Popup_EnterEmail final : public AccountEntryPopup {
public:
    static const engine::TypeOf<Popup_EnterEmail> type;
    // The reward is only read during the call, so it needn't outlive it.
    void SetupForSyncEmail(const std::string& title, const std::string& message, const RewardDto& syncReward,
                           Entered onEmailEntered) {
        Setup(title, message, &syncReward, std::move(onEmailEntered));
    }
    void SetupForChangeEmail(const std::string& title, const std::string& message, Entered onEmailEntered) {
        Setup(title, message, nullptr, std::move(onEmailEntered));
    }
    // Static, so that an address can be checked without a popup; IsValid uses the same rule.
    static bool IsValidEmail(const std::string& text);

private:
    bool IsValid(const std::string& text) const override { return IsValidEmail(text); }
    ui::LocalizedText Error() const override { return {"account_entry.", "wrong_email"}; }
};

class Popup_EnterMobile final : public AccountEntryPopup {
public:
    static const engine::TypeOf<Popup_EnterMobile> type;
    // The callback receives a mobile number, checked by IsValidMobileNumber.
    void SetupForSyncEmail(const std::string& title, const std::string& message, const RewardDto& syncReward,
                           Entered onMobileEntered) {
        Setup(title, message, &syncReward, std::move(onMobileEntered));
    }
    void SetupForChangeEmail(const std::string& title, const std::string& message, Entered onMobileEntered) {
        // The null reward hides the reward line.
        Setup(title, message, nullptr, std::move(onMobileEntered));
    }
    static bool IsValidMobileNumber(const std::string& text);

private:
    bool IsValid(const std::string& text) const override { return IsValidMobileNumber(text); }
    ui::LocalizedText Error() const override { return {"account_entry.", "wrong_mobile"}; }
};

/// The one-time code that came there, and another one after a while.
class Popup_EnterOtp final : public AccountEntryPopup {
public:
    static const engine::TypeOf<Popup_EnterOtp> type;
    void SetupForSyncAccount(const std::string& title, const std::string& message, const RewardDto& syncReward,
                             double secondsToWait, engine::Callback<void()> onResendOtp, Entered onOtpEntered) {
        Setup(title, message, &syncReward, std::move(onOtpEntered));
        // The wait begins with the setup, not with the first confirm. The resend button is locked
        // from here on.
        Wait(secondsToWait, std::move(onResendOtp));
    }
    void SetupForChangeAccount(const std::string& title, const std::string& message, double secondsToWait,
                               engine::Callback<void()> onResendOtp, Entered onOtpEntered) {
        Setup(title, message, nullptr, std::move(onOtpEntered));
        // Going over to another account has the same wait as linking; only the reward is missing.
        Wait(secondsToWait, std::move(onResendOtp));
    }
    // Locks the resend button and starts the whole wait again, with the length given at the last
    // setup. Call it after a setup: before one, resendDuration is 0 and the button opens after a
    // second.
    void ResetCountDown();
    // Checks only the form of a code; whether it is the right one is for the server to say.
    static bool IsValidOtp(const std::string& text);

private:
    bool IsValid(const std::string& text) const override { return IsValidOtp(text); }
    ui::LocalizedText Error() const override { return {"account_entry.", "wrong_code"}; }
    void Wait(double secondsToWait, engine::Callback<void()> onResendOtp);
    engine::Ref<engine::Label> resendTimerCounter;
    engine::Ref<engine::Button> resendOtpButton;
    // The whole wait in seconds, not what is left of it. A fraction is dropped when the countdown
    // starts.
    double resendDuration = 0;
};

}  // namespace account
