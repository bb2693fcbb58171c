#include "account/signin/scene/phone_number_entering_step.h"

#include "account/signin/login_signup_errors.h"
#include "foundation/data/data_manager.h"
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

void SigninSignupPhoneNumberEnteringStep::Setup(Callback<void(std::string)> confirmSuccess) {
    confirmSuccess_ = std::move(confirmSuccess);
    // The phone may have closed the game while its player was reading the code.
    if (phoneNumberInputField->Text().empty()) phoneNumberInputField->Set(foundation::Data<foundation::MobileNumber>());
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
