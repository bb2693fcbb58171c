#pragma once
#include "hosted/screen/ports/ui_port_controller.h"

namespace hosted {

/// What the commands do to the screen beside the announcements.
class UIScreenPort final : public UIPortController, public IScreenPort {
public:
    void BeginGodTurn(int targetId) override;
    void SkipMyTurn() override { Manager().OnSkipVoice(); }
    void ActivateKillRequestButton(bool state) override { Manager().ActivateKillRequestButton(state); }
    void OnCancelledMatchReport(const CancelMatchReportData& prefilled) override {
        Manager().OnCancelledMatchReport(prefilled);
    }
    void UpdateSpectatorCounter(int count) override { Manager().displayTheNumberOfSpectators->UpdateCounter(count); }
};

}  // namespace hosted
