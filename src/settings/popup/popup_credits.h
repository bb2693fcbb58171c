#pragma once
#include "engine/view/graphics.h"
#include "ui/popups/base_popup.h"

namespace settings {

/// Who made what the game is made of.
class Popup_Credits final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_Credits> type;
    Popup_Credits& Setup();

private:
    engine::Ref<engine::Label> detailText;
};

}  // namespace settings
