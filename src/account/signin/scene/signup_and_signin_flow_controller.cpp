#include "account/signin/scene/signup_and_signin_flow_controller.h"

#include "account/auth/user_account_manager.h"
#include "account/signin/linking/popup_change_account_by_email.h"
#include "account/signin/scene/step_slide.h"
#include "foundation/screens/unused_back_press.h"
#include "ui/popups/popup_message.h"

using namespace engine;
using namespace foundation;

namespace account {

using SceneRoot = SignupAndSigninFlowController;
const TypeOf<SignupAndSigninFlowController> SignupAndSigninFlowController::type{
    "Features.Authentication.SignupAndSigninFlowController",
    {Field("heroPicture", &SceneRoot::heroPicture), Field("container", &SceneRoot::container),
     Field("mobileSignInStepOne", &SceneRoot::mobileSignInStepOne), Field("mobileButton", &SceneRoot::mobileButton),
     Field("accountLinkingFlowHandler", &SceneRoot::accountLinkingFlowHandler),
     Field("guestSignUpSignInFlow", &SceneRoot::guestSignUpSignInFlow),
     Operation("StartGuestFlow", &SceneRoot::StartGuestFlow), Operation("StartMobileFlow", &SceneRoot::StartMobileFlow),
     Operation("StartEmailFlow", &SceneRoot::StartEmailFlow)}};

void SignupAndSigninFlowController::OnStart() {
    Listen<UnusedBackPress>(this, [] { ui::AskToExitApp(); });
    const bool hasChoice = Data<IsGuestModeAvailable>() && !UserAccountManager::HasUnfinishedSignup();
    mobileButton->SetActive(!ServiceLocator::Find<AuthenticationMethodRepositoryService>().HasNoAuthMethod());
    ShowChoice(hasChoice);
    if (!hasChoice) accountLinkingFlowHandler->StartFlow();
}

void SignupAndSigninFlowController::ShowChoice(bool isShown) {
    container->SetActive(isShown);
    heroPicture->SetActive(isShown);
}

void SignupAndSigninFlowController::StartGuestFlow() {
    auto enter = [this] { guestSignUpSignInFlow->StartFlow({this, [this] { ShowChoice(false); }}); };
    ui::Popup_Message::Show({.Title = Texts::Get("signin.guest.title"),
                             .Content = Data<CreateGuestAccountMessage>(),
                             .ConfirmButtonTitle = Texts::Get("signin.confirm"),
                             .ConfirmButtonAction = {this, enter}});
}

void SignupAndSigninFlowController::StartMobileFlow() {
    accountLinkingFlowHandler->ActivateGoBackButton({this, &SignupAndSigninFlowController::ReturnToThisPage});
    accountLinkingFlowHandler->StartFlow();
    FadeOutStepAndFadeInAnotherOne(*container, *mobileSignInStepOne);
}

void SignupAndSigninFlowController::StartEmailFlow() { Popups().OpenPopup<Popup_ChangeAccountByEmail>(); }

void SignupAndSigninFlowController::ReturnToThisPage() {
    FadeOutStepAndFadeInAnotherOne(*mobileSignInStepOne, *container);
}

}  // namespace account
