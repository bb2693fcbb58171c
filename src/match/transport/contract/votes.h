/*
 * Describes the messages that lead a client through the day's votes. Most stages name their Phase
 * through PhaseResponse, and the data beside it says whose turn it is, who is accused or what came
 * out. Open votes go by turns with a PlayerTurnDto, while the secret vote has one span of time for
 * a list of defendants.
 */
#pragma once
#include "match/transport/contract/types.h"

namespace match {

// Votes of the day: a turn per candidate, the defence of those accused, a second vote, or the lottery among equals.

struct VoteTurnResponse : PhaseResponse<Phase::HandVote> {
    // The table of messages finds the turn by this member's name; under another name the class
    // would still compile but no longer report a turn.
    PlayerTurnDto TurnDto;         // the candidate that is voted on
    bool IsVoteAvailable = false;  // whether this client may vote
    // Names Response, not the direct base PhaseResponse: the phase follows from the class and
    // isn't listed as a field.
    DERIVED_FIELDS(Response, TurnDto, IsVoteAvailable)
};
// These four add no members. They are separate classes so that each has its own name and entry in
// the table of messages, and they share the phase HandVote.
struct NormalEliminationVotePlayerTurnResponse : VoteTurnResponse {};
struct SpectatorNormalEliminationVotePlayerTurnResponse : VoteTurnResponse {};
struct DefenseVotePlayerTurnResponse : VoteTurnResponse {};
struct SpectatorDefenseVotePlayerTurnResponse : VoteTurnResponse {};

struct VoteDemandResponse : Response {
    std::vector<int> PreviousVoters;
    int LastVoterId = 0;
    DERIVED_FIELDS(Response, PreviousVoters, LastVoterId)
};
struct VoteDefendantIndicatorResponse : Response {
    std::vector<int> PreviousDefendants;
    int LastDefendantId = 0;
    DERIVED_FIELDS(Response, PreviousDefendants, LastDefendantId)
};
struct DefenseSpeakingTurnResponse : PhaseResponse<Phase::Defence> {
    PlayerTurnDto TurnDto;
    DERIVED_FIELDS(Response, TurnDto)
};
struct DefenseVotingAnnouncementResponse : PhaseResponse<Phase::VoteCall> {};
struct EliminatedPlayerAnnouncementResponse : PhaseResponse<Phase::Farewell> {
    std::vector<int> DeadPlayers;
    int EliminatedPlayerId = 0;
    DERIVED_FIELDS(Response, DeadPlayers, EliminatedPlayerId)
};

struct MidDayEliminationVoteAnnouncementResponse : PhaseResponse<Phase::SecretVoteCall> {};
struct MidDayEliminationVotingResponse : PhaseResponse<Phase::SecretVote> {
    DateTime StartTime, EndTime;
    std::vector<int> Defendants;
    bool IsVoteAvailable = false;
    DERIVED_FIELDS(Response, StartTime, EndTime, Defendants, IsVoteAvailable)
};
struct PlayerVoteDto : Record {
    int PlayerId = 0, VoteCount = 0;
    FIELDS(PlayerId, VoteCount)
};
struct MidDayEliminationVoteResultResponse : PhaseResponse<Phase::VoteResult> {
    std::vector<PlayerVoteDto> PlayerVoteDtoCollection;
    DERIVED_FIELDS(Response, PlayerVoteDtoCollection)
};
struct RandomExitAnnouncementResponse : PhaseResponse<Phase::Lottery> {
    std::vector<int> Participants;
    // Comes in the same message as the participants and the times, so the client knows the result
    // before EndTime.
    int Victim = 0;
    DateTime StartTime, EndTime;
    DERIVED_FIELDS(Response, Participants, Victim, StartTime, EndTime)
};

}  // namespace match
