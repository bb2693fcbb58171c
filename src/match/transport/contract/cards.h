/*
 * Carries the news of last-move cards as plain data: first the draw of a card, then for a given
 * card its window of time, the seats it may be used on and the seat it fell on. Three shared
 * shapes hold those fields, and messages that derive from them without a field of their own differ
 * only in type. A field added to a shared shape therefore reaches several cards at once.
 */
#pragma once
#include "match/transport/contract/types.h"

namespace match {

// Last-move cards: who leaves draws one, and may use it.

struct LastMoveCardAnnouncement : PhaseResponse<Phase::LastMoveCard> {
    int PlayerToChooseCard = 0, CardCount = 0;
    // Qualified because the member takes the name of its type and hides it inside the struct.
    match::LastMoveCardType LastMoveCardType{};
    DateTime StartTime, EndTime;
    DERIVED_FIELDS(Response, PlayerToChooseCard, CardCount, LastMoveCardType, StartTime, EndTime)
};
struct LastMoveCardSelectionResultResponse : Response {
    int PlayerId = 0;
    match::LastMoveCardType LastMoveCardType{};
    DERIVED_FIELDS(Response, PlayerId, LastMoveCardType)
};
struct NotUsedLastCardMoveResponse : Response {};

// What most cards have: an announcement to all, an offer to who holds the card, an effect on a seat.
struct CardAnnouncementResponse : Response {
    DateTime StartTime, EndTime;
    DERIVED_FIELDS(Response, StartTime, EndTime)
};
struct CardOfferResponse : CardAnnouncementResponse {
    std::vector<int> AvailablePlayers;
    // Names the announcement as the base, not Response, so that StartTime and EndTime stay in the
    // field list.
    DERIVED_FIELDS(CardAnnouncementResponse, AvailablePlayers)
};
struct CardEffectResponse : Response {
    int PlayerId = 0;
    DERIVED_FIELDS(Response, PlayerId)
};

// The green path alone calls its window Start and End.
struct GreenPathAnnouncementResponse : Response {
    // Not derived from CardAnnouncementResponse, which would bring the names StartTime and EndTime
    // instead.
    DateTime Start, End;
    DERIVED_FIELDS(Response, Start, End)
};
struct GreenPathSelectAPlayerResponse : Response {
    DateTime Start, End;
    std::vector<int> AvailablePlayers;
    DERIVED_FIELDS(Response, Start, End, AvailablePlayers)
};
struct GreenPathSelectionResult : CardEffectResponse {};
struct RemoveGreenPathEffectResponse : CardEffectResponse {};

struct RedCarpetAnnouncementResponse : CardAnnouncementResponse {};
struct RedCarpetSelectAPlayerResponse : CardOfferResponse {};
struct RedCarpetSelectionResponse : CardEffectResponse {};
struct RemoveRedCarpetEffectResponse : CardEffectResponse {};

struct VertigoAnnouncementResponse : CardAnnouncementResponse {};
struct VertigoSelectAPlayerResponse : CardOfferResponse {};
// Carries no seat, unlike the red carpet's selection, so a receiver cannot learn from it who was
// chosen.
struct VertigoSelectionResponse : Response {};
struct RemoveVertigoResponse : Response {};

// Besides the draw, the one message here tied to a Phase. It has the Day and
// ChallengeRemainedCount of a DayAnnouncementResponse, and also the list of inactive players that
// NightActionResultResponse has after a night.
struct InsomniaAdvanceDayResponse : PhaseResponse<Phase::DayWithoutNight> {  // no night: the next day begins
    int Day = 0, ChallengeRemainedCount = 0;
    std::vector<int> PlayersEliminatedByInactivity;
    DERIVED_FIELDS(Response, Day, ChallengeRemainedCount, PlayersEliminatedByInactivity)
};

// Extends the announcement and not CardOfferResponse, because its list is called AvailableTargets
// instead of AvailablePlayers.
struct UsePendingFinalShotResponse : CardAnnouncementResponse {
    std::vector<int> AvailableTargets;
    DERIVED_FIELDS(CardAnnouncementResponse, AvailableTargets)
};
struct FinalShotAssignmentAnnouncementResponse : CardEffectResponse {};
struct RemoveFinalShotEffectResponse : CardEffectResponse {};

struct BeautifulMindAnnouncementResponse : CardAnnouncementResponse {};
struct BeautifulMindUseAbilityResponse : CardOfferResponse {};
struct BeautifulMindResultResponse : Response {
    int PlayerId = 0;
    RoleType Role{};
    bool IsCorrect = false;
    DERIVED_FIELDS(Response, PlayerId, Role, IsCorrect)
};

}  // namespace match
