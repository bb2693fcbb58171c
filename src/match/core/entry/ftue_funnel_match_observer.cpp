/*
 * Translates match messages into calls on the static `FtueFunnel`, with one short `Observe`
 * overload for each message type. The constructor subscribes the object to these types; `Present`
 * in the header unwraps what arrives and picks the overload. Joins, starts, phases, the player's
 * own death and the finish go straight to the funnel. The overloads that name eliminated players
 * meet in `Eliminated`, which also passes on whether the message was live.
 */
#include "match/core/entry/ftue_funnel_match_observer.h"

#include "match/transport/registry/presenter_registry.h"

using analytics::FtueFunnel;
using Reason = analytics::EliminationReason;

namespace match {

FtueFunnelMatchObserver::FtueFunnelMatchObserver() {
    // A new message needs an entry in this list as well as an `Observe` overload: the overload
    // alone subscribes to nothing.
    PresenterRegistry::Register<
        StartGameSuccessResponseModel, GameMasterModeStartGameSuccessResponseModel, RoleDistributionResponse,
        DayAnnouncementResponse, NightAnnouncementResponse, EliminatedPlayerAnnouncementResponse,
        NightActionResultResponse, GameMasterInstantEliminationResponse, GameMasterNightEliminationResponse,
        MayorDirectlyEliminatedResponse, RandomExitAnnouncementResponse, PlayerDeathResponse, FinishGameResponse>(this);
}

void FtueFunnelMatchObserver::Observe(const StartGameSuccessResponseModel& start, Arrival) {
    FtueFunnel::OnMatchJoined(start.MatchId.Text(), start.playerLogicalId, false);
}

void FtueFunnelMatchObserver::Observe(const GameMasterModeStartGameSuccessResponseModel& start, Arrival) {
    // With both ids 4, this client is the moderator, and the join and the start are reported
    // together, in that order. With 4 and 9, only the join is reported, and the start follows with
    // `RoleDistributionResponse`.
    const bool isModerator = start.playerLogicalId == start.gameMasterLogicalId;
    FtueFunnel::OnMatchJoined(start.MatchId.Text(), start.playerLogicalId, isModerator);
    if (isModerator) FtueFunnel::OnMatchStarted(start.MatchId.Text());  // the game master is dealt no role
}

void FtueFunnelMatchObserver::Observe(const RoleDistributionResponse& roles, Arrival) {
    FtueFunnel::OnMatchStarted(roles.MatchId.Text());
}

void FtueFunnelMatchObserver::Observe(const DayAnnouncementResponse& day, Arrival) {
    FtueFunnel::OnDayStarted(day.MatchId.Text(), day.Day);
}

void FtueFunnelMatchObserver::Observe(const NightAnnouncementResponse& night, Arrival) {
    FtueFunnel::OnNightStarted(night.MatchId.Text());
}

void FtueFunnelMatchObserver::Observe(const EliminatedPlayerAnnouncementResponse& vote, Arrival arrival) {
    Eliminated(vote, {vote.EliminatedPlayerId}, Reason::DayVote, arrival);
}

void FtueFunnelMatchObserver::Observe(const NightActionResultResponse& result, Arrival arrival) {
    // Two calls, because the funnel takes one reason per list. Either list may be empty and is
    // passed on as it is.
    Eliminated(result, result.PlayersEliminatedByInactivity, Reason::Inactivity, arrival);
    Eliminated(result, result.PlayersEliminatedByNightActions, Reason::Night, arrival);
}

void FtueFunnelMatchObserver::Observe(const GameMasterInstantEliminationResponse& kick, Arrival arrival) {
    Eliminated(kick, {kick.Target}, Reason::Moderator, arrival);
}

void FtueFunnelMatchObserver::Observe(const GameMasterNightEliminationResponse& night, Arrival arrival) {
    // Counted as a loss of the night although the game master decides it; `Reason::Moderator`
    // stands for the instant elimination.
    Eliminated(night, night.Targets, Reason::Night, arrival);
}

void FtueFunnelMatchObserver::Observe(const MayorDirectlyEliminatedResponse& mayor, Arrival arrival) {
    Eliminated(mayor, {mayor.Target}, Reason::Mayor, arrival);
}

void FtueFunnelMatchObserver::Observe(const RandomExitAnnouncementResponse& lottery, Arrival arrival) {
    Eliminated(lottery, {lottery.Victim}, Reason::RandomExit, arrival);
}

void FtueFunnelMatchObserver::Observe(const PlayerDeathResponse& death, Arrival) {
    // The arrival is ignored, so a replayed death reaches the funnel just like a live one.
    FtueFunnel::OnMyDeath(death.MatchId.Text());
}

void FtueFunnelMatchObserver::Observe(const FinishGameResponse& finish, Arrival) {
    FtueFunnel::OnMatchFinished(finish.MatchId.Text());
}

void FtueFunnelMatchObserver::Eliminated(const Response& response, const std::vector<int>& playerIds, Reason reason,
                                         Arrival arrival) {
    FtueFunnel::OnPlayersEliminated(response.MatchId.Text(), playerIds, reason, arrival == Arrival::Live);
}

}  // namespace match
