#pragma once
#include "engine/motion/tween.h"
#include "engine/view/graphics.h"
#include "ui/texts/localized_text.h"

namespace account {

/// What sign-up screens say when something is missing or wrong.
struct LoginSignupErrorMassages {
    static constexpr const char* kGroup = "LoginSignup.";
    static constexpr ui::LocalizedText OTPInvalidInput{kGroup, "OTPInvalidInput"},
        InvalidPhoneNumber{kGroup, "InvalidPhoneNumber"}, SigninUnsuccessful{kGroup, "SigninUnsuccessful"},
        SignupUnsuccessful{kGroup, "SignupUnsuccessful"}, loginSignupServerError{kGroup, "loginSignupServerError"},
        confirmRules{kGroup, "confirmRules"}, chooseUsername{kGroup, "chooseUsername"},
        chooseShorterUsername{kGroup, "chooseShorterUsername"}, chooseLongerUsername{kGroup, "chooseLongerUsername"},
        chooseAvatar{kGroup, "chooseAvatar"}, profileNamePatternIncorrect{kGroup, "profileNamePatternIncorrect"};
};

/// The one line of a form that hints and complains.
void ShowHint(engine::Label& line, const ui::LocalizedText& text);
/// With a shake and a sound.
void ShowError(engine::Label& line, const ui::LocalizedText& text);
void HideLine(engine::Label& line);

/// A mark that has just been set grows into its place.
void PopIn(engine::Node& mark);

}  // namespace account
