#pragma once
#include "ui/popups/base_popup.h"

namespace lobby {

/// How the game is played, in a few words.
class Popup_Tutorial final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_Tutorial> type;
    void ClosePopup() { BasePopup::Close({}, 0.1f); }
};

}  // namespace lobby
