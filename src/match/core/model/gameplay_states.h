#pragma once
#include "match/transport/contract/phases.h"

namespace match {

/// Until when a view stays. Whoever shows the view registers it with UIStateCleaner under one of the states below, and
/// that puts it back when one of the phases begins that the state names. No other phase touches it: what was offered
/// just before its own phase is told stays, and so does what the player has opened.
struct GameplayState {
    static constexpr Phases closedBy = kEveryPhase;
};

// A day and its speeches
struct DayState : GameplayState {  // what would cover the seats to choose from at night
    static constexpr Phases closedBy{Phase::Night};
};
struct DayActionsState : GameplayState {  // what players may do all day, and their notes
    static constexpr Phases closedBy{Phase::Night, Phase::End};
};
struct DaySpeakingState : GameplayState {};  // one speaker's turn
struct StickerPanelState : GameplayState {   // a turn too, but introductions are too short to choose one
    static constexpr Phases closedBy = kEveryPhase.Without({Phase::Introduction});
};
struct PlayerDefendSpeakState : GameplayState {};
struct DayLastMoveCardState : GameplayState {};
struct ChaosSpeakingState : GameplayState {};
struct ChaosHandshakingResultState : GameplayState {  // all picks of one round
    static constexpr Phases closedBy = kEveryPhase.Without({Phase::Handshake});
};

// A trial
struct ProsecutionState : GameplayState {  // who stands trial
    static constexpr Phases closedBy{Phase::VoteResult,      Phase::Lottery, Phase::Farewell,
                                     Phase::DayWithoutNight, Phase::Night,   Phase::End};
};
struct VotingTurnState : GameplayState {};    // the vote on one candidate
struct MyVoteOptionState : GameplayState {};  // this player's own hand
struct MayorAbilityState : GameplayState {    // unless the decision is told before
    static constexpr Phases closedBy{Phase::VoteResult, Phase::Dusk, Phase::End};
};
struct VoteResultAnnouncementState : GameplayState {
    static constexpr Phases closedBy = kEveryPhase.Without({Phase::Lottery, Phase::Farewell, Phase::Dusk});
};

// A night. NightToDayTransitionPresenter closes all but the microphone, when the narrator has ended it.
struct NightPartOneState : GameplayState {  // the dialogs of the abilities
    static constexpr Phases closedBy{Phase::End};
};
struct VavuzShotState : NightPartOneState {};
struct DoctorLecterHealState : NightPartOneState {};
struct HideRoleCosmeticViewsState : NightPartOneState {};
struct VavuzNightSpeakState : GameplayState {};

// The morning
struct NightReportState : GameplayState {  // until the first one speaks
    static constexpr Phases closedBy = kEveryPhase.Without({Phase::NightFarewell, Phase::Day});
};
struct PlayerSilenceState : GameplayState {  // who may not speak until the evening
    static constexpr Phases closedBy{Phase::NightReport,     Phase::LastMoveCard, Phase::Chaos,
                                     Phase::DayWithoutNight, Phase::Dusk,         Phase::End};
};
struct InquiryVoteState : GameplayState {};

// What players open themselves. All of it also closes when a seat is to be chosen (SeatQuestions).
struct InGameReportState : GameplayState {  // what was typed is kept
    static constexpr Phases closedBy{Phase::SecretVote, Phase::Handshake, Phase::Dusk,
                                     Phase::Night,      Phase::Dawn,      Phase::NightReport};
};
struct InGameShopState : GameplayState {
    static constexpr Phases closedBy{Phase::End};
};
struct PlayerExitState : InGameShopState {};  // the way out
struct OverSeatsState : InGameShopState {};   // menus, profiles, notes, questions

// A game master
struct GameMasterActionPermissionGrantedState : GameplayState {
    static constexpr Phases closedBy{Phase::GameMasterSpeech, Phase::VoteCall, Phase::Night, Phase::End};
};
struct GameMasterModeMessagesState : GameplayState {  // until the next turn, vote or night
    static constexpr Phases closedBy = kSpeeches | Phases{Phase::VoteCall,   Phase::HandVote, Phase::SecretVoteCall,
                                                          Phase::SecretVote, Phase::Night,    Phase::End};
};

}  // namespace match
