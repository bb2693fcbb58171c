#pragma once
#include "match/transport/contract/phases.h"

namespace match {

/// What a view belongs to. Whoever shows the view registers it with UIStateCleaner under one of the states below, and
/// that puts it back as soon as a phase begins that isn't among those in which the state `lives`. Without any, that is
/// the next one.
struct GameplayState {
    static constexpr Phases lives{};
};

// A day and its speeches
struct DayState : GameplayState {
    static constexpr Phases lives = kDaytime;
};
struct DayActionsState : DayState {};   // what players may do all day
struct NotebookState : GameplayState {  // it would lie over the cards
    static constexpr Phases lives = kDaytime.Without({Phase::LastMoveCard});
};
struct DaySpeakingState : GameplayState {};  // one speaker's turn
struct StickerPanelState : GameplayState {   // a turn too, but introductions are too short to choose one
    static constexpr Phases lives{Phase::Introduction};
};
struct PlayerDefendSpeakState : GameplayState {};
struct DayLastMoveCardState : GameplayState {};
struct ChaosSpeakingState : GameplayState {};
struct ChaosHandshakingResultState : GameplayState {
    static constexpr Phases lives{Phase::Handshake};
};

// A trial
struct ProsecutionState : GameplayState {  // who stands trial
    static constexpr Phases lives = kTrial.Without({Phase::VoteResult, Phase::Lottery});
};
struct VotingTurnState : GameplayState {};    // the vote on one candidate
struct MyVoteOptionState : GameplayState {};  // this player's own hand
struct MayorAbilityState : GameplayState {};
struct VoteResultAnnouncementState : GameplayState {
    static constexpr Phases lives{Phase::Lottery, Phase::Farewell, Phase::Dusk};
};

// A night. Its dialogs may have an answer to read when the sun rises.
struct NightPartOneState : GameplayState {  // the dialogs of the abilities
    static constexpr Phases lives{Phase::Dawn};
};
struct VavuzShotState : NightPartOneState {};
struct DoctorLecterHealState : NightPartOneState {};
struct HideRoleCosmeticViewsState : NightPartOneState {};
struct VavuzNightSpeakState : GameplayState {};

// The morning
struct NightReportState : GameplayState {  // until the first one speaks
    static constexpr Phases lives{Phase::NightFarewell, Phase::Day};
};
struct PlayerSilenceState : GameplayState {  // who may not speak until the evening
    static constexpr Phases lives =
        kSpeeches | kTrial | Phases{Phase::Dawn, Phase::NightFarewell, Phase::Day, Phase::VoteCall, Phase::Farewell};
};
struct InquiryVoteState : GameplayState {};

// What players open themselves
struct InGameReportState : GameplayState {
    static constexpr Phases lives = kDaytime.Without({Phase::SecretVote, Phase::Handshake, Phase::Dusk});
};
struct SeatMenuState : GameplayState {  // until somebody at the table has to be chosen
    static constexpr Phases lives = kWholeMatch.Without(
        {Phase::HandVote, Phase::SecretVote, Phase::LastMoveCard, Phase::Handshake, Phase::IntroNight, Phase::Night});
};
struct InGameShopState : GameplayState {
    static constexpr Phases lives = kWholeMatch;
};
struct PlayerExitState : InGameShopState {};  // the way out

// A game master
struct GameMasterActionPermissionGrantedState : GameplayState {
    static constexpr Phases lives = kDaytime.Without({Phase::GameMasterSpeech, Phase::VoteCall});
};
struct GameMasterModeMessagesState : GameplayState {  // until the next turn, vote or night
    static constexpr Phases lives = kMorning | Phases{Phase::Day, Phase::Farewell, Phase::LastMoveCard, Phase::Dusk};
};

}  // namespace match
