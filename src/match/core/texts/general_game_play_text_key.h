#pragma once

namespace match {

/// What the match says that belongs to no phase: that it was cancelled, and how its voice stands.
enum class GeneralGamePlayTextKey {
    Confirm,
    CancelGameTitle,
    CancelGameDescription,
    VoiceConnectionFailedTitle,
    VoiceConnectionFailedDescription,
    VoiceConnectionRetry,
    VoiceReconnecting,
    VoiceDisconnectReason,
    VoiceRejoin,
    VoiceReasonWeakInternet,
    VoiceReasonServerUnreachable,
    VoiceReasonServerNoAnswer,
    VoiceReasonUnknown,
    VoiceReconnected,
    VoiceNotConnected,
    PlaysElsewhereTitle,
    PlaysElsewhereDescription
};

}  // namespace match
