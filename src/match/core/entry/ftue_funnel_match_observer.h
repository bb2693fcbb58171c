/*
 * Declares an observer without fields, which sorts the match's messages by type and by the way
 * they arrived. A message comes in through one of the two `Present` templates, which strip its
 * envelope and note whether it was live or replayed. From there static `Observe` overloads take
 * over, so nothing is remembered between messages.
 */
#pragma once
#include "foundation/analytics/ftue_funnel.h"
#include "match/transport/contract/abilities.h"
#include "match/transport/contract/flow.h"
#include "match/transport/contract/game_master.h"
#include "match/transport/contract/votes.h"

namespace match {

/// Turns the match's messages into steps of the new players' funnel.
class FtueFunnelMatchObserver final : public engine::Object {
public:
    FtueFunnelMatchObserver();
    // The type of `model.response` selects the overload; for a type that no overload accepts, the
    // instantiation doesn't compile.
    template <class T> void Present(const GeneralResponseModel<T>& model) { Observe(model.response, Arrival::Live); }
    template <class T> void Present(const RejoinResponseModel<T>& model) { Observe(model.response, Arrival::Replayed); }

private:
    // Overloads that leave this parameter unnamed treat replayed messages like live ones.
    enum class Arrival { Live, Replayed };
    static void Observe(const StartGameSuccessResponseModel& start, Arrival);
    static void Observe(const GameMasterModeStartGameSuccessResponseModel& start, Arrival);
    static void Observe(const RoleDistributionResponse& roles, Arrival);
    static void Observe(const DayAnnouncementResponse& day, Arrival);
    static void Observe(const NightAnnouncementResponse& night, Arrival);
    static void Observe(const EliminatedPlayerAnnouncementResponse& vote, Arrival arrival);
    static void Observe(const NightActionResultResponse& result, Arrival arrival);
    static void Observe(const GameMasterInstantEliminationResponse& kick, Arrival arrival);
    static void Observe(const GameMasterNightEliminationResponse& night, Arrival arrival);
    static void Observe(const MayorDirectlyEliminatedResponse& mayor, Arrival arrival);
    static void Observe(const RandomExitAnnouncementResponse& lottery, Arrival arrival);
    static void Observe(const PlayerDeathResponse& death, Arrival);
    static void Observe(const FinishGameResponse& finish, Arrival);
    // Takes the base `Response`, since it needs only the match's id from the message.
    static void Eliminated(const Response& response, const std::vector<int>& playerIds,
                           analytics::EliminationReason reason, Arrival arrival);
};

}  // namespace match
