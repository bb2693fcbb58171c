/*
 * Registers the services that take a player from the home page into a match, from configuration
 * and prices to the search itself.
 */
#include "lobby/matchmaking/install_matchmaking.h"

#include "foundation/application/feature_setup.h"
#include "lobby/join/god_mode_match_join_flow_handler_service.h"
#include "lobby/join/match_join_flow_handler_service.h"
#include "lobby/join/match_type_data_provider_service.h"
#include "lobby/matchmaking/game_server_config_container_service.h"
#include "lobby/matchmaking/match_making_controller.h"
#include "lobby/matchmaking/match_starter.h"
#include "lobby/matchmaking/running_match.h"

namespace lobby {

void InstallMatchmaking() {
    // The MatchMakingController looks up the EventManager in its constructor, so that service must
    // exist by the time the controller is made.
    foundation::AddServices<GameServerConfigContainerService, MatchTypeDataProviderService, MatchJoinFlowHandlerService,
                            GodModeMatchJoinFlowHandlerService, RunningMatch, MatchMakingController, MatchStarter>();
}

}  // namespace lobby
