#pragma once
#include "account/signin/scene/mobile_flow_handler.h"

namespace account {

/// Starts the sign-in by mobile number. A guest whose guest mode is over gets a notice first, with two ways on: to keep
/// the guest account by adding a number, or to sign in to another one.
class AccountLinkingFlowHandler final : public engine::Component {
public:
    static const engine::TypeOf<AccountLinkingFlowHandler> type;
    /// Before StartFlow, when there is a page to go back to.
    void ActivateGoBackButton(engine::Callback<void()> onBackButtonClicked);
    void StartFlow();

    // The buttons of the notice.
    void StartSignupSigbinFlow() { LeaveNoticeFor(*mobileSignupAndSigninFlowHandler); }
    void StartSyncGuestMobileFlow() { LeaveNoticeFor(*guestSyncMobileFlowHandler); }

private:
    void LeaveNoticeFor(MobileFlowHandler& flow);

    engine::Ref<MobileFlowHandler> mobileSignupAndSigninFlowHandler, guestSyncMobileFlowHandler;
    engine::Ref<engine::Node> container, heroPicture;
    engine::Ref<engine::Label> afterGuestModeIsOverText;
};

}  // namespace account
