#include "account/signin/signup_signin_confirm_rules_controller.h"

#include "account/signin/login_signup_errors.h"
#include "engine/kernel/strings.h"

namespace account {

const engine::TypeOf<SignupSignInConfirmRulesController> SignupSignInConfirmRulesController::type{
    "Features.Authentication.SignupSignInConfirmRulesController",
    {engine::Field("checkIcon", &SignupSignInConfirmRulesController::checkIcon),
     engine::Field("profileNameInputField", &SignupSignInConfirmRulesController::profileNameInputField),
     engine::Operation("OnCheckButtonClick", &SignupSignInConfirmRulesController::OnCheckButtonClick)}};

void SignupSignInConfirmRulesController::OnCreate() {
    profileNameInputField->changed.Add(this, [this](const std::string&) { edited.Raise(); });
}

void SignupSignInConfirmRulesController::ResetConfirmation() {
    ifConfirmedRules = false;
    checkIcon->SetActive(false);
}

void SignupSignInConfirmRulesController::OnCheckButtonClick() {
    ifConfirmedRules = !ifConfirmedRules;
    checkIcon->SetActive(ifConfirmedRules);
    if (ifConfirmedRules) PopIn(*checkIcon);
    edited.Raise();
}

std::string SignupSignInConfirmRulesController::TrimmedName() {
    const std::string name = engine::Trimmed(profileNameInputField->Text(), " ");
    profileNameInputField->Set(name);
    return name;
}

}  // namespace account
