#pragma once
#include "engine/motion/tween.h"
#include "engine/view/graphics.h"
#include "ui/popups/dialog_popup.h"
#include "ui/texts/localized_text.h"

namespace account {

/// What sign-up screens say when something is missing or wrong.
struct LoginSignupErrorMassages {
    static constexpr const char* kGroup = "LoginSignup.";
    static constexpr ui::LocalizedText OTPInvalidInput{kGroup, "OTPInvalidInput"};
    static constexpr ui::LocalizedText OTPSpent{kGroup, "OTPSpent"};
    static constexpr ui::LocalizedText InvalidPhoneNumber{kGroup, "InvalidPhoneNumber"};
    static constexpr ui::LocalizedText SigninUnsuccessful{kGroup, "SigninUnsuccessful"};
    static constexpr ui::LocalizedText SignupUnsuccessful{kGroup, "SignupUnsuccessful"};
    static constexpr ui::LocalizedText loginSignupServerError{kGroup, "loginSignupServerError"};
    static constexpr ui::LocalizedText confirmRules{kGroup, "confirmRules"};
    static constexpr ui::LocalizedText chooseUsername{kGroup, "chooseUsername"};
    static constexpr ui::LocalizedText chooseShorterUsername{kGroup, "chooseShorterUsername"};
    static constexpr ui::LocalizedText chooseLongerUsername{kGroup, "chooseLongerUsername"};
    static constexpr ui::LocalizedText chooseAvatar{kGroup, "chooseAvatar"};
    static constexpr ui::LocalizedText profileNamePatternIncorrect{kGroup, "profileNamePatternIncorrect"};
};

/// A form has one line for hints and errors.
void ShowHint(engine::Label& line, const std::string& text);
/// With a shake and a sound.
void ShowError(engine::Label& line, const std::string& text);
void HideLine(engine::Label& line);

/// A message popup with the error sound and only a close button.
void ShowErrorMessagePopup(const std::string& title, const std::string& message);
/// What a request itself says of its failure. Until that is closed, ShowErrorMessagePopup adds nothing.
void ExplainFailure(const ui::DialogDto& explanation);

/// A mark that has just been set grows into its place.
void PopIn(engine::Node& mark, double delay = 0);

}  // namespace account
