/*
 * Holds the messages of three separate exchanges as plain records: the handshake among the last
 * players, the request for part of a speaker's time, and the auction. In the auction the opening
 * offers prices, an accepted bid names the new owner and the next prices, a refused one gives a
 * reason, and the winner's speech is a phase of its own. The stages of chaos are phases too, but a
 * single player's choice is not.
 */
#pragma once
#include "match/transport/contract/types.h"

namespace match {

// Chaos: the last three agree by shaking hands.

struct ChaosStartedAnnouncementResponse : PhaseResponse<Phase::Chaos> {
    std::vector<int> InChaosPlayers;
    DateTime StartTime, EndTime;
    DERIVED_FIELDS(Response, InChaosPlayers, StartTime, EndTime)
};
struct ChaosHandshakingResponse : PhaseResponse<Phase::Handshake> {
    int PlayerId = 0;
    std::vector<int> CandidatePlayers;
    DateTime StartTime, EndTime;
    DERIVED_FIELDS(Response, PlayerId, CandidatePlayers, StartTime, EndTime)
};
struct ChaosHandshakeSelectResponse : Response {
    int VoterId = 0, CandidateId = 0;
    DERIVED_FIELDS(Response, VoterId, CandidateId)
};
// Tells only whether it is over; who chose whom comes in ChaosHandshakeSelectResponse.
struct ChaosHandshakingResultResponse : PhaseResponse<Phase::HandshakeResult> {
    bool IsOver = false;
    DERIVED_FIELDS(Response, IsOver)
};

// Challenges: a player asks the speaker for some time.

struct ChallengeDemandResponse : Response {
    int playerId = 0;
    DERIVED_FIELDS(Response, playerId)
};
// Has the same single field as the demand, so only the type tells the answer from the request.
struct ChallengeAcceptResponse : Response {
    int playerId = 0;
    DERIVED_FIELDS(Response, playerId)
};
struct PlayerChallengeAvailabilityResponse : Response {
    bool IsChallengeAvailable = false;
    DERIVED_FIELDS(Response, IsChallengeAvailable)
};

// The auction for the day's last speaking turn.

namespace Inventory {
struct Currency : Record {
    std::string name;
    int amount = 0;
    FIELDS(name, amount)
};
}  // namespace Inventory

struct SpecialChallengeAuctionOpenedResponse : Response {
    // Each option pairs a currency with an amount, so prices in different currencies can stand
    // side by side.
    std::vector<Inventory::Currency> initialPriceOptions;
    DERIVED_FIELDS(Response, initialPriceOptions)
};
struct SpecialChallengeBidAcceptedResponse : Response {
    int newOwnerPlayerId = 0;
    std::vector<Inventory::Currency> nextChallengePriceOptions;  // to outbid
    DERIVED_FIELDS(Response, newOwnerPlayerId, nextChallengePriceOptions)
};
// The values run from 0 to 8 by position, so a reason put in the middle would renumber those after
// it. A reason that was left unset equals AuctionClosed, the first one, and cannot be told from
// it.
enum class CannotBuySpecialChallengeReason {
    AuctionClosed,
    IsDead,
    Inactive,
    IsMutedByPsychiatrist,
    AlreadyBought,
    InsufficientBidCredit,
    Failed,
    SomeBodyElseOnTheDeal,
    YourBidProcessing
};
struct CannotBuySpecialChallengeResponse : Response {
    CannotBuySpecialChallengeReason reason{};
    DERIVED_FIELDS(Response, reason)
};
struct UpdateInventoryResponse : Response {
    std::vector<Inventory::Currency> newInventory;  // what this client now has of the bid currencies
    DERIVED_FIELDS(Response, newInventory)
};
struct SpecialChallengeAuctionWonResponse : Response {
    int winnerPlayerId = 0;
    DERIVED_FIELDS(Response, winnerPlayerId)
};
struct SpecialChallengeAuctionEndedResponse : Response {};
struct SpecialChallengeSpeakingResponse : PhaseResponse<Phase::AuctionedSpeech> {
    // The qualifier is needed because the member has the name of its type.
    match::PlayerTurnDto PlayerTurnDto;
    DERIVED_FIELDS(Response, PlayerTurnDto)
};

}  // namespace match
