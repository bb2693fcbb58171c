#pragma once
#include "engine/view/button.h"
#include "engine/view/text_input.h"

namespace account {

/// The field for the player's name, and the box by which the rules are accepted. The form checks both.
class SignupSignInConfirmRulesController final : public engine::Component {
public:
    static const engine::TypeOf<SignupSignInConfirmRulesController> type;
    bool ifConfirmedRules = false;

    void ResetConfirmation();
    void OnCheckButtonClick();
    /// The name without the spaces around it, as the field shows it from now on.
    std::string TrimmedName();

    void OnCreate() override;

    engine::Ref<engine::TextInput> profileNameInputField;
    /// The player has changed the name or the tick, so an error about them may no longer hold.
    engine::Event<> edited;

private:
    engine::Ref<engine::Node> checkIcon;
};

}  // namespace account
