#pragma once
#include "lobby/join/match_join_flow_handler_service.h"

namespace lobby {

/// Leads into the hosted match of LastMatchID, as its player or as a spectator, once the main server has allowed it.
/// False when that failed and the player is still at home.
engine::Task<bool> EnterRunningHostedMatch(MatchJoinFlowHandlerService& flow);

/// The same for a match that another flow knows.
struct RejoinSteps {
    engine::Callback<void()> prepare;
    engine::Callback<engine::Task<bool>()> rejoin;
    engine::Callback<void()> enter;
};
engine::Task<bool> EnterRunningHostedMatch(RejoinSteps steps);

}  // namespace lobby
