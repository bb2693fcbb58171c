#pragma once
#include "account/signin/signup_avatar_choice.h"
#include "account/signin/signup_avatar_scroll_snap.h"
#include "account/signin/signup_signin_confirm_rules_controller.h"
#include "engine/view/row_pool.h"
#include "ui/popups/base_popup.h"
#include "ui/texts/localized_text.h"

namespace account {

/// The first thing a new player does: choose a face and a name, say whether they are of age, and accept the rules. It
/// stays until the server has all of that. A name that was typed is there again after a restart.
class Popup_EnterName final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_EnterName> type;
    static constexpr double kProfileRefreshTimeout = 5;

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void Back() override;

    // Buttons.
    void OnShowRules();
    void OnHideRules();
    void OnAboveAgeClick() { SelectAge(kOfAge); }
    void OnUnderAgeClick() { SelectAge(kUnderAge); }
    void OnContinueConfirmRulesClick();

private:
    // The age ranges, as the server numbers them.
    static constexpr int kAgeUnknown = 0;
    static constexpr int kUnderAge = 1;
    static constexpr int kOfAge = 2;

    /// What the server is asked to keep.
    struct Profile {
        std::string name, avatar;
        int age = 0;
    };
    /// Goes on if the popup ends meanwhile.
    static engine::Task<> Save(engine::Ref<Popup_EnterName> popup, Profile profile);
    static engine::Task<> RefreshUserModel();
    static void Complete(const Profile& profile);
    void OnSignUpFailure(const std::string& message);

    void SetupAvatars();
    void SelectAvatar(const std::string& id);
    void OnCenteredAvatarChanged(int index);
    int IndexOfAvatar(const std::string& id) const;
    void SelectAge(int code);
    void RefreshAgeSelection();
    void ResetPages();
    void SwitchPage(engine::Node& outgoing, engine::Node& incoming);
    void ShowProblem(const std::string& reason, const std::string& message);

    engine::Ref<engine::Label> stepThreeErrorMessageText, submitButtonLabel;
    engine::Ref<SignupSignInConfirmRulesController> signupSignInConfirmRulesController;
    engine::Ref<engine::Button> aboveAge, underAge, optionalButton1;
    engine::Ref<engine::Node> aboveAgeTick, underAgeTick, registrationPage, rulesPage;
    engine::Ref<engine::ScrollView> rulesScroll, avatarScroll;
    engine::Ref<SignupAvatarScrollSnap> avatarSnap;
    double pageOpenDuration = 0.24, pageCloseDuration = 0.1;

    engine::Own<engine::RowPool> avatarChoices_;
    std::vector<std::string> availableAvatars_;
    std::string avatarID_;
    engine::Tween pageTransition_;
    int selectedAgeCode_ = kAgeUnknown;
    bool showingAgeHint_ = false, submitting_ = false;
};

}  // namespace account
