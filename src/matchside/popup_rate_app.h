#pragma once
#include "ui/popups/base_popup.h"

/// A stand-in until the feature is built: the least that lets the start-up pass.
namespace matchside {

struct Popup_RateApp : ui::BasePopup {
    static const engine::TypeOf<Popup_RateApp> type;
    void Setup() {}
};

}  // namespace matchside
