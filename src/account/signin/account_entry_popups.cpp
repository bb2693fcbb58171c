/*
 * Fills the account popups, checks what is typed and runs the wait for another code. The chooser's
 * two setups share Offer, which dresses one button with its reward, its done mark and its
 * callback. The entry popups share Setup and OnConfirm: the first stores the callback, the second
 * cleans the text, has the derived class check it, and then either shows an error or calls back.
 * The code popup also starts a CountdownTimer on its own node, which locks the resend button until
 * the time is up.
 */
#include "account/signin/account_entry_popups.h"

#include "account/signin/login_signup_errors.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"
#include "foundation/data/data_manager.h"
#include "ui/rtl/input_checks.h"
#include "ui/util/number_text.h"

using namespace engine;
using foundation::Data;
using ui::InputFieldChecker;

namespace account {

using Chooser = Popup_ChooseEmailOrMobile;
using Entry = AccountEntryPopup;
const TypeOf<Chooser> Chooser::type{
    "Features.Authentication.Popup_ChooseEmailOrMobile",
    {Base<ui::BasePopup>(), Field("titleText", &Chooser::titleText), Field("messageText", &Chooser::messageText),
     Field("emailButton", &Chooser::emailButton), Field("mobileButton", &Chooser::mobileButton)}};
const TypeOf<Entry> Entry::type{
    "Features.Authentication.AccountEntryPopup",
    {Base<ui::BasePopup>(), Field("titleText", &Entry::titleText), Field("messageText", &Entry::messageText),
     Field("errorText", &Entry::errorText), Field("rewardText", &Entry::rewardText),
     Field("rewardIcon", &Entry::rewardIcon), Field("rewardContainer", &Entry::rewardContainer),
     Field("inputField", &Entry::inputField), Operation("OnConfirm", &Entry::OnConfirm)}};
const TypeOf<Popup_EnterEmail> Popup_EnterEmail::type{"Features.Authentication.Popup_EnterEmail", {Base<Entry>()}};
const TypeOf<Popup_EnterMobile> Popup_EnterMobile::type{"Features.Authentication.Popup_EnterMobile", {Base<Entry>()}};
const TypeOf<Popup_EnterOtp> Popup_EnterOtp::type{
    "Features.Authentication.Popup_EnterOtp",
    {Base<Entry>(), Field("resendTimerCounter", &Popup_EnterOtp::resendTimerCounter),
     Field("resendOtpButton", &Popup_EnterOtp::resendOtpButton)}};

namespace {

/// Below the word on the button: what it earns, or nothing.
void Offer(Button& button, const RewardDto* reward, bool isDone, Callback<void()> chosen) {
    // The button's node needs the children "Reward", with "Amount" and "Icon" below it, and
    // "Done".
    Node& line = button.GetNode().At("Reward");
    line.SetActive(reward && !isDone);
    button.GetNode().At("Done").SetActive(isDone);
    button.interactable = !isDone;
    button.clicked.Add(std::move(chosen));
    // Without a reward the line is already hidden, so its amount and icon are left as they are.
    if (!reward) return;
    line.At("Amount").Find<Label>()->SetText(ui::NumberText(reward->RewardCount));
    line.At("Icon").Find<Image>()->sprite = Sprite::Named(PictureOf(*reward));
}

}  // namespace

Chooser& Chooser::SetupForSyncAccount(const std::string& title, const std::string& message,
                                      const RewardDto& emailReward, const RewardDto& mobileReward,
                                      Callback<void()> onEmail, Callback<void()> onMobile) {
    titleText->SetText(title);
    messageText->SetText(message);
    // A stored address means that the e-mail is linked: the button then shows its done mark and
    // can't be pressed.
    Offer(*emailButton, &emailReward, !Data<foundation::SyncedEmail>().empty(), std::move(onEmail));
    Offer(*mobileButton, &mobileReward, !Data<foundation::SyncedMobile>().empty(), std::move(onMobile));
    return *this;
}

Chooser& Chooser::SetupForChangeAccount(const std::string& title, const std::string& message, Callback<void()> onEmail,
                                        Callback<void()> onMobile) {
    titleText->SetText(title);
    messageText->SetText(message);
    // Nothing is earned here, and isDone is false even for a linked address, so both buttons can
    // be pressed.
    Offer(*emailButton, nullptr, false, std::move(onEmail));
    Offer(*mobileButton, nullptr, false, std::move(onMobile));
    return *this;
}

void Entry::Setup(const std::string& title, const std::string& message, const RewardDto* reward, Entered onEntered) {
    titleText->SetText(title);
    messageText->SetText(message);
    HideLine(*errorText);
    rewardContainer->SetActive(reward);
    // Stored before the early return, because popups without a reward need the callback too.
    onEntered_ = std::move(onEntered);
    if (!reward) return;
    // The amount is followed by the Persian word for gems or for coins; a type other than Gem
    // reads as coins.
    rewardText->SetText(ui::NumberText(reward->RewardCount) +
                        (reward->RewardType == RewardType::Gem ? " الماس " : " سکه "));
    rewardIcon->sprite = Sprite::Named(PictureOf(*reward));
}

void Entry::OnConfirm() {
    // Cleaned before the check, since the e-mail and code patterns take only the digits 0 to 9 and
    // no spaces. The callback gets this cleaned text, not what was typed.
    const std::string text = ui::ArabicToEnglishConvertor::toEnglishNumber(engine::Trimmed(inputField->Text()));
    // A wrong entry calls nobody back, so the player can correct it and confirm again.
    if (!IsValid(text)) return ShowError(*errorText, Error());
    HideLine(*errorText);
    onEntered_(text);
}

bool Popup_EnterEmail::IsValidEmail(const std::string& text) {
    return InputFieldChecker::IsInputFieldMatchedWithRegex(text, "^[a-zA-Z0-9._%+-]+@[a-zA-Z0-9.-]+\\.[a-zA-Z]{2,}$");
}
bool Popup_EnterMobile::IsValidMobileNumber(const std::string& text) {
    return InputFieldChecker::IsPhoneNumberValid(text);
}
bool Popup_EnterOtp::IsValidOtp(const std::string& text) {
    // Three to nine digits and nothing else, so "12" is refused and "123" passes.
    return InputFieldChecker::IsInputFieldMatchedWithRegex(text, "^[0-9]{3,9}$");
}

void Popup_EnterOtp::Wait(double secondsToWait, Callback<void()> onResendOtp) {
    // Kept so that ResetCountDown can start the same wait again; it has to be set before the call
    // below.
    resendDuration = secondsToWait;
    resendOtpButton->clicked.Add(std::move(onResendOtp));
    ResetCountDown();
}

/// The button works a second after 0 has shown.
void Popup_EnterOtp::ResetCountDown() {
    resendOtpButton->interactable = false;
    auto tick = [this](int seconds) {
        // The timer runs one second longer than the wait, so each tick shows one less. The tick
        // for 0 is skipped, as it would show -1, and the end follows it at once.
        if (seconds > 0) resendTimerCounter->SetText(utf8::PersianDigits(std::to_string(seconds - 1)) + "ثانیه");
    };
    auto end = [this] {
        resendTimerCounter->SetText("ارسال مجدد");
        resendOtpButton->interactable = true;
    };
    // A wait of 60.5 becomes 61 seconds: the first tick shows 60 and the tick for 1 shows 0. The
    // node's timer is used again if it has one, and starting it ends the earlier countdown.
    GetNode().FindOrAdd<CountdownTimer>().StartCountdown(std::floor(resendDuration) + 1, {this, tick}, {this, end});
}

}  // namespace account
