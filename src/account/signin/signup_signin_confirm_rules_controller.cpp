#include "account/signin/signup_signin_confirm_rules_controller.h"

#include "account/signin/login_signup_errors.h"

namespace account {

using Controller = SignupSignInConfirmRulesController;
const engine::TypeOf<Controller> Controller::type{
    "Features.Authentication.SignupSignInConfirmRulesController",
    {engine::Field("checkIcon", &Controller::checkIcon),
     engine::Field("profileNameInputField", &Controller::profileNameInputField),
     engine::Operation("OnCheckButtonClick", &Controller::OnCheckButtonClick)}};

void Controller::ResetConfirmation() {
    ifConfirmedRules = false;
    checkIcon->SetActive(false);
}

void Controller::OnCheckButtonClick() {
    ifConfirmedRules = !ifConfirmedRules;
    checkIcon->SetActive(ifConfirmedRules);
    if (ifConfirmedRules) PopIn(*checkIcon);
}

std::string Controller::TrimmedName() {
    const std::string& typed = profileNameInputField->Text();
    const auto first = typed.find_first_not_of(' ');
    const std::string name = first == typed.npos ? "" : typed.substr(first, typed.find_last_not_of(' ') - first + 1);
    profileNameInputField->Set(name);
    return name;
}

}  // namespace account
