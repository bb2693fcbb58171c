#pragma once
#include <unordered_map>

#include "foundation/services/configuration_manager.h"
#include "growth/analytics/analytics_event_handlers.h"

namespace growth {

enum class AdjustEnvironment { Sandbox, Production };

struct AnalyticsCredentials {
    std::string flurryApiKey, adjustAppToken, metrixAppId;
    FIELDS(flurryApiKey, adjustAppToken, metrixAppId)
};

/// Hears every game event and hands it to the handlers that the mapping lists for its name, in their order.
class AnalyticsEventManager final : public engine::Object,
                                    public foundation::Service,
                                    public foundation::EventListener {
public:
    using Configs = std::vector<std::optional<BaseAnalyticsEventHandlerConfig>>;

    /// Needs `AnalyticsServices` and a registered configurer.
    AnalyticsEventManager();
    /// Replaces the mapping. An entry that can't work is logged and left out, so that it stops no other.
    void SetConfigs(const Configs& configs, AdjustEnvironment adjustEnvironment);
    void SetCredentials(AnalyticsCredentials credentials) { credentials_ = std::move(credentials); }
    void OnEvent(const foundation::GameEvent& gameEvent, engine::Object* sender) override;

private:
    void StartServices() const;

    std::unordered_map<std::string, std::vector<BaseAnalyticsEventHandlerConfig>> gameEventTypeToAnalyticsEvent_;
    AdjustEnvironment adjustEnvironment_ = AdjustEnvironment::Sandbox;
    AnalyticsCredentials credentials_;
};

/// configuration/analytics.json
struct AnalyticsConfigurer final : foundation::Configurer<AnalyticsEventManager> {
    AdjustEnvironment adjustEnvironment = AdjustEnvironment::Sandbox;
    AnalyticsCredentials credentials;
    /// The short way to count an event: each full name here becomes a design event that is named like its last part.
    std::vector<std::string> designEvents;
    AnalyticsEventManager::Configs configs;
    FIELDS(adjustEnvironment, credentials, designEvents, configs)

    static void RegisterSelf(foundation::ConfigurationManager& configurationManager);
    void Configure(AnalyticsEventManager& manager) override;
};

}  // namespace growth
