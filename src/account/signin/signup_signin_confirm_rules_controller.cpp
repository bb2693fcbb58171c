#include "account/signin/signup_signin_confirm_rules_controller.h"

#include "account/signin/login_signup_errors.h"
#include "engine/kernel/strings.h"

namespace account {

using Controller = SignupSignInConfirmRulesController;
const engine::TypeOf<Controller> Controller::type{
    "Features.Authentication.SignupSignInConfirmRulesController",
    {engine::Field("checkIcon", &Controller::checkIcon),
     engine::Field("profileNameInputField", &Controller::profileNameInputField),
     engine::Operation("OnCheckButtonClick", &Controller::OnCheckButtonClick)}};

void Controller::OnCreate() {
    profileNameInputField->changed.Add(this, [this](const std::string&) { edited.Raise(); });
}

void Controller::ResetConfirmation() {
    ifConfirmedRules = false;
    checkIcon->SetActive(false);
}

void Controller::OnCheckButtonClick() {
    ifConfirmedRules = !ifConfirmedRules;
    checkIcon->SetActive(ifConfirmedRules);
    if (ifConfirmedRules) PopIn(*checkIcon);
    edited.Raise();
}

std::string Controller::TrimmedName() {
    const std::string name = engine::Trimmed(profileNameInputField->Text(), " ");
    profileNameInputField->Set(name);
    return name;
}

}  // namespace account
