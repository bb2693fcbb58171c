/*
 * Declares the port through which commands change the screen outside the announcements. Simple
 * commands are forwarded to the manager right here, while those that need popups, seats or the
 * god's panel are defined in the source file. The panel is the only state the port itself holds.
 */
#pragma once
#include "hosted/godmode/god_panel.h"
#include "hosted/screen/ports/ui_port_controller.h"

namespace hosted {

/// What the commands do to the screen beside the announcements.
class UIScreenPort final : public UIPortController, public IScreenPort {
public:
    void OnCreate() override;

    void SetGodPanel(const std::string& identifier) override;
    void RefreshGodTargets() override;
    void SetupGodSeats() override;
    void BeginGodTurn(int targetId) override;
    void ShowNotice(Notice notice, int targetId) override;
    void AskToRateGod(const std::string& identifier, const std::string& actName, int targetNumber) override;
    void ShowCancelVote(int reporterId, int count, int threshold) override;
    void ShowMessageToEveryOne(const ChatMessage& message) override;
    void ShowHistoryMassage(const std::vector<ChatMessage>& history) override;
    void SkipMyTurn() override { Manager().OnSkipVoice(); }
    void TakeMicrophone() override { Manager().speakerOptionsPresenter->SetMuteSpeakerActive(false); }
    // RefreshViewerState sets the same button from the viewer's state, so a value given here lasts
    // only until the next refresh.
    void ActivateKillRequestButton(bool state) override { Manager().ActivateKillRequestButton(state); }
    void OnCancelledMatchReport(const CancelMatchReportData& prefilled) override {
        Manager().OnCancelledMatchReport(prefilled);
    }
    void UpdateSpectatorCounter(int count) override { Manager().displayTheNumberOfSpectators->UpdateCounter(count); }

private:
    // The waiting part of AskToRateGod, which starts it and returns without awaiting it.
    engine::Task<> AskWhenRead(std::string identifier, std::string actName, int targetNumber);
    /// Built when it is first needed; null on a player's screen.
    GodPanel* FindGodPanel();

    // Empty until FindGodPanel builds the panel; use that method instead of reading this directly.
    engine::Ref<GodPanel> godPanel_;
};

}  // namespace hosted
