#pragma once
#include "account/signin/signup_signin_confirm_rules_controller.h"
#include "account/signin/signup_signin_select_avatar_controller.h"
#include "net/http/main_server_request.h"

namespace account {

/// The last step of a sign-up, on two pages: the avatar, then the name and the rules. When the server has both, the
/// start-up goes on.
class SigninSignupProfileSettingaStep final : public engine::Component {
public:
    static const engine::TypeOf<SigninSignupProfileSettingaStep> type;
    /// Slides in, in the place of `previousStep`, and begins with the avatar.
    void Show(engine::Node& previousStep);

    // Buttons.
    void OnContinueSelectAvatarClick();
    void OnContinueConfirmRulesClick();
    void OnStepThreeBackButtonClick();

    void OnCreate() override;

private:
    void SetCurrentSelectedAvatarId(const std::string& avatarId);
    engine::Task<> SaveProfile(std::string profileName);
    void OnSignUpSuccess();
    void OnSignUpFailure(const net::RawReply& reply);

    engine::Ref<engine::Node> substepOneStepThree, substepTwoStepThree;
    engine::Ref<SignupSignInSelectAvatarController> avatarGrid;
    engine::Ref<SignupSignInConfirmRulesController> signupSignInConfirmRulesController;
    engine::Ref<engine::Label> stepThreeErrorMessageText;
    std::vector<engine::Ref<engine::Image>> avatarPreviews;
    std::string avatarID_;
};

}  // namespace account
