#pragma once
#include "match/core/entry/ui_state_cleaner.h"
#include "match/live/master/game_master_action_permission_granted_presenter.h"
#include "match/live/voice/voice_controls.h"

namespace match {

/// The game master's footer during a speech of their own: mute and end. The turn itself is PlayerSpeakPresenter's.
class GameMasterSpeechPanelPresenter final : public engine::Object {
public:
    void Present(const GameMasterChallengeSpeakingResponse& speech);

private:
    Needs<GameMasterSpeechPanelViewFactory> panels_;
    Needs<GameMasterActionPermissionGrantedPresenter> abilities_;
    Needs<GameModel> model_;
    Needs<GameServer> server_;
    Needs<CurrentPhase> phase_;
    Needs<UIStateCleaner> cleaner_;
    Needs<VoiceControls> voices_;
};

}  // namespace match
