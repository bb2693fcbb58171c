/*
 * Runs a popup with one field: fills in its texts and reward, tests the typed text with the
 * subclass's IsValid, and hands good input to the callback given to Setup. The button and
 * submitting the field both end in OnConfirm, which reads the field through EnteredText, so the
 * check and the callback see the same cleaned text. Setup has to run before the player can
 * confirm, because it stores that callback.
 */
#include "account/signin/linking/account_entry_popup.h"

#include "account/signin/login_signup_errors.h"
#include "engine/kernel/strings.h"
#include "ui/rtl/input_checks.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace account {

using Entry = AccountEntryPopup;
const TypeOf<AccountEntryPopup> AccountEntryPopup::type{
    "Features.Authentication.AccountEntryPopup",
    {Base<ui::BasePopup>(), Field("titleText", &Entry::titleText), Field("messageText", &Entry::messageText),
     Field("errorText", &Entry::errorText), Field("rewardText", &Entry::rewardText),
     Field("rewardIcon", &Entry::rewardIcon), Field("rewardContainer", &Entry::rewardContainer),
     Field("inputField", &Entry::inputField), Operation("OnConfirm", &Entry::OnConfirm)}};

std::string EnteredText(const TextInput& input) {
    return ui::ArabicToEnglishConvertor::toEnglishNumber(Trimmed(input.Text()));
}

void AccountEntryPopup::OnCreate() {
    BasePopup::OnCreate();
    inputField->changed.Add(this, [this](const std::string&) { HideLine(*errorText); });
    inputField->submitted.Add(this, [this](const std::string&) { OnConfirm(); });
}

void AccountEntryPopup::Setup(const EntryPrompt& prompt, Entered onEntered) {
    titleText->SetText(prompt.title);
    messageText->SetText(prompt.message);
    HideLine(*errorText);
    onEntered_ = std::move(onEntered);
    rewardContainer->SetActive(prompt.reward.has_value());
    if (!prompt.reward) return;
    const std::string currency = prompt.reward->Currency();
    // The currency name picks both the text key and the sprite, so a new currency needs one of
    // each.
    rewardText->SetKey("account_entry.reward." + currency, {ui::NumberText(prompt.reward->RewardCount)});
    rewardIcon->sprite = Sprite::Named(currency);
}

void AccountEntryPopup::OnConfirm() {
    const std::string text = EnteredText(*inputField);
    // Rejected text stays in the field for correcting, and the error line goes at the next change.
    if (!IsValid(text)) return ShowError(*errorText, Error());
    HideLine(*errorText);
    inputField->Unfocus();
    onEntered_(text);
}

}  // namespace account
