/*
 * Offers e-mail and mobile number as two buttons and gives the choice as the popup's answer. Setup
 * comes in two forms: the linking one fills in an offer on each button and then calls the
 * switching one, which sets only the texts. Both return the popup itself, so a caller can ask for
 * the answer in the same expression.
 */
#include "account/signin/linking/popup_choose_email_or_mobile.h"

#include "foundation/data/data_manager.h"
#include "ui/util/number_text.h"

using namespace engine;
using foundation::Data;

namespace account {

using Chooser = Popup_ChooseEmailOrMobile;
const TypeOf<Popup_ChooseEmailOrMobile> Popup_ChooseEmailOrMobile::type{
    "Features.Authentication.Popup_ChooseEmailOrMobile",
    {Base<ui::BasePopup>(), Field("titleText", &Chooser::titleText), Field("messageText", &Chooser::messageText),
     Field("emailButton", &Chooser::emailButton), Field("mobileButton", &Chooser::mobileButton),
     Operation("OnEmailClicked", &Chooser::OnEmailClicked), Operation("OnMobileClicked", &Chooser::OnMobileClicked)}};

namespace {

/// Shows on a button what linking earns, or that it is done.
void ShowOffer(Button& button, const RewardDto& reward, const std::string& linkedContact) {
    // A stored contact counts as linked, and an empty one as free. For 500 coins and no contact,
    // the button works and shows 500 with the coin sprite; with a contact, it is disabled and
    // "Done" replaces the reward line.
    const bool isLinked = !linkedContact.empty();
    button.interactable = !isLinked;
    button.GetNode().At("Done").SetActive(isLinked);
    Node& line = button.GetNode().At("Reward");
    line.SetActive(!isLinked);
    line.At("Amount").Find<Label>()->SetText(ui::NumberText(reward.RewardCount));
    line.At("Icon").Find<Image>()->sprite = Sprite::Named(reward.Currency());
}

}  // namespace

Popup_ChooseEmailOrMobile& Popup_ChooseEmailOrMobile::SetupForSyncAccount(const std::string& title,
                                                                          const std::string& message,
                                                                          const RewardDto& emailReward,
                                                                          const RewardDto& mobileReward) {
    ShowOffer(*emailButton, emailReward, Data<foundation::SyncedEmail>());
    ShowOffer(*mobileButton, mobileReward, Data<foundation::SyncedMobile>());
    return SetupForChangeAccount(title, message);
}

Popup_ChooseEmailOrMobile& Popup_ChooseEmailOrMobile::SetupForChangeAccount(const std::string& title,
                                                                            const std::string& message) {
    // The buttons and their reward lines are left as they are, since switching has nothing to
    // earn.
    titleText->SetText(title);
    messageText->SetText(message);
    return *this;
}

void Popup_ChooseEmailOrMobile::Choose(ContactKind kind) {
    // The answer goes out before the popup closes, so closing can't come first and leave the
    // choice unanswered.
    Give(kind);
    Close();
}

}  // namespace account
