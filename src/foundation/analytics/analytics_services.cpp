/*
 * Keeps a bounded log of analytics calls in memory and raises an event for each new one. The free
 * functions look the service up through the locator and pass through CallService, so features need
 * no reference to it.
 */
#include "foundation/analytics/analytics_services.h"

#include "engine/kernel/clock.h"

using engine::Json;

namespace analytics {

void AnalyticsServices::Call(AnalyticsService service, std::string operation, Json arguments) {
    const AnalyticsCall call{service, std::move(operation), std::move(arguments), engine::UnixMillis()};
    // At 500 kept calls the oldest goes first, so the 501st takes its place at the end.
    if (calls_.size() == kKeptCalls) calls_.pop_front();
    calls_.push_back(call);
    // Listeners get the local copy, which stays valid even if one makes further calls and entries
    // are dropped.
    called.Raise(call);
}

void AnalyticsServices::Start(AnalyticsService service, const std::string& credential, Json settings) {
    settings.Set("credential", credential.empty() ? "" : "<hidden>");
    Call(service, "Start", std::move(settings));
}

void CallService(AnalyticsService service, std::string operation, Json arguments) {
    if (auto* services = foundation::ServiceLocator::TryFind<AnalyticsServices>())
        services->Call(service, std::move(operation), std::move(arguments));
}

void SendDesignEvent(const std::string& name, std::optional<float> value) {
    Json arguments{{"name", name}};
    if (value) arguments.Set("value", double(*value));
    CallService(AnalyticsService::GameAnalytics, "DesignEvent", std::move(arguments));
}

void SendFlurryEvent(const std::string& name, Json parameters) {
    CallService(AnalyticsService::Flurry, "Event", {{"name", name}, {"parameters", std::move(parameters)}});
}

}  // namespace analytics
