/*
 * Turns game master messages into dialogs with a single button. The constructor registers this
 * object for ten response types; a live one reaches the matching Show overload, which picks the
 * text and fills in a limit or a seat number. ShowDialog builds every dialog in the same style,
 * and CloseWithPhase hands most of them to the cleaner so that they do not outlive their moment.
 */
#include "match/live/master/game_master_mode_messages_presenter.h"

#include "match/core/model/gameplay_states.h"
#include "match/core/texts/localized_text_provider.h"
#include "match/core/texts/seat_number.h"
#include "match/transport/registry/presenter_registry.h"

namespace match {

GameMasterModeMessagesPresenter::GameMasterModeMessagesPresenter() {
    // A new message type needs an entry here and a Show overload of its own, since the Present
    // template forwards to Show by type.
    PresenterRegistry::Register<GameMasterUsedUpEliminationAbilityResponse, GameMasterActionRejectedResponse,
                                GameMasterUsedUpChallengeAbilityResponse,
                                GameMasterUsedUpRevokeVotePermissionAbilityResponse, GameMasterPrivateWarningResponse,
                                GameMasterPublicWarningResponse, GameMasterPrivateRevokedVotePermissionResponse,
                                GameMasterPublicRevokedVotePermissionResponse, GameMasterPrivateSkippedTurnResponse,
                                GameMasterPrivateEliminationResponse>(this);
}

void GameMasterModeMessagesPresenter::Show(const GameMasterUsedUpEliminationAbilityResponse& limit) {
    // The limit comes with the message, so the text follows the sender's number: a MaximumUsage of
    // 2 is shown as 2.
    ShowDialog(GetText(Key::UsedUpEliminationAbilityMessage, {ui::NumberText(limit.MaximumUsage)}));
}

void GameMasterModeMessagesPresenter::Show(const GameMasterActionRejectedResponse&) {
    // The response carries nothing that is used here, so the text gives no reason for the refusal.
    ShowDialog(GetText(Key::ActionRejectedMessage));
}

void GameMasterModeMessagesPresenter::Show(const GameMasterUsedUpChallengeAbilityResponse& limit) {
    // ShowDialog returns the open dialog, which is passed straight on to be closed later.
    CloseWithPhase(ShowDialog(GetText(Key::UsedUpChallengeAbilityMessage, {ui::NumberText(limit.MaximumUsage)})));
}

void GameMasterModeMessagesPresenter::Show(const GameMasterUsedUpRevokeVotePermissionAbilityResponse& limit) {
    CloseWithPhase(
        ShowDialog(GetText(Key::UsedUpRevokeVotePermissionAbilityMessage, {ui::NumberText(limit.MaximumUsage)})));
}

void GameMasterModeMessagesPresenter::Show(const GameMasterPrivateWarningResponse&) {
    // Addressed to the warned player, so no seat is named.
    CloseWithPhase(ShowDialog(GetText(Key::PrivateWarningMessageAsPlayer)));
}

void GameMasterModeMessagesPresenter::Show(const GameMasterPublicWarningResponse& warning) {
    // Everyone else has to know who is meant, so the target's seat number goes into the text.
    CloseWithPhase(ShowDialog(GetText(Key::PublicWarningMessageAsPlayer, {SeatNumber(warning.Target)})));
}

void GameMasterModeMessagesPresenter::Show(const GameMasterPrivateRevokedVotePermissionResponse&) {
    CloseWithPhase(ShowDialog(GetText(Key::PrivateRevokedVotePermissionMessage)));
}

void GameMasterModeMessagesPresenter::Show(const GameMasterPublicRevokedVotePermissionResponse& revoked) {
    // As with the public warning, the seat number tells the table whose vote is gone.
    CloseWithPhase(ShowDialog(GetText(Key::PublicRevokedVotePermissionMessage, {SeatNumber(revoked.Target)})));
}

void GameMasterModeMessagesPresenter::Show(const GameMasterPrivateSkippedTurnResponse&) {
    CloseWithPhase(ShowDialog(GetText(Key::PrivateSkippedTurnMessage)));
}

void GameMasterModeMessagesPresenter::Show(const GameMasterPrivateEliminationResponse&) {
    // The one message that replaces the default title and button: this is news of the player's own
    // elimination, not a warning to confirm.
    CloseWithPhase(ShowDialog(GetText(Key::EliminatedMessage), Key::EliminatedTitle, Key::Okay));
}

// Gives back a reference so that callers can register the dialog. Those that ignore it leave the
// dialog to its button.
MessageDialogView& GameMasterModeMessagesPresenter::ShowDialog(const std::string& message, Key title, Key button) {
    return MessageDialogBuilder{.Title = GetText(title),
                                .Message = message,
                                .Kind = ui::DialogKind::Error,
                                .Buttons = {{GetText(button), ButtonAssetIdentifier::Green}},
                                .CanForceClose = true}
        .Show();
}

void GameMasterModeMessagesPresenter::CloseWithPhase(MessageDialogView& dialog) {
    // The state type is the key: the dialog goes when the cleaner clears
    // GameMasterModeMessagesState.
    cleaner_->RegisterViewToGetClean<GameMasterModeMessagesState>(dialog);
}

}  // namespace match
