#include "account/signin/scene/mobile_flow_handler.h"

#include "account/auth/complaint.h"
#include "account/auth/user_account_manager.h"
#include "account/signin/login_signup_errors.h"
#include "account/signin/scene/step_slide.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/screens/back_key.h"

using namespace engine;
using foundation::ServiceLocator;

namespace account {

const TypeOf<MobileFlowHandler> MobileFlowHandler::type{
    "Features.Authentication.MobileFlowHandler",
    {Field("heroPicture", &MobileFlowHandler::heroPicture), Field("stepOne", &MobileFlowHandler::stepOne),
     Field("stepTwo", &MobileFlowHandler::stepTwo),
     Operation("OnBackButtonFromStepOne", &MobileFlowHandler::OnBackButtonFromStepOne)}};

namespace {

bool HasMultipleAuthChoice() {
    return ServiceLocator::Find<AuthenticationMethodRepositoryService>().GetCodeMethods().size() > 1;
}

}  // namespace

void MobileFlowHandler::OnCreate() { foundation::CloseOnBack(this, &MobileFlowHandler::GoBack); }

/// For the back key: what the button on the screen does, if there is one.
bool MobileFlowHandler::GoBack() {
    if (stepTwo->Active())
        stepTwo->Find<OtpVerificationStep>()->OnNotCorrectMobileNumberClick();
    else if (stepOne->HasBackButton())
        OnBackButtonFromStepOne();
    else
        return false;
    return true;
}

void MobileFlowHandler::ActivateGoBackButton(Callback<void()> onBackButtonClicked) {
    onBackButtonClicked_ = std::move(onBackButtonClicked);
    stepOne->ActivateBackButton();
}

void MobileFlowHandler::StartFlow() {
    heroPicture->SetActive(true);
    stepTwo->SetActive(false);
    FirstStep().SetActive(true);
    stepOne->Setup({this, &MobileFlowHandler::ResolveAuthenticationMethodAndContinueFlow});
}

void MobileFlowHandler::ResolveAuthenticationMethodAndContinueFlow(const std::string& phoneNumber) {
    phoneNumberHolder_ = phoneNumber;
    ChooseMethodAndRequestCode().Forget();
}

Task<> MobileFlowHandler::ChooseMethodAndRequestCode() {
    const AuthenticationMethod method =
        co_await ServiceLocator::Find<AuthenticationMethodRepositoryService>().ChooseForCode();
    if (method == AuthenticationMethod::None) co_return;
    if (co_await RequestOtpBasedOnMode(method)) ProceedToVerifyOTPStep(method);
}

Task<bool> MobileFlowHandler::RequestOtpBasedOnMode(AuthenticationMethod method) {
    SharedOverlay overlay = ShowOverlay();
    const std::optional<bool> accountExists =
        co_await ServiceLocator::Find<UserAccountManager>().DoesThisAccountExistWithMobile(phoneNumberHolder_);
    if (!accountExists) {
        overlay.reset();
        ShowErrorMessagePopup(LoginSignupErrorMassages::loginSignupServerError, LastComplaint::Get().text);
        co_return false;
    }
    co_return co_await RequestCode(phoneNumberHolder_, OtpMode(method), *accountExists, std::move(overlay));
}

void MobileFlowHandler::ProceedToVerifyOTPStep(AuthenticationMethod method) {
    if (!stepTwo->ActiveSelf()) FadeOutStepAndFadeInAnotherOne(FirstStep(), *stepTwo);
    foundation::Raise(analytics::EnterOTPFunnel(), this);
    OtpVerificationStep::Setup setup{
        .phoneNumber = phoneNumberHolder_,
        .method = method,
        .notCorrectPhoneNumber = {this, &MobileFlowHandler::OnNotCorrectMobileNumberClick}};
    if (HasMultipleAuthChoice())
        setup.changeAuthenticationMethod.emplace(this, &MobileFlowHandler::ChangeAuthenticationMethod);
    SetupCodeStep(std::move(setup));
}

void MobileFlowHandler::OnNotCorrectMobileNumberClick() { FadeOutStepAndFadeInAnotherOne(*stepTwo, FirstStep()); }

}  // namespace account
