#include "account/signin/scene/profile_setting_step.h"

#include "account/auth/user_account_manager.h"
#include "account/signin/login_signup_errors.h"
#include "account/signin/profile_form.h"
#include "account/signin/scene/step_slide.h"
#include "assets/avatars/avatar_image.h"
#include "engine/device/texts.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/screens/back_key.h"
#include "foundation/services/game_events.h"
#include "ui/loading/loading_overlay.h"
#include "ui/toasts/failure_text.h"

using namespace engine;
using namespace foundation;

namespace account {

using ProfileStep = SigninSignupProfileSettingaStep;
const TypeOf<SigninSignupProfileSettingaStep> SigninSignupProfileSettingaStep::type{
    "Features.Authentication.SigninSignupProfileSettingaStep",
    {Field("substepOneStepThree", &ProfileStep::substepOneStepThree),
     Field("substepTwoStepThree", &ProfileStep::substepTwoStepThree), Field("avatarGrid", &ProfileStep::avatarGrid),
     Field("signupSignInConfirmRulesController", &ProfileStep::signupSignInConfirmRulesController),
     Field("stepThreeErrorMessageText", &ProfileStep::stepThreeErrorMessageText),
     Field("avatarPreviews", &ProfileStep::avatarPreviews),
     Operation("OnContinueSelectAvatarClick", &ProfileStep::OnContinueSelectAvatarClick),
     Operation("OnContinueConfirmRulesClick", &ProfileStep::OnContinueConfirmRulesClick),
     Operation("OnStepThreeBackButtonClick", &ProfileStep::OnStepThreeBackButtonClick)}};

void SigninSignupProfileSettingaStep::OnCreate() {
    signupSignInConfirmRulesController->edited.Add(this, [this] { HideLine(*stepThreeErrorMessageText); });
    CloseOnBack(this, [this] {
        if (!substepTwoStepThree->Active()) return false;
        OnStepThreeBackButtonClick();
        return true;
    });
}

void SigninSignupProfileSettingaStep::Show(Node& previousStep) {
    constexpr const char* kFirstAvatar = "2";
    substepOneStepThree->SetActive(true);
    substepTwoStepThree->SetActive(false);
    FadeOutStepAndFadeInAnotherOne(previousStep, GetNode());
    Raise(analytics::SelectAvatarForSignupFunnel(), this);

    auto onPicked = [this](const std::string& avatarId, bool isOwned) {
        if (isOwned) SetCurrentSelectedAvatarId(avatarId);
    };
    avatarGrid->Setup({this, onPicked}, [] { return true; }).ShowChosen(kFirstAvatar);
    SetCurrentSelectedAvatarId(kFirstAvatar);
}

void SigninSignupProfileSettingaStep::SetCurrentSelectedAvatarId(const std::string& avatarId) {
    avatarID_ = avatarId;
    for (auto& preview : avatarPreviews)
        assets::AvatarImage::SetAvatarIcon(*preview, avatarId);
}

void SigninSignupProfileSettingaStep::OnContinueSelectAvatarClick() {
    signupSignInConfirmRulesController->ResetConfirmation();
    HideLine(*stepThreeErrorMessageText);
    FadeOutStepAndFadeInAnotherOne(*substepOneStepThree, *substepTwoStepThree);
}

void SigninSignupProfileSettingaStep::OnStepThreeBackButtonClick() {
    FadeOutStepAndFadeInAnotherOne(*substepTwoStepThree, *substepOneStepThree);
}

void SigninSignupProfileSettingaStep::OnContinueConfirmRulesClick() {
    auto& form = *signupSignInConfirmRulesController;
    const std::string name = form.TrimmedName();
    Raise(analytics::EnterNameForSignupFunnel(), this);
    if (const auto problem = FindProfileProblem(name, form.ifConfirmedRules))
        return ShowError(*stepThreeErrorMessageText, problem->message);
    HideLine(*stepThreeErrorMessageText);
    SaveProfile(name).Forget();
}

Task<> SigninSignupProfileSettingaStep::SaveProfile(std::string profileName) {
    ui::Loading loading(Texts::Get("busy.saving"));
    auto& account = ServiceLocator::Find<UserAccountManager>();
    // Only the first name is free. After a failure halfway, the server has that one already.
    const bool isFirstName = Data<ProfileName>().empty();
    if (isFirstName) {
        const net::RawReply named = co_await account.SignUpUserNameProfile(profileName);
        if (!named.success) co_return OnSignUpFailure(named);
    }
    const net::RawReply saved = co_await (isFirstName ? account.SignUpUserAvatarProfile(avatarID_)
                                                      : account.ChangeAvatarIDAndProfileName(profileName, avatarID_));
    saved.success ? OnSignUpSuccess() : OnSignUpFailure(saved);
}

void SigninSignupProfileSettingaStep::OnSignUpSuccess() {
    ReportSignupCoins();
    SetData<IsUserOTPVerifiedButHaventEnteredInfoYet>(-1);
    SetData<IsUserAuthenticatedProperly>(1);
    Raise(AuthenticatedSuccessfully_GameStartupEvent(), this);
}

void SigninSignupProfileSettingaStep::OnSignUpFailure(const net::RawReply& reply) {
    ShowError(*stepThreeErrorMessageText, ui::FailureText(reply));
}

}  // namespace account
