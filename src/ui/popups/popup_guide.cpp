#include "ui/popups/popup_guide.h"

#include "ui/texts/localized_text.h"
using namespace engine;

namespace ui {

const TypeOf<Popup_Guide> Popup_Guide::type{"Features.LayerThree.MessagePopUp.Popup_Guide", {Base<DialogPopup>()}};

Popup_Guide& Popup_Guide::Setup(const DialogDto& dialog) {
    Fill(dialog, GeneralStaticTexts::Confirm, GeneralStaticTexts::Close);
    return *this;
}

}  // namespace ui
