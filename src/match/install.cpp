/*
 * Registers the services, scenes, listeners and switches that matches rely on. The configuration
 * reader, the listeners and the connection are handed over as functions, to be called when their
 * occasion comes. Settings for the spectator pass through a cache, which takes the raw text and
 * gives back the values that are published as data.
 */
#include "match/install.h"

#include "foundation/analytics/analytics_services.h"
#include "foundation/application/feature_setup.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/feature_switches.h"
#include "match/core/entry/server_authoritative_game_initializer.h"
#include "match/core/link/game_server_connection_service_implementation.h"
#include "match/core/views/game_play_theme.h"
#include "match/live/spectator/reduv_od_port_implementations.h"
#include "match/live/spectator/spectator_remote_config_cache.h"
#include "match/roles/auction/special_challenge_config.h"
#include "match/seats/report/in_game_report_options_getter_request_service.h"
#include "match/seats/report/in_game_report_submit_requester_service.h"
#include "match/tools/feature_mocker.h"
#include "match/transport/flowlog/flow_logger.h"
#include "match/transport/link/events.h"
#include "match/transport/link/game_server_socket_reconnection_service.h"
#include "match/transport/link/network_config.h"
#include "social/clans/chat/chat_feature_bootstrap.h"

namespace match {

using namespace foundation;

namespace {

void ReadConfiguration(const CommonConfigDto& config) {
    GameServerNetworkConfigStore::Update(config.GameServerNetworkConfigJson, "common configuration");
    SpecialChallengeRemoteConfigCache::SetRawJson(config.SpecialChallengeConfigJsoned);
    // The cache has to take the new text before the lines below ask it, or they would publish
    // values from the configuration before.
    SpectatorRemoteConfigCache::SetRawJson(config.SpectatorClientConfigJsoned);
    SetData<IsServerAuthoritativeSpectatorAvailable>(SpectatorRemoteConfigCache::IsAvailable());
    SetData<IsServerAuthoritativeSpectatorJoinTimeoutSeconds>(SpectatorRemoteConfigCache::GetJoinTimeoutSeconds());
    // Asks the same getters as the lines above, so the log shows what was published.
    LogInfo("[SpectatorClientConfig] processed. available: {}, joinTimeoutSeconds: {}",
            SpectatorRemoteConfigCache::IsAvailable() ? "True" : "False",
            SpectatorRemoteConfigCache::GetJoinTimeoutSeconds());
}

void ReportPresenterFailure(const PresenterFailed& failure) {
    // The severity is fixed, so all presenter failures arrive as errors and differ only in their
    // text.
    analytics::CallService(analytics::AnalyticsService::GameAnalytics, "ErrorEvent",
                           {{"severity", "Error"}, {"message", failure.text}});
}

/// The connection stays open for the matches to come. They try again if there is none.
engine::Task<bool> ConnectToGameServer() {
    // What came of the attempt isn't looked at. The task answers true once the wait is over, so
    // its result says nothing about whether there is a connection.
    co_await ServiceLocator::Find<GameServer>().ConnectAsync().Finished();
    co_return true;
}

}  // namespace

void Install() {
    AddServices<FlowLogger, GameServerConnectionServiceImplementation, GameServerReconnectionServiceImplementation>();
    AddServices<ReduvOdGameServerGateImplementation, ReduvOdSpectatorJoinerImplementation>();
    MatchSetup::Get().featureInitializerRepository = MatchFeatures();
    AddServices<InGameReportOptionsGetterRequesterImplementation, InGameReportSubmitRequestImplementation>();
    AddServices<GamePlayThemeSelectionServiceImplementation>();
    AddScene("ServerAuthoritativeGameplay");
    AddScene(kMatchSandboxScene);
    // Both listeners are tied to the setup object and not to a scene or a single match.
    Listen<PresenterFailed>(&MatchSetup::Get(), ReportPresenterFailure);
    Listen<ReceivedMatchMadeFromGameServer>(&MatchSetup::Get(), social::clans::ChatFeatureBootstrap::CloseForMatch);

    // Each switch joins a service to a member of the configuration, not to a value, so the flag
    // can be read from whichever configuration arrives. A new switch needs its own flag there.
    AddSwitch<NotebookActivationService>(&CommonConfigDto::IsNotebookFeatureActive);
    AddSwitch<PingingActivationService>(&CommonConfigDto::IsPingingFeatureActive);
    AddSwitch<BottomActionPanelActivationService>(&CommonConfigDto::IsButtomActionPanelFeatureActive);
    AddConfigurationReader([](const CommonConfigDto& config) { ReadConfiguration(config); });
    // The function is only named here. Connecting begins when the startup tasks are run.
    AddStartupTask({.name = "ConnectToGameServer", .run = Run<ConnectToGameServer>});
}

}  // namespace match
