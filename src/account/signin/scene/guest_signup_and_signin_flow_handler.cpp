#include "account/signin/scene/guest_signup_and_signin_flow_handler.h"

#include "account/auth/complaint.h"
#include "account/auth/user_account_manager.h"
#include "account/signin/behind_overlay.h"
#include "account/signin/login_signup_errors.h"
#include "foundation/services/game_events.h"
#include "ui/texts/message_popup_texts.h"

using namespace engine;

namespace account {

const TypeOf<GuestSignupAndSigninFlowHandler> GuestSignupAndSigninFlowHandler::type{
    "Features.Authentication.GuestSignupAndSigninFlowHandler",
    {Field("stepTwo", &GuestSignupAndSigninFlowHandler::stepTwo),
     Field("stepThree", &GuestSignupAndSigninFlowHandler::stepThree),
     Operation("ProceedToSteProfileSettings", &GuestSignupAndSigninFlowHandler::ProceedToSteProfileSettings)}};

Task<> GuestSignupAndSigninFlowHandler::SignUp(Callback<void()> oncomplete) {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    if (!co_await BehindOverlay(foundation::ServiceLocator::Find<UserAccountManager>().SignupGuest()))
        co_return ShowErrorMessagePopup(PopupTexts::title_SigninError, LastComplaint::Get().text);
    oncomplete();
    foundation::Raise(foundation::AuthenticatedSuccessfully_GameStartupEvent(), this);
}

}  // namespace account
