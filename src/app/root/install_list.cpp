/*
 * Builds the long-lived services in a fixed order, and offers the steps that load the first scene
 * and let links in. InstallServices goes from events and settings through the server connection
 * and the data services to the features, then ends with the configured entry points and the
 * gameplay port. Each stage may look up what the earlier ones registered, so moving a line can
 * break a later one. Marks on the startup timeline separate the stages.
 */
#include "app/root/install_list.h"

#include "account/install.h"
#include "app/config/common_config_data_collector.h"
#include "app/root/features_configurer.h"
#include "app/scenes/application_manager_scene_controller.h"
#include "app/startup/game_startup_flow_handler.h"
#include "assets/install.h"
#include "engine/device/device.h"
#include "engine/device/link_socket.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/application/feature_init_buffer_service.h"
#include "foundation/application/feature_level_cache_scheduler.h"
#include "foundation/application/feature_setup.h"
#include "foundation/application/features_initializer_main.h"
#include "foundation/application/global_vorn_behaviour.h"
#include "foundation/application/look_again.h"
#include "foundation/application/timer_scheduler.h"
#include "foundation/data/data_manager.h"
#include "foundation/diagnostics/startup_timeline.h"
#include "growth/install.h"
#include "hosted/install.h"
#include "inbox/install.h"
#include "inventory/install.h"
#include "lobby/install.h"
#include "match/install.h"
#include "matchside/install.h"
#include "net/address/domain_resolver_service.h"
#include "net/address/server_connection_configurer.h"
#include "net/install.h"
#include "rewards/install.h"
#include "seasons/install.h"
#include "settings/install.h"
#include "shop/install.h"
#include "social/install.h"
#include "supporter/install.h"
#include "ui/install.h"
#include "ui/links/deep_link_manager.h"

namespace app {

using namespace foundation;

namespace {

void InstallServerConnection(const std::string& server) {
    auto connection = engine::FromJson<net::ServerConnectionConfigurer>(ConfigurationFile("server_connection"));
    // A given address replaces the whole configurer, not just one field of it. The build's own
    // settings are read in either case.
    if (!server.empty()) connection = net::ServerConnectionConfigurer(server);
    auto& settings = ServiceLocator::Find<ConfigurationManager>();
    // Filed under the connection manager's type before that manager is made on the next line, so
    // that its settings are there to be found.
    settings.Register<net::VornServerConnectionManager>(std::make_shared<net::ServerConnectionConfigurer>(connection));
    AddServices<net::DomainResolverServiceImplementation, net::VornServerConnectionManager>();
}

/// In the order of src/layers.txt.
void InstallFeatures() {
    // A service made in one of these calls can find only those registered further up, so a new
    // feature belongs below the ones it needs while it is made.
    net::Install();
    ui::Install();
    assets::Install();
    inventory::Install();
    rewards::Install();
    account::Install();
    shop::Install();
    social::Install();
    seasons::Install();
    supporter::Install();
    inbox::Install();
    growth::Install();
    matchside::Install();
    settings::Install();
    match::Install();
    hosted::Install();
    lobby::Install();
}

}  // namespace

/// A service may use those above it while it is made, and hears events after them. Of two kinds of one service the
/// plain one comes first, since that is the one that is found.
void InstallServices(engine::Node& home, const std::string& server) {
    AddServices<BasicEventManager, ConfigurationManager>();
    InstallServerConnection(server);
    home.AddChild("GlobalVornBehaviour").Add<GlobalVornBehaviour>();
    StartupTimeline::Mark("App.BaseManagers");

    // Precedes the services of the next line, so that the settings exist when
    // ApplicationMetaDataContainer is made.
    AddBuildSettings<ApplicationMetaDataConfig>("application");
    AddServices<DataManager, ApplicationMetaDataContainer, FeatureLevelCacheScheduler, TimerScheduler>();
    AddServices<FeatureInitBufferService, CommonConfigDataCollector, ApplicationManagerSceneController>();
    LookAgainSignal::Get();  // listens from now on
    InstallFeatures();
    home.AddChild("FeaturesInitializerMain").Add<FeaturesInitializerMain>();
    AddServices<GameStartupFlowHandler>();
    // Throws for fewer than two layers, which ends the installation before an entry point is
    // built.
    const auto features = FeaturesConfigurer::Read(ConfigurationFile("features"));
    // Runs after InstallFeatures, so that objects in the templates can find the features'
    // services.
    features.BuildEntryPoints(home);
    StartupTimeline::Mark("App.FeatureLayers");
    // The features have to be installed by now, since a port name that none of them has added
    // throws.
    features.CreateGameplayPort();
    StartupTimeline::Mark("App.GameplayPortReflection");
}

// LoadFirstScene asks for "Intro" by name, so this has to run before it.
void DefineScenes() {
    AddScene("SubIntro");
    AddScene("Intro");
}

engine::Task<> LoadFirstScene() {
    StartupTimeline::Mark("Process.BeforeSceneLoad");
    const auto load = engine::World::Get().Load("Intro");
    // Looks once a frame, so the task ends, and the mark below is set, when the load is done and
    // not when it was requested.
    while (!load->Done())
        co_await engine::NextFrame();
    StartupTimeline::Mark("Process.AfterSceneLoad");
}

void ListenForLinks(const std::string& launchLink) {
    // Called for its effect alone: the manager has to be there before the launch link is raised
    // below, or it would miss it.
    ui::DeepLinkManager::Get();
    engine::World::Get().Lasting().AddChild("LinkSocket").Add<engine::LinkSocket>();
    if (!launchLink.empty()) engine::Device::linkOpened.Raise(launchLink);
}

}  // namespace app
