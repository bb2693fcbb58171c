#pragma once
#include "account/signin/linking/reward_dto.h"
#include "engine/view/graphics.h"
#include "ui/popups/base_popup.h"

namespace account {

enum class ContactKind { None, Email, Mobile };

/// Asks whether to go on by e-mail or by mobile number, and closes with the answer.
class Popup_ChooseEmailOrMobile final : public ui::BasePopup, public ui::Answers<ContactKind> {
public:
    static const engine::TypeOf<Popup_ChooseEmailOrMobile> type;
    /// Shows the rewards. What is linked already can't be chosen again.
    Popup_ChooseEmailOrMobile& SetupForSyncAccount(const std::string& title, const std::string& message,
                                                   const RewardDto& emailReward, const RewardDto& mobileReward);
    Popup_ChooseEmailOrMobile& SetupForChangeAccount(const std::string& title, const std::string& message);

    void OnEmailClicked() { Choose(ContactKind::Email); }
    void OnMobileClicked() { Choose(ContactKind::Mobile); }

private:
    void Choose(ContactKind kind);

    engine::Ref<engine::Label> titleText, messageText;
    engine::Ref<engine::Button> emailButton, mobileButton;
};

}  // namespace account
