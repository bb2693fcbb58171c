#pragma once
#include "match/transport/contract/types.h"

namespace match {

// What a role may do, offered to the player who has it, and what comes of it. The chosen seat goes back in the request
// of the same ability (requests.h).

struct TargetedAbilityResponse : Response {
    std::vector<int> AvailablePlayers;
    DERIVED_FIELDS(Response, AvailablePlayers)
};
struct UseGodFatherAbilityResponse : TargetedAbilityResponse {};
struct UseZodiacShotAbilityResponse : TargetedAbilityResponse {};
struct UsePsychiatristMuteAbilityResponse : TargetedAbilityResponse {};
struct UseProfessionalAbilityResponse : TargetedAbilityResponse {};
struct UseHealAbilityResponse : TargetedAbilityResponse {};
struct UseInspectionAbilityResponse : TargetedAbilityResponse {};

struct PendingAbilityResponse : Response {
    std::vector<int> AvailableTargets;
    DERIVED_FIELDS(Response, AvailableTargets)
};
struct UseNormalVavuzPendingShotResponse : PendingAbilityResponse {};
struct UseDoctorLecterVavuzPendingHealResponse : PendingAbilityResponse {};
struct UseDoctorLecterPendingShotResponse : PendingAbilityResponse {};

struct InspectionResultResponse : Response {
    bool IsPositive = false;
    DERIVED_FIELDS(Response, IsPositive)
};
struct UseDieHardInquiryResponse : Response {};

// The mayor's decision in the middle of a vote.
struct MidDayMayorDecisionMakingAnnouncementResponse : PhaseResponse<Phase::MayorDecision> {
    DateTime StartTime, EndTime;
    DERIVED_FIELDS(Response, StartTime, EndTime)
};
struct MidDayMayorDecisionMakingPendingResponse : Response {  // to the mayor
    DateTime StartTime, EndTime;
    std::vector<int> AvailableTargets;
    DERIVED_FIELDS(Response, StartTime, EndTime, AvailableTargets)
};
struct MidDayMayorDecisionMakingDeniedResponse : Response {};
struct MayorCancelledVotingResponse : Response {};
struct MayorDirectlyEliminatedResponse : Response {
    int Target = 0;
    DERIVED_FIELDS(Response, Target)
};
struct MayorRefusedMakingDecisionResponse : Response {};

}  // namespace match
