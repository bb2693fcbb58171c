/*
 * Declares what a player can ask of the server, one struct per request, and the type itself says
 * which request it is. Many structs are therefore empty: the sender's requesterId, inherited from
 * Request, is all they carry. Where a request needs more, it adds fields and lists them in
 * DERIVED_FIELDS after its direct base. Two bases, TargetedAbilityRequest and
 * GameMasterTargetRequest, hold the one field that their families share. Renaming a member, even
 * in upper or lower case, changes the JSON that both sides must agree on.
 */
#pragma once
#include "match/transport/contract/types.h"

namespace match {

// Base of the requests that point at one seat. TargetId starts at 0 and not at -1 like
// requesterId, so a forgotten target doesn't stand out by its value.
struct TargetedAbilityRequest : Request {
    int TargetId = 0;  // the chosen seat
    DERIVED_FIELDS(Request, TargetId)
};

struct ExitGameRequestModel : Request {};

// Speaking, and answers to the speaker.
struct SkippingSpeakRequestModel : Request {};
struct PlayerLikeRequest : Request {};
struct PlayerDisLikeRequest : Request {};
struct PlayerStickerRequest : Request {
    std::string StickerId;
    DERIVED_FIELDS(Request, StickerId)
};
struct PlayerEmoteRequest : Request {
    std::string EmoteName, EmoteId;
    int ReceiverId = 0;
    DERIVED_FIELDS(Request, EmoteName, EmoteId, ReceiverId)
};
enum class PingType { Accuse, Vindicate };
struct PlayerPingRequest : Request {
    int ReceiverId = 0;
    // The type is qualified because the member takes the same name and hides it inside the struct.
    // An unset ping is Accuse, the enumerator with value 0.
    match::PingType PingType{};
    DERIVED_FIELDS(Request, ReceiverId, PingType)
};

// Votes.
struct NormalEliminationVoteDemandRequest : Request {};
struct DefenseVoteDemandRequest : Request {
    int Candidate = 0;
    DERIVED_FIELDS(Request, Candidate)
};
struct MidDayEliminationVoteDemandRequest : Request {
    int Candidate = 0;
    DERIVED_FIELDS(Request, Candidate)
};

// Abilities of the roles.
struct NormalVavuzShotAbilityRequest : TargetedAbilityRequest {};
struct GodFatherShotAbilityRequest : TargetedAbilityRequest {};
struct SixthSenseAbilityRequest : TargetedAbilityRequest {
    RoleType PlayerRole{};
    // The base named here is TargetedAbilityRequest, not Request; otherwise TargetId would be left
    // out of the fields.
    DERIVED_FIELDS(TargetedAbilityRequest, PlayerRole)
};
struct DoctorLecterHealAbilityRequest : TargetedAbilityRequest {};
struct DoctorLecterShotAbilityRequest : TargetedAbilityRequest {};
struct PsychiatristMuteRequest : TargetedAbilityRequest {};
struct ProfessionalShotAbilityRequest : TargetedAbilityRequest {};
struct DoctorHealAbilityRequest : TargetedAbilityRequest {};
struct DetectiveInspectionAbilityRequest : TargetedAbilityRequest {};
struct DieHardInquiryExecutionRequest : Request {};
struct MayorCancelVotingRequest : Request {};
struct MayorDirectEliminationRequest : TargetedAbilityRequest {};
struct MayorRefusingToMakeDecisionRequest : Request {};

// Last-move cards.
struct GreenPathUseRequest : TargetedAbilityRequest {};
struct RedCarpetUseRequest : TargetedAbilityRequest {};
struct VertigoUseRequest : TargetedAbilityRequest {};
struct FinalShotAttemptRequest : TargetedAbilityRequest {};
struct BeautifulMindUseAbilityRequest : TargetedAbilityRequest {
    RoleType Role{};
    DERIVED_FIELDS(TargetedAbilityRequest, Role)
};
struct LastMoveCardSelectionRequest : Request {};
struct TestLastMoveCardSelection : Request {  // developers only
    LastMoveCardType CardType{};
    DERIVED_FIELDS(Request, CardType)
};

// Chaos and challenges.
struct ChaosHandshakingSelectionRequest : Request {
    int selectedPlayer = 0;
    DERIVED_FIELDS(Request, selectedPlayer)
};
struct ChallengeDemandRequest : Request {};
struct ChallengeAcceptRequest : Request {
    int challengeDemandant = 0;
    DERIVED_FIELDS(Request, challengeDemandant)
};
struct BidOnSpecialChallengeRequest : Request {};

// The game master's actions, and the players' rating of the game master.
struct GameMasterTargetRequest : Request {
    int Target = 0;
    DERIVED_FIELDS(Request, Target)
};
struct GameMasterInstantEliminationRequest : GameMasterTargetRequest {};
struct GameMasterNightEliminationRequest : GameMasterTargetRequest {};
struct GameMasterPrivateWarningRequest : GameMasterTargetRequest {};
struct GameMasterPublicWarningRequest : GameMasterTargetRequest {};
struct GameMasterRevokeVotePermissionRequest : GameMasterTargetRequest {};
struct GameMasterReserveChallengeSpeakingRequest : Request {};
struct GameMasterRevokeChallengeSpeakingRequest : Request {};
struct GameMasterSkipTurnRequest : Request {};
enum class GameMasterScoreType { Disqualified = -2, Indifferent = 1, Satisfied = 2 };
struct GameMasterScoreRequest : Request {
    // Starts at 0, which is none of the three named scores, so a score that was not set differs
    // from Indifferent, which is 1.
    GameMasterScoreType Score{};
    DERIVED_FIELDS(Request, Score)
};

// The bomb.
struct BombDefusalPasswordRequest : Request {
    // As a number it keeps no leading zeros: 0042 and 42 arrive as the same password.
    int Password = 0;
    DERIVED_FIELDS(Request, Password)
};
struct BombGuardianIgnoreRequest : Request {};
struct BombGuardianSacrificialDefuseRequest : Request {
    int Password = 0;
    DERIVED_FIELDS(Request, Password)
};

}  // namespace match
