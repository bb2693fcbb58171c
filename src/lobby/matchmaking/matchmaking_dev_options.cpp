#include "engine/kernel/world.h"
#include "foundation/devtools/dev_options.h"
#include "foundation/util/log.h"
#include "lobby/join/match_join_flow_handler_service.h"
#include "lobby/matchmaking/fake_match_maker.h"
#include "lobby/matchmaking/match_making_controller.h"
#include "match/transport/link/game_server_connection_service.h"

using foundation::ServiceLocator;

namespace lobby {
namespace {

void LogConnections() {
    const bool gameServer = ServiceLocator::Find<match::GameServerConnectionService>().GetClient().IsConnected();
    const bool matchMaker = ServiceLocator::Find<MatchMakingController>().GetMatchMaker().IsConnected();
    foundation::LogInfo("game server connection : {}\nsocket io connection : {}", gameServer ? "True" : "False",
                        matchMaker ? "True" : "False");
}

engine::Task<> OpenFriendlyLobby() {
    return ServiceLocator::Find<MatchJoinFlowHandlerService>().CheckIfCanUserCanJoinFriendlyLobby();
}

/// Without a search and without waiting for others.
engine::Task<> AskGameServerForMatch() {
    auto* page = engine::World::Get().Find<MatchMakingPagePresenter>(true);
    if (!page) throw std::runtime_error("this works on the home page");
    if (!co_await ServiceLocator::Find<match::GameServerConnectionService>().EnsureConfiguredTransportAsync())
        throw std::runtime_error("the game server can't be reached");
    const auto matchMaker = engine::Make<FakeMatchMakerImpl>(*page);
    co_await matchMaker->Join("server_authoritative", "player");
}

const devtools::DevelopmentOptionsDefinition kMatchmakingOptions{
    "Features.MatchMaking.MatchMakingDevOptions",
    {{"Matchmaking", "Log Connections", LogConnections},
     {"Matchmaking", "Open Friendly Lobby", OpenFriendlyLobby},
     {"Matchmaking", "Ask Game Server For Match", AskGameServerForMatch}}};

}  // namespace
}  // namespace lobby
