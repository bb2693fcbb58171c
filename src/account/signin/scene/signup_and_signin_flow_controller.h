#pragma once
#include "account/signin/scene/account_linking_flow_handler.h"
#include "account/signin/scene/guest_signup_and_signin_flow_handler.h"

namespace account {

/// The root of the sign-in scene. While the server allows guests it offers the choice of a way in; otherwise it goes
/// straight to the mobile number.
class SignupAndSigninFlowController final : public engine::Component {
public:
    static const engine::TypeOf<SignupAndSigninFlowController> type;

    // Buttons.
    void StartGuestFlow();
    void StartMobileFlow();
    void StartEmailFlow();

    void OnStart() override;

private:
    void ShowChoice(bool isShown);
    void ReturnToThisPage();

    engine::Ref<engine::Node> heroPicture, container, mobileSignInStepOne, mobileButton;
    engine::Ref<AccountLinkingFlowHandler> accountLinkingFlowHandler;
    engine::Ref<GuestSignupAndSigninFlowHandler> guestSignUpSignInFlow;
};

}  // namespace account
