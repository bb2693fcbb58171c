/*
 * Installs the connection and reconnection services one at a time and gives the initializer its
 * match features, without the scenes, switches, listeners and startup task that Install registers.
 */
#include "match/install_match.h"

#include "foundation/services/service_installer.h"
#include "match/core/entry/server_authoritative_game_initializer.h"
#include "match/core/link/game_server_connection_service.h"
#include "match/transport/link/reconnection_service.h"

namespace match {

void InstallMatch() {
    foundation::SingleServiceInstaller<GameServerConnectionServiceImplementation>().Install();
    foundation::SingleServiceInstaller<GameServerReconnectionServiceImplementation>().Install();
    ServerAuthoritativeGameInitializer::featureInitializerRepository = MatchFeatures();
}

}  // namespace match
