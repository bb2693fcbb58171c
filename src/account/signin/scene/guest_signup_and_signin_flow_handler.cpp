#include "account/signin/scene/guest_signup_and_signin_flow_handler.h"

#include "account/auth/user_account_manager.h"
#include "account/signin/behind_overlay.h"
#include "account/signin/login_signup_errors.h"
#include "foundation/services/game_events.h"
#include "ui/texts/message_popup_texts.h"

using namespace engine;

namespace account {

using GuestFlow = GuestSignupAndSigninFlowHandler;
const TypeOf<GuestFlow> GuestFlow::type{
    "Features.Authentication.GuestSignupAndSigninFlowHandler",
    {Field("stepTwo", &GuestFlow::stepTwo), Field("stepThree", &GuestFlow::stepThree),
     Operation("ProceedToSteProfileSettings", &GuestFlow::ProceedToSteProfileSettings)}};

Task<> GuestFlow::SignUp(Callback<void()> oncomplete) {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    auto signedUp = BehindOverlay(foundation::ServiceLocator::Find<UserAccountManager>().SignupGuest());
    if (!co_await signedUp)
        co_return ShowErrorMessagePopup(PopupTexts::title_SigninError, PopupTexts::message_SigninError);
    oncomplete();
    foundation::Raise(foundation::AuthenticatedSuccessfully_GameStartupEvent(), this);
}

}  // namespace account
