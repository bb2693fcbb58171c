#pragma once
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/views/message_dialog_view.h"
#include "match/flow/phases/current_phase.h"
#include "match/live/master/game_master_controls.h"
#include "match/live/master/game_master_dialog_text_key.h"
#include "match/roles/popups/toast.h"
#include "match/seats/selectors/player_selectors.h"
#include "match/transport/contract/flow.h"
#include "match/transport/contract/game_master.h"
#include "match/transport/contract/requests.h"
#include "match/transport/link/game_server.h"

namespace match {

/// Opens the ability panel for the seat that the game master has chosen. Each ability asks once more, and then sends a
/// request. The server alone decides whether it takes effect, and counts the uses.
class GameMasterActionPermissionGrantedPresenter final : public engine::Object {
public:
    GameMasterActionPermissionGrantedPresenter();
    void Present(const GameMasterActionPermissionGrantedResponse& granted);
    void Present(const FinishGameResponse&) { selector_->ResetSelection(); }
    /// Until the next grant, choosing a seat doesn't switch the controls on again.
    void StopFollowingSelection() { selector_->OnPlayerSelectionChanged.Remove(this); }

private:
    using Key = GameMasterDialogTextKey;
    void SetupGameMasterAbilityPanel(int target);
    void SetupSpeechReservationOption();
    template <class View> View& Control();
    template <class R> engine::Callback<void()> Ability(Key title, Key message, int target);
    MessageDialogView& AskToConfirm(Key title, Key message, int target, engine::Callback<void()> confirmed);

    Needs<GameMasterAbilityPanelViewFactory> panels_;
    Needs<GameMasterPlayerSelectorViewManager> selector_;
    Needs<GameModel> model_;
    Needs<GameServer> server_;
    Needs<CurrentPhase> phase_;
    Needs<UIStateCleaner> cleaner_;
    Needs<ToastViewManager> toasts_;
};

/// Switches the controls off. They stay in view.
class GameMasterActionsPermissionRevokePresenter final : public engine::Object {
public:
    void Present(const GameMasterActionsPermissionRevokeResponse&);

private:
    Needs<GameMasterAbilityPanelViewFactory> panels_;
    Needs<GameMasterActionPermissionGrantedPresenter> granted_;
};

/// The server holds a turn for the game master.
class GameMasterReservedChallengeSpeakingPresenter final : public engine::Object {
public:
    void Present(const GameMasterReservedChallengeSpeakingResponse&) {
        panels_->GetOrCreateView<SpeechAbilityView>().ShowMasterCancelSpeechReservation();
    }

private:
    Needs<GameMasterAbilityPanelViewFactory> panels_;
};

/// It no longer does.
class GameMasterRevokedChallengeSpeakingPresenter final : public engine::Object {
public:
    void Present(const GameMasterRevokedChallengeSpeakingResponse&) {
        panels_->GetOrCreateView<SpeechAbilityView>().ShowMasterSpeechReservation();
    }

private:
    Needs<GameMasterAbilityPanelViewFactory> panels_;
};

}  // namespace match
