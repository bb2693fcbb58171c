/*
 * Gives the news of a match led by a game master: whether an action is allowed, which roles the
 * seats have, and what the actions did. Several actions have a public message that names the seat
 * and a private one without fields. Of all these messages only the challenge speech is tied to a
 * Phase.
 */
#pragma once
#include "match/transport/contract/types.h"

namespace match {

// Matches that a player leads as game master. The actions are requests (requests.h).

struct GameMasterActionPermissionGrantedResponse : Response {
    int DefaultSelectedTarget = 0;
    DERIVED_FIELDS(Response, DefaultSelectedTarget)
};
struct GameMasterActionRejectedResponse : Response {};
struct GameMasterActionsPermissionRevokeResponse : Response {};
struct GameMasterPlayerRoleBinding : Response {
    // A map holds at most one role for a seat and is walked in the order of the seats, whatever
    // order they came in.
    std::map<int, RoleType> PlayerRoles;  // by seat
    DERIVED_FIELDS(Response, PlayerRoles)
};

struct GameMasterInstantEliminationResponse : Response {
    std::vector<int> DeadPlayerIds;
    int Target = 0;
    DERIVED_FIELDS(Response, DeadPlayerIds, Target)
};
// Unlike the instant elimination it can name several targets. In both, the dead are listed apart
// from the targets.
struct GameMasterNightEliminationResponse : Response {
    std::vector<int> DeadPlayerIds, Targets;
    DERIVED_FIELDS(Response, DeadPlayerIds, Targets)
};
// Has no fields, so its arrival is the whole message and it does not say which seat is meant.
struct GameMasterPrivateEliminationResponse : Response {};

// The shared shape of the public messages; the private ones derive from Response directly and so
// carry no Target.
struct GameMasterTargetResponse : Response {
    int Target = 0;
    DERIVED_FIELDS(Response, Target)
};
struct GameMasterPublicWarningResponse : GameMasterTargetResponse {};
struct GameMasterPrivateWarningResponse : Response {};
struct GameMasterPublicRevokedVotePermissionResponse : GameMasterTargetResponse {};
struct GameMasterPrivateRevokedVotePermissionResponse : Response {};

struct GameMasterPrivateSkippedTurnResponse : Response {};
struct GameMasterReservedChallengeSpeakingResponse : Response {};
struct GameMasterRevokedChallengeSpeakingResponse : Response {};
struct GameMasterChallengeSpeakingResponse : PhaseResponse<Phase::GameMasterSpeech> {
    match::PlayerTurnDto PlayerTurnDto;
    DERIVED_FIELDS(Response, PlayerTurnDto)
};

// Holds the limit for the three messages below, whose type alone says which ability it concerns.
struct GameMasterUsedUpResponse : Response {
    int MaximumUsage = 0;
    DERIVED_FIELDS(Response, MaximumUsage)
};
struct GameMasterUsedUpEliminationAbilityResponse : GameMasterUsedUpResponse {};
struct GameMasterUsedUpChallengeAbilityResponse : GameMasterUsedUpResponse {};
struct GameMasterUsedUpRevokeVotePermissionAbilityResponse : GameMasterUsedUpResponse {};

struct GameMasterScoreAvailabilityResponse : Response {
    bool IsAvailable = false;  // the players may rate the game master now
    DERIVED_FIELDS(Response, IsAvailable)
};

}  // namespace match
