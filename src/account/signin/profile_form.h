#pragma once
#include <optional>

#include "ui/texts/localized_text.h"

/// What the two forms for a new player's profile share: the popup on the home page and the step of the sign-in scene.
namespace account {

struct ProfileProblem {
    std::string reason;  // for the funnel
    ui::LocalizedText message;
};

/// The first rule that the form breaks, if any.
std::optional<ProfileProblem> FindProfileProblem(const std::string& name, bool rulesAccepted);

/// Counts the coins that a new account begins with as an income.
void ReportSignupCoins();

}  // namespace account
