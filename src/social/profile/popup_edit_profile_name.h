#pragma once
#include "engine/view/text_input.h"
#include "ui/popups/base_popup.h"

namespace social {

/// Changes the player's name, for coins.
class Popup_EditProfileName final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_EditProfileName> type;
    static constexpr int kMinLength = 2, kMaxLength = 12;

    /// The key of the text that says what is wrong with a name; empty when nothing is.
    static std::string FindProblem(const std::string& name);

    Popup_EditProfileName& Setup(int cost);
    void OnInputNewNameConfirmButtonClick() { Rename().Forget(); }

private:
    engine::Task<> Rename();

    engine::Ref<engine::TextInput> inputName;
    engine::Ref<engine::Label> errorText, costText;
    int cost_ = 0;
    bool isRenamed_ = false;
};

}  // namespace social
