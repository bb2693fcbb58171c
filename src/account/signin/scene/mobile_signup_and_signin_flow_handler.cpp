#include "account/signin/scene/mobile_signup_and_signin_flow_handler.h"

#include "account/auth/complaint.h"
#include "account/auth/user_account_manager.h"
#include "account/signin/login_signup_errors.h"
#include "ui/texts/message_popup_texts.h"

using namespace engine;
using namespace foundation;

namespace account {

const TypeOf<MobileSignupAndSigninFlowHandler> MobileSignupAndSigninFlowHandler::type{
    "Features.Authentication.MobileSignupAndSigninFlowHandler",
    {Base<MobileFlowHandler>(), Field("stepThree", &MobileSignupAndSigninFlowHandler::stepThree)}};

void MobileSignupAndSigninFlowHandler::StartFlow() {
    if (UserAccountManager::HasUnfinishedSignup()) return ProceedToSetprofileSettings();
    stepThree->GetNode().SetActive(false);
    MobileFlowHandler::StartFlow();
}

Task<bool> MobileSignupAndSigninFlowHandler::RequestCode(std::string number, std::string otpMode, bool accountExists,
                                                         SharedOverlay overlay) {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    auto& account = ServiceLocator::Find<UserAccountManager>();
    isSigningup_ = !accountExists;
    auto sent =
        BehindOverlay(isSigningup_ ? account.SignupByMobile(number, otpMode) : account.SigninByMobile(number, otpMode),
                      std::move(overlay));
    SetData<IsThisUsersFirstGameplaySession>(isSigningup_ ? 1 : -1);
    if (co_await sent) co_return true;
    ShowErrorMessagePopup(isSigningup_ ? PopupTexts::title_SignupError : PopupTexts::title_SigninError,
                          LastComplaint::Get().text);
    co_return false;
}

void MobileSignupAndSigninFlowHandler::SetupCodeStep(OtpVerificationStep::Setup setup) {
    stepTwo->Find<SigninSignupOtpVerficationStep>()->Setup(
        std::move(setup), isSigningup_, {this, &MobileSignupAndSigninFlowHandler::ProceedToSetprofileSettings});
}

void MobileSignupAndSigninFlowHandler::ProceedToSetprofileSettings() {
    FirstStep().SetActive(false);
    heroPicture->SetActive(false);
    stepThree->Show(*stepTwo);
}

}  // namespace account
