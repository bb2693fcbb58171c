/*
 * Routes raised game events to the handlers that the configuration lists for them, and starts the
 * analytics services with their credentials. The configurer reads the file once, when it registers
 * itself; the manager's constructor then has it fill in the mapping, the environment and the
 * credentials. After that each event is looked up by its full name, and the matching handlers run
 * in turn.
 */
#include "growth/analytics/analytics_event_manager.h"

#include "engine/kernel/enums.h"
#include "foundation/analytics/analytics_services.h"
#include "foundation/util/log.h"

using engine::Json;
using foundation::ServiceLocator;

namespace growth {

AnalyticsEventManager::AnalyticsEventManager() {
    ServiceLocator::Find<foundation::EventManager>().Register(this);
    // Must come before StartServices, which reads the credentials and the environment that the
    // configurer sets.
    ServiceLocator::Find<foundation::ConfigurationManager>().Configure(*this);
    StartServices();
}

void AnalyticsEventManager::StartServices() const {
    using enum analytics::AnalyticsService;
    auto& services = ServiceLocator::Find<analytics::AnalyticsServices>();
    services.Start(Adjust, credentials_.adjustAppToken, {{"environment", engine::EnumName(adjustEnvironment_)}});
    // No credentials are passed for GameAnalytics, so it is started by a plain call.
    services.Call(GameAnalytics, "Start", Json::Object());
    services.Start(Metrix, credentials_.metrixAppId, Json::Object());
    services.Start(Flurry, credentials_.flurryApiKey, {{"crashReporting", true}, {"logLevel", "Debug"}});
}

void AnalyticsEventManager::SetConfigs(const Configs& configs, AdjustEnvironment adjustEnvironment) {
    gameEventTypeToAnalyticsEvent_.clear();
    // Read only when the services start, so setting the configs again later changes the mapping
    // but not the environment that Adjust runs in.
    adjustEnvironment_ = adjustEnvironment;
    // The index in the log counts from 0 over the joined list: with three entries in configs,
    // index 3 is the first of the designEvents.
    for (std::size_t index = 0; index < configs.size(); ++index) {
        const auto& config = configs[index];
        if (!config)
            foundation::LogWarning("[AnalyticsEventManager]: Event config is null. Index: {}", index);
        else if (const std::string fault = config->Fault(); !fault.empty())
            engine::errorLog(fmt::format("[AnalyticsEventManager]: {}. Index: {}", fault, index));
        else
            gameEventTypeToAnalyticsEvent_[config->triggeringGameEvent].push_back(*config);
    }
}

void AnalyticsEventManager::OnEvent(const foundation::GameEvent& gameEvent, engine::Object*) {
    // Only the exact full name matches, so handlers mapped to a base class don't hear its
    // subclasses. An exception from one handler also ends the loop for those after it.
    const auto handlers = gameEventTypeToAnalyticsEvent_.find(gameEvent.FullName());
    if (handlers == gameEventTypeToAnalyticsEvent_.end()) return;
    for (const auto& handler : handlers->second)
        handler.Trigger(gameEvent);
}

void AnalyticsConfigurer::RegisterSelf(foundation::ConfigurationManager& configurationManager) {
    configurationManager.Register<AnalyticsEventManager>(std::make_shared<AnalyticsConfigurer>(
        engine::FromJson<AnalyticsConfigurer>(foundation::ConfigurationFile("analytics"))));
}

void AnalyticsConfigurer::Configure(AnalyticsEventManager& manager) {
    // Works on a copy, so that configuring twice doesn't add the design events twice.
    auto all = configs;
    // "Game.Events.LevelDone" gives the design event "LevelDone". For a name without a dot, rfind
    // returns npos, and adding 1 wraps it to 0, so the whole name is used.
    for (const auto& name : designEvents)
        all.push_back(BaseAnalyticsEventHandlerConfig{.kind = "GameAnalyticsDesignConfig",
                                                      .triggeringGameEvent = name,
                                                      .eventName = name.substr(name.rfind('.') + 1)});
    manager.SetConfigs(all, adjustEnvironment);
    manager.SetCredentials(credentials);
}

}  // namespace growth
