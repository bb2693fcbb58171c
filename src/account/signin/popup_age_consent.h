#pragma once
#include "ui/popups/base_popup.h"

namespace account {

/// Asks whether the player is of age. The buttons wait a moment, so that the question is read; there is no way around
/// it. The answer is the age range as the server keeps it: 2 of age, 1 under age; 0 when the popup ended without one.
class Popup_AgeConsent final : public ui::BasePopup, public ui::Answers<int> {
public:
    static const engine::TypeOf<Popup_AgeConsent> type;
    /// Before a search for a match: asks a player who has not said it yet, once in a run of the game, and tells the
    /// server.
    static engine::Task<> AskIfUnknown();

    void OnCreate() override;

private:
    engine::Task<> Unlock();
    void Press(int answer);
    int secondsToWait = 2;
    engine::Ref<engine::Button> yesButton, noButton;
};

}  // namespace account
