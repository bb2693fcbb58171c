#pragma once
#include "ui/popups/base_popup.h"

namespace matchside {

/// Asks for a rating in the store: now, later or never.
class Popup_RateApp final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_RateApp> type;

private:
    void OnVoteNowButtonPressed();
    void OnVoteLaterButtonPressed() { Close({}, kCloseDelay); }
    void OnVoteNeverButtonPressed();
};

}  // namespace matchside
