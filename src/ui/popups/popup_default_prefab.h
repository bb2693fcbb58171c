// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "ui/popups/base_popup.h"

namespace ui {

/// A popup for templates that need no code of their own.
class Popup_DefaultPrefab final : public BasePopup {
public:
    static const engine::TypeOf<Popup_DefaultPrefab> type;
    Popup_DefaultPrefab& Setup() { return *this; }
    void ClosePopup() { Close({}, kCloseDelay); }
};

}  // namespace ui
