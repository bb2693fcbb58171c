#include "app/root/install_list.h"

#include "account/auth/authentication_methods.h"
#include "account/auth/user_account_manager.h"
#include "account/progress/signup_funnel.h"
#include "account/progress/xp_system_manager.h"
#include "account/signin/email_authentication_service.h"
#include "account/user/user_model_container.h"
#include "app/config/common_config_data_collector.h"
#include "app/root/stand_ins.h"
#include "app/scenes/application_manager_scene_controller.h"
#include "app/startup/game_startup_flow_handler.h"
#include "assets/install.h"
#include "engine/kernel/template.h"
#include "engine/kernel/world.h"
#include "foundation/application/application_meta_data.h"
#include "foundation/application/feature_init_buffer.h"
#include "foundation/application/feature_level_cache_scheduler.h"
#include "foundation/application/global_vorn_behaviour.h"
#include "foundation/application/timer_scheduler.h"
#include "foundation/data/data_manager.h"
#include "foundation/diagnostics/startup_timeline.h"
#include "foundation/services/service_installer.h"
#include "foundation/settings/feature_switches.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "lobby/home/install_home.h"
#include "lobby/matchmaking/install_matchmaking.h"
#include "match/install_match.h"
#include "match/transport/flowlog/flow_logger.h"
#include "net/address/server_connection_configurer.h"
#include "net/address/server_uri_retriever.h"
#include "net/cache/common_configuration_provider.h"
#include "net/cache/feature_version_container.h"
#include "net/cache/image_load_manager.h"
#include "net/socket/socket_io_manager.h"
#include "rewards/receiver/reward_receiver_service.h"
#include "settings/player/settings_manager.h"
#include "settings/sound/audio_manager.h"
#include "ui/loading/internet_connection_checker.h"
#include "ui/loading/loading_overlay.h"
#include "ui/toasts/toasts.h"

namespace app {
namespace {

using namespace foundation;

template <class... T> void Install() { (SingleServiceInstaller<T>().Install(), ...); }
/// For services that are part of the scene: they register themselves.
template <class T> void InstallInScene(engine::Node& home) { engine::Templates::Build<T>(home); }

/// What the build has set for each service; they ask for it while they are made.
void InstallConfiguration(const std::string& server) {
    auto& settings = ServiceLocator::Register(engine::Make<ConfigurationManager>());
    auto connection = engine::FromJson<net::ServerConnectionConfigurer>(ConfigurationFile("server_connection"));
    if (!server.empty()) connection = net::ServerConnectionConfigurer(server);
    settings.Register<net::VornServerConnectionManager>(std::make_shared<net::ServerConnectionConfigurer>(connection));
    settings.Register<ApplicationMetaDataConfig>(
        std::make_shared<FileConfigurer<ApplicationMetaDataConfig>>("application"));
    settings.Register<account::UserAccountBuildOptions>(
        std::make_shared<FileConfigurer<account::UserAccountBuildOptions>>("user_account"));
    settings::SoundConfigurer::RegisterSelf(settings);
}

}  // namespace

/// A service may use those above it while it is made, and hears events after them. Of two kinds of one service the
/// plain one comes first, since that is the one that is found.
void InstallServices(engine::Node& home, const std::string& server) {
    Install<net::DomainResolverServiceImplementation>();
    Install<BasicEventManager>();
    InstallConfiguration(server);
    Install<net::VornServerConnectionManager>();
    home.AddChild("GlobalVornBehaviour").Add<GlobalVornBehaviour>();
    StartupTimeline::Mark("App.BaseManagers");

    // What is known of the player, the device and the build
    Install<DataManager, ApplicationMetaDataContainer, FeatureLevelCacheScheduler, TimerScheduler>();

    // The player
    Install<inventory::InventoryWalletContainer, inventory::WalletDataGetterRequestService>();
    Install<account::AuthenticationMethodRepositoryService, account::XpSystemManager, account::UserModelContainer,
            account::UserAccountManager>();
    Install<account::SignupFunnel, account::EmailAuthentication_Service, rewards::RewardReceiverService>();

    // What many features build on
    Install<net::ServerUriRetrieverServiceImplementation, net::FeatureVersionContainerService,
            net::CommonConfigurationProvider, net::ImageLoadManager>();
    assets::InstallAssets();
    Install<ui::LoadingOverlay, ui::ToastController, match::FlowLogger>();
    settings::SettingsManager_ServiceInstaller(std::make_shared<settings::SettingManagerConfig>()).Install();
    InstallInScene<settings::AudioManager>(home);
    InstallInScene<ui::InternetConnectionChecker>(home);

    // What the server's configuration says, and what it switches on
    Install<CommonConfigDataCollector, ApplicationManagerSceneController>();
    Install<InventoryFeatureActivationService, AdvanceSupporterActivationService, GiftingFeatureActivationService,
            InGameShopActivationService, ClanActivationService, NotebookActivationService, PingingActivationService,
            BottomActionPanelActivationService, account::ChatPhoneNumberRestrictionActivationService>();

    InstallStandIns();
    lobby::InstallHome();
    match::InstallMatch();
    lobby::InstallMatchmaking();

    // The start-up, and what listens to all others
    Install<FeatureInitBufferService, GameStartupFlowHandler, net::SocketIOManager>();
    StartupTimeline::Mark("App.FeatureLayers");
}

void DefineScenes() {
    for (std::string scene : {"Intro", "Meta", "ServerAuthoritativeGameplay"})
        engine::World::Get().Define(scene, [scene](engine::Node& root) { engine::Templates::Build(scene, root); });
}

}  // namespace app
