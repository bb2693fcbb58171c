#pragma once
#include "ui/popups/base_popup.h"

namespace hosted {

/// The rules of conduct that the player accepted at sign-up.
class Popup_Rules final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_Rules> type;
    void ClosePopup() { Close({}, 0.1f); }
};

}  // namespace hosted
