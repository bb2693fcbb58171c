#pragma once

namespace match {

// The phases for UIStateCleaner. Views register with the phase to which they belong; whoever ends it cleans it.

struct DayState {};                // until the night
struct DaySpeakingState {};        // one speaker's turn
struct DayActionsState {};         // what players may do all day: notes, pings
struct PlayerDefendSpeakState {};  // one defence
struct DayLastMoveCardState {};
struct ChaosSpeakingState {};
struct ChaosHandshakingResultState {};

struct VotingTurnState {};    // the vote on one candidate
struct MyVoteOptionState {};  // this player's own hand
struct VoteResultAnnouncementState {};
struct ProsecutionState {};  // who stands trial
struct InquiryVoteState {};
struct MayorAbilityState {};

struct NightPartOneState {};  // the dialogs of the night's abilities
struct VavuzShotState {};
struct VavuzNightSpeakState {};
struct DoctorLecterHealState {};
struct HideRoleCosmeticViewsState {};
struct PlayerSilenceState {};  // who was muted at night

struct GameMasterActionPermissionGrantedState {};
struct GameMasterModeMessagesState {};
struct InGameReportState {};
struct InGameShopState {};
struct PlayerExitState {};  // the way out, until the end

}  // namespace match
