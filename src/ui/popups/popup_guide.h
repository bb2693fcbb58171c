#pragma once
#include "ui/popups/dialog_popup.h"

namespace ui {

/// Explains something.
class Popup_Guide final : public DialogPopup {
public:
    static const engine::TypeOf<Popup_Guide> type;
    Popup_Guide& Setup(const DialogDto& dialog);
};

}  // namespace ui
