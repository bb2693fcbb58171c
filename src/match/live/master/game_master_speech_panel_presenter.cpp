/*
 * Sets up the footer for the game master's own turn to speak. It wires the mute and skip controls,
 * fills and shows the panel, and arranges the return to the ability panel when the phase ends.
 */
#include "match/live/master/game_master_speech_panel_presenter.h"

#include "match/core/link/server_clock.h"
#include "match/core/model/gameplay_states.h"

namespace match {

void GameMasterSpeechPanelPresenter::Present(const GameMasterChallengeSpeakingResponse& speech) {
    const PlayerTurnDto& turn = speech.PlayerTurnDto;
    if (!model_->IsGameMaster() || !model_->IsMe(turn.CurrentTurn)) return;
    // A turn that is already over, such as one delivered late, must not open the panel.
    if (turn.TurnEndTime < GameplayUtility::GetDateTimeUtc()) return;
    abilities_->StopFollowingSelection();  // a tap on a seat would replace this panel

    auto& mute = panels_->GetOrCreateView<GameMasterMuteOptionView>();
    mute.SetOnMuteAction({this, [this](bool muted) { voices_->SetMicrophoneClosed(muted); }});
    panels_->GetOrCreateView<GameMasterSkipOptionView>().SetSkipAction(
        {this, [this] { server_->SendRequest(model_->FromMe(SkippingSpeakRequestModel())); }});

    auto& footer = panels_->Footer();
    auto& panel = panels_->GetOrCreate();
    // The footer lasts for DayState, the panel only for DaySpeakingState, so they are registered
    // separately.
    cleaner_->RegisterViewToGetClean<DayState>(footer);
    cleaner_->RegisterViewToGetClean<DaySpeakingState>(panel);
    panel.playerVisual->SetPlayer(model_->GameMasterId);
    footer.ShowSpeechMode();
    panel.Show();
    mute.SetMuted(voices_->HasClosedMicrophone());  // showing the panel opens the button's microphone
    phase_->AtEnd({&footer, &GameMasterFooterView::ShowAbilityMode});
}

}  // namespace match
