#pragma once
#include "account/signin/scene/profile_setting_step.h"

namespace account {

/// Lets the player in without a number, to the guest account of this device.
class GuestSignupAndSigninFlowHandler final : public engine::Component {
public:
    static const engine::TypeOf<GuestSignupAndSigninFlowHandler> type;
    /// Calls `oncomplete` when the player is in; then the start-up goes on.
    void StartFlow(engine::Callback<void()> oncomplete) { SignUp(std::move(oncomplete)).Forget(); }
    /// For a layout that asks a guest for the profile in this scene. Otherwise the home page does.
    void ProceedToSteProfileSettings() { stepThree->Show(*stepTwo); }

private:
    engine::Task<> SignUp(engine::Callback<void()> oncomplete);

    engine::Ref<engine::Node> stepTwo;
    engine::Ref<SigninSignupProfileSettingaStep> stepThree;
};

}  // namespace account
