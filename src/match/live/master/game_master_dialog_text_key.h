#pragma once

namespace match {

/// The dialogs of a match with a game master. A confirmation gets the seat's number and its role's name.
enum class GameMasterDialogTextKey {
    Confirm,
    Cancel,
    SkipTurnTitle,
    SkipTurnMessage,
    WarningTitle,
    PrivateWarningMessage,
    PublicWarningMessage,
    PrivateWarningMessageAsPlayer,
    PublicWarningMessageAsPlayer,
    RevokeVoteTitle,
    RevokeVoteMessage,
    KickTitle,
    InstantKickMessage,
    NextMorningKickMessage,
    HoldSpeechReservationToast,
    UsedUpEliminationAbilityMessage,
    ActionRejectedMessage,
    UnclearActionMessage,
    PrivateRevokedVotePermissionMessage,
    PrivateSkippedTurnMessage,
    PublicRevokedVotePermissionMessage,
    UsedUpChallengeAbilityMessage,
    UsedUpRevokeVotePermissionAbilityMessage,
    Okay,
    EliminatedTitle,
    EliminatedMessage,
    SurveyTitle,
    InstantEliminationSurveyMessage
};

}  // namespace match
