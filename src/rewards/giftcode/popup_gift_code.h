#pragma once
#include "engine/view/graphics.h"
#include "engine/view/text_input.h"
#include "ui/popups/base_popup.h"

namespace rewards {

/// Redeems a code. What it grants shows in the wallet and the profile.
class Popup_GiftCode final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_GiftCode> type;
    void OnCreate() override;
    void OnSubmitButtonPressed();

private:
    engine::Task<> Submit(std::string code);

    engine::Ref<engine::TextInput> inputGiftCode;
    engine::Ref<engine::Label> errorText;
};

}  // namespace rewards
