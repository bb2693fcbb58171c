#include "account/signin/scene/phone_number_entering_step.h"

#include "account/signin/login_signup_errors.h"
#include "ui/rtl/input_checks.h"

using namespace engine;

namespace account {

using PhoneStep = SigninSignupPhoneNumberEnteringStep;
const TypeOf<SigninSignupPhoneNumberEnteringStep> SigninSignupPhoneNumberEnteringStep::type{
    "Features.Authentication.SigninSignupPhoneNumberEnteringStep",
    {Field("backButtonContainer", &PhoneStep::backButtonContainer),
     Field("phoneNumberInputField", &PhoneStep::phoneNumberInputField),
     Field("requestErrorMessage", &PhoneStep::requestErrorMessage),
     Operation("OnConfirmPhoneNumberButtonPressed", &PhoneStep::OnConfirmPhoneNumberButtonPressed)}};

void SigninSignupPhoneNumberEnteringStep::OnCreate() {
    phoneNumberInputField->changed.Add(this, [this](const std::string&) { HideLine(*requestErrorMessage); });
    phoneNumberInputField->submitted.Add(this, [this](const std::string&) { OnConfirmPhoneNumberButtonPressed(); });
}

void SigninSignupPhoneNumberEnteringStep::OnConfirmPhoneNumberButtonPressed() {
    const std::string number = ui::ArabicToEnglishConvertor::toEnglishNumber(phoneNumberInputField->Text());
    if (!ui::InputFieldChecker::IsPhoneNumberValid(number))
        return ShowError(*requestErrorMessage, LoginSignupErrorMassages::InvalidPhoneNumber);
    HideLine(*requestErrorMessage);
    phoneNumberInputField->Unfocus();
    confirmSuccess_(number);
}

}  // namespace account
