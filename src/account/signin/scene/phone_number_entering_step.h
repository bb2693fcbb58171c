#pragma once
#include "engine/view/text_input.h"

namespace account {

/// The step in which the player types a mobile number.
class SigninSignupPhoneNumberEnteringStep final : public engine::Component {
public:
    static const engine::TypeOf<SigninSignupPhoneNumberEnteringStep> type;
    /// `confirmSuccess` gets a valid number as it was typed, with Latin digits.
    void Setup(engine::Callback<void(std::string)> confirmSuccess);
    void ActivateBackButton() { backButtonContainer->SetActive(true); }
    bool HasBackButton() const { return backButtonContainer->Active(); }
    void OnConfirmPhoneNumberButtonPressed();

    void OnCreate() override;

private:
    engine::Ref<engine::Node> backButtonContainer;
    engine::Ref<engine::TextInput> phoneNumberInputField;
    engine::Ref<engine::Label> requestErrorMessage;
    engine::Callback<void(std::string)> confirmSuccess_;
};

using GuestSyncPhoneNumberEnteringStep = SigninSignupPhoneNumberEnteringStep;

}  // namespace account
