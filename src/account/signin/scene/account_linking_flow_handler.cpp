#include "account/signin/scene/account_linking_flow_handler.h"

#include "account/auth/user_account_manager.h"
#include "account/signin/scene/step_slide.h"

using namespace engine;
using namespace foundation;

namespace account {

using LinkingFlow = AccountLinkingFlowHandler;
const TypeOf<AccountLinkingFlowHandler> AccountLinkingFlowHandler::type{
    "Features.Authentication.AccountLinkingFlowHandler",
    {Field("mobileSignupAndSigninFlowHandler", &LinkingFlow::mobileSignupAndSigninFlowHandler),
     Field("guestSyncMobileFlowHandler", &LinkingFlow::guestSyncMobileFlowHandler),
     Field("container", &LinkingFlow::container), Field("heroPicture", &LinkingFlow::heroPicture),
     Field("afterGuestModeIsOverText", &LinkingFlow::afterGuestModeIsOverText),
     Operation("StartSignupSigbinFlow", &LinkingFlow::StartSignupSigbinFlow),
     Operation("StartSyncGuestMobileFlow", &LinkingFlow::StartSyncGuestMobileFlow)}};

void AccountLinkingFlowHandler::ActivateGoBackButton(Callback<void()> onBackButtonClicked) {
    mobileSignupAndSigninFlowHandler->ActivateGoBackButton(std::move(onBackButtonClicked));
}

void AccountLinkingFlowHandler::StartFlow() {
    const bool isGuestModeOver = UserAccountManager::HasGuestAccount() && !Data<IsGuestModeAvailable>();
    const bool showsNotice = isGuestModeOver && !UserAccountManager::HasUnfinishedSignup();
    container->SetActive(showsNotice);
    if (!showsNotice) return mobileSignupAndSigninFlowHandler->StartFlow();
    heroPicture->SetActive(true);
    afterGuestModeIsOverText->SetText(Data<AfterGuestIsOverMessageGeneral>());
}

void AccountLinkingFlowHandler::LeaveNoticeFor(MobileFlowHandler& flow) {
    Node& step = flow.FirstStep();
    flow.ActivateGoBackButton({this, [this, &step] { FadeOutStepAndFadeInAnotherOne(step, *container); }});
    flow.StartFlow();
    FadeOutStepAndFadeInAnotherOne(*container, step);
}

}  // namespace account
