/*
 * Puts the lobby together: it installs the features, defines the "Meta" scene and registers work
 * for the start-up. The callbacks for the scene, the configuration and the start-up tasks are only
 * stored here and run later. The services they look up must therefore exist by the time they are
 * called, not yet at this point.
 */
#include "lobby/install.h"

#include "foundation/application/feature_setup.h"
#include "lobby/friendly/friendly_match_join_flow_handler_service.h"
#include "lobby/friendly/friendly_match_meta_manager.h"
#include "lobby/friendly/group_lobbies.h"
#include "lobby/friendly/lobby_manager.h"
#include "lobby/home/inbox_links.h"
#include "lobby/home/install_home.h"
#include "lobby/join/match_type_data_provider_service.h"
#include "lobby/matchmaking/game_server_config_container_service.h"
#include "lobby/matchmaking/install_matchmaking.h"
#include "lobby/spectating/install_spectating.h"
#include "shop/pages/older/install_older_shop.h"

namespace lobby {

using namespace foundation;

// The readyKey "matchTypeDiscountData" must stay equal to the key in State_Main, which locks the
// start button for up to 15 seconds while a task with that key is unfinished. If only one of them
// changed, the button would unlock without waiting for the prices.
void Install() {
    InstallHome();
    InstallInboxLinks();
    InstallMatchmaking();
    InstallSpectating();
    AddServices<FriendlyMatchJoinFlowHandlerService, FriendlyMatchMetaManager, LobbyManager>();
    InstallGroupLobbies();
    // The template and the chosen shop page are looked up when the scene is built, so a later
    // build can use another page.
    engine::World::Get().Define("Meta", [](engine::Node& root) {
        shop::older::WithChosenShopPage(engine::Templates::Get("Meta")).Build(root);
    });
    AddConfigurationReader([](const CommonConfigDto& config) {
        ServiceLocator::Find<GameServerConfigContainerService>().SetGameServerConfig(config.GameServerConfigDto);
    });
    // Without the list the home page shows no discounts; a search for a match asks for it again.
    AddStartupTask({.name = "GetMatchTypeData",
                    .run = Run<&MatchTypeDataProviderService::RequestAndCache>,
                    .readyKey = "matchTypeDiscountData",
                    .attempts = 1});
    // A server-run match doesn't need these.
    AddStartupTask({.name = "GetMatchConfigurationFromServer",
                    .run = Run<&MatchTypeDataProviderService::GetMatchConfigurationFromServer>,
                    .attempts = 1});
}

}  // namespace lobby
