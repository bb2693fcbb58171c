#pragma once
#include "engine/view/text_input.h"
#include "ui/popups/base_popup.h"

namespace matchside {

/// A free message to the studio. It goes with a description of the device, and is kept until it is sent.
class Popup_Feedback final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_Feedback> type;

    void OnCreate() override;

private:
    void OnConfirmButtonPressed();
    engine::Task<> SendFeedbackRequest();

    engine::Ref<engine::Button> confirmButton;
    engine::Ref<engine::TextInput> inputFeedback;
};

}  // namespace matchside
