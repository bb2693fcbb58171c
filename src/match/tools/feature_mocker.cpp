/*
 * Lets a match scene run without a game server. On creation, the initializer looks for a
 * connection service and, if it finds none, registers a logging one together with the other
 * services and mocks, and then sets the match's features.
 */
#include "match/tools/feature_mocker.h"

#include "assets/install.h"
#include "foundation/application/feature_setup.h"
#include "foundation/data/data_manager.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "inventory/wallet/wallet_feature_initializer.h"
#include "match/core/entry/server_authoritative_game_initializer.h"
#include "match/install.h"
#include "match/seats/tools/seat_service_mocks.h"
#include "matchside/items/match_item_feature_initializer.h"
#include "ui/loading/loading_overlay.h"

using namespace foundation;

namespace match {

const engine::TypeOf<FeatureMockerInitializer> FeatureMockerInitializer::type{"Initializers.FeatureMockerInitializer",
                                                                              {}};

LiteNetLibClient& MockedGameServerConnectionService::GetClient() {
    // Made on first request and kept, so later callers get the same client.
    if (!client_) client_ = engine::Make<LiteNetLibClient>();
    return *client_;
}

engine::Task<bool> MockedGameServerConnectionService::Log(std::string what) {
    LogInfo("MockedGameServerConnectionService: {}", what);
    // Reports success, so code that waits for a connection goes on as if it had one.
    co_return true;
}

void FeatureMockerInitializer::OnCreate() {
    ServiceLocator::Init();
    // A registered connection means that the services are set up already, and mocks must not take
    // their place.
    if (ServiceLocator::TryFind<GameServerConnectionService>()) return;
    // Unlike the services below, this one may be there already, and is then kept.
    if (!ServiceLocator::TryFind<EventManager>()) AddServices<BasicEventManager>();
    AddServices<DataManager, MockedGameServerConnectionService, ui::LoadingOverlay>();
    assets::Install();
    inventory::MockedWalletFeatureInitializer::Install();
    ServiceLocator::UnRegister<inventory::WalletDataGetterRequestService>();  // there is no server to refresh it from
    matchside::MockedMatchItemFeature::Install();
    RegisterSeatServiceMocks();
    MatchSetup::Get().featureInitializerRepository = MatchFeatures();
}

}  // namespace match
